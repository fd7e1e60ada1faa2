/*
 * Follows a guest's visit through the service and compares what she would read at each moment. A
 * fake link keeps just the newest state in `shown`. The service hands its state over in an effect
 * and ends thanks and results by timers, so nothing is seen until `pass` has run the effects and
 * moved the fake clock.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { TokenStorageService } from '../core/session/token-storage.service';
import { CustomerDisplayLink } from './customer-display-link';
import { CustomerDisplayState, DisplayOrder } from './customer-display-state';
import { CustomerDisplayService } from './customer-display.service';

let display: CustomerDisplayService;
let shown: CustomerDisplayState;

const order = (net: number): DisplayOrder => ({
  desk: { name: 'Masa 2' },
  items: [],
  notes: [],
  totals: { subtotal: net, kdv: 0, discount: 0, paid: 0, net },
});
/**
 * A result, because a prompt of kind 'input' would call `listenToGuest`, which the fake link does
 * not have.
 */
const prompt = (id: string) => ({ id, kind: 'result' as const, title: id });
/**
 * The first tick lets the effects set their timers before the clock moves; the second carries what
 * those timers cleared into `shown`.
 */
const pass = (ms: number) => {
  TestBed.tick();
  vi.advanceTimersByTime(ms);
  TestBed.tick();
};
/** What the guest reads, without the looks of the house. */
const seen = () => {
  pass(0);
  const { active, totals, thanks, bankQr, loyalty } = shown;
  return {
    total: active ? totals?.net : null,
    thanks: thanks?.total,
    qr: bankQr?.amount,
    asked: loyalty?.id,
  };
};

beforeEach(() => {
  vi.useFakeTimers();
  const link = { show: (state: CustomerDisplayState) => (shown = state), isShowing: signal(true) };
  TestBed.configureTestingModule({ providers: [{ provide: CustomerDisplayLink, useValue: link }] });
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', name: 'Lale', settings: {} });
  display = TestBed.inject(CustomerDisplayService);
});

it('thanks a guest for what she owed, for eight seconds or until the next order, and keeps nothing of hers', () => {
  display.showOrder(order(300));
  display.showBankQr('qr.png', 300);
  display.setLoyalty(prompt('a'));
  expect(seen()).toEqual({ total: 300, thanks: undefined, qr: 300, asked: 'a' });
  display.showThanksAfterPayment();
  display.showOrder(null);
  // Leaving the desk clears order, prompt and amounts, but not the thanks, which have their own
  // end: still there after 7900 ms, gone at 8100.
  display.forgetGuest();
  pass(7900);
  expect(seen()).toEqual({ total: null, thanks: 300, qr: undefined, asked: undefined });
  pass(200);
  expect(seen().thanks).toBeUndefined();

  display.showOrder(order(50));
  display.showThanksAfterPayment();
  display.showOrder(order(80));
  expect(seen()).toEqual({ total: 80, thanks: undefined, qr: undefined, asked: undefined });
  // A noted payment goes before what was owed, so the thanks say 70 and not 80.
  display.notePayment(70);
  display.showThanksAfterPayment();
  expect(seen().thanks).toBe(70);
  // Of a desk that is paid before its order was shown, nobody else's amount is told.
  display.forgetGuest();
  display.showThanksAfterPayment();
  expect(seen().thanks).toBe(0);
});

it('thanks nobody where the business does not want it', () => {
  TestBed.inject(TokenStorageService).setRest({
    _id: 'r1',
    settings: { customer_display: { thanks: false } },
  });
  display.showOrder(order(300));
  display.showThanksAfterPayment();
  // The order goes even without thanks, since the guest is forgotten before the setting is asked.
  expect(seen()).toEqual({ total: null, thanks: undefined, qr: undefined, asked: undefined });
});

it('takes a result away after its time, but not the question that came after it', () => {
  display.setLoyalty(prompt('a'), 6000);
  pass(3000);
  // Replacing the prompt clears the timer of 'a'. Otherwise that timer would fire at 6000 ms and
  // take 'b' away, which has no end of its own.
  display.setLoyalty(prompt('b'));
  pass(6000);
  expect(seen().asked).toBe('b');
  display.setLoyalty(prompt('c'), 6000);
  pass(6000);
  expect(seen().asked).toBeUndefined();
});

it('changes its looks with the settings, in the middle of an order', () => {
  display.showOrder(order(300));
  pass(0);
  const settings = { customer_display: { style: 'canli', motion: false } };
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', name: 'Lale', settings });
  // No new order is told here: the looks are computed from the settings, so their change alone
  // sends the whole state again.
  pass(0);
  expect(shown).toMatchObject({ active: true, restName: 'Lale', style: 'canli', motion: false });
});
