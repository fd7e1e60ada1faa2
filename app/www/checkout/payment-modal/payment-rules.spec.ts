/*
 * Checks the rules behind the payment window as plain functions, without a window or a server.
 * Tables of cases cover how a check is split, what has to be given back, which notes are offered
 * for cash and how methods are grouped into tiles. The last table starts from one set of facts,
 * changes a few of them per row and expects both the kind of the main button and whether it may be
 * pressed.
 */
import { expect, it } from 'vitest';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { cashQuickAmounts } from './cash';
import { methodTiles, tileHint } from './method-tiles';
import { DraftFacts, isPrimaryReady, primaryKind } from './primary-button';
import { Share, givenByHand, nextShare, splitAmong } from './shares';

/**
 * Shares from bare amounts, all with method 0 and neither locked nor ahead.
 */
const inCash = (...amounts: number[]): Share[] => amounts.map((amount) => ({ method: 0, amount }));

// The last payer takes what is left: 100 - 2 × 33.33 = 33.34, but 200 - 2 × 66.67 = 66.66. For
// 0.20 among thirty a share is still a whole cent, so twenty payers use it up.
it.each([
  ['the last one carries the odd cents', 100, 3, 3, [33.33, 33.33, 33.34]],
  ['or saves them', 200, 3, 3, [66.67, 66.67, 66.66]],
  ['with many people too', 100, 30, 30, [...Array(29).fill(3.33), 3.43]],
  ['nobody pays more than what is left', 0.2, 30, 20, Array(20).fill(0.01)],
])('a split check: %s', (_, owed, people, payers, amounts) => {
  const shares: Share[] = [];
  // Each share is worked out from those already given, so they have to be added one by one.
  for (let i = 0; i < payers; i++) shares.push(...inCash(nextShare(owed, people, shares)));
  expect(shares.map(({ amount }) => amount)).toEqual(amounts);
  expect(nextShare(owed, people, shares)).toBe(0);
});

// What is left is divided by those who have not paid: (90 - 45) / 2 = 22.5.
it.each([
  ['somebody joined them', 90, 3, [45], 22.5],
  ['a guest has paid 30 by phone', 60, 3, [30], 15],
])('whoever still waits shares the rest evenly when %s', (_, owed, people, paid, share) =>
  expect(nextShare(owed, people, inCash(...paid))).toBe(share),
);

// Each share is 50 in method 0 unless the row says otherwise. Locked shares and those still ahead
// are not given back. A receipt over 70 covers the first 50 and 20 of the second, which leaves 30
// of two cash shares.
it.each<[string, Partial<Share>[], number, number]>([
  ['cash, and a card that was charged by hand', [{}, { method: 1 }], 0, 100],
  ['a card that a device has yet to charge', [{}, { isAhead: true }], 0, 50],
  ['what a campus has taken', [{ isLocked: true }, {}], 0, 50],
  ['a part that stands on a receipt', [{}, { isAhead: true }, {}], 70, 50],
  ['cash of which a receipt holds a part', [{}, {}], 70, 30],
])('whoever gives up gives back what people hold: %s', (_, shares, charged, given) =>
  expect(
    givenByHand(
      shares.map((share) => ({ method: 0, amount: 50, ...share })),
      charged,
    ),
  ).toBe(given),
);

// A split has at least two people and starts with at most thirty. It also has one more than have
// paid, so somebody is there for the rest.
it.each([
  [1, [], 2],
  [39, [], 30],
  [2, [10, 10], 3],
])('%s people, of whom %s have paid, are %s', (people, paid, among) =>
  expect(splitAmong(people, inCash(...paid))).toBe(among),
);

// Each sum offered is above what is due. For a round 1200 there is none.
it.each([
  [37.5, [40, 50, 100]],
  [180, [200, 500, 1000]],
  [1265.5, [1270, 1300]],
  [1200, []],
])('for %s a guest may give %s', (due, notes) => expect(cashQuickAmounts(due)).toEqual(notes));

it('offers one tile for each kind of money, and says what stands behind it', () => {
  // The mixed order is on purpose: the tiles have to come out in their own order, whatever the
  // order of the methods.
  const methods = [16, 2, 0, 3, 11, 4, 5].map((index) => PAYMENT_METHODS[index]);
  const tiles = methodTiles(methods);
  expect(tiles.map(({ group }) => group)).toEqual(['cash', 'meal', 'online', 'bank']);
  const labels = tiles[1].methods.map(({ label }) => label);
  // Until a method is chosen the hint names three and ends in an ellipsis. A chosen one stands
  // alone, and a tile with a single method needs no hint.
  expect(tileHint(labels, undefined)).toBe('Ticket, Pluxee, Multinet…');
  expect(tileHint(labels, 'Pluxee')).toBe('Pluxee');
  expect(tileHint(['Nakit'], 'Nakit')).toBe('');
});

const draft: DraftFacts = {
  what: 'all',
  step: 'main',
  hasMethod: true,
  owed: 100,
  added: 0,
  amount: 100,
  hasCustomer: false,
};
it.each<[string, Partial<DraftFacts>, string, boolean]>([
  ['all of it', {}, 'pay', true],
  ['a check on which nothing is left', { owed: 0, amount: 0 }, 'pay', true],
  ['nobody has said how', { hasMethod: false }, 'choose', false],
  ['no portion is chosen', { what: 'items', amount: 0 }, 'next', false],
  ['some are', { what: 'items', amount: 40 }, 'next', true],
  ['and their way to pay', { what: 'items', step: 'method', amount: 40 }, 'pay', true],
  ['a share', { what: 'split', amount: 50 }, 'add', true],
  ['nothing typed', { what: 'amount', amount: 0 }, 'add', false],
  ['more than what is left', { what: 'amount', added: 60, amount: 40.01 }, 'add', false],
  ['exactly what is left', { what: 'amount', added: 66.67, amount: 33.33 }, 'add', true],
  ['everybody has paid', { what: 'split', added: 100, amount: 0, hasMethod: false }, 'complete', true],
  ['and a guest by phone as well', { what: 'split', owed: 70, added: 100, amount: 0 }, 'complete', false],
  ['nobody owes it', { what: 'cari', hasMethod: false }, 'cari', false],
  ['a customer does', { what: 'cari', hasCustomer: true }, 'cari', true],
  ['the money is looked for at the bank', { step: 'bank' }, 'received', true],
])('the next step: %s', (_, facts, kind, isReady) => {
  expect(primaryKind({ ...draft, ...facts })).toBe(kind);
  expect(isPrimaryReady({ ...draft, ...facts })).toBe(isReady);
});
