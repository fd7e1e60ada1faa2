import { roundMoney } from '../core/formats/round-money';
import { Changes, amountOf, isSet, listOf, recordOf } from '../core/records/server-record';
import { AdisyonItem, readAdisyonItem } from './adisyon-item';
import { AdisyonNote, readAdisyonNotes } from './adisyon-note';
import { checkTotals } from './check-totals';
import { AdisyonDiscount, Exemption, readDiscount, readExemption } from './discount';
import { KuverDetail, readKuverDetail } from './kuver-detail';
import type { OrderMoney } from './platforms/order-money';

/** The open check of a desk; a free desk has an empty one. Other features' fields stay as the server sent them. */
export type Adisyon = {
  items: readonly AdisyonItem[];
  /** Like lines are shown as one. */
  merged: boolean;
  merged_items: readonly AdisyonItem[];
  discount: AdisyonDiscount | null;
  /** A VAT exemption is on the check, and in the prices of its lines. */
  diplomatik_discounted: boolean;
  diplomatik_discount: Exemption | null;
  note: string;
  notes: readonly AdisyonNote[];
  /** Of the check, and of its last order; the server gives them. */
  number?: unknown;
  order_number?: unknown;
  /** The guests at the table. */
  kuver: number;
  kuver_detay: KuverDetail;
  /** What guests paid from their own phones. */
  online_pays: readonly { amount: number }[];
  /** Set when a delivery platform has sold the lines, and has marked them. */
  delivery_platform: DeliveryPlatform | null;
  /** What is known of the money for a platform's order. */
  order_money: OrderMoney | null;
  /** What is still owed as the server keeps it: the payments of guests are off already. */
  total_price: number;
  /** What is still to be paid. */
  remaining_total: number;
  /** The check came without its lines, as rooms may bring it: only its totals count. */
  is_summary: boolean;

  // What the server keeps beside it, as it came; whoever asks for such a field reads it. A new one is named here.
  adisyon_number?: unknown;
  avans?: unknown;
  closed_at?: unknown;
  date?: unknown;
  deliveryhero?: unknown;
  god_price?: unknown;
  luser_id?: unknown;
  luser_tel?: unknown;
  order_code?: unknown;
  reztoran_odeme?: unknown;
  tablino_number?: unknown;
  total_kdv?: unknown;
  tsm_no?: unknown;
};

export interface DeliveryPlatform {
  /** What the platform took off its order; null when nobody can tell it from a discount that was given here. */
  discount: number | null;
}

export function readAdisyon(
  value: unknown,
  delivery_platform: DeliveryPlatform | null = null,
  order_money: OrderMoney | null = null,
): Adisyon {
  const record = recordOf(value) ?? {};
  const items = readItems(record['items']);
  const adisyon: Adisyon = {
    ...record,
    items,
    merged: isSet(record['merged']),
    merged_items: readItems(record['merged_items']),
    discount: readDiscount(record['discount']),
    diplomatik_discounted: isSet(record['diplomatik_discounted']),
    diplomatik_discount: readExemption(record['diplomatik_discount'], record['discount']),
    ...readAdisyonNotes(record),
    kuver: amountOf(record['kuver']),
    kuver_detay: readKuverDetail(record['kuver_detay']),
    online_pays: listOf(record['online_pays']).map((pay) => ({
      ...recordOf(pay),
      amount: amountOf(recordOf(pay)?.['amount']),
    })),
    delivery_platform,
    order_money,
    total_price: amountOf(record['total_price']),
    remaining_total: amountOf(record['total_price']),
    is_summary: !!value && !Array.isArray(record['items']),
  };
  return soldBy(delivery_platform, order_money, adisyon);
}

/** What is left to pay depends on what a platform has taken. */
export function soldBy(
  delivery_platform: DeliveryPlatform | null,
  order_money: OrderMoney | null,
  check: Adisyon,
): Adisyon {
  const adisyon = { ...check, delivery_platform, order_money };
  return { ...adisyon, remaining_total: checkTotals(adisyon).remainingTotal };
}

/** What a till changes on a check before the server knows. */
export function patchAdisyon(adisyon: Adisyon, patch: Changes<Adisyon>): Adisyon {
  const patched = { ...adisyon, ...patch };
  Object.assign(patched, readAdisyonNotes(patched));
  const isMoney = ['items', 'discount', 'diplomatik_discounted', 'diplomatik_discount', 'online_pays'].some(
    (field) => field in patch,
  );
  if (!isMoney) return patched;
  // The server's own total is one of before.
  const { netTotal, qrOnlinePaid, remainingTotal } = checkTotals({ ...patched, total_price: 0 });
  const total_price = Math.max(0, roundMoney(netTotal - qrOnlinePaid));
  return { ...patched, total_price, remaining_total: remainingTotal };
}

const readItems = (list: unknown): AdisyonItem[] =>
  listOf(list)
    .map(readAdisyonItem)
    .filter((item) => item !== null);
