/*
 * Fills a business with closed checks for the current month, and for at least a week, by writing
 * its days and receipts. Days are made first, because the receipts take their day ids from them by
 * index. One counter runs through the sales of all days, and remainders of it decide table,
 * dishes, discount, customer and payment, so there is no chance involved. Sales on account also
 * raise the customer's debt, so a second run on the same business would add it again.
 */
import { dateOf, type BusinessDay } from '../business-days.ts';
import type { Business } from '../business.ts';
import { cents, sum } from '../checks.ts';
import { idOf } from '../ids.ts';
import { onAccount } from '../payment-names.ts';
import type { Fields, Line, Product, Receipt } from '../records.ts';

const hour = 3_600_000;
/** Reports look back so far, also when a month has just begun. */
const WEEK = 7;
const CHECKS_A_DAY_BEFORE = 16;

/**
 * Sells `count` checks from the first day of this month until now, as a busy house does it, and some before where that is
 * less than a week.
 */
export function sellPastMonth(business: Business, count: number, now = new Date()): void {
  const dates = datesUntil(now);
  const products = business.menus.flatMap(({ sub_categories }) =>
    sub_categories.flatMap((category) => category.products),
  );
  const today = dates.at(-1)!;
  const monthLength = Number(today.slice(8));
  // Rounding the running total, not the daily share, makes the month add up to exactly count: 100
  // checks over 3 days give 33, 33 and 34.
  const soldUntil = (day: number) => Math.floor((count * day) / monthLength);
  let sales = 0;
  business.days = dates.map((date) => dayOf(date, date === today));
  business.receipts = dates.flatMap((date, i) => {
    // The last guests leave after midnight.
    const end = date === today ? now.getTime() : Date.parse(`${date}T23:59+03:00`) + hour / 2;
    // Sales fill the last twelve hours, or less when today is younger than that, so no check of
    // today closes before midnight.
    const length = Math.min(12 * hour, end - Date.parse(`${date}T00:00+03:00`));
    // Negative for days before this month: on the 3rd, the week's first four dates give -4 to -1.
    const day = i - dates.length + monthLength;
    const sold = day < 0 ? CHECKS_A_DAY_BEFORE : soldUntil(day + 1) - soldUntil(day);
    return Array.from({ length: sold }, (_, n) => {
      // The first check closes at the start of the span and the last one a step before its end.
      const closedAt = end - ((sold - n) * length) / sold;
      const check = { day_id: business.days[i]!._id, number: n + 1 };
      return sale(business, products, sales++, check, closedAt);
    });
  });
}

function datesUntil(now: Date): string[] {
  const length = Math.max(WEEK, Number(dateOf(now).slice(8)));
  return Array.from({ length }, (_, i) => dateOf(new Date(now.getTime() - (length - 1 - i) * 24 * hour)));
}

function dayOf(date: string, isOpen: boolean): BusinessDay {
  // 00:59 of the next day, half an hour past the latest sale.
  const closed_at = new Date(Date.parse(`${date}T23:59+03:00`) + hour).toISOString();
  const by = 'Kerem';
  return {
    _id: idOf('past day', date),
    date,
    ...(!isOpen && {
      closed_at,
      closed_by: by,
      ...(Number(date.slice(8)) % 3 === 0 && {
        handover: { kasadevri: 1500, kasadevri_by: by, kasadevri_at: closed_at },
      }),
    }),
  };
}

function sale(
  business: Business,
  products: Product[],
  n: number,
  day: Pick<Receipt, 'number'> & { day_id: string },
  closedAt: number,
): Receipt {
  // Needs at least one room, desk and product; the remainder of a division by zero would find
  // nothing.
  const room = business.saloons[n % business.saloons.length]!;
  const desk = room.desks[n % room.desks.length]!;
  const isTreat = n % 97 === 5;
  const items = Array.from({ length: 1 + (n % 4) }, (_, i) =>
    line(products[(n * 7 + i * 13) % products.length]!, 1 + ((n + i) % 3), isTreat, n, i),
  );
  const listPrice = cents(sum(items.map(({ total_price }) => total_price!)));
  const discount = n % 31 === 7 ? { type: 'percent', amount: 10, why: 'Müdavim', user: 'Elif' } : null;
  const due = discount ? cents(listPrice * 0.9) : listPrice;
  // Only the first three customers buy on account, and their receipts stay unpaid and get no
  // device data.
  const customer = n % 43 === 11 ? business.customers[n % 3]! : null;
  if (customer) customer.total_debt = cents(customer.total_debt + due);
  return {
    _id: idOf('past sale', n),
    ...day,
    kind: 'all',
    order_number: 1 + (n % 400),
    desk_id: desk._id,
    desk_name: desk.name,
    room_name: room.name,
    opened_by: 'Elif',
    closed_by: n % 2 ? 'Elif' : 'Kerem',
    opened_at: new Date(closedAt - (12 + (n % 110)) * 60_000).toISOString(),
    closed_at: new Date(closedAt).toISOString(),
    due,
    total_price: due,
    pays: customer ? { [onAccount]: due } : paysOf(n, due),
    discount,
    kuver: 1 + (n % 5),
    items,
    ...(customer && { customer_id: customer._id, is_cari_order: true, is_paid: false }),
    ...(!customer && deviceOf(n)),
  };
}

function line(product: Product, count: number, ikram: boolean, n: number, i: number): Line {
  const { _id, name, price, kdv } = product;
  const total_price = ikram ? 0 : cents(price * count);
  return { _id, unique_id: idOf('past line', n, i), name, price, kdv, count, ikram, total_price };
}

/** Most by card, some in cash, some with meal cards, and now and then two share it. */
function paysOf(n: number, due: number): Receipt['pays'] {
  // The second half is what the first leaves over, so the two add up to due despite rounding.
  if (n % 9 === 4) return { 0: cents(due / 2), 1: cents(due - cents(due / 2)) };
  return { [[1, 1, 0, 1, 4, 1, 0, 3][n % 8]!]: due };
}

function deviceOf(n: number): Fields {
  // Picks sales paid wholly by method 1: sale 9 gets gmp, sale 1 pavo_payment, and sale 49
  // nothing, as it is split.
  if (n % 8 !== 1 || n % 9 === 4) return {};
  if (n % 3 === 0) return { gmp: { device_name: 'Kasa 1', receipt: { zno: '214', fno: String(n % 300) } } };
  const serial_no = 'PAV0000456';
  const gmp = { type: 'gmp', payment_reference: 'gmp', gmp_ip: '127.0.0.1' };
  return { pavo_payment: { ...gmp, serial_no, order_no: `past_${n}` } };
}
