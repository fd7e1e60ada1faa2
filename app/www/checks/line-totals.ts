import { roundMoney } from '../core/formats/round-money';
import { amountOf, firstPresent, textOf } from '../core/records/server-record';
import type { Adisyon } from './adisyon';
import type { ExemptionType } from './discount';
import { isItemIkram } from './line-flags';
import { LineRecord } from './line-record';

/** What the sums read of a line, whether the server has it or not. */
export type PricedLine = LineRecord & {
  count: number;
  /** Of one unit, or of the whole line with `multiple_item`. */
  price: number;
  multiple_item?: boolean;
  total_price?: number;
  god_price?: number;
  canceled?: boolean;
  deleted?: boolean;
  is_paid?: boolean;
  paid?: boolean;
  cizgi?: boolean;
  /** Not yet saved on the server. */
  new?: boolean;
  /** When the server said yes, as long as no later reading of the desk has shown the line. */
  sent_at?: number;
};

/** A cash register takes nothing for nothing. */
export const GIFT_PRICE = 0.01;

/** What a line costs now, before any discount on the whole check. */
export function getItemLineTotal(line: PricedLine): number {
  return (isSummedUp(line) ? line.total_price : undefined) ?? roundMoney(currentLineTotal(line));
}

/** What a line would cost at list price. */
export function getItemLineTotalOriginal(line: PricedLine): number {
  return (isSummedUp(line) ? line.god_price : undefined) ?? roundMoney(originalLineTotal(line));
}

/** A saved line when it was read, several in one row when they came together. The count of a new one still changes. */
const isSummedUp = (line: PricedLine): boolean => !line.new || !!line.multiple_item;

/** What a unit cost before it went on the house. */
export const priceBeforeTreat = (line: PricedLine): number =>
  amountOf(firstPresent(line, 'old_price', 'price_orj'));

/** Not rounded. A line without a price keeps the total that it came with. */
export function currentLineTotal(line: PricedLine): number {
  if (isItemIkram(line)) return 0;
  if (line.multiple_item) return line.price;
  return line.price > 0 ? line.price * line.count : (line.total_price ?? 0);
}

/** Not rounded. */
export function originalLineTotal(line: PricedLine): number {
  if (isItemIkram(line)) return priceBeforeTreat(line) * line.count;
  const listPrice = amountOf(line['price_orj']);
  if (!listPrice) return currentLineTotal(line);
  return line.multiple_item ? listPrice : listPrice * line.count;
}

/** The part of a price that is VAT. */
export function vatShare(line: PricedLine): number {
  const rate = amountOf(firstPresent(line, 'kdv_orj', 'kdv'));
  return rate / (100 + rate);
}

/** What a unit costs with its VAT. The server takes an exemption out of the prices of its lines; in new ones it still is. */
export function priceWithVat(line: PricedLine, check: Exemptable): number {
  const isSaved = !line.new && !line.sent_at;
  return isSaved ? roundMoney(line.price / (1 - savedShare(line, check))) : line.price;
}

/** Whether a saved line costs what was asked for it, VAT included. */
export const isPricedAt = (line: PricedLine, price: number, check: Exemptable): boolean =>
  roundMoney(line.price) === roundMoney(price * (1 - savedShare(line, check)));

type Exemptable = Pick<Adisyon, 'diplomatik_discount'>;

const savedShare = (line: PricedLine, { diplomatik_discount }: Exemptable): number =>
  exemptShare(line, diplomatik_discount?.type ?? null);

/** The part of a price that an exemption takes away. Diplomats pay the VAT of alcohol. */
export function exemptShare(line: PricedLine, exemption: ExemptionType | null): number {
  if (!exemption) return 0;
  if (exemption === 'tevkifat') return vatShare(line) / 2;
  return textOf(line['tip']) === 'Alkollü İçecek' ? 0 : vatShare(line);
}
