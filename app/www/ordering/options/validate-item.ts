import { answersOf, isSingleChoice } from '../../checks/options/sorgus';
import { textOf } from '../../core/records/server-record';
import { ComplexItem, limitsOf } from './complex-item';
import { NO_GROUP, getIlaveGroupLimits, ilaveGroupOf, isLimited } from './free-extras';

/** What keeps an item from being ordered: where, and the text that says it. */
export interface Flaw {
  /** The group of extras, or the position of the question. */
  at: string | number;
  text: 'MIN_SELECTION' | 'MAX_SELECTION' | 'REQUIRED_SINGLE';
  params: { name: string; min?: number; max?: number };
}

/** In the order in which the person is told: extras first. `extras` is what extras without a group are called. */
export function validateItem(item: ComplexItem, extras: string): Flaw[] {
  const ofExtras = [...Map.groupBy(item.ilaveler, ilaveGroupOf)].map(([group, members]) => {
    const name = group === NO_GROUP ? extras : group;
    const chosen = members.filter(({ checked }) => checked).length;
    return countFlaw(group, name, chosen, getIlaveGroupLimits(members));
  });
  const ofQuestions = item.sorgus.map((question, at): Flaw | null => {
    const name = textOf(question.name);
    const answers = answersOf(question).length;
    if (!isSingleChoice(question)) return countFlaw(at, name, answers, limitsOf(question));
    return answers ? null : { at, text: 'REQUIRED_SINGLE', params: { name } };
  });
  return [...ofExtras, ...ofQuestions].filter((flaw) => flaw !== null);
}

function countFlaw(
  at: Flaw['at'],
  name: string,
  chosen: number,
  limits: { min: number; max: number },
): Flaw | null {
  const { min, max } = limits;
  if (chosen < min) return { at, text: 'MIN_SELECTION', params: { name, min } };
  if (isLimited(limits) && chosen > max) return { at, text: 'MAX_SELECTION', params: { name, max } };
  return null;
}
