/*
 * Checks the plain rules behind the inbox without Angular or a server: where a business day
 * starts, which pill an entry shows, what a tile keeps and how a page joins the list.
 */
import { expect, it } from 'vitest';
import { businessDayStart } from '../business-day';
import { readFeedItem } from './feed-item';
import { itemsBehind, stateOfItem, withPage } from './inbox-list';

it.each([
  ['guests who stay late belong to the day before', '2026-12-12T04:59', '2026-12-11T05:00'],
  ['the day begins at five', '2026-12-12T05:00', '2026-12-12T05:00'],
])('%s', (_, now, start) => expect(businessDayStart(Date.parse(now))).toBe(Date.parse(start)));

/**
 * Goes through the real reader, so a missing kind becomes "payment". The reader returns null
 * without an id, hence the default one.
 */
const item = (fields: object) => readFeedItem({ id: '1', ...fields })!;

it.each([
  ['delivered once it is paid', { kind: 'order', state: 'onway', paid: true }, 'delivered'],
  ['cancelled, paid or not', { kind: 'order', state: 'cancelled', paid: true }, 'cancelled'],
  ['nothing while a table has just ordered', { kind: 'qr_order', platform: 'qr', state: 'pending' }, ''],
  ['nothing for a waiter who is called', { kind: 'waiter', state: 'pending' }, ''],
])('an item says %s', (_, fields, state) => expect(stateOfItem(item(fields))).toBe(state));

it('trouble with an online payment is found behind the bill', () => {
  const items = ['order', 'payment', 'bill', 'waiter'].map((kind) => item({ id: kind, kind }));
  const behind = (tile: Parameters<typeof itemsBehind>[0]) =>
    itemsBehind(tile, items, ({ kind }) => kind === 'order').map(({ id }) => id);
  expect([behind('bill'), behind('new'), behind('pending')]).toEqual([['payment', 'bill'], ['order'], []]);
});

// The limit is 2 throughout. In the last case three are listed, more than the limit, so what
// follows "3", the page's last, is kept. In the second, two are not more, and the page replaces
// them.
it.each([
  ['older ones are added, each once', ['3', '2'], ['2', '1'], 2, ['3', '2', '1']],
  ['the newest take their place', ['3', '2'], ['4', '3'], 0, ['4', '3']],
  ['and leave the older ones that came meanwhile', ['3', '2', '1'], ['4', '3'], 0, ['4', '3', '2', '1']],
])('%s', (_, listed, page, skip, after) => {
  const items = (ids: string[]) => ids.map((id) => item({ id }));
  expect(withPage(items(listed), items(page), skip, 2).map(({ id }) => id)).toEqual(after);
});
