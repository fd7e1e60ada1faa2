import { ServerRecord, amountOf, recordOf, textOf } from '../core/records/server-record';

/** "cariUser" buys on account; "callerUser" is known by telephone and has things delivered. */
export type CustomerType = 'callerUser' | 'cariUser';

/** Somebody in the customer book. The server's further fields stay as they came. */
export interface Customer {
  _id: string;
  customerType: CustomerType;
  /** First name and last name. */
  ad: string;
  soyad: string;
  /** Both; '' for a company. */
  name: string;
  tel: string;
  /** "tuzel" for a company, "gercek" for a person. */
  musteri_tipi: string;
  /** The company. */
  sirket: string;
  total_orders: number;
  /** What was paid, and what is open on the account. */
  total_spend: number;
  total_debt: number;
  [field: string]: unknown;
}

/** What the server counts by itself: sent back, it would undo a check that was closed on the account meanwhile. */
export const COUNTED: readonly string[] = ['total_orders', 'total_spend', 'total_debt', 'last_order_date'];

export function readCustomer(value: unknown): Customer | null {
  const record = recordOf(value);
  const _id = textOf(record?.['_id']);
  if (!record || !_id) return null;
  const text = (field: string) => textOf(record[field]);
  const isOnAccount = [text('customerType'), text('customerTypeLabel')].includes('cariUser');
  return {
    ...record,
    _id,
    customerType: isOnAccount ? 'cariUser' : 'callerUser',
    ad: text('ad'),
    soyad: text('soyad'),
    // Older tills wrote a dash for nobody.
    name: text('name') === '-' ? '' : text('name'),
    tel: text('tel') || text('phone'),
    musteri_tipi: text('musteri_tipi'),
    sirket: text('sirket'),
    total_orders: amountOf(record['total_orders']),
    total_spend: amountOf(record['total_spend']),
    total_debt: amountOf(record['total_debt']),
  };
}

/** Older records don't say it. */
export const isInUse = (customer: ServerRecord): boolean => customer['is_active'] !== false;

/** By what people call them; a telephone number when nobody knows more. */
export function customerName({ musteri_tipi, sirket, ad, soyad, name, tel }: Customer): string {
  const company = musteri_tipi === 'tuzel' ? sirket : '';
  return company || `${ad} ${soyad}`.trim() || name || sirket || tel || '-';
}

/** As the server takes it. */
export type CustomerFields = ServerRecord & { _id?: string };
