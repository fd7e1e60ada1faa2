/*
 * Pins down what goes over the wire to a terminal on the shop's network and how its answers are
 * read. The first group sends commands through the service against a mocked HTTP backend and looks
 * at the requests themselves. The later tests need no service: they feed made-up answers to the
 * functions that judge how a sale stands and turn a terminal's payments into the till's own method
 * indexes.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { GmpAnswer, gmpSaleStatus, readGmpAnswer } from './gmp-answer';
import { transactionDate } from './gmp-handle';
import { gmpPayIndex, gmpPaysFromSaleData } from './gmp-pays';
import { PavoService } from './pavo.service';

const terminal = { gmp_ip: '127.0.2.1', sicil_no: 'PAV1' };

function bed() {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const http = TestBed.inject(HttpTestingController);
  // Exactly one open request must match, and it is taken off the list, so a loop can expect the
  // same address again. It is called without waiting, so a command has to send its request
  // synchronously.
  const next = (name: string) => http.expectOne(`http://127.0.2.1:4568/${name}`);
  return { pavo: TestBed.inject(PavoService), next };
}

describe('commands to a terminal', () => {
  it('carry numbers that never repeat and a mark of the business, in a form that needs no permission', () => {
    vi.useFakeTimers({ now: new Date(2026, 2, 5, 9, 5, 7, 42) });
    const { pavo, next } = bed();
    // Three commands fall into the same second, the fourth comes two seconds later.
    const handles = [0, 0, 0, 2_000].map((passed) => {
      vi.advanceTimersByTime(passed);
      // Nobody answers these requests, so a late rejection must not surface as an unhandled one.
      void pavo.gmpGetSaleResult(terminal, 'a_1').catch(() => undefined);
      const { request } = next('GetSaleResult');
      // A browser sends plain text to another origin without a preflight request, which a JSON
      // content type would trigger.
      expect(request.headers.get('Content-Type')).toBe('text/plain');
      return JSON.parse(request.body).TransactionHandle;
    });
    const second = Math.floor(new Date(2026, 2, 5, 9, 5, 7).getTime() / 1000);
    // The third command has already used second + 2. When the clock reaches that value the number
    // is taken, so the fourth gets second + 3.
    expect(handles.map((handle) => handle.TransactionSequence - second)).toEqual([0, 1, 2, 3]);
    expect(new Set(handles.map((handle) => handle.Fingerprint)).size).toBe(1);
    // Months count from zero, so 2 is March. The 42 milliseconds are padded to 042 and followed by
    // two zeros.
    expect(transactionDate(new Date(2026, 2, 5, 9, 5, 7, 42))).toBe('2026-03-05T09:05:07.04200');
    vi.useRealTimers();
  });

  it('end when the till no longer waits, and when an answer has no end', async () => {
    const { pavo, next } = bed();
    const end = new AbortController();
    const sale = pavo.gmpSale(terminal, 'a_1', { Total: 5 }, { signal: end.signal });
    const request = next('CompleteSale');
    expect(JSON.parse(request.request.body).Sale).toEqual({ OrderNo: 'a_1', Total: 5 });
    end.abort();
    await expect(sale).rejects.toMatchObject({ name: 'NoAnswer' });
    // Ending the wait also cancels the request itself instead of merely ignoring its answer.
    expect(request.cancelled).toBe(true);

    const endless = pavo.gmpAbortPayment(terminal);
    // Type 3 is Angular's download progress event: the bytes received so far are enough to end the
    // command, though no response ever arrives.
    next('AbortCurrentPayment').event({ type: 3, loaded: 2_000_000 });
    await expect(endless).rejects.toMatchObject({ name: 'NoAnswer' });
  });
});

/**
 * The fields are spread last, so a test can override the status.
 */
const payment = (fields: object) => ({ StatusId: 2, ...fields });
const card = (ConvertedTotal: number) => payment({ PaymentMediatorId: 2, ConvertedTotal });

// The status of the sale outranks the sum of its payments: 6 completes it with none listed, 12
// fails it with all 100 taken. Without a status the sum decides, and 99.99 still passes while
// 99.98 does not.
it.each<[string, object | null, string]>([
  ['nobody answers', null, 'unknown'],
  ['it is done, whatever was paid', { Data: { StatusId: 6 } }, 'completed'],
  [
    'it was aborted, though money was taken',
    { Data: { StatusId: 12, AddedPayments: [card(100)] } },
    'failed',
  ],
  ['a cent is missing', { Data: { AddedPayments: [card(99.99)] } }, 'completed'],
  ['two cents are missing', { Data: { AddedPayments: [card(99.98)] } }, 'ongoing'],
  ['it is running', { HasError: true, ErrorCode: 130 }, 'ongoing'],
  ['it cannot say', { HasError: true, ErrorCode: 73 }, 'unknown'],
  ['it knows no such sale', { HasError: true, ErrorCode: 1 }, 'not_found'],
  ['it says neither yes nor no', { HasError: undefined }, 'failed'],
])('reads how a sale of 100 stands when %s', (_, body, status) => {
  // Null stays null, as no answer at all. An explicit undefined in a row replaces the default
  // false of `HasError`.
  const answer: GmpAnswer | null = body && readGmpAnswer({ HasError: false, ...body });
  expect(gmpSaleStatus(answer, 100)).toBe(status);
});

it('books what a terminal took under the methods of the till', () => {
  const AddedPayments = [
    payment({ CashPayment: { GivenAmount: 10.1 } }),
    payment({ CashPayment: { GivenAmount: 0.2 } }),
    payment({
      IsExternal: true,
      ExternalPayment: { PaymentProviderBrandId: 6 },
      PaymentMediatorId: 2,
      ConvertedTotal: 5,
    }),
    payment({ PaymentTypeId: 14, ConvertedTotal: 7 }),
    { ...card(50), StatusId: 1 },
  ];
  // Plain addition of 10.1 and 0.2 gives 10.299999999999999, so sums must be rounded. The external
  // brand wins over the mediator beside it, and the card payment with status 1 is left out.
  expect(gmpPaysFromSaleData({ AddedPayments })).toEqual({ 0: 10.3, 4: 5, 99: 7 });
  // Nothing taken gives null, not an empty map.
  expect(gmpPaysFromSaleData({ AddedPayments: [card(0)] })).toBeNull();
  expect([
    gmpPayIndex('', '2', '8'),
    gmpPayIndex('9', '0', '0'),
    gmpPayIndex('9', '28', '55'),
    gmpPayIndex('', '77', ''),
  ]).toEqual(['3', '16', '16', undefined]);
  // It has no name for what was chosen, or the guest has shown a card instead.
  const [nameless, visa] = [payment({ ConvertedTotal: 5 }), card(5)];
  expect(gmpPaysFromSaleData({ AddedPayments: [nameless] }, { 13: 5 })).toEqual({ 13: 5 });
  // With two methods asked for, a nameless payment cannot be matched to either and goes to 1.
  expect(gmpPaysFromSaleData({ AddedPayments: [nameless] }, { 13: 5, 20: 5 })).toEqual({ 1: 5 });
  // A payment that names its own means is booked under that, whatever was asked for.
  expect(gmpPaysFromSaleData({ AddedPayments: [visa] }, { 13: 5 })).toEqual({ 1: 5 });
});
