import { recordId } from '../core/records/record-id';
import { textOf } from '../core/records/server-record';
import { isActive } from './adisyon-item';
import { isDivider, isGift, isItemIkram } from './line-flags';
import { PricedLine } from './line-totals';
import { mergeLines } from './merged-items';

/** A line as the basket lists it, or several lines of one product in one row. */
export type DisplayBasketItem<Line extends PricedLine> = Line & {
  /** Only a row that stands for several lines has one. */
  _merge_group_key?: string;
};

export interface BasketLook {
  /** The server shows like products of this check as one. */
  isDeskMerged: boolean;
  /** The business wants like products in one row. */
  sameProductMerge: boolean;
}

/**
 * The basket as it is listed. What was sent and what was not never share a row: one sees what is new, and can still
 * change it.
 */
export function displayBasket<Line extends PricedLine>(
  lines: readonly Line[],
  { isDeskMerged, sameProductMerge }: BasketLook,
): readonly DisplayBasketItem<Line>[] {
  if (!isDeskMerged && !sameProductMerge) return lines;
  const rows = new Map<Line | string, Line[]>();
  let course = 0;
  for (const line of lines) {
    // A merged check has no order any more: its dividers part nothing, and what was paid stands on the paid tab.
    if (isDeskMerged && !line.new && !isActive(line)) continue;
    if (isDivider(line)) course++;
    const mayMerge = isActive(line) && (sameProductMerge || !line.new);
    const product = mayMerge ? getMergedBasketGroupKey(line) : '';
    const key = product ? [product, line.new ? 'new' : 'sent', course].join('::') : line;
    rows.set(key, [...(rows.get(key) ?? []), line]);
  }
  return [...rows].map(([key, group]) =>
    group.length > 1 ? { ...mergeLines(group), _merge_group_key: String(key) } : group[0],
  );
}

/** Lines with the same key are one product at any price; '' for what stands alone, such as a loyalty gift. */
function getMergedBasketGroupKey(line: PricedLine): string {
  if (isDivider(line) || isGift(line)) return '';
  const name = textOf(line['name']).toLocaleLowerCase('tr');
  return [recordId(line), name, isItemIkram(line) ? 'ikram' : 'paid'].join('::');
}
