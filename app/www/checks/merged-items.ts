import { roundMoney } from '../core/formats/round-money';
import { listOf, textOf } from '../core/records/server-record';
import { AdisyonItem, isActive } from './adisyon-item';
import { countOf, isItemIkram, lineNoteOf } from './line-flags';
import { PricedLine, getItemLineTotal, getItemLineTotalOriginal, priceBeforeTreat } from './line-totals';

/** Several like lines shown as one; it names the lines that it stands for. */
export interface MergedLine {
  price: number;
  count: number;
  total_price: number;
  god_price: number;
  multiple_item: boolean;
  unique_ids: string[];
  order_item_indices: number[];
  /** The guests to whom the lines belong, when the check is split by persons. */
  musteris: unknown[];
  note: string;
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
  return [...[...groups.values()].map(mergeLines), ...items.filter(({ cizgi }) => cizgi)];
}

/** The first line stands for all. At several prices the row shows what one costs on average. */
export function mergeLines<Line extends PricedLine>(lines: readonly Line[]): Line & MergedLine {
  const [first] = lines;
  const count = Number(sum(lines, countOf).toFixed(3));
  const total_price = roundMoney(sum(lines, getItemLineTotal));
  const prices = new Set(lines.map((line) => getMergedGroupingPrice(line).toFixed(4)));
  return {
    ...first,
    price: prices.size > 1 ? roundMoney(total_price / count) : getMergedGroupingPrice(first),
    multiple_item: true,
    count,
    total_price,
    god_price: roundMoney(sum(lines, getItemLineTotalOriginal)),
    order_item_indices: unique(lines.map((line) => line['_order_item_index'] as number)),
    unique_ids: unique(
      lines.flatMap((line) => [line['unique_id'], ...listOf(line['unique_ids'])]).map(textOf),
    ),
    musteris: unique(lines.flatMap((line) => [line['musteri'], ...listOf(line['musteris'])])),
    note: unique(lines.map(lineNoteOf)).join('\n'),
  };
}

/** A treat is grouped by what it would have cost. */
function getMergedGroupingPrice(line: PricedLine): number {
  return isItemIkram(line) ? priceBeforeTreat(line) || line.price : line.price || priceBeforeTreat(line);
}

const sum = <Line>(lines: readonly Line[], amount: (line: Line) => number): number =>
  lines.reduce((total, line) => total + amount(line), 0);

/** Each once, without the empty ones; 0 is a value. */
const unique = <T>(values: T[]): T[] => [...new Set(values.filter((value) => value || value === 0))];
