import { BasketItem } from '../basket/basket-item';
import { isItemBekle, isItemIkram, isItemMars, isItemOnden, lineNoteOf } from '../checks/line-flags';
import { getItemLineTotal, getItemLineTotalOriginal } from '../checks/line-totals';
import { portionOf } from '../checks/options/alternates';
import { cloneIlaveler, resolveItemDeleteitems, resolveItemEklenenler } from '../checks/options/ilaveler';
import { ProductSorgu, cloneList } from '../checks/options/option-records';
import { buildSorguNote } from '../checks/options/sorgus';
import { roundMoney } from '../core/formats/round-money';
import { ServerRecord, amountOf, textOf } from '../core/records/server-record';

/** The fields that travel with a new line as it holds them. */
const carried = [
  'kdv',
  'printer',
  'is_ilave',
  'not_discount',
  'not_servisucreti',
  'musteri',
  'parent',
  'is_mother_item',
  'is_meal_item',
  'is_meal',
  'recete',
  'online_paid',
  'price_orj',
  // Whoever edits the line later has to know that its price was typed.
  'old_price',
  'changed_price',
  'kdv_orj',
  'cizgi',
] as const;

/** A new line for a check that is open already. Null for one that the server could not place. */
export function mapToDeskItem(line: BasketItem): ServerRecord | null {
  const is_children = !!(line.is_children || line.parent);
  if (!line._id || !line.unique_id || !amountOf(line.count) || (is_children && !line.parent)) return null;
  const alternate = portionOf(line);
  const prize_id = textOf(line['prize_id']);
  return {
    ...Object.fromEntries(carried.map((field) => [field, line[field]])),
    _id: line._id,
    name: line.name,
    category: textOf(line['category']),
    price: amountOf(line.price),
    count: line.count,
    unique_id: line.unique_id,
    note: lineNoteOf(line) || undefined,
    is_children,
    mars: isItemMars(line),
    bekle: isItemBekle(line),
    onden: isItemOnden(line),
    ikram: isItemIkram(line),
    ikram_note: textOf(line['ikram_note']) || undefined,
    ...optionsOf(line),
    sorgus: cloneList(line['sorgus']),
    sorgu_note: buildSorguNote(cloneList<ProductSorgu>(line['sorgus'])) || undefined,
    alternates: cloneList(line['alternates']),
    alternate,
    selected_alternate: alternate,
    ...(prize_id && { prize_id, punch_gift: true }),
  };
}

/** A line of the first order, which goes out whole. What only this till needs stays here. */
export function buildOrderPayloadItem(line: BasketItem, staff: string): ServerRecord {
  if (line.cizgi) return line;
  return {
    ...line,
    is_under_way: undefined,
    user: line.user ?? { name: staff },
    ...optionsOf(line),
    total_price: roundMoney(getItemLineTotal(line)),
    god_price: roundMoney(getItemLineTotalOriginal(line)),
  };
}

const optionsOf = (line: BasketItem): ServerRecord => ({
  ilaveler: cloneIlaveler(line['ilaveler']),
  eklenenler: resolveItemEklenenler(line),
  deleteitems: resolveItemDeleteitems(line),
});
