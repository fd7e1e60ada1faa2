import { lineNoteOf } from '../checks/line-flags';
import { formatAppNumber } from '../core/formats/app-number';
import { LineRecord } from '../checks/line-record';
import { amountOf, textOf } from '../core/records/server-record';
import { printerNamesIn } from '../core/settings/receipt-printers';
import { OrderTicketItem, dishWords, receiptText } from '../devices/printing';

/** An order line as the kitchen needs it. */
export interface PrintableOrderItem {
  /** The product. */
  _id: string;
  unique_id: string;
  name: string;
  /** What the kitchen calls the product; '' when it has no word of its own. */
  urun_alias: string;
  count: number;
  note: string;
  /** One printer or several, separated by commas; '' for the business's fallback printer. */
  printer: string;
  is_children: boolean;
  /** The line that this one came with. */
  parent: string;
  mars: boolean;
  bekle: boolean;
  onden: boolean;
  ikram: boolean;
  cizgi: boolean;
  /** What has changed on a line that was sent before. */
  detailLines?: string[];
}

/** A line for the kitchen, whoever has ordered it; what is not said is no or nothing. */
export const kitchenLine = (
  line: Partial<PrintableOrderItem> & Pick<PrintableOrderItem, '_id' | 'unique_id' | 'name' | 'count'>,
): PrintableOrderItem => ({
  urun_alias: '',
  note: '',
  printer: '',
  is_children: false,
  parent: '',
  mars: false,
  bekle: false,
  onden: false,
  ikram: false,
  cizgi: false,
  ...line,
});

/** Null for what no kitchen could read. */
export function mapOrderItemForPrint(line: LineRecord): PrintableOrderItem | null {
  const _id = textOf(line['_id']);
  const name = textOf(line['name']);
  const unique_id = textOf(line['unique_id']) || textOf(line['cart_item_id']) || _id;
  if (!_id || !name) return null;
  return {
    _id,
    unique_id,
    name,
    urun_alias: textOf(line['urun_alias']),
    count: amountOf(line['count']) || 1,
    note: lineNoteOf(line),
    printer: textOf(line['printer']),
    is_children: !!line['is_children'],
    parent: textOf(line['parent']),
    mars: !!line['mars'],
    bekle: !!line['bekle'],
    onden: !!line['onden'],
    ikram: !!line['ikram'],
    cizgi: !!line['cizgi'],
  };
}

/** "Soup, 2 × Tea", for people at the till. */
export const dishNames = (lines: readonly { name: string; count: number; cizgi?: unknown }[]): string =>
  lines
    .filter(({ cizgi }) => !cizgi)
    .map(({ name, count }) => (count === 1 ? name : `${formatAppNumber(count)} × ${name}`))
    .join(', ');

/** Each line once. */
export function collectPrintableOrderItems(lines: readonly LineRecord[]): PrintableOrderItem[] {
  const items = new Map<string, PrintableOrderItem>();
  for (const item of lines.map(mapOrderItemForPrint))
    if (item && !items.has(item.unique_id)) items.set(item.unique_id, item);
  return [...items.values()];
}

/**
 * The lines of each printer, by its name; '' stands for the business's own choice. A divider goes with the lines above it:
 * where none of them is new, nobody prepares anything.
 */
export function groupItemsByPrinter(
  items: readonly PrintableOrderItem[],
  fallbackPrinter: string,
  printersOf = ({ printer }: PrintableOrderItem) => printerNamesIn(printer, []),
): Map<string, PrintableOrderItem[]> {
  const groups = new Map<string, PrintableOrderItem[]>();
  for (const item of items) {
    const names = item.printer ? printersOf(item) : [fallbackPrinter];
    for (const name of new Set(names)) groups.set(name, [...(groups.get(name) ?? []), item]);
  }
  for (const [name, lines] of groups) if (lines.every(({ cizgi }) => cizgi)) groups.delete(name);
  return groups;
}

export type TicketKind = 'order' | 'cancel' | 'change';

/** The lines of one ticket. `aliasOf` knows the kitchen's words for the products of the menu. */
export function ticketLines(
  items: readonly PrintableOrderItem[],
  kind: TicketKind,
  { aliasOf, mergeSame = false }: { aliasOf: (productId: string) => string; mergeSame?: boolean },
): OrderTicketItem[] {
  const lines = items.map((item) => ({
    name: kind === 'change' ? item.name : item.urun_alias || aliasOf(item._id) || item.name,
    qty: item.count,
    modifiers: modifiersOf(item, kind),
    ...dishWords([item.note], item.detailLines),
    cizgi: item.cizgi,
    ikram: item.ikram,
  }));
  return mergeSame ? mergeSameOrderTicketLines(items, lines) : lines;
}

function modifiersOf({ onden, bekle, mars, ikram }: PrintableOrderItem, kind: TicketKind): string[] {
  if (kind === 'change') return ['DEGISIKLIK'];
  const badges = kind === 'order' ? [onden && 'ONDEN', bekle && 'BEKLET', mars && 'MARS'] : [];
  return [...badges, ikram && receiptText('IKRAM')].filter((badge) => badge !== false);
}

/** Like lines as one, where the first stands; what belongs to a combination stays beside it. */
function mergeSameOrderTicketLines(
  items: readonly PrintableOrderItem[],
  lines: readonly OrderTicketItem[],
): OrderTicketItem[] {
  const mothers = new Set(items.map(({ parent }) => parent).filter(Boolean));
  const known = new Map<string, OrderTicketItem>();
  const merged: OrderTicketItem[] = [];
  for (const [i, line] of lines.entries()) {
    const { _id, unique_id, cizgi, is_children, parent } = items[i];
    const isAlone = !cizgi && !is_children && !parent && !mothers.has(unique_id);
    const key = JSON.stringify([
      _id,
      line.name,
      line.modifiers,
      line.note,
      line.ikram,
      line.detailLines,
      line.choices,
    ]);
    const same = isAlone ? known.get(key) : undefined;
    if (same) same.qty = Number(((same.qty ?? 0) + (line.qty ?? 0)).toFixed(3));
    else {
      const first = { ...line };
      merged.push(first);
      if (isAlone) known.set(key, first);
    }
  }
  return merged;
}
