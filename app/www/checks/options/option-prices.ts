import { roundMoney } from '../../core/formats/round-money';
import { amountOf, firstPresent, numberOf, recordOf } from '../../core/records/server-record';
import { LineRecord } from '../line-record';
import { portionOf } from './alternates';
import { ilaveName, normalizeIlaveCollection } from './ilaveler';
import { ProductSorgu, cloneList, receteOf, substituteOf } from './option-records';
import { answersOf } from './sorgus';

export interface PricedOption {
  name: string;
  price: number;
}

/** Everything chosen with a line that changes its price. */
export function getItemExtras(line: LineRecord): PricedOption[] {
  const extras = normalizeIlaveCollection(line['ilaveler']).filter(({ checked }) => checked);
  const answers = cloneList<ProductSorgu>(line['sorgus']).flatMap(answersOf);
  const substitutes = receteOf(line).map(substituteOf);
  return [...extras, ...answers, ...substitutes]
    .map((option) => recordOf(option) ?? {})
    .map((option) => ({ name: ilaveName(option), price: numberOf(option['price']) ?? 0 }))
    .filter(({ price }) => price);
}

/** What one unit costs without its options; the menu's price of today counts where the product is still on it. */
export function resolveComplexItemBasePrice(line: LineRecord, menuProduct?: LineRecord | null): number {
  const known = numberOf(menuProduct?.['price'] ?? firstPresent(line, '_price', 'price_orj'));
  if (known !== null && known >= 0) return known;
  const price = amountOf(line['price']);
  // The price of a portion takes the place of the product's, and says nothing about it.
  if (portionOf(line)) return price;
  const options = getItemExtras(line).reduce((sum, option) => sum + option.price, 0);
  return Math.max(0, roundMoney(price - options));
}
