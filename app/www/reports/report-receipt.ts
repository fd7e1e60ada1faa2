import {
  ServerRecord,
  amountOf,
  isSet,
  numberOf,
  recordOf,
  recordsOf,
  textOf,
} from '../core/records/server-record';

/** A closed check as the reports list it. Texts are '' and records null where the server says nothing. */
export interface ReportReceipt {
  /** The income record: every correction and cancellation names it. */
  gelir_id: string;
  number: string;
  order_number: string;
  desk_name: string;
  room_name: string;
  /** ISO times. */
  opened_at: string;
  closed_at: string;
  opened_by: string;
  closed_by: string;
  total_price: number;
  /** Before discounts; null when nobody knows. */
  god_price: number | null;
  /** How it was paid, as last corrected. */
  pays: readonly PayLine[];
  pays_updated_at: string;
  pays_updated_by: string;
  /** Closed on a customer's account. */
  cari: boolean;
  cari_user_id: string;
  cari_user_name: string;
  discount: ReceiptDiscount | null;
  /** From VAT: "tevkifat" where tax is withheld, anything else for diplomats. */
  diplomatik_discount: { type: string } | null;
  pavo_payment: PavoPayment | null;
  gmp: IngenicoPayment | null;
  /** Paid by the table's own terminal. */
  has_tsm: boolean;
  pavo_canceled: boolean;
  all_canceled: boolean;
  all_ikram: boolean;
  is_full_discount: boolean;
  /** What a campus purse has paid of it, and whose. */
  kampo: { request_id: string; bakiye_tutar: number; ad: string } | null;
  items: readonly ReportReceiptItem[];
}

export interface PayLine {
  /** The payment method, or `ON_ACCOUNT`. */
  index: number;
  label: string;
  amount: number;
}

export interface ReceiptDiscount {
  /** "percent"; anything else is an amount of money. */
  type: string;
  amount: number;
  why: string;
  user: string;
}

/** `type` or `payment_reference` "gmp" marks a sale on the terminal's own service, at `gmp_ip`. */
export interface PavoPayment {
  type: string;
  payment_reference: string;
  gmp_ip: string;
  serial_no: string;
  order_no: string;
}

export interface IngenicoPayment {
  device_name: string;
  /** The Z report and the number of the fiscal receipt. */
  receipt: { zno: string; fno: string };
}

export interface ReportReceiptItem {
  name: string;
  count: number;
  /** Of one unit. */
  price: number;
  ikram: boolean;
  canceled: boolean;
  eklenenler: readonly { name: string; price: number }[];
  note: string;
  user: string;
}

export function readReportReceipt(value: unknown): ReportReceipt | null {
  const record = recordOf(value);
  if (!record || !textOf(record['gelir_id'])) return null;
  return {
    ...texts(
      record,
      'gelir_id',
      'number',
      'order_number',
      'desk_name',
      'room_name',
      'opened_at',
      'closed_at',
    ),
    ...texts(record, 'opened_by', 'closed_by', 'pays_updated_at', 'pays_updated_by'),
    ...texts(record, 'cari_user_id', 'cari_user_name'),
    total_price: amountOf(record['total_price']),
    god_price: numberOf(record['god_price']),
    pays: readPayLines(record['pays']),
    cari: isSet(record['cari']),
    discount: part(record['discount'], (discount) => ({
      ...texts(discount, 'type', 'why', 'user'),
      amount: amountOf(discount['amount']),
    })),
    diplomatik_discount: part(record['diplomatik_discount'], (exemption) => texts(exemption, 'type')),
    pavo_payment: part(record['pavo_payment'], (sale) =>
      texts(sale, 'type', 'payment_reference', 'gmp_ip', 'serial_no', 'order_no'),
    ),
    gmp: part(record['gmp'], (sale) => ({
      ...texts(sale, 'device_name'),
      receipt: texts(recordOf(sale['receipt']) ?? {}, 'zno', 'fno'),
    })),
    has_tsm: isSet(record['has_tsm']),
    pavo_canceled: isSet(record['pavo_canceled']),
    all_canceled: isSet(record['all_canceled']),
    all_ikram: isSet(record['all_ikram']),
    is_full_discount: isSet(record['is_full_discount']),
    kampo: part(record['kampo'], (purse) => ({
      ...texts(purse, 'request_id', 'ad'),
      bakiye_tutar: amountOf(purse['bakiye_tutar']),
    })),
    items: recordsOf(record['items']).map((item) => ({
      ...texts(item, 'name', 'note', 'user'),
      count: amountOf(item['count']),
      price: amountOf(item['price']),
      ikram: isSet(item['ikram']),
      canceled: isSet(item['canceled']),
      eklenenler: recordsOf(item['eklenenler']).map((added) => ({
        ...texts(added, 'name'),
        price: amountOf(added['price']),
      })),
    })),
  };
}

export const readPayLines = (value: unknown): readonly PayLine[] =>
  recordsOf(value).map((pay) => ({
    ...texts(pay, 'label'),
    index: numberOf(pay['index']) ?? -1,
    amount: numberOf(pay['amount']) ?? 0,
  }));

function texts<Field extends string>(record: ServerRecord, ...fields: Field[]): Record<Field, string> {
  return Object.fromEntries(fields.map((field) => [field, textOf(record[field])])) as Record<Field, string>;
}

const part = <T>(value: unknown, read: (record: ServerRecord) => T): T | null => {
  const record = recordOf(value);
  return record && read(record);
};
