import { TestBed } from '@angular/core/testing';
import { provideHttpClient } from '@angular/common/http';
import { expect, it } from 'vitest';
import { DeviceSale } from '../device-sales/device-sale';
import { readGmpAnswer } from './gmp-answer';
import { PavoLocalCheck } from './pavo-local-check.service';

const sale = { orderNo: 'a_1', payAmount: 100, originalPays: { 1: 100 }, terminal: {}, adisyon: {} };
const cash = { StatusId: 2, CashPayment: { GivenAmount: 100 } };

it.each<[string, object | null, object]>([
  ['nobody answers', null, { is: 'not known' }],
  ['it has to be paired', { HasError: true, ErrorCode: 74 }, { is: 'not known' }],
  ['any other error comes', { HasError: true, ErrorCode: 5 }, { is: 'not known' }],
  ['it does not know the sale', { HasError: true, ErrorCode: 1 }, { is: 'not found' }],
  ['the sale was aborted', { Data: { StatusId: 12 } }, { is: 'not taken' }],
  ['a part is missing', { Data: { StatusId: 1 } }, { is: 'not known', isOngoing: true }],
  [
    'the guest has paid otherwise than was asked for',
    { Data: { StatusId: 6, AddedPayments: [cash] } },
    { is: 'taken', confirmPayload: { pays: { 0: 100 } } },
  ],
  ['it lists no payments', { Data: { StatusId: 6 } }, { is: 'taken', confirmPayload: { pays: { 1: 100 } } }],
])('takes no error for an outcome: %s', (_, body, word) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient()] });
  const answer = body && readGmpAnswer({ HasError: false, ...body });
  expect(TestBed.inject(PavoLocalCheck).wordOf(answer, sale as unknown as DeviceSale)).toMatchObject(word);
});
