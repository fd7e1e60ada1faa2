/*
 * Turns what the server sends about reports, of unknown shape, into typed records that the screens
 * can use without further checks. Each reader first takes the data as a record, then reads field
 * by field, with nested lists going through the small readers for totals, closings and expenses.
 * Where the data is no record at all, most readers give null, while a page of expenses still comes
 * out as a page. Single numbers that are missing mostly become 0, so a sum read here can't tell
 * "nothing" from "not said".
 */
import {
  ServerRecord,
  amountOf,
  isSet,
  listOf,
  numberOf,
  recordOf,
  recordsOf,
  textOf,
} from '../core/records/server-record';
import { PayLine, ReportReceipt } from './report-receipt';

/** The figures of a range of days. */
export interface ReportsSummary {
  payment_totals: readonly PaymentTotal[];
  room_breakdown: readonly RoomBreakdown[];
  /** Without what was written on accounts. */
  grand_total_excl_cari: number;
  total_adisyon: number;
  daily_breakdown: readonly DayEntry[];
}

/** `index` is the payment method, or `ON_ACCOUNT`. */
export type PaymentTotal = Omit<PayLine, 'amount'> & { total: number };

/** Rooms are told apart by their names. */
export interface RoomBreakdown {
  room_name: string;
  total: number;
  payment_totals: readonly PaymentTotal[];
}

export interface DayEntry {
  /** Such as "2026-03-31". */
  date: string;
  total: number;
  adisyon_count: number;
  is_closed: boolean;
  pay_totals: readonly PaymentTotal[];
  /**
   * A list, because the type allows a day to be ended several times or not at all.
   */
  closings: readonly DayClosing[];
}

/** Somebody ended the day; `kasadevri` is the cash that was handed over then. */
export interface DayClosing {
  gunluk_id: string;
  closed_at: string;
  closed_by: string;
  total: number;
  pay_totals: readonly PaymentTotal[];
  kasadevri: number;
  kasadevri_by: string;
  kasadevri_at: string;
  kasadevri_reason: string;
}

/** How a check was paid, as somebody has corrected it. */
export type PaysUpdate = Pick<ReportReceipt, 'pays' | 'pays_updated_at' | 'pays_updated_by'>;

/** Money that was paid out of the till. */
export interface Gider {
  _id: string;
  /** What it was for; '' when nobody said. */
  gider: string;
  aciklama: string;
  fiyat: number;
  user: string;
  created_at: string;
}

/**
 * One page of the expenses of a range. The sums cover the whole range while `items` may hold a
 * part of it, so they can't be worked out again from `items` as long as `has_more` is set.
 */
export interface GiderPage {
  items: readonly Gider[];
  has_more: boolean;
  /** Of the whole range, as are the next two. */
  total_fiyat: number;
  total: number;
  gun_sayisi: number;
}

export interface ProductSalesReport {
  products: readonly { name: string; avg_price: number; qty: number; amount: number }[];
  total_qty: number;
  total_amount: number;
  date_from: string;
  date_to: string;
}

/**
 * Gives null where the data is no record, so that the caller can tell an unusable answer from a
 * range without sales, whose `total_adisyon` is 0.
 */
export function readSummary(data: unknown): ReportsSummary | null {
  const summary = recordOf(data);
  return (
    summary && {
      payment_totals: readTotals(summary['payment_totals']),
      room_breakdown: recordsOf(summary['room_breakdown']).map((room) => ({
        room_name: textOf(room['room_name']),
        total: money(room['total']),
        payment_totals: readTotals(room['payment_totals']),
      })),
      grand_total_excl_cari: money(summary['grand_total_excl_cari']),
      total_adisyon: amountOf(summary['total_adisyon']),
      daily_breakdown: recordsOf(summary['daily_breakdown']).map((day) => ({
        date: textOf(day['date']),
        total: money(day['total']),
        adisyon_count: amountOf(day['adisyon_count']),
        is_closed: isSet(day['is_closed']),
        pay_totals: readTotals(day['pay_totals']),
        closings: recordsOf(day['closings']).map(readClosing),
      })),
    }
  );
}

const readClosing = (closing: ServerRecord): DayClosing => ({
  gunluk_id: textOf(closing['gunluk_id']),
  closed_at: textOf(closing['closed_at']),
  closed_by: textOf(closing['closed_by']),
  total: money(closing['total']),
  pay_totals: readTotals(closing['pay_totals']),
  kasadevri: money(closing['kasadevri']),
  kasadevri_by: textOf(closing['kasadevri_by']),
  kasadevri_at: textOf(closing['kasadevri_at']),
  kasadevri_reason: textOf(closing['kasadevri_reason']),
});

/**
 * A total without a method number gets the index -1. It can't become 0, because 0 is a payment
 * method of its own.
 */
const readTotals = (list: unknown): readonly PaymentTotal[] =>
  recordsOf(list).map(({ index, label, total }) => ({
    index: numberOf(index) ?? -1,
    label: textOf(label),
    total: money(total),
  }));

/** The server stores what it was sent, and names the payment methods by their numbers alone. */
export function readPaysUpdate(data: unknown, sent: readonly PayLine[]): PaysUpdate | null {
  // `pays` comes as an object with the method numbers as keys. If {"4": 120} comes back after a
  // line with index 4 and label "Havale" was sent, the result is one line with index 4, "Havale"
  // and 120. A number that wasn't sent, such as 7, is labelled "#7".
  const update = recordOf(data);
  const pays = recordOf(update?.['pays']);
  if (!update || !pays) return null;
  const labels = new Map(sent.map(({ index, label }) => [index, label]));
  return {
    pays: Object.keys(pays)
      .map(Number)
      .sort((one, other) => one - other)
      .map((index) => ({ index, label: labels.get(index) ?? `#${index}`, amount: money(pays[index]) })),
    pays_updated_at: textOf(update['pays_updated_at']),
    pays_updated_by: textOf(update['pays_updated_by']),
  };
}

/**
 * An expense without an `_id` can't be addressed again, for example to delete it, so it becomes
 * null and readGiderPage leaves it out.
 */
export function readGider(value: unknown): Gider | null {
  const record = recordOf(value);
  if (!record || !textOf(record['_id'])) return null;
  const text = (field: string) => textOf(record[field]);
  return {
    _id: text('_id'),
    gider: text('gider'),
    aciklama: text('aciklama'),
    fiyat: money(record['fiyat']),
    user: text('user'),
    created_at: text('created_at'),
  };
}

/**
 * The sums are taken as the server tells them, not added up from the rows, so a row that is left
 * out here still counts in them.
 */
export function readGiderPage(data: unknown): GiderPage {
  const page = recordOf(data);
  return {
    items: listOf(page?.['items'])
      .map(readGider)
      .filter((gider) => gider !== null),
    has_more: isSet(page?.['has_more']),
    total_fiyat: money(page?.['total_fiyat']),
    total: amountOf(page?.['total']),
    gun_sayisi: amountOf(page?.['gun_sayisi']),
  };
}

/**
 * Quantities go through `money` as well, for its 0 in place of a missing number.
 */
export function readProductSales(data: unknown): ProductSalesReport | null {
  const sales = recordOf(data);
  return (
    sales && {
      products: recordsOf(sales['products']).map((product) => ({
        name: textOf(product['name']),
        avg_price: money(product['avg_price']),
        qty: money(product['qty']),
        amount: money(product['amount']),
      })),
      total_qty: money(sales['total_qty']),
      total_amount: money(sales['total_amount']),
      date_from: textOf(sales['date_from']),
      date_to: textOf(sales['date_to']),
    }
  );
}

/**
 * Stands below its callers, which works because they run after the whole module has been loaded.
 * Calling one of them at the top level above this line would throw.
 */
const money = (value: unknown): number => numberOf(value) ?? 0;
