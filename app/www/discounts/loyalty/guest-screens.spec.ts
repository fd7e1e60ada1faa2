/*
 * Checks which texts and figures the guest's screens choose, without any translations. The fake
 * words give back the key followed by its parameters, so an expected string such as 'LEFT_MANY 7
 * ıhlamur' shows both the choice and the numbers. The offer and the guests pass through the real
 * readers first.
 */
import { expect, it } from 'vitest';
import { GuestWords, questionScreen, resultScreen } from './guest-screens';
import { readLoyaltyCustomer } from './loyalty-customer';
import { readLoyaltyOffer } from './loyalty-settings';

const words: GuestWords = {
  text: (key, params) => [key, ...Object.values(params ?? {})].join(' '),
  amount: ({ amount }) => String(amount),
};
/**
 * The count comes as text and the same gift twice; the screens are expected to show 10 and one
 * gift name.
 */
const offer = readLoyaltyOffer({
  punch: {
    active: true,
    count: '10',
    campaigns: [{ gifts: [{ item_name: 'ıhlamur' }, { item_name: 'ıhlamur' }] }],
  },
  welcome: { active: true, saved: true, amount: 10, discount_type: 'percent' },
});

// The order being taken counts as a stamp: 2 of 10 fills 3 and leaves 7, while 12 would leave -3
// and is shown as a full card.
it.each([
  ['with the last stamp', { stamp: 9 }, 'BACK_TITLE', 'LEFT_NOW ıhlamur', 10],
  ['one order before', { stamp: 8 }, 'BACK_TITLE', 'LEFT_ONE ıhlamur', 9],
  ['at the beginning', { stamp: 2, is_new: true }, 'NEW_TITLE', 'LEFT_MANY 7 ıhlamur', 3],
  ['with more stamps than the card has', { stamp: 12 }, 'BACK_TITLE', 'LEFT_NOW ıhlamur', 10],
  [
    'with a gift and her first discount',
    { open_prizes: 1, welcome: { applied: true, amount: 5 } },
    'PRIZE_TITLE',
    'WELCOME_APPLIED_PRICE 5 PRIZE_TEXT Ihlamur',
    1,
  ],
  ['without a card', { punch_active: false }, 'BACK_TITLE', '', undefined],
])('greets a guest %s', (_, customer, title, text, filled) => {
  // The case is spread last, so it can switch off the card that the others have.
  const known = readLoyaltyCustomer({ _id: 'c', punch_active: true, punch_count: 10, ...customer })!;
  const screen = resultScreen('a', known, offer, words);
  expect([screen.title, screen.text, screen.stamps?.filled]).toEqual([title, text, filled]);
});

it('asks in the format of her country, and in plain words where there is nothing to win', () => {
  const country = { code: 'DE', dial_code: '+49', mask: '0000 0000' } as Parameters<typeof questionScreen>[1];
  expect(questionScreen('a', country, offer, words)).toMatchObject({
    title: 'IN_TITLE',
    badge: 'WELCOME_PERCENT 10',
    dial: '+49',
    mask: '0000 0000',
    ticker: ['TICKER_PUNCH 10 ıhlamur', 'WELCOME_PERCENT 10'],
  });
  // With neither country nor offer, the Turkish dialling code stands in and the ticker stays
  // empty.
  expect(questionScreen('a', null, readLoyaltyOffer(null), words)).toMatchObject({
    title: 'IN_TITLE_PLAIN',
    text: 'IN_PLAIN',
    dial: '+90',
    ticker: [],
  });
});
