/*
 * Builds desk events by hand, reads them into steps and asks the questions that the log answers:
 * who paid what, where guests went, which lines a step is about and what a dish costs now. Events
 * are listed latest first, as the lookups take the first step that fits.
 */
import { expect, it } from 'vitest';
import { DeskEvent } from '../core/events/desk-event';
import { readAdisyonItem } from './adisyon-item';
import { atLatestPrice, isPartPayment, isWholePayment, movedTo, readCheckLog } from './check-log';

const event = (action: string, data: object): DeskEvent => ({
  rest_id: 'r1',
  action: `desk.${action}`,
  user: 'Ece',
  data,
});
const read = (action: string, data: object) => readCheckLog([event(action, data)])[0];

it('keeps who did what, when, at which table and on which check', () => {
  const about = { desk_id: 'd1', adisyon_number: 7, date: '2026-01-01T10:00:00' };
  const ids = { gelir_id: 'g1', order_no: 'o1', tsm_payment_id: 't1' };
  // Desk, number and date are spread over the event itself, while sums and payment ids go into its
  // data.
  const [step] = readCheckLog([{ ...event('pay_all', { pays: { 0: '20.5' }, ...ids }), ...about }]);
  expect(step).toMatchObject({
    ...{ kind: 'paid', by: 'Ece', deskId: 'd1', checkNumber: 7, time: Date.UTC(2026, 0, 1, 10) },
    ...{ pays: { 0: 20.5 }, gelirId: 'g1', orderNo: 'o1', tsmId: 't1' },
  });
});

it.each([
  ['all of it at a till', 'pay_all', {}, [true, false, false]],
  ['all of it on account', 'pay_cari', {}, [true, false, false]],
  ['some lines at a till', 'pay_some', { selectedPartialPaymentItemKeys: ['a'] }, [false, true, false]],
  [
    'a sum by phone',
    'pay_partial',
    { source: 'qr_online', items: [{ unique_id: 'a' }] },
    [false, false, true],
  ],
  ['a sum by phone, written like a part', 'pay_some', { source: 'qr_online' }, [false, false, true]],
])('tells who has paid what: %s', (_, action, data, is) => {
  const step = read(action, data);
  expect([isWholePayment(step), isPartPayment(step), step.isByPhone]).toEqual(is);
  // A payment leaves its lines empty, so the item in the phone's row adds no id; only the selected
  // keys do.
  expect(step.lineIds).toEqual('selectedPartialPaymentItemKeys' in data ? ['a'] : []);
});

it('takes a move for one of the whole check unless it says otherwise', () => {
  const to = (_id: string) => ({ source: { _id: 'd1' }, target: { _id } });
  // The newer move to d3 says `all: false` and is passed over, so the older one to d2 counts; with
  // the first event alone there is no whole move.
  const log = readCheckLog([event('move', { ...to('d3'), all: false }), event('move', to('d2'))]);
  expect(log).toMatchObject([
    { from: 'd1', to: 'd3' },
    { from: 'd1', to: 'd2' },
  ]);
  expect([movedTo(log), movedTo(log.slice(0, 1))]).toEqual(['d2', '']);
});

it('names the one line that was taken off, not those that are left, and all that a merged one stands for', () => {
  const item = { unique_id: 'a', unique_ids: ['a', 'b'] };
  const { lineIds } = read('delete_item', { item, items: [{ unique_id: 'c' }] });
  // Compared as sets, since neither order nor a repeated id matters. A 'c' here would mean that
  // the rest of the check was taken for removed.
  expect(new Set(lineIds)).toEqual(new Set(['a', 'b']));
});

it.each([
  ['as it was ordered', [], 30],
  [
    'at the price that was typed last',
    [['set_item_price', 20] as const, ['set_item_price', 25] as const],
    20,
  ],
  ['for nothing as a treat', [['ikram_item', 0] as const], 0],
])('knows what a dish costs by now: %s', (_, changes, price) => {
  const line = readAdisyonItem({ unique_id: 'a', name: 'Pide', price: 30, count: 2 }, 0)!;
  const log = changes.map(([action, new_price]) => event(action, { item: { unique_id: 'a', new_price } }));
  // With 20 before 25 in the log, 20 wins and two units make 40. For a treat `price` is 0, which
  // spreads to nothing, so its total is not compared.
  expect(atLatestPrice(line, readCheckLog(log))).toMatchObject({
    price,
    ...(price && { total_price: price * 2 }),
  });
});
