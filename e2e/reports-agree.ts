/*
 * Compares what the report tabs show with sums worked out anew from the ledger. `booksOf()` picks
 * the business days of a range, keeps the bookings and expenses of those days and adds them up;
 * `agreeWithLedger()` then walks through the tabs and expects these figures as formatted text. The
 * ledger is read at each call, so a change has to be booked before the comparison starts. The page
 * must already be on the reports.
 */
import type { Page } from '@playwright/test';
import type { BusinessDay, Expense } from '../local-server/business-days.ts';
import type { Fields, Line, Receipt } from '../local-server/records.ts';
import { type Backend, expect } from './fixtures.ts';

export type Range = 'Today' | 'Yesterday' | 'Last 7 Days' | 'This Month';

/** Holds every figure of every tab against the ledger, for the days behind one of the buttons. */
export async function agreeWithLedger(page: Page, backend: Backend, range: Range): Promise<void> {
  const books = await booksOf(backend, range);
  const { taken, checks, days, pays, rooms } = books;
  const tab = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const sum = (label: string) => page.locator('.sums > div', { hasText: label }).locator('dd');
  const seen = (what: string) => `${range}: ${what}`;

  await page.getByRole('button', { name: range, exact: true }).click();
  await tab('Daily Revenue');
  const day = page.locator('app-daily-tab button.day');
  const dayTotals = day.locator('> :nth-child(2) > :first-child');
  // A list given to `toHaveText` has to match in number and order, so a missing, extra or
  // misplaced day fails too.
  await expect(dayTotals, seen('days')).toHaveText(days.map((one) => money(one.taken)));
  await expect(day.locator('> :nth-child(3)')).toHaveText(days.map((one) => String(one.checks)));
  await expect(sum('Total Revenue')).toHaveText(money(taken));
  await expect(sum('Total Receipts')).toHaveText(checks.toLocaleString('en-US'));
  // Needs a range with at least one check, as 0 / 0 would ask for `₺NaN`.
  await expect(sum('Avg. Receipt')).toHaveText(money(taken / checks));
  await expect(sum('Days')).toHaveText(String(days.length));

  await tab('Payment Breakdown');
  const total = page.locator('app-payments-tab > section');
  await expect(total.locator('.payment > :last-child'), seen('payments')).toHaveText(pays.map(money));
  await expect(total.locator('.total .figures')).toHaveText(money(taken));
  await expect(page.locator('.rooms h2 .figures'), seen('rooms')).toHaveText(rooms.map(money));

  await tab('Closed Receipts');
  const foot = (name: string) => page.locator(`app-${name}-tab .foot > :last-child`);
  // Each round scrolls to the end, which makes the list load more, and looks at the count for only
  // 100 ms before it scrolls again. The total below is read once all checks are loaded.
  await expect(async () => {
    await page.locator('app-receipts-tab .rows').evaluate((rows) => (rows.scrollTop = rows.scrollHeight));
    await expect(page.getByText(/^[\d,]+ receipts? loaded$/)).toHaveText(RegExp(`^${checks} `), {
      timeout: 100,
    });
  }, seen('checks')).toPass();
  await expect(foot('receipts')).toHaveText(money(taken));

  await tab('Product Sales');
  await expect(foot('products'), seen('products')).toHaveText(money(books.gross));
  await tab('Expenses');
  await expect(sum('Total Expenses'), seen('expenses')).toHaveText(money(books.spent));
}

/**
 * 1250.5 becomes `₺1,250.50`.
 */
export const money = (amount: number): string =>
  `₺${amount.toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`;

/** From what was booked alone, as a bookkeeper would add it up. */
export async function booksOf(backend: Backend, range: Range) {
  const ledger = await backend.control<{ bookings: Receipt[]; days: BusinessDay[]; expenses: Expense[] }>(
    'ledger',
  );
  const [from, to] = datesOf(range);
  const days = ledger.days.filter(({ date }) => date >= from && date <= to);
  // Goes by the business day and not by the clock, so a sale after midnight counts for the day
  // under which it was booked.
  const isIn = ({ day_id }: Fields) => days.some(({ _id }) => _id === day_id);
  const sold = ledger.bookings.filter(isIn);
  // Canceled sales bring no money but still count as checks, which is why `sold` and `kept` are
  // both needed below.
  const kept = sold.filter((one) => !one['sale_canceled']);
  // Corrected payments replace the first ones as a whole and are not added to them. Method `99` is
  // left out of all sums of money.
  const paysOf = (one: Receipt) =>
    Object.entries((one['corrected_pays'] as Receipt['pays'] | undefined) ?? one.pays).filter(
      ([method]) => method !== '99',
    );
  const takenFor = (some: Receipt[]) => add(some.flatMap(paysOf).map(([, amount]) => amount));
  // Several bookings with the same number on the same day are one check; the same number on
  // another day is a second one.
  const checksIn = (some: Receipt[]) => new Set(some.map(({ day_id, number }) => `${day_id} ${number}`)).size;
  const groups = <T>(some: Receipt[], key: (one: Receipt) => T) => [...Map.groupBy(some, key).values()];
  const byMethod = Map.groupBy(kept.flatMap(paysOf), ([method]) => Number(method));
  // The price before any change counts: 2 pieces with `price` 80 and `price_orj` 100 give 200. A
  // line with `ikram` gives 0.
  const costOf = (line: Line) => (line.ikram ? 0 : add([(line.price_orj ?? line.price) * line.count]));
  // The order is part of the result, since the tabs are compared row by row: days run against the
  // ledger's order, methods by rising number without those that sum to 0, and rooms by their first
  // booking. A room with nothing but canceled sales stays in the list with 0.
  return {
    taken: takenFor(kept),
    checks: checksIn(sold),
    days: days
      .map(({ _id }) => ({
        taken: takenFor(kept.filter(({ day_id }) => day_id === _id)),
        checks: checksIn(sold.filter(({ day_id }) => day_id === _id)),
      }))
      .reverse(),
    pays: [...byMethod]
      .sort(([one], [other]) => one - other)
      .map(([, some]) => add(some.map(([, amount]) => amount)))
      .filter(Boolean),
    rooms: groups(sold, ({ room_name }) => room_name).map((some) =>
      takenFor(some.filter((one) => kept.includes(one))),
    ),
    gross: add(kept.flatMap(({ items }) => items.map(costOf))),
    spent: add(ledger.expenses.filter(isIn).map(({ fiyat }) => fiyat)),
  };
}

/** In whole cents, as each line is sold too. */
const add = (amounts: number[]): number =>
  Math.round(Number((100 * amounts.reduce((sum, amount) => sum + amount, 0)).toPrecision(12))) / 100;

function datesOf(range: Range): [from: string, to: string] {
  // The Swedish format puts year, month and day in falling order with leading zeros, so dates can
  // be compared as plain strings.
  const date = (daysAgo: number) =>
    new Date(Date.now() - daysAgo * 86_400_000).toLocaleDateString('sv-SE', { timeZone: 'Europe/Istanbul' });
  if (range === 'Yesterday') return [date(1), date(1)];
  // Both ends belong to the range: 6 days ago up to today makes 7 dates. For the month, the first
  // 8 characters keep year and month, and `01` takes the place of the day.
  const from = { Today: date(0), 'Last 7 Days': date(6), 'This Month': `${date(0).slice(0, 8)}01` };
  return [from[range], date(0)];
}
