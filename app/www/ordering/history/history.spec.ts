/*
 * Checks how single events become history entries and how a whole log becomes a timeline. The
 * first table feeds one event at a time to `toHistoryEntry`; the later tests build logs with `at`
 * and pass them to `buildDeskHistoryTimeline`, looking at the visits, their order and the figures.
 * The last table covers the reading of dates, on which the sorting of a log depends.
 */
import { expect, it } from 'vitest';
import { DeskEvent } from '../../core/events/desk-event';
import { DeskHistoryHelpers, toHistoryEntry } from './history-entry';
import { buildDeskHistoryTimeline, parseEventDate } from './history-timeline';

/**
 * Indexes 1 and 2 share the label "Card" on purpose, so that the payment case can show two methods
 * told as one: 20 + 10 = 30.
 */
const helpers: DeskHistoryHelpers = {
  paymentLabel: (index) => ['Cash', 'Card', 'Card'][index] ?? String(index),
  list: (texts) => texts.join(' & '),
};

/**
 * The price is that of one unit, so this line is worth 60.
 */
const tea = { name: 'Çay', price: 30, count: 2 };
const steak = { name: 'Biftek', price: 900, count: 1 };
/**
 * Goes along with events about one line, to show that the rest of the check is not counted in.
 */
const wholeCheck = [tea, steak, { name: 'Su', price: 20, count: 1 }];

/**
 * Everything but the action and its data is fixed; the `desk.` prefix is added here.
 */
function entry(action: string, data: Record<string, unknown>) {
  const facts = { id: '1', action: `desk.${action}`, user: 'Ece', date: new Date(), deskName: 'Masa 1' };
  return toHistoryEntry(facts, data, helpers);
}

// Each row holds a title, an action without its prefix, the data and the part of the entry to
// compare. Fields left out are not looked at, but a list must have exactly the given length: in
// the `pay_all` row the method with 0 yields no line. A row of several like lines names 90 for 3
// pieces, so one costs 30 and the amount is 90 again, not 270.
it.each<[string, string, Record<string, unknown>, object]>([
  [
    'a deleted tea is one tea, whatever is left on the check',
    'delete_item',
    { item: tea, items: wholeCheck, reason: 'Soğuk' },
    { summary: 'Çay ×2, Soğuk', amount: 60, negative: true, items: [{ count: 2 }] },
  ],
  [
    'another price is told for its own line',
    'set_item_price',
    {
      item: { name: 'Biftek', old_price: 900, new_price: 450 },
      old_price: 900,
      new_price: 450,
      items: wholeCheck,
    },
    { summary: 'Biftek', amount: 450 },
  ],
  [
    'a price of nothing shows what it was',
    'set_item_price',
    { item: { name: 'Biftek' }, old_price: 900, new_price: 0 },
    { amount: undefined, lines: [{ amount: 900 }, { amount: 0 }] },
  ],
  [
    'a treat is worth what it would have cost',
    'ikram_item',
    { items: [{ name: 'Künefe', count: 2, old_price: 250, new_price: 0, ikram_note: 'Doğum günü' }] },
    { kind: 'ikram', amount: 500, lines: [{ amount: 500 }, { text: 'Doğum günü' }] },
  ],
  [
    'a divider costs nothing, though the event names the total of the check',
    'add_item',
    { items: [{ name: '-----', cizgi: true }], total_price: 980 },
    { summaryKey: 'ORDERS_V2.HISTORY.LINE_DIVIDER', amount: undefined, items: [] },
  ],
  [
    'several like lines in one row carry the price of all',
    'delete_item',
    { item: { name: 'Çay', count: 3, price: 90, total_price: 90, multiple_item: true } },
    { amount: 90, items: [{ count: 3 }] },
  ],
  [
    'an order by phone',
    'add_item',
    { items: [tea], order_source: 'qr_menu', order_code: '17' },
    { titleKey: 'ORDERS_V2.HISTORY.KIND.QR_ADD', summary: '#17, Çay ×2' },
  ],
  [
    'one name for two methods',
    'pay_all',
    { pays: { 0: 50, 1: 20, 2: 10, 3: 0 } },
    { paid: 80, summary: 'Cash & Card', lines: [{ amount: 50 }, { label: 'Card', amount: 30 }] },
  ],
  [
    'what goes on an account is what was owed',
    'pay_cari',
    { cari: true, desk: { adisyon: { remaining_total: 410, total_price: 500 } } },
    { paid: 410, amount: 410 },
  ],
  [
    'a discount on an exempt check is no exemption',
    'remove_discount',
    { desk: { adisyon: { discount: { amount: 10 }, diplomatik_discount: { type: 'diplomatik' } } } },
    { summaryKey: undefined },
  ],
  [
    'a discount in percent',
    'set_discount',
    { discount: { type: 'percent', amount: 10, why: 'Esnaf' } },
    { percent: 10, amount: undefined, summary: 'Esnaf' },
  ],
  [
    'some lines go to another table',
    'move',
    { all: false, items: [tea, steak], source: { name: 'Masa 1' }, target: { name: 'Bar 2' } },
    {
      summaryKey: 'ORDERS_V2.HISTORY.MOVE_PARTIAL',
      summaryParams: { route: 'Masa 1 → Bar 2', count: 2 },
    },
  ],
  ['something new', 'dance', {}, { kind: 'other', summary: 'desk.dance' }],
])('%s', (_, action, data, expected) => expect(entry(action, data)).toMatchObject(expected));

/**
 * The time has no zone and is read as UTC. There is no id either, so the timeline makes one from
 * the action and the position.
 */
const at = (time: string, action: string, user: string, data = {}): DeskEvent => ({
  rest_id: 'r',
  action: `desk.${action}`,
  user,
  date: `2025-03-07T${time}:00`,
  data,
});

/**
 * Holds the awkward cases: a guest who never entered, a second leave without a visit to end, a
 * payment by Ece after she had left, and one of 999 whose date cannot be read and which must not
 * count.
 */
const evening = [
  at('10:00', 'enter', 'Ece'),
  at('10:01', 'add_item', 'Ece', { items: [tea, steak] }),
  at('10:02', 'add_item', 'Misafir', { items: [tea] }),
  at('10:05', 'leave', 'Ece'),
  at('10:06', 'enter', 'Can'),
  at('10:07', 'leave', 'Can'),
  at('10:08', 'leave', 'Can'),
  at('10:09', 'pay_some', 'Ece', { pays: { 0: 60 } }),
  { ...at('10:10', 'pay_some', 'Ece', { pays: { 0: 999 } }), date: 'yesterday' },
];

it('tells who was at the table when, the newest first, and counts all of it whatever is shown', () => {
  // Handed over newest first, to show that the order of the input does not matter.
  const { days, ...figures } = buildDeskHistoryTimeline(evening.toReversed(), helpers);
  const shown = days.flatMap(({ visits }) =>
    visits.map(({ user, end, standalone, entries }) => [
      user,
      !!end,
      standalone,
      entries.map(({ kind }) => kind),
    ]),
  );
  // The payment after the leave stands as a visit of its own, without an end, and does not join
  // the earlier visit of Ece.
  expect(shown).toEqual([
    ['Ece', false, true, ['payment']],
    ['Can', true, false, []],
    ['Misafir', false, true, ['add']],
    ['Ece', true, false, ['add']],
  ]);
  // Only Ece and Can entered, which makes 2 visits. Added are 2 teas and 1 steak, then 2 teas of
  // the guest: 5.
  expect(figures).toMatchObject({ visitCount: 2, addedCount: 5, paymentCount: 1, paidTotal: 60 });

  const { days: payments, ...same } = buildDeskHistoryTimeline(evening, helpers, 'payments');
  expect(payments[0].visits.map(({ user }) => user)).toEqual(['Ece']);
  // The filter narrows the days only; the figures, `opened` included, stay equal.
  expect(same).toEqual(figures);
});

it('counts what opens a check once, though it is told twice', () => {
  const first = [{ ...tea, unique_id: 'a' }, { ...steak, unique_id: 'b' }, tea];
  const events = [
    at('10:00', 'create', 'Ece', { items: first.slice(0, 2) }),
    at('10:01', 'add_item', 'Ece', { items: first }),
    at('10:02', 'add_item', 'Ece', { items: [{ ...tea, unique_id: 'c' }, tea] }),
  ];
  // Lines a and b count once, 2 + 1. The tea without an id cannot be recognised and counts both
  // times, 2 + 2, and line c adds 2: 9 in all.
  expect(buildDeskHistoryTimeline(events, helpers).addedCount).toBe(9);
});

// An offset of -03:00 lies behind UTC, so noon becomes 15:00. What cannot be read gives null,
// which the optional call turns into undefined.
it.each([
  ['2025-03-07T12:00:00', '2025-03-07T12:00:00.000Z'],
  ['2025-03-07T12:00:00-03:00', '2025-03-07T15:00:00.000Z'],
  ['soon', undefined],
  [null, undefined],
])('reads the date %s', (text, expected) => expect(parseEventDate(text)?.toISOString()).toBe(expected));
