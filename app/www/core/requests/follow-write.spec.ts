/*
 * Plays writes and looks against a simulated clock and checks both what followWrite concludes and
 * in which second. The table sets when the write ends, from when a look can see it and how long
 * looks fail, and one shared test turns each row into a run. The tests after it watch firstWord,
 * which may release people long before the fate is known.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { followWrite } from './follow-write';
import { NoAnswer, Refusal } from './server-calls';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The end runs only when its time has come. A throw inside a timer would not reach the promise by
 * itself, hence the catch that rejects it.
 */
const after = <T>(seconds: number, end: () => T) =>
  new Promise<T>((resolve, reject) =>
    setTimeout(() => {
      try {
        resolve(end());
      } catch (error) {
        reject(error as Error);
      }
    }, seconds * 1000),
  );
const fail = (error: Error) => () => {
  throw error;
};
const lost = new NoAnswer();
/**
 * Angular reports status 0 when no response came. followWrite gives up sooner on such a failure:
 * 11 s in the table, against 60 s for a write that is merely lost.
 */
const cut = new NoAnswer({}, new HttpErrorResponse({ status: 0 }));

/** `arrives` is the second from which a look shows it; looks in the `dark` seconds get no answer. */
const cases: [
  string,
  { write: () => Promise<string> | null; arrives?: number; dark?: number; age?: number },
  string,
  number,
][] = [
  ['a quick yes', { write: () => after(1, () => 'yes') }, 'done', 1],
  ['a slow yes, seen before it came', { write: () => after(20, () => 'yes'), arrives: 7 }, 'done', 10],
  ['a no', { write: () => after(1, fail(new Refusal())) }, 'refused', 1],
  ['a no to the second try', { write: () => after(1, fail(new Refusal())), arrives: 0 }, 'done', 1],
  ['a no that nobody can check yet', { write: () => after(1, fail(new Refusal())), dark: 8 }, 'refused', 11],
  [
    'a no to the second try, seen late',
    { write: () => after(1, fail(new Refusal())), arrives: 0, dark: 8 },
    'done',
    11,
  ],
  ['an answer lost on its way', { write: () => after(2, fail(lost)), arrives: 0 }, 'done', 2],
  ['a write that arrives late', { write: () => after(30, fail(lost)), arrives: 44 }, 'done', 45],
  ['a write that never arrives', { write: () => after(30, fail(lost)) }, 'missing', 60],
  ['a broken connection', { write: () => after(1, fail(cut)) }, 'missing', 11],
  ['a broken connection, and nobody to ask', { write: () => after(1, fail(cut)), dark: 100 }, 'missing', 101],
  ['a write of an earlier page', { write: () => null, arrives: 0 }, 'done', 0],
  ['a write of an earlier page that never arrived', { write: () => null, age: 50_000 }, 'missing', 10],
];

it.each(cases)(
  'knows the fate of %s',
  async (_, { write, arrives = Infinity, dark = 0, age }, fate, seconds) => {
    const began = Date.now();
    const now = () => (Date.now() - began) / 1000;
    const look = async () => {
      // A failed look means unknown, not absent. With 100 dark seconds, looks at 1, 6 and so on up
      // to 96 s decide nothing, and the one at 101 s says missing.
      if (now() < dark) throw new NoAnswer();
      return now() >= arrives;
    };
    // The write starts only here, because the table is built before beforeEach has replaced the
    // timers.
    const followed = followWrite(write(), look, { age });
    let ended = -1;
    void followed.fate.then(() => (ended = now()));
    await vi.advanceTimersByTimeAsync(150_000);
    expect([(await followed.fate).is, Math.round(ended)]).toEqual([fate, seconds]);
  },
);

it('lets people go on after the first look that shows nothing', async () => {
  const followed = followWrite(
    after(30, () => 'yes'),
    async () => false,
  );
  // Starts as a text, since null is itself a first word.
  let word: unknown = 'none';
  void followed.firstWord.then((first) => (word = first));
  await vi.advanceTimersByTimeAsync(4_900);
  expect(word).toBe('none');
  await vi.advanceTimersByTimeAsync(200);
  expect(word).toBeNull();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await followed.fate).toEqual({ is: 'done', answer: 'yes' });
});

// The look never ends, so only the timer or the write can speak: 10 s less the 6 s already waited
// leaves 4, and a yes at 8 s comes before the 10.
it.each([
  ['after 10 s', 20, {}, 10, null],
  ['sooner when they have waited before', 20, { waited: 6_000 }, 4, null],
  ['at once when the write is answered after all', 8, {}, 8, { is: 'done', answer: 'yes' }],
])('lets people go on while nobody answers a look: %s', async (_, answered, options, seconds, word) => {
  const began = Date.now();
  const { firstWord } = followWrite(
    after(answered, () => 'yes'),
    () => new Promise(() => undefined),
    options,
  );
  const heard = firstWord.then((first) => [first, Math.round((Date.now() - began) / 1000)]);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await heard).toEqual([word, seconds]);
});
