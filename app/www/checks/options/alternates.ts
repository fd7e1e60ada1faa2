import { recordId } from '../../core/records/record-id';
import { listOf, textOf } from '../../core/records/server-record';
import { LineRecord } from '../line-record';
import { labelled } from './note-labels';
import { ProductAlternate, cloneList, findMatchingType, isSameChoice, nameKey } from './option-records';

const PORTION = labelled('Porsiyon');

/** The portions of the menu as a line has them; a chosen one that the menu no longer has stands last. */
export function mergeAlternatesWithSelection(
  menuPortions: unknown,
  linePortions: unknown,
  selected: unknown,
): ProductAlternate[] {
  const offered = cloneList<ProductAlternate>(menuPortions);
  const known = cloneList<ProductAlternate>(linePortions);
  if (!offered.length) return known;
  const merged = offered.map((portion) => ({
    ...portion,
    ...known.findLast((each) => isSameChoice(portion, each)),
  }));
  const isGone = (recordId(selected) || nameKey(selected)) && !findMatchingType(merged, selected);
  return isGone ? [...merged, selected as ProductAlternate] : merged;
}

/** The portion that was chosen with a line. Its note has the one of the last edit, which the server may not have kept elsewhere. */
export function portionOf(line: LineRecord): unknown {
  const kept = line['alternate'] || line['selected_alternate'];
  const named = portionNameIn(textOf(line['note']));
  if (nameKey(named) === nameKey(kept)) return kept;
  return findMatchingType(listOf(line['alternates']), named) ?? kept;
}

/** '' where a note names none. */
export const portionNameIn = (note: string): string => (PORTION.exec(note)?.[1] ?? '').trim();

/** The chosen portion as the list has it. */
export const resolveSelectedAlternate = (portions: readonly ProductAlternate[], selected: unknown): unknown =>
  findMatchingType(portions, selected) ?? selected;
