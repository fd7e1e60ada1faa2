import { amountOf, isSet, listOf, textOf } from '../core/records/server-record';
import { LineRecord } from './line-record';

/** Older tills and the server write the same mark under several names. */
export const hasAny =
  (...marks: (keyof LineRecord)[]) =>
  (line: LineRecord): boolean =>
    marks.some((mark) => isSet(line[mark]));

/** Served before the rest. */
export const isItemOnden = hasAny('onden', 'is_onden', 'ondenli');
/** On the house. */
export const isItemIkram = hasAny('ikram', 'is_ikram');
/** The kitchen was told to start. */
export const isItemMars = hasAny('mars', 'marsli', 'is_mars');
/** The kitchen waits for a word. */
export const isItemBekle = hasAny('bekle', 'beklet', 'is_bekle');
/** Paid by the guest's phone. */
export const isItemPayed = hasAny('payed', 'online_paid');
/** Earned with a full card of the loyalty programme. */
export const isGift = hasAny('prize_id');
/** A line between courses or guests, not a product. */
export const isDivider = hasAny('cizgi');

/** Saved on the server, whatever was changed here since. */
export const isPersistedItem = (line: LineRecord & { local_unique_id?: boolean }): boolean =>
  isSet(line._created_at) || line.local_unique_id !== true;

/** What its guest has chosen and wished; an unsent line may have the wish alone. */
export const lineNoteOf = (line: LineRecord): string => textOf(line['note']) || textOf(line['customer_note']);

/** A note on paper. A bar parts the wish from the choices before it; where nothing was chosen it only puzzles the cook. */
export const printedNote = (note: string): string => note.replace(/^\|\s*/gm, '');

/** Checks keep no line breaks: what somebody wrote below each other is still told apart. */
export const inOneRow = (note: string): string => note.replace(/\s*[\r\n]+\s*/g, ' | ');

export const countOf = (line: LineRecord): number => amountOf(line['count']) || 1;

/** The lines that a line of a merged check stands for. */
export const getMergedUniqueIds = (line: LineRecord): string[] =>
  listOf(line['unique_ids']).map(textOf).filter(Boolean);

/** The line's place in the check, as the server takes it for lines without an id. */
function getOrderItemIndexKey(line: LineRecord): string | null {
  const index = line['_order_item_index'] ?? listOf(line['order_item_indices'])[0];
  return Number.isInteger(index) && (index as number) >= 0 ? `idx:${index}` : null;
}

/** By what the server may know a line, the surest first. */
export function getItemKeyCandidates(line: LineRecord): string[] {
  const keys = [
    textOf(line['unique_id']),
    ...getMergedUniqueIds(line),
    getOrderItemIndexKey(line) ?? '',
    textOf(line['id']),
    textOf(line['_id']),
  ];
  return [...new Set(keys.filter(Boolean))];
}
