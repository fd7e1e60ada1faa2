/*
 * Builds the prompts that the customer display shows during a loyalty question: one that takes the
 * number, and one that tells how it went. The functions keep no state; they choose text keys from
 * the offer and the guest, and leave wording and amounts to the GuestWords passed in. The id goes
 * through unchanged, which lets the caller match replies to its question.
 */
import { CustomerDisplayLoyaltyPrompt } from '../../customer-display/customer-display-state';
import { CountryRecord } from '../../shell/phone-input/country.service';
import { LoyaltyCustomer } from './loyalty-customer';
import { LoyaltyOffer } from './loyalty-settings';

/** How the till says things to a guest, in its own language. */
export interface GuestWords {
  /**
   * Takes the short key, such as IN_TITLE; GuestQuestion puts the common prefix before it.
   */
  text(key: string, params?: Record<string, string | number>): string;
  amount(amount: { isPercent: boolean; amount: number }): string;
}

/** The till goes on waiting for so long; the display gives up by itself a little earlier. */
export const IDLE_MS = 60_000;

/** Asks the guest for her number. */
export function questionScreen(
  id: string,
  country: CountryRecord | null,
  offer: LoyaltyOffer,
  words: GuestWords,
): CustomerDisplayLoyaltyPrompt {
  // No stamps means no card to win on: title and text turn to the plain ones, and the card is left
  // out of the ticker.
  const { stamps, welcome } = offer;
  const card = { count: stamps, gift: giftName(offer, words) };
  // Without a welcome gift this is empty, and both the badge and its place in the ticker fall
  // away.
  const badge =
    welcome &&
    words.text(welcome.isPercent ? 'WELCOME_PERCENT' : 'WELCOME_PRICE', { amount: words.amount(welcome) });
  return {
    id,
    kind: 'input',
    title: words.text(stamps ? 'IN_TITLE' : 'IN_TITLE_PLAIN'),
    text: stamps ? words.text('IN_PUNCH', card) : words.text('IN_PLAIN'),
    ...(badge && { badge }),
    dial: country?.dial_code || '+90',
    mask: country?.mask || '000 000 00 00',
    idleMs: IDLE_MS,
    ticker: [...(stamps ? [words.text('TICKER_PUNCH', card)] : []), ...(badge ? [badge] : [])],
    labels: {
      confirm: words.text('CONFIRM'),
      skip: words.text('SKIP'),
      clear: words.text('CLEAR'),
      privacy: words.text('PRIVACY'),
    },
  };
}

/** Greets her, and tells what her card has brought. */
export function resultScreen(
  id: string,
  customer: LoyaltyCustomer,
  offer: LoyaltyOffer,
  words: GuestWords,
): CustomerDisplayLoyaltyPrompt {
  const gift = giftName(offer, words);
  // A switched-off card counts as 0, which removes the stamps, the ticker and the line about what
  // is left, all at once.
  const total = customer.punch_active ? customer.punch_count : 0;
  const { welcome, stamp, open_prizes, is_new } = customer;
  const gifts = welcome?.applied
    ? [
        words.text(welcome.isPercent ? 'WELCOME_APPLIED_PERCENT' : 'WELCOME_APPLIED_PRICE', {
          amount: words.amount(welcome),
        }),
      ]
    : [];
  // A reward that waits goes before the stamp count, and the two are not told together. Otherwise
  // the present order is taken off as well: 8 stamps of 10 leave 10 - 8 - 1 = 1, the words for one
  // order.
  if (open_prizes) gifts.push(words.text('PRIZE_TEXT', { gift: capitalized(gift) }));
  else if (total) gifts.push(stampsLeft(total - stamp - 1, gift, words));
  return {
    id,
    kind: 'result',
    title: words.text(open_prizes ? 'PRIZE_TITLE' : is_new ? 'NEW_TITLE' : 'BACK_TITLE'),
    text: gifts.join(' '),
    // The order that is being taken counts already.
    ...(total && { stamps: { filled: Math.min(total, stamp + 1), total } }),
    ticker: total ? [words.text('TICKER_PUNCH', { count: total, gift })] : [],
  };
}

export const failureScreen = (id: string, words: GuestWords): CustomerDisplayLoyaltyPrompt => ({
  id,
  kind: 'result',
  title: words.text('ERROR_TITLE'),
  text: words.text('ERROR_TEXT'),
});

/**
 * Below zero is possible when a guest has more stamps than the card holds, and reads like a full
 * card.
 */
function stampsLeft(left: number, gift: string, words: GuestWords): string {
  if (left <= 0) return words.text('LEFT_NOW', { gift });
  return left === 1 ? words.text('LEFT_ONE', { gift }) : words.text('LEFT_MANY', { left, gift });
}

/** Several gifts have no common name. */
const giftName = ({ gifts }: LoyaltyOffer, words: GuestWords): string =>
  gifts.length === 1 ? gifts[0] : words.text('GIFT_GENERIC');

/**
 * Turkish rules make 'i' into 'İ' and 'ı' into 'I', so 'ıhlamur' becomes 'Ihlamur'. An empty text
 * stays empty.
 */
const capitalized = (text: string): string => text.charAt(0).toLocaleUpperCase('tr') + text.slice(1);
