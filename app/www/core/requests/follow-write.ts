import { MAY_ARRIVE_BROKEN_MS, MAY_ARRIVE_MS } from './may-arrive';
import { NoAnswer, Refusal } from './server-calls';

/** How often the server is asked what became of a write, from its fifth second on. */
const LOOK_EVERY_MS = 5_000;
/** So long people wait for the first word, also when nobody answers. */
const PATIENCE_MS = 10_000;
/** However long they have waited before: the server may just be back. */
const SHORTEST_PATIENCE_MS = 1_000;

/** What became of a write. */
export type Fate<T> =
  /** It happened; the answer is null when only a look has shown it. */
  | { is: 'done'; answer: T | null }
  | { is: 'refused'; refusal: Refusal }
  /** It never arrived, and may be done again. */
  | { is: 'missing' }
  /** Nobody waits for it any more. */
  | { is: 'dropped' };

export interface FollowedWrite<T> {
  fate: Promise<Fate<T>>;
  /** The fate, or null after the first look that shows nothing yet, or 10 s: people need not wait any longer. */
  firstWord: Promise<Fate<T> | null>;
}

/**
 * Follows a write until it is known what became of it: a lost or late answer is not a no. `look` asks the server whether
 * it has happened, and fails when nobody answers. For a write of an earlier page, `write` is null and `age` says how long
 * ago it left. `waited` is how long people have stood there before it left.
 */
export function followWrite<T>(
  write: Promise<T> | null,
  look: () => Promise<boolean>,
  { age = 0, waited = 0, signal }: { age?: number; waited?: number; signal?: AbortSignal } = {},
): FollowedWrite<T> {
  const left = performance.now() - Math.max(0, age);
  // Of its own: whatever waits for a promise that never ends is kept as long as that.
  const never = new Promise<never>(() => undefined);
  let tellFirst: (word: null) => void;
  const nothingYet = new Promise<null>((resolve) => (tellFirst = resolve));

  async function follow(): Promise<Fate<T>> {
    let word = write && settled(write);
    let giveUp = MAY_ARRIVE_MS;
    let refusal: Refusal | null = null;
    for (let isFirst = true; !signal?.aborted; isFirst = false) {
      // Of a write of an earlier page the server may know already.
      if (write || !isFirst) {
        const answer = await Promise.race([word ?? never, pause(LOOK_EVERY_MS)]);
        if (answer && 'value' in answer) return { is: 'done', answer: answer.value };
        if (answer) {
          word = null;
          const { error } = answer;
          if (error instanceof Refusal) refusal = error;
          if (error instanceof NoAnswer && error.connectionBroke) giveUp = MAY_ARRIVE_BROKEN_MS;
        }
      }
      const isLate = performance.now() - left >= giveUp;
      const hasHappened = await look().catch((error: unknown) => {
        // Whoever refuses the write and the look as well has no such thing.
        return refusal && error instanceof Refusal ? false : null;
      });
      if (hasHappened) return { is: 'done', answer: null };
      // A refused write may have been the second try of one that arrived, until a look has shown nothing.
      if (hasHappened === false && refusal) return { is: 'refused', refusal };
      if (hasHappened === false && isLate && !word) return { is: 'missing' };
      if (hasHappened === null && !refusal) continue;
      tellFirst(null);
    }
    return { is: 'dropped' };
  }

  // A yes need not wait for a look that nobody answers.
  const yes = write?.then((answer) => ({ is: 'done', answer }) as const);
  const fate = Promise.race([follow(), yes?.catch(() => never) ?? never]);
  const patience = setTimeout(() => tellFirst(null), Math.max(PATIENCE_MS - waited, SHORTEST_PATIENCE_MS));
  void fate.then(() => clearTimeout(patience));
  return { fate, firstWord: Promise.race([fate, nothingYet]) };
}

type Settled<T> = { value: T } | { error: unknown };

const settled = <T>(promise: Promise<T>): Promise<Settled<T>> =>
  promise.then(
    (value) => ({ value }),
    (error: unknown) => ({ error }),
  );

const pause = (ms: number): Promise<null> => new Promise((done) => setTimeout(() => done(null), ms));
