/*
 * Checks when PaymentsTaken asks for a desk's payments, which answers it keeps and how it names
 * them, partly through the sums of CheckTotals. Each test starts with desk d open and its check
 * read; payment requests are then answered by hand, in the order that the case needs.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { TableService } from '../tables/desks/table.service';
import { tablesBed } from '../tables/testing/tables-bed';
import { CheckTotals } from './check-totals';
import { PaymentsTaken } from './payments-taken';

const check = {
  items: [
    { unique_id: 'a', price: 80 },
    { unique_id: 'b', price: 30, is_paid: true },
  ],
};
const record = (paid_total: number, more = {}) => ({ payments: [], totals: { paid_total }, ...more });

let bed: ReturnType<typeof tablesBed>;
let tables: TableService;
let taken: PaymentsTaken;
beforeEach(async () => {
  bed = tablesBed();
  tables = TestBed.inject(TableService);
  taken = TestBed.inject(PaymentsTaken);
  await open();
});

async function open(): Promise<void> {
  tables.setSelectedTable('d').catch(() => undefined);
  await bed.answer('/table/get', { _id: 'd', status: 1, adisyon: check });
  TestBed.tick();
}

/** The screen comes first. */
const soon = () => new Promise((done) => setTimeout(done, 110));
/**
 * Matching also takes the requests out of the open list, so a later call sees only newer ones.
 */
const questions = () => bed.server.match(({ url }) => url.endsWith('/table/payments'));

it('asks by itself when a desk opens or has changed, and counts no payment twice', async () => {
  const totals = TestBed.inject(CheckTotals);
  expect(totals.sessionPaidTotal()).toBe(30);
  await soon();
  await bed.answer('/table/payments', record(30));
  // The record's 30 replaces the 30 read from line b and is not added to it, which would give 60.
  expect([totals.sessionPaidTotal(), totals.remainingTotal()]).toEqual([30, 80]);

  tables.refreshSelectedTable().catch(() => undefined);
  await bed.answer('/table/get', { _id: 'd', status: 1, adisyon: check });
  TestBed.tick();
  await soon();
  await bed.answer('/table/payments', record(50));
  expect(totals.sessionPaidTotal()).toBe(50);
});

it('shows the newest answer, and keeps the last one when none comes', async () => {
  questions();
  const [older, newer, failed] = [1, 2, 3].map(() => taken.loadDeskPayments());
  const [first, second, third] = questions();
  second.flush({ status: true, data: record(20) });
  first.flush({ status: true, data: record(10) });
  third.error(new ProgressEvent('error'));
  const answers = await Promise.all([older, newer, failed]);
  // The second answer came first and is kept. The first caller still gets its own 10, which no
  // longer overwrites the 20, and the failed third falls back to that 20.
  expect(answers.map((answer) => answer?.totals.paid_total)).toEqual([10, 20, 20]);
  expect(taken.deskPayments()?.totals.paid_total).toBe(20);

  const late = taken.loadDeskPayments();
  const [question] = questions();
  await open();
  question.flush({ status: true, data: record(99) });
  await late;
  // Opening the desk again began a new visit, so the 99 asked for in the earlier one is not
  // stored.
  expect(taken.deskPayments()).toBeNull();
});

// 5 s gives 5,000 + 1,500 = 6,500 ms; 30 s would give 31,500 and is cut to 20,000; without a time
// the lower bound of 2,000 is expected.
it.each([
  [5, 6_500],
  [30, 20_000],
  [undefined, 2_000],
])(
  'asks again when a guest had %s s left to pay, until the server says how it ended',
  async (seconds_left, wait) => {
    await soon();
    const [question] = questions();
    vi.useFakeTimers();
    question.flush({ status: true, data: record(0, { online_pending: { amount: 30, seconds_left } }) });
    await vi.advanceTimersByTimeAsync(0);
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(wait - 1);
    expect(questions()).toHaveLength(0);
    await vi.advanceTimersByTimeAsync(1);
    // A failed answer leaves the pending payment in place, so the same wait runs once more.
    questions()[0].error(new ProgressEvent('error'));
    await vi.advanceTimersByTimeAsync(wait);
    questions()[0].flush({ status: true, data: record(30) });
    await vi.advanceTimersByTimeAsync(0);
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(questions()).toHaveLength(0);
  },
);

// Zero parts drops the count from the label, and a payment with no plan at all is named as an
// amount.
it.each([
  [{ kind: 'equal', parts: 3 }, 'EQUAL_SPLIT_PARTS'],
  [{ kind: 'equal', parts: 0 }, 'EQUAL_SPLIT'],
  [{ kind: 'items', text: '' }, 'AMOUNT'],
  [null, 'AMOUNT'],
])('names a payment without lines: %o', (plan, label) => {
  const entry = { plan: plan && { parts: 0, text: '', ...plan } };
  expect(taken.deskPaymentPlanLabel(entry)).toBe(`ORDERS_V2.PAID_VIEW.${label}`);
});
