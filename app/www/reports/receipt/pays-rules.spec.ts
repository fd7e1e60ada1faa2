/*
 * Checks the payment rules with plain data and no Angular: what is accepted and booked for a check
 * of 100, which methods may follow a first payment, and which rule a set of payments breaks. Typed
 * amounts go through `paysAll` first, and only accepted ones on to `correctedPays`. For the
 * methods, `allowedMethods` feeds `addableMethods`, as its result may be null for no limit.
 */
import { expect, it } from 'vitest';
import {
  PayRow,
  PayRules,
  addableMethods,
  allowedMethods,
  brokenRule,
  correctedPays,
  paysAll,
} from './pays-rules';

/**
 * Whole-number keys come out in ascending order, however they are written: `{ 99: '60', 1: '39.98'
 * }` gives row 1 before row 99.
 */
const rows = (pays: Record<number, string>): PayRow[] =>
  Object.entries(pays).map(([index, value]) => ({ index: Number(index), label: `#${index}`, value }));

// Each row: what was typed for a check of 100, and what is booked; null when it can't be saved.
it.each([
  ['the whole check', { 1: '100' }, { 1: 100 }],
  ['nothing for an empty row', { 0: '', 1: '100,00' }, { 1: 100 }],
  ['a missing cent goes to the largest', { 0: '39.99', 1: '60' }, { 0: 39.99, 1: 60.01 }],
  ['a cent too much comes off the largest', { 0: '60,02', 1: '40' }, { 0: 60, 1: 40 }],
  ['what a customer owes stays as it is', { 99: '60', 1: '39.98' }, { 99: 60, 1: 40 }],
  ['three cents are missing', { 0: '39.97', 1: '60' }, null],
  ['less than nothing', { 0: '-10', 1: '110' }, null],
  ['no amount', { 0: 'x' }, null],
])('%s', (_, typed, booked) => {
  const pays = rows(typed as unknown as Record<number, string>);
  expect(paysAll(pays, 100)).toBe(!!booked);
  if (!booked) return;
  // Labels are dropped before comparing. For 39.99 and 60 the rest is 0.01, so the larger one is
  // booked as 60.01.
  const sent = correctedPays(pays, 100).map(({ index, amount }) => [index, amount]);
  expect(Object.fromEntries(sent)).toEqual(booked);
});

const usual: PayRules = { keepsWalkinsOffline: false, keepsEdenredOnline: false, maySplitOnline: true };
const offline = { ...usual, keepsWalkinsOffline: true };
const edenred = { ...usual, keepsEdenredOnline: true };

// Each row: the first payment, then methods that may and that may not take its place.
it.each([
  ['cash', 0, usual, [1, 11, 45], [7]],
  ['cash, where walk-ins stay offline', 0, offline, [1, 16], [7, 11, 45]],
  ['an account, where walk-ins stay offline', 99, offline, [0, 1], [11]],
  ['a platform’s own payment', 11, usual, [11, 17, 45], [0, 1, 7, 26]],
  ['a meal card online, which many platforms take', 45, usual, [0, 11, 26], [7]],
  ['the same where it has to stay', 45, edenred, [45], [0, 11]],
])('%s', (_, first, rules, those, others) => {
  // With no rows yet, no method is left out for being in use already.
  const offered = addableMethods([], allowedMethods(first, rules)).map(({ index }) => index);
  // Further methods may be offered too; the table names only those that matter to its case.
  expect(offered).toEqual(expect.arrayContaining(those));
  for (const other of others) expect(offered).not.toContain(other);
});

it('refuses what the business does not want, and never what a customer owes', () => {
  const whole = { ...usual, maySplitOnline: false };
  expect(brokenRule(rows({ 11: '60', 0: '40' }), 11, usual)).toMatchObject({ row: { index: 0 } });
  expect(brokenRule(rows({ 1: '60', 99: '40' }), 0, offline)).toBeNull();
  expect(brokenRule(rows({ 11: '60', 17: '40' }), 11, usual)).toBeNull();
  expect(brokenRule(rows({ 11: '60', 17: '40' }), 11, whole)).toMatchObject({
    text: expect.stringContaining('PARTIAL'),
  });
  // The row of 0 is no part and 99 is owed, so one payment of 60 remains and nothing counts as
  // split.
  expect(brokenRule(rows({ 11: '60', 17: '0', 99: '40' }), 11, whole)).toBeNull();
});
