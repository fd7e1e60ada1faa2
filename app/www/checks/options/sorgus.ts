import { recordId } from '../../core/records/record-id';
import { amountOf, recordOf, recordsOf, textOf } from '../../core/records/server-record';
import { LineRecord } from '../line-record';
import {
  ProductSorgu,
  SorguType,
  cloneList,
  findMatchingType,
  isSameChoice,
  nameKey,
} from './option-records';

export const isSingleChoice = ({ min }: ProductSorgu): boolean => !amountOf(min);

export const answersOf = (question: ProductSorgu): unknown[] =>
  isSingleChoice(question)
    ? [question.value].filter(Boolean)
    : (question.types ?? []).filter(({ checked }) => checked);

const hasAnswer = (question: ProductSorgu): boolean => answersOf(question).length > 0;

/** The answers as the kitchen reads them: "Ozellikler: Sos (Acı), Yanına (Pilav, Salata)"; '' without any. */
export function buildSorguNote(questions: readonly ProductSorgu[]): string {
  const parts = questions.flatMap((question) => {
    const answers = answersOf(question).map(answerName).filter(Boolean);
    const name = textOf(question.name);
    return name && answers.length ? [`${name} (${answers.join(', ')})`] : [];
  });
  return parts.length ? `Ozellikler: ${parts.join(', ')}` : '';
}

/** The questions with the answers that a line was saved with; some lines have them in their note only. */
export function getSelectedSorgusForEdit(line: LineRecord, menuQuestions: unknown): ProductSorgu[] {
  const saved = cloneList<ProductSorgu>(line['sorgus']);
  const note = textOf(line['sorgu_note']) || textOf(line['note']);
  if (!saved.length) return deriveSorgusFromNote(menuQuestions, note);
  // The line's own questions have what the menu may no longer offer.
  const answered = note ? deriveSorgusFromNote(saved, note) : saved;
  return answered.some(hasAnswer) ? answered : [];
}

/** The questions with the answers that a note names; without a note, none. */
export function deriveSorgusFromNote(menuQuestions: unknown, note: string): ProductSorgu[] {
  if (!note.trim()) return [];
  return cloneList<ProductSorgu>(menuQuestions).map((question) => {
    const named = answersInNote(question, note);
    if (!named) return question;
    if (isSingleChoice(question)) return { ...question, value: named[0] ?? question.value };
    const types = question.types?.map((type) => ({ ...type, checked: named.includes(type) }));
    return { ...question, types };
  });
}

/** Base questions with the answers of others, which may come from an older menu: what was chosen stays. */
export function mergeSorgusWithSelection(base: unknown, selection: unknown): ProductSorgu[] {
  const questions = cloneList<ProductSorgu>(base);
  const answered = cloneList<ProductSorgu>(selection);
  if (!questions.length) return answered;
  const taken = new Set<ProductSorgu>();
  const merged = questions.map((question, position) => {
    const partner =
      answered.findLast((each) => isSameChoice(question, each)) ??
      findFallbackSelectedSorgu(question, answered, position, taken);
    if (!partner) return question;
    taken.add(partner);
    return withAnswers(question, partner);
  });
  const isGone = (each: ProductSorgu) =>
    !taken.has(each) && !questions.some((question) => isSameChoice(question, each));
  return [...merged, ...answered.filter((each) => isGone(each) && hasAnswer(each)).map(withoutOtherChoices)];
}

/**
 * The choices in the brackets behind the question's name; null when the note does not have the question. Names may
 * hold commas and brackets of their own, so the note is read along the choices that there are.
 */
export function answersInNote(question: ProductSorgu, note: string): SorguType[] | null {
  let rest = bracketsBehind(nameKey(question), nameKey(note));
  if (rest === null) return null;
  const longestFirst = (question.types ?? [])
    .map((type) => ({ type, name: nameKey(type) }))
    .sort((a, b) => b.name.length - a.name.length);
  const answers: SorguType[] = [];
  while (rest) {
    const text: string = rest.trimStart();
    const answer = longestFirst.find(
      ({ name }) => name && text.startsWith(name) && /^\s*[,)]/.test(text.slice(name.length)),
    );
    if (answer) answers.push(answer.type);
    // What the menu no longer offers reaches to the next comma.
    const after = text.slice(answer?.name.length ?? text.search(/[,)]|$/)).trimStart();
    rest = after.startsWith(',') ? after.slice(1) : '';
  }
  return answers;
}

/** "Sos" is also the end of "Acı Sos": a place where the name stands alone comes first. */
function bracketsBehind(name: string, note: string): string | null {
  if (!name) return null;
  const pieces = note.split(name);
  const isPlace = (i: number) => i > 0 && pieces[i].trimStart().startsWith('(');
  const isAlone = (i: number) => /(^|[(),|:]\s*)$/.test(pieces[i - 1]);
  const places = pieces.map((_, i) => i).filter(isPlace);
  const place = places.find(isAlone) ?? places[0];
  return place ? pieces.slice(place).join(name).trimStart().slice(1) : null;
}

function withAnswers(question: ProductSorgu, answered: ProductSorgu): ProductSorgu {
  const offered = answered.types ?? [];
  const marked = offered.filter((type) => type.checked);
  // An answer may be marked that was given up for the value.
  const chosen = [answersOf(answered), marked, [answered.value]].find(({ length }) => length)!.flat();
  const onMenu = question.types ?? [];
  const types = onMenu.map((type) => {
    const checked = chosen.some((each) => findMatchingType([type], each));
    const known = checked && offered.find((each) => isSameChoice(type, each));
    return known ? { ...type, ...known, price: known.price, checked } : { ...type, checked };
  });
  const gone = recordsOf(chosen).filter((each) => !findMatchingType(onMenu, each));
  types.push(...gone.map((each) => ({ ...each, checked: true })));
  const merged = { ...question, ...answered, types };
  // A question with several answers has them in its types; a value beside them would outlive its answer.
  if (!isSingleChoice(merged)) return { ...merged, value: undefined };
  const candidates = [answered.value ?? chosen[0], question.value];
  const value = candidates.map((each) => findMatchingType(types, each)).find(Boolean) ?? answered.value;
  return { ...merged, value };
}

/** Whoever edits the line can't choose what is no longer offered. */
const withoutOtherChoices = (question: ProductSorgu): ProductSorgu => ({
  ...question,
  types: question.types?.filter((type) => answersOf(question).some((each) => findMatchingType([type], each))),
});

/** Questions without ids and names are told by their choices: the one at the same place first, else the likeliest. */
function findFallbackSelectedSorgu(
  question: ProductSorgu,
  answered: ProductSorgu[],
  position: number,
  taken: ReadonlySet<ProductSorgu>,
): ProductSorgu | undefined {
  const free = answered
    .filter((each) => !taken.has(each))
    .map((each) => ({ each, score: getSorguCompatibilityScore(question, each) }))
    .filter(({ score }) => score > 0);
  const samePlace = free.find(({ each }) => each === answered[position]);
  return (samePlace ?? free.sort((a, b) => b.score - a.score)[0])?.each;
}

/** How many choices two questions share; none when both can be told by id or name, and are not the same. */
function getSorguCompatibilityScore(question: ProductSorgu, other: ProductSorgu): number {
  if (canBeTold(question) && canBeTold(other)) return 0;
  const choices = choicesOf(question);
  return choicesOf(other).filter((choice) => choices.some((each) => isSameChoice(each, choice))).length;
}

const canBeTold = (question: ProductSorgu): boolean => !!recordId(question) || !!nameKey(question);

const choicesOf = ({ types = [], value }: ProductSorgu): unknown[] => [...types, ...[value].flat()];

const answerName = (answer: unknown): string => textOf(recordOf(answer)?.['name'] ?? answer);
