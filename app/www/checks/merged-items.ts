import { roundMoney } from '../core/formats/round-money';
import { listOf, textOf } from '../core/records/server-record';
import { AdisyonItem, isActive } from './adisyon-item';
import { priceBeforeTreat } from './line-totals';

/** Several like lines of a check shown as one; it names the lines that it stands for. */
export interface MergedItem extends AdisyonItem {
  unique_ids: string[];
  order_item_indices: number[];
  /** The guests to whom the lines belong, when the check is split by persons. */
  musteris: unknown[];
}

/** One line for each product at each price, treats apart; the dividers follow at the end. */
export function buildMergedBasketItems(items: readonly AdisyonItem[]): AdisyonItem[] {
  const groups = new Map<string, AdisyonItem[]>();
  for (const item of items.filter(isActive)) {
    const key = [item._id, item.name, getMergedGroupingPrice(item).toFixed(4), item.ikram].join('::');
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return [...[...groups.values()].map(mergeGroup), ...items.filter(({ cizgi }) => cizgi)];
}

/** A treat is grouped by what it would have cost. */
export function getMergedGroupingPrice(item: AdisyonItem): number {
  return item.ikram ? priceBeforeTreat(item) || item.price : item.price || priceBeforeTreat(item);
}

function mergeGroup(group: AdisyonItem[]): MergedItem {
  const [first] = group;
  return {
    ...first,
    price: getMergedGroupingPrice(first),
    multiple_item: true,
    count: Number(sum(group, (item) => item.count).toFixed(3)),
    total_price: roundMoney(sum(group, (item) => item.total_price)),
    god_price: roundMoney(sum(group, (item) => item.god_price)),
    order_item_indices: unique(group.map((item) => item._order_item_index)),
    unique_ids: unique(group.flatMap((item) => [item.unique_id, ...listOf(item['unique_ids']).map(textOf)])),
    musteris: unique(group.flatMap((item) => [item['musteri'], ...listOf(item['musteris'])])),
    note: unique(group.map((item) => textOf(item['note']) || textOf(item['customer_note']))).join('\n'),
  };
}

const sum = (group: AdisyonItem[], amount: (item: AdisyonItem) => number): number =>
  group.reduce((total, item) => total + amount(item), 0);

/** Each once, without the empty ones; 0 is a value. */
const unique = <T>(values: T[]): T[] => [...new Set(values.filter((value) => value || value === 0))];
