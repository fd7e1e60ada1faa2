import { idsOnCheck } from '../../basket/saved-lines';
import { Adisyon, readAdisyon } from '../../checks/adisyon';
import { AdisyonItem, readAdisyonItem } from '../../checks/adisyon-item';

/** A check as it was read right before its payment: what had been ordered, and all that its sums need. Stored with the payment. */
export interface CheckReading {
  /** Those of all lines, paid ones included: whatever else turns up was ordered later. */
  readonly lineIds: readonly string[];
  readonly check: Pick<Adisyon, (typeof checkFields)[number]>;
}

const checkFields = [
  'items',
  'discount',
  'diplomatik_discounted',
  'diplomatik_discount',
  'online_pays',
  'delivery_platform',
  'total_price',
] as const;

const lineFields = [
  '_id',
  'unique_id',
  'name',
  'count',
  'price',
  'price_orj',
  'total_price',
  'multiple_item',
  'ikram',
  'is_ikram',
  'canceled',
  'deleted',
  'is_paid',
  'paid',
  'cizgi',
  'not_discount',
  'kdv',
  'kdv_orj',
  'tip',
] as const satisfies readonly (keyof AdisyonItem)[];

export const readingOf = (adisyon: Adisyon): CheckReading => ({
  lineIds: [...new Set(idsOnCheck(adisyon))].filter(Boolean),
  check: { ...pick(adisyon, checkFields), items: adisyon.items.map((item) => pick(item, lineFields)) },
});

export const checkOf = ({ check }: CheckReading): Adisyon => ({
  ...readAdisyon(null),
  ...check,
  items: check.items.map(readAdisyonItem).filter((item) => item !== null),
});

/** A line has many more fields, and the device little space: what is not set is not kept. */
const pick = <T extends object, K extends keyof T>(record: T, fields: readonly K[]): T =>
  Object.fromEntries(
    fields.map((field) => [field, record[field]]).filter(([, value]) => value || value === 0),
  ) as T;
