/*
 * Tries the arithmetic of the draft without a window: first what two typed texts leave of a total,
 * then filling, tidying and reading back.
 */
import { expect, it } from 'vitest';
import { CollectionDraft } from './collection-draft';

const CASH = 0;
const CARD = 1;

// Comma and point both mark decimals, so 33.40 and 66,60 make exactly 100. A negative amount and a
// word count as nothing, which leaves the whole 100.
it.each<[string, string, object]>([
  ['99,99', '', { left: 0.01, isTooMuch: false, isComplete: false }],
  ['100', '', { left: 0, isTooMuch: false, isComplete: true }],
  ['33.40', '66,60', { left: 0, isTooMuch: false, isComplete: true }],
  ['100.02', '', { left: 0, isTooMuch: true, isComplete: false }],
  ['-5', 'ten', { left: 100, isTooMuch: false, isComplete: false }],
])('knows what is left of 100.00 after "%s" in cash and "%s" by card', (cash, card, expected) => {
  const draft = new CollectionDraft(() => 100);
  draft.type(CASH, cash);
  draft.type(CARD, card);
  const { left, isTooMuch, isComplete } = draft;
  expect({ left: left(), isTooMuch: isTooMuch(), isComplete: isComplete() }).toEqual(expected);
});

it('puts the rest where somebody taps, on top of what stands there, and forgets what is no amount', () => {
  const draft = new CollectionDraft(() => 1234.5);
  draft.type(CASH, '10');
  draft.type(CARD, 'x');
  draft.tidy(CARD);
  // 10 stands there and 1224.5 is left, which makes 1234.5. The next fill finds nothing left and
  // changes nothing.
  draft.fill(CASH);
  draft.fill(CARD);
  expect([draft.pays(), draft.textOf(CARD)]).toEqual([{ [CASH]: 1234.5 }, '']);
  // What the field shows counts for the same.
  draft.type(CASH, draft.textOf(CASH));
  expect(draft.isComplete()).toBe(true);
});
