import { expect, it } from 'vitest';
import { Abilities, PaymentEvent, PaymentState, after, todoFor } from './payment-state';

/**
 * With onlyFrees money does not follow guests to another table, and with abortsByName a payment
 * for nothing is withdrawn rather than asked about.
 */
const link = { onlyFrees: true, abortsByName: true };
const register = { forgets: true };
const cash = { isByHand: true };

/** "asked open" and what comes of it; a message is named by its key. */
const told = (state: PaymentState | string): string =>
  typeof state === 'string' ? state : (state.why ?? `${state.money} ${state.check}`);

// Each row holds the start as "money check", the events in order, the expected outcome and the
// abilities; without the last, after falls back to none.
it.each<[string, PaymentEvent[], string, Abilities?]>([
  ['asked open', ['taken'], 'taken open'],
  ['asked open', ['not taken'], 'not taken'],
  ['asked open', ['recorded'], 'booked', link],
  // The device has not heard of it yet, or an error comes between.
  ['asked open', ['not found'], 'asked open'],
  ['asked open', ['not found', 'not known', 'not found'], 'asked open'],
  ['asked open', ['not found', 'not found'], 'not taken'],
  ['asked open', Array<PaymentEvent>(720).fill('not known'), 'NOT_VERIFIED'],
  ['asked open', ['given up'], 'unwanted open'],
  ['unwanted open', ['taken'], 'taken open'],
  // Guests move, and take their payment along; what the server books by itself stays behind.
  ['asked open', ['moved', 'taken'], 'taken moved'],
  ['asked open', ['moved', 'taken'], 'PAID_BEFORE_MOVE', link],
  ['asked open', ['moved', 'recorded'], 'PAID_BEFORE_MOVE', link],
  ['asked open', ['taken', 'moved'], 'PAID_BEFORE_MOVE', link],
  // Another till takes other money.
  ['asked open', ['over', 'not taken'], 'not taken'],
  ['asked open', ['over', 'taken'], 'ADISYON_CHANGED'],
  ['asked open', ['over', 'recorded'], 'PAID_FOR_OTHERS', link],
  ['asked open', ['over', 'not known'], 'asked over'],
  ['asked open', ['over', 'not known'], 'STILL_ASKED', register],
  ['taken open', ['sent'], 'sent open'],
  ['taken moved', ['sent', 'booked'], 'booked'],
  ['taken open', ['unattended'], 'TAKEN_MANUAL'],
  ['taken open', ['crowded'], 'TAKEN_NOT_CLOSED'],
  ['sent open', ['missing'], 'taken open'],
  ['sent open', ['over'], 'ADISYON_CHANGED'],
  ['sent open', Array<PaymentEvent>(4).fill('refused'), 'sent open'],
  ['sent open', Array<PaymentEvent>(5).fill('refused'), 'SAVE_FAILED'],
  ['told open', ['not known'], 'told open'],
  // Somebody wants to take another payment, and the device is asked once more.
  ['told open', ['taken'], 'taken open'],
  ['told open', ['booked'], 'booked'],
  // In cash it begins here, and is sent once.
  ['sent open', ['missing'], 'not taken', cash],
  ['sent open', ['over'], 'told', cash],
])('%s: %s', (from, events, to, can) => {
  const [money, check] = from.split(' ');
  const start = { money, check } as PaymentState;
  // An end is a string and stays as it is, whatever events follow. Repeats are counted within the
  // state: four times "refused" leave "sent open", the fifth makes it SAVE_FAILED.
  const end = events.reduce<PaymentState | string>(
    (state, event) => (typeof state === 'string' ? state : after(state, event, can)),
    start,
  );
  expect(told(end)).toBe(to);
});

it.each<[string, Abilities, string[]]>([
  ['a link', link, ['ask', 'withdraw', 'withdraw', 'withdraw', 'record', 'wait for people']],
  ['a device that may work for another till', {}, ['ask', 'ask', 'ask', 'ask', 'record', 'wait for people']],
])('asks, withdraws or records, also after a reload: %s', (_, can, todos) => {
  const states = ['asked open', 'unwanted open', 'asked moved', 'asked over', 'sent moved', 'told over'];
  const todo = (state: string) => {
    const [money, check] = state.split(' ');
    return todoFor({ money, check } as PaymentState, can);
  };
  expect(states.map(todo)).toEqual(todos);
});

/** A number below one, the same in each run. */
function dice(seed: number): () => number {
  // The seed is carried from call to call. Seed 1 first becomes 1103527590, which gives about
  // 0.514: chance(0.6) would hold and chance(0.5) would not.
  return () => {
    seed = (seed * 1_103_515_245 + 12_345) % 2 ** 31;
    return seed / 2 ** 31;
  };
}

it('ends each payment booked once, not taken, or told to people', () => {
  const ends = new Set<string>();
  for (let seed = 1; seed <= 3_000; seed++) {
    const roll = dice(seed);
    const chance = (of: number) => roll() < of;
    const can = [{}, link, register][seed % 3];
    let state: PaymentState = { money: 'asked', check: 'open' };
    // Null until the guest has paid or the sale has come to nothing; once set it does not change.
    let charged: boolean | null = null;
    let booked = 0;
    let isFree = false;
    let end = 'none';
    /** What a device says, and what a server does with it: answers get lost on either way. */
    const happens = (): PaymentEvent => {
      const todo = todoFor(state, can);
      // An answer may get lost after the booking too, so a later try must find "booked" instead of
      // adding a second one.
      if (todo === 'record') {
        if (chance(0.2)) return 'refused';
        if (booked) return 'booked';
        if (isFree) return 'over';
        state = after(state, 'sent', can) as PaymentState;
        if (chance(0.3)) return 'no answer';
        booked++;
        return chance(0.3) ? 'no answer' : 'booked';
      }
      // Withdrawing settles only what is still undecided; a charge already made stands.
      if (todo === 'withdraw') charged ??= false;
      if (charged === null && chance(0.3)) {
        charged = chance(0.6);
        // With link the server books in the same moment as the charge, but only while the check is
        // still open at its table.
        if (charged && can === link && !isFree && state.check === 'open') booked++;
      }
      if (charged === null || chance(0.4)) return 'not known';
      return !charged ? 'not taken' : can === link && booked ? 'recorded' : 'taken';
    };
    for (let steps = 0; steps < 2_000; steps++) {
      if (!isFree && !booked && chance(0.1)) {
        isFree = chance(0.5);
        const next = after(state, isFree ? 'over' : 'moved', can);
        if (typeof next !== 'string') state = next;
      }
      // Giving up never ends a payment by itself, so the result is a state and the cast holds.
      if (chance(0.05)) state = after(state, 'given up', can) as PaymentState;
      if (todoFor(state, can) === 'wait for people') {
        expect(state.why).toBeDefined();
        end = 'told';
        break;
      }
      const next = after(state, happens(), can);
      if (typeof next === 'string') {
        end = next;
        break;
      }
      state = next;
    }
    // A payment still going after 2000 steps adds "none", and the comparison at the end fails.
    ends.add(end);
    if (end === 'booked') expect([charged, booked]).toEqual([true, 1]);
    if (end === 'not taken') expect([charged, booked]).toEqual([false, 0]);
  }
  expect([...ends].sort()).toEqual(['booked', 'not taken', 'told']);
});
