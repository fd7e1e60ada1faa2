/*
 * Opens, hands over and closes business days as far as the till asks for it, and answers questions
 * about them. Sales figures are worked out anew from receipts and expenses at each request, mostly
 * by the helpers in `sales-figures.ts`; what is stored here are handovers, corrections, expenses
 * and the closing mark. Requests by date are first turned into business days through `daysIn`, and
 * the longer lists are cut by `pageOf`.
 */
import { dateOf, openDay, type BusinessDay, type Expense } from '../business-days.ts';
import type { Business } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { cents, sum } from '../checks.ts';
import { newId } from '../ids.ts';
import type { Fields, Receipt } from '../records.ts';
import { Refusal } from '../refusal.ts';
import {
  cashForDebts,
  closedCheck,
  dayRecord,
  partsSold,
  productSales,
  saleOf,
  summaryOf,
} from '../sales-figures.ts';
import { hasOpenCheck } from './saloon.ts';

/** Business days and their figures, all from what was sold here. */
export const reports: Routes<BusinessCall> = {
  'POST /rest/end_day': ({ business, body, announce }) => {
    const isOpen = business.saloons.some(({ desks }) => desks.some(hasOpenCheck));
    const mayNot = business.rest.settings['acik_masa_varsa_gunsonu_alma'];
    // An open check stops the closing only if the setting is on and the till asks for enforcement;
    // otherwise the day ends with tables still open.
    if (isOpen && mayNot && body['enforce_open_table'] === true) throw new Refusal('ACIK_MASA_VAR');
    const day = business.days.at(-1);
    if (!day || day.closed_at) throw new Refusal('GUNSONU_YAPILACAK_VERI_YOK');
    const { name, email } = (body['personnel'] ?? {}) as { name?: string; email?: string };
    // `closed_at` is what ends the day: a second closing is refused, `kasa_durumu` passes the day
    // over, and `daily_report` begins to serve it.
    Object.assign(day, { closed_at: new Date().toISOString(), closed_by: name ?? email });
    // Check numbers start again with the next day.
    business.checkNumber = 0;
    announce('gunsonu_print', { gunluk_id: day._id, rest_id: business.rest._id });
    return { daily: dayRecord(business, day), gunluk_id: day._id };
  },

  /** The cash in the till since the last handover. */
  'GET /rest/kasa_durumu': ({ business }) => {
    // There may be no open day, for instance right after a closing; the figures are then zero and
    // only the carried sum remains.
    const day = business.days.findLast(({ closed_at }) => !closed_at);
    const now = cashOf(business, day);
    // The snapshot from the last handover is subtracted from the day's running totals. With 1000
    // in cash at the handover and 1050 now, `nakit` is 50.
    const before = day?.handedOver ?? { nakit: 0, gider_total: 0 };
    const nakit = cents(now.nakit - before.nakit);
    const gider_total = cents(now.gider_total - before.gider_total);
    // A day without a handover of its own starts from the last one made on an earlier day.
    const kasadevri = Number(day?.handover?.['kasadevri'] ?? carriedOver(business));
    return { nakit, gider_total, kasadevri, beklenen_nakit: cents(nakit - gider_total + kasadevri) };
  },

  'POST /rest/kasa_devri': ({ business, body }) => {
    const { name, email } = (body['personnel'] ?? {}) as { name?: string; email?: string };
    const day = openDay(business);
    // Keeps the totals so far as the new starting point; a second handover on the same day
    // replaces both this snapshot and the record below.
    day.handedOver = cashOf(business, day);
    day.handover = {
      kasadevri: Number(body['tutar']),
      kasadevri_by: name ?? email,
      kasadevri_at: new Date().toISOString(),
      kasadevri_reason: body['sebep'] || undefined,
    };
    return {};
  },

  'GET /reports/summary': ({ business, query }) => summaryOf(business, daysIn(business, query)),

  'GET /reports/daily_report/:day': ({ business, path }) => {
    const day = business.days.find(({ _id }) => _id === path['day']);
    if (!day?.closed_at) throw new Refusal('daily report not found');
    return { daily: dayRecord(business, day), gunluk_id: day._id };
  },

  'GET /reports/product_sales': ({ business, query }) => {
    const { gunluk_id, date_from, date_to } = query;
    // A day's id takes precedence over the dates; an unknown id leaves no days to count.
    const days = gunluk_id ? business.days.filter(({ _id }) => _id === gunluk_id) : daysIn(business, query);
    return { ...productSales(business, days), date_from, date_to };
  },

  /** The latest first. */
  'GET /reports/receipts': ({ business, query }) => {
    // Turned round before the cut, so that page 1 holds the latest. A row is all parts of one
    // check, so a check paid in two parts takes one place on the page.
    const { rows, has_more } = pageOf(partsSold(business, daysIn(business, query)).reverse(), query);
    return { items: rows.map((parts) => closedCheck(business, saleOf(parts))), has_more };
  },

  /** The money was taken otherwise than somebody had typed. */
  'PATCH /reports/receipts/:receipt/pays': ({ business, path, body }) => {
    const receipt = business.receipts.find(({ _id }) => _id === path['receipt']);
    if (!receipt) throw new Refusal('gelir not found');
    const pays = body['pays'] as Receipt['pays'];
    const pays_updated_at = new Date().toISOString();
    const pays_updated_by = body['updated_by'];
    // The correction stands beside the receipt's own `pays`, which this call leaves as they were
    // booked.
    Object.assign(receipt, { corrected_pays: pays, pays_updated_at, pays_updated_by });
    return { pays, pays_updated_at, pays_updated_by };
  },

  /** Files a closed check with the tax office, through the firm that keeps the business's books. */
  'POST /ticari_one/create_e_adisyon': ({ business, body }) => {
    const receipt = business.receipts.find(({ _id }) => _id === body['gelir_id']);
    if (!receipt) throw new Refusal('gelir not found');
    if (receipt['e_adisyon']) throw new Refusal('Bu adisyon zaten gönderildi.');
    // This mark is what makes a second filing of the same check fail.
    receipt['e_adisyon'] = true;
    return {};
  },

  /** The latest first. */
  'GET /reports/giders': ({ business, query }) => {
    // An expense belongs to the business day it was entered in, not to the date of `created_at`:
    // one noted at 00:40 counts for the day still open.
    const ids = new Set(daysIn(business, query).map(({ _id }) => _id));
    // `filter` makes a new array, so reversing it leaves the stored order alone.
    const expenses = business.expenses.filter(({ day_id }) => ids.has(day_id)).reverse();
    // Only the rows are cut to a page; the totals below cover all expenses of the range.
    const { rows, has_more } = pageOf(expenses, query);
    // Both ends count: 1 to 3 March is two days apart, plus one makes 3. These are calendar days
    // asked for, not business days found.
    const length = Date.parse(query['date_to'] ?? '') - Date.parse(query['date_from'] ?? '');
    return {
      items: rows,
      has_more,
      total_fiyat: cents(sum(expenses.map(({ fiyat }) => fiyat))),
      total: expenses.length,
      gun_sayisi: Math.round(length / 86_400_000) + 1,
    };
  },

  'POST /reports/giders': ({ business, body }) => {
    const { gider, aciklama, user_name: user } = body;
    const fiyat = Number(body['fiyat']);
    // Written as a negation so that NaN, from a price that is no number, is refused as well.
    if (!aciklama || !(fiyat > 0)) throw new Refusal('aciklama and fiyat are required');
    const created_at = new Date().toISOString();
    const expense: Expense = {
      _id: newId(),
      day_id: openDay(business)._id,
      gider,
      aciklama,
      fiyat,
      user,
      created_at,
    };
    business.expenses.push(expense);
    return expense;
  },

  'DELETE /reports/giders/:expense': ({ business, path }) => {
    const position = business.expenses.findIndex(({ _id }) => _id === path['expense']);
    // Without this check, `splice` at -1 would remove the last expense.
    if (position < 0) throw new Refusal('gider not found');
    business.expenses.splice(position, 1);
    return {};
  },
};

/** What has come into the till on a day, and what was paid out of it. */
function cashOf(business: Business, day: BusinessDay | undefined): { nakit: number; gider_total: number } {
  if (!day) return { nakit: 0, gider_total: 0 };
  const { payments, summary } = dayRecord(business, day) as {
    payments: Receipt['pays'];
    summary: { gider_total: number };
  };
  // Cash from sales stands under index 0; money for old debts is no sale of this day and has to be
  // added apart.
  const nakit = cents((payments[0] ?? 0) + cashForDebts(business, day));
  return { nakit, gider_total: summary.gider_total };
}

/** What the last ended day left in the till. */
const carriedOver = ({ days }: Business): unknown =>
  days.findLast(({ handover }) => handover)?.handover?.['kasadevri'] ?? 0;

/** Both dates are included. */
function daysIn({ days }: Business, { date_from = '', date_to = dateOf(new Date()) }: Fields): BusinessDay[] {
  // Plain string comparison is enough, because dates written as 2026-03-05 sort in calendar order.
  return days.filter(({ date }) => date >= String(date_from) && date <= String(date_to));
}

function pageOf<T>(all: readonly T[], query: Fields): { rows: T[]; has_more: boolean } {
  // Missing, zero or unreadable numbers fall back to 10 rows and page 1.
  const limit = Number(query['limit']) || 10;
  const end = (Number(query['page']) || 1) * limit;
  // For page 2 of 10 rows, `end` is 20 and rows 10 to 19 are cut out; there is more only from a
  // 21st row on.
  return { rows: all.slice(end - limit, end), has_more: end < all.length };
}
