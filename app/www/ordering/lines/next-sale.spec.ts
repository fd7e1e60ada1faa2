/*
 * Plays through taps that come while a check is being paid. They wait in NextSale until the sale's
 * phase ends, then begin the next sale, join the unpaid check, or are named in a toast because
 * another desk is open. One helper opens a desk on the test server, and a second runs a whole
 * payment with taps in the middle, which most cases vary by a few flags. The last case holds
 * SaleGuard open by hand instead of paying.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { Checkout } from '../../checkout/checkout';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { Desk } from '../../checks/desk';
import { MenuProduct } from '../../core/menus/menu';
import { RestSettings } from '../../core/session/session-records';
import { serverBed } from '../../core/testing/server-bed';
import { TableService } from '../../tables/desks/table.service';
import { LineAdding } from './line-adding';
import { NextSale } from './next-sale';

const [tost, cay] = ['Tost', 'Çay'].map((name): MenuProduct => ({ _id: name, name, price: 20, kdv: 10 }));

/** A free table is open, and the next one is free as well. */
async function open(settings: RestSettings) {
  const bed = await serverBed();
  bed.set(settings);
  const tables = TestBed.inject(TableService);
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  const [first, other] = desks.filter(({ status }) => status === 0);
  await tables.setSelectedTable(first._id);
  // A function, so that each call reads the basket as it is then and not as it was on opening.
  const names = () =>
    TestBed.inject(BasketService)
      .basketItems()
      .map(({ name }) => name);
  return { bed, tables, first, other, names, adding: TestBed.inject(LineAdding) };
}

/** The goods of the next customer are tapped while the first one pays. */
async function sell({
  market,
  locks = false,
  isRefused = false,
  isLeft = false,
}: {
  market: boolean;
  locks?: boolean;
  isRefused?: boolean;
  isLeft?: boolean;
}) {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { bed, tables, other, names, adding } = await open({ market, siparis_sonrasi_kilitle: locks });
  await adding.addToBasket(cay);

  await bed.control('faults', { path: '/table/get', kind: 'delay', delayMs: 60 });
  // The refusal comes as an ordinary 200 answer with a false status, not as a failed request.
  const refusal = { kind: 'answer', status: 200, body: { status: false } };
  if (isRefused) await bed.control('faults', { method: 'POST', path: '/table/pay_all', ...refusal });
  // Not awaited yet: the taps have to fall inside the payment. Without the wait below they could
  // come before it and land in the basket as ordinary lines.
  const payment = TestBed.inject(Checkout).payByMethod(0);
  await vi.waitFor(() => expect(TestBed.inject(Checkout).isPaying()).toBe(true));
  for (const product of [tost, cay, tost]) await adding.addToBasket(product);
  // Read before the payment ends, because flushing empties the queue and its names with it.
  const waiting = TestBed.inject(NextSale).names();
  if (isLeft) await tables.setSelectedTable(other._id);
  await payment;
  // The queue is flushed by an effect, so every try ticks once to let it run. Where nothing was
  // queued the count is 0 from the start.
  await vi.waitFor(() => {
    TestBed.tick();
    expect(TestBed.inject(Checkout).isPaying()).toBe(false);
    expect(TestBed.inject(NextSale).count()).toBe(0);
  });
  return { waiting, lines: names(), toasts: bed.toasts };
}

it('begins the next sale with what was tapped during this one', async () => {
  const { waiting, lines } = await sell({ market: true });
  expect(waiting).toBe('2× Tost, Çay');
  expect(lines).toEqual(['Tost', 'Çay', 'Tost']);
});

it('says what joined a sale that was not paid', async () => {
  const { lines, toasts } = await sell({ market: true, isRefused: true });
  // The refused check keeps its own Çay, and the three taps follow in their order.
  expect(lines).toEqual(['Çay', 'Tost', 'Çay', 'Tost']);
  expect(toasts.at(-1)).toBe('ORDERS_V2.ALERTS.NEXT_SALE_JOINED');
});

it.each([
  ['outside a market', { market: false }],
  ['where the till locks itself after each sale', { market: true, locks: true }],
])('adds nothing to a check that is being paid: %s', async (_, business) => {
  // The payment is refused so that Çay stays on the check; a tap that slipped through would stand
  // beside it.
  const { waiting, lines, toasts } = await sell({ ...business, isRefused: true });
  expect([waiting, lines]).toEqual(['', ['Çay']]);
  expect(toasts).toContain('ORDERS_V2.ALERTS.ADD_DURING_PAYMENT');
});

it('puts the goods on no other table that was opened meanwhile, and names them', async () => {
  const { lines, toasts } = await sell({ market: true, isLeft: true });
  expect(lines).toEqual([]);
  expect(toasts).toContain('ORDERS_V2.ALERTS.SCANS_MISSED');
});

it('keeps the goods off a check whose payment lasts longer than people wait for it', async () => {
  const { first, names, adding } = await open({ market: true });
  const guard = TestBed.inject(SaleGuard);
  const { promise: answer, resolve: end } = Promise.withResolvers<void>();
  const sale = guard.run(first._id, (permit) => {
    guard.enterPhase(permit, 'unknown');
    return answer;
  });
  await vi.waitFor(() => expect(guard.phase()).toBe('unknown'));
  expect(await adding.addToBasket(tost)).toBe(true);
  // Gives the effect its chance to flush too early: the phase is still set, so the basket has to
  // stay empty.
  TestBed.tick();
  expect(names()).toEqual([]);
  end();
  await sale;
  TestBed.tick();
  expect(names()).toEqual(['Tost']);
});
