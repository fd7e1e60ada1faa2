/*
 * Checks how `PavoLocalCheck.wordOf` turns a terminal's answer into a word about the sale. Answers
 * go through `readGmpAnswer` first, as plain data, and no terminal is asked.
 */
import { TestBed } from '@angular/core/testing';
import { provideHttpClient } from '@angular/common/http';
import { expect, it } from 'vitest';
import { StoredPayment } from '../stored-payments/stored-payment';
import { readGmpAnswer } from './gmp-answer';
import { PavoLocalCheck } from './pavo-local-check';

const sale = { orderNo: 'a_1', payAmount: 100, originalPays: { 1: 100 }, terminal: {}, adisyon: {} };
/**
 * The guest hands over 120 for a sale of 100, so the payload must say 100 and leave out the 20 of
 * change.
 */
const cash = { StatusId: 2, CashPayment: { GivenAmount: 120 } };

const bed = () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient()] });
  return TestBed.inject(PavoLocalCheck);
};

it.each<[string, object | null, object]>([
  ['nobody answers', null, { is: 'not known' }],
  ['it has to be paired', { HasError: true, ErrorCode: 74 }, { is: 'not known' }],
  ['any other error comes', { HasError: true, ErrorCode: 5 }, { is: 'not known' }],
  ['it does not know the sale', { HasError: true, ErrorCode: 1 }, { is: 'not found' }],
  ['the sale was aborted', { Data: { StatusId: 12 } }, { is: 'not taken' }],
  ['a part is missing', { Data: { StatusId: 1 } }, { is: 'not known', isOngoing: true }],
  [
    'the guest has paid in cash and got something back',
    { Data: { StatusId: 6, AddedPayments: [cash] } },
    { is: 'taken', confirmPayload: { pays: { 0: 100 } } },
  ],
  ['it lists no payments', { Data: { StatusId: 6 } }, { is: 'taken', confirmPayload: { pays: { 1: 100 } } }],
])('takes no error for an outcome: %s', (_, body, word) => {
  // Null stays null for a terminal that is silent. A body that sets `HasError` itself overrides
  // the default, so the cases with data count as answers without error.
  const answer = body && readGmpAnswer({ HasError: false, ...body });
  expect(bed().wordOf(answer, sale as unknown as StoredPayment)).toMatchObject(word);
});

it('misses no payment where nothing was to be paid', () => {
  const free = { ...sale, payAmount: 0, originalPays: { 0: 0 } } as unknown as StoredPayment;
  const answer = readGmpAnswer({ HasError: false, Data: { StatusId: 1 } });
  const check = bed();
  // The same unfinished status is read twice: as the answer to the sale itself it means taken, as
  // nothing was owed, but when asked for later it proves nothing.
  const words = [true, false].map((isEnd) => check.wordOf(answer, free, { isEnd }).is);
  expect(words).toEqual(['taken', 'not known']);
});
