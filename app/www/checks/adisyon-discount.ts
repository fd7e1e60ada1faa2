import { amountOf, firstPresent, numberOf, recordOf, textOf } from '../core/records/server-record';

/** A discount on the whole check. */
export interface AdisyonDiscount {
  /** "percent", or any other kind for an amount. */
  type: string;
  amount: number;
  /** The new total that an amount discount has set; 0 for none. */
  t: number;
  [field: string]: unknown;
}

/** VAT exemptions of diplomats, and tax withheld: they change how the lines count, and are no discount. */
const EXEMPTIONS = ['diplomatik', 'tevkifat'];

export const kindOf = (value: unknown): string => {
  const record = recordOf(value);
  return textOf(record?.['type']) || textOf(record?.['discount_type']);
};

export const isExemption = (value: unknown): boolean => EXEMPTIONS.includes(kindOf(value));

export function readDiscount(value: unknown): AdisyonDiscount | null {
  const record = recordOf(value);
  const type = kindOf(value);
  if (!record || !type || isExemption(value)) return null;
  const amount = numberOf(firstPresent(record, 'amount', 'discount', 'value', 'yuzde'));
  return {
    ...record,
    type: type === '%' ? 'percent' : type,
    amount: amountOf(amount),
    t: amount === null ? 0 : amountOf(record['t']),
  };
}

/** What is left of the lines' sum. Lines excluded from discounts count only against an amount. */
export function applyDiscount(discount: AdisyonDiscount, total: number, discountable: number): number {
  const { type, amount, t } = discount;
  if (type === 'percent') return total - (discountable * Math.min(amount, 100)) / 100;
  return t > 0 && !keepsItsAmount(discount) ? Math.min(total, t) : total - amount;
}

/** The welcome gift and a meal right are worth their amount, whatever is ordered after them. */
function keepsItsAmount(discount: AdisyonDiscount): boolean {
  const reason = textOf(firstPresent(discount, 'why', 'reason', 'neden')).toLocaleLowerCase('tr');
  return reason === 'hoşgeldin' || reason === 'kampo ödemesi';
}
