import { ServerRecord, amountOf, isSet, listOf, recordOf } from '../core/records/server-record';
import { KuverDetail, readKuverDetail } from './kuver-detail';
import { AdisyonDiscount, isExemption, kindOf, readDiscount } from './adisyon-discount';
import { AdisyonItem, readAdisyonItem } from './adisyon-item';
import { AdisyonNote, readAdisyonNotes } from './adisyon-note';
import { calculateDeskRemainingTotal } from './remaining-total';

/** The open check of a desk; a free desk has an empty one. Other features' fields stay as the server sent them. */
export interface Adisyon {
  items: readonly AdisyonItem[];
  /** Like lines are shown as one. */
  merged: boolean;
  merged_items: readonly AdisyonItem[];
  discount: AdisyonDiscount | null;
  /** A VAT exemption is on the check; its kind stands in `diplomatik_discount`. */
  diplomatik_discounted: boolean;
  diplomatik_discount: ServerRecord | null;
  note: string;
  notes: readonly AdisyonNote[];
  /** The guests at the table. */
  kuver: number;
  kuver_detay: KuverDetail;
  /** What guests paid from their own phones. */
  online_pays: readonly { amount: number }[];
  /** The check's total as the server keeps it, payments included. */
  total_price: number;
  /** What is still to be paid. */
  remaining_total: number;
  /** The check came without its lines, as rooms may bring it: only its totals count. */
  is_summary: boolean;
  [field: string]: unknown;
}

export function readAdisyon(value: unknown): Adisyon {
  const record = recordOf(value) ?? {};
  const items = readItems(record['items']);
  const adisyon: Adisyon = {
    ...record,
    items,
    merged: isSet(record['merged']),
    merged_items: readItems(record['merged_items']),
    discount: readDiscount(record['discount']),
    diplomatik_discounted: isSet(record['diplomatik_discounted']),
    diplomatik_discount: exemptionOf(record),
    ...readAdisyonNotes(record),
    kuver: amountOf(record['kuver']),
    kuver_detay: readKuverDetail(record['kuver_detay']),
    online_pays: listOf(record['online_pays']).map((pay) => ({
      ...recordOf(pay),
      amount: amountOf(recordOf(pay)?.['amount']),
    })),
    total_price: amountOf(record['total_price']),
    remaining_total: 0,
    is_summary: !!value && !Array.isArray(record['items']),
  };
  adisyon.remaining_total = calculateDeskRemainingTotal(
    adisyon,
    adisyon.is_summary ? adisyon.total_price : undefined,
  );
  return adisyon;
}

/** What a till changes on a check before the server knows. */
export function patchAdisyon(adisyon: Adisyon, patch: Partial<Adisyon>): Adisyon {
  const patched = { ...adisyon, ...patch };
  Object.assign(patched, readAdisyonNotes(patched));
  const isMoney = ['items', 'discount', 'diplomatik_discounted', 'diplomatik_discount', 'online_pays'].some(
    (field) => field in patch,
  );
  return isMoney ? { ...patched, remaining_total: calculateDeskRemainingTotal(patched) } : patched;
}

const readItems = (list: unknown): AdisyonItem[] =>
  listOf(list)
    .map(readAdisyonItem)
    .filter((item) => item !== null);

/** Older checks keep an exemption among the discounts. */
function exemptionOf(record: ServerRecord): ServerRecord | null {
  const { diplomatik_discount: exemption, discount } = record;
  if (kindOf(exemption)) return recordOf(exemption);
  return isExemption(discount) ? recordOf(discount) : null;
}
