import { Desk, DeskStatus } from '../../checks/desk';
import { MAY_ARRIVE_MS } from '../../core/requests/may-arrive';
import { Leaving, farewellStep, holdsLines, lineIds } from './desk-farewell';

/*
 * How tills agree about a table. The server knows a status and a name, and several tills may share a name; so they tell
 * each other as well.
 *
 *        a tap                    left                          the server's record is right
 *   free ─────▶ open: held here ───────▶ left as …: given back ─────────────────────────────▶ free, or ordered
 *                  │     ▲                  ▲                                                   │
 *          payment │     │ a tap            │ its money is known                                │ until nothing
 *                  ▼     │                  │                                                   ▼ may arrive
 *               kept: held, also when left ─┘                                          looked at again every 5 s
 *
 * Each arrow is a request to the server, then a word to the others: "held, by Ayşe, at this till, since 19:02", or "free".
 * Whoever hears it leaves the table alone. Whoever asks "held by whom?" names no till, and only the one that has the table
 * answers.
 *
 * If two tills open a table at once, both hear each other: the name at the server decides, and of two in one name the one
 * that came last. Each may leave in that moment, and take the hold for the other's. So the last one frees the table when it
 * leaves, and the first one asks whether the other is still there; whoever is, holds it anew.
 *
 * A request without an answer may still arrive, and undo all this. So whoever sent it looks again for as long, also for a
 * window that is gone.
 */

/** What a window knows of a table's lock. What it does next follows from these three alone. */
export interface TableLock {
  /** Null when it wants nothing of the table. */
  readonly wish: Wish | null;
  readonly seen: Seen;
  readonly doubt: Doubt;
}

/** What this window wants. */
export interface Wish {
  /** Null while the table is open here. */
  readonly how: Leaving | null;
  /**
   * A device may have its money, and nobody else may take it yet: the table stays held, also when it was left. Unless
   * somebody frees it all the same: then it is never held again for this payment.
   */
  readonly payment: 'holds' | 'freed' | null;
  /** In whose name it was held here: a late hold comes in this one, whosever lock is given back by then. */
  readonly name: string | null;
  /** The status that the table had before. */
  readonly before: number;
  /** The lines that its printed check names, as far as anybody here knows. */
  readonly onPaper?: readonly string[];
  /** Since when, by the server's clock. */
  readonly since: number;
  /** The table is neither emptied nor removed, perhaps because it was already. */
  readonly isStatusOnly: boolean;
  /** Of two tills in one name, each leaves the table to the other. The one that came last may free it all the same, once. */
  readonly hasLastWord: boolean;
}

/** What the server and the other tills were last seen to say. */
export interface Seen {
  /** A hold in this name is this window's own; null once the server has been seen without it. */
  readonly own: string | null;
  /** The last moment, in those of `LiveDesks`, at which the server is known to have had the own hold. */
  readonly heldAt?: number;
  /** Another till that works there. */
  readonly other: OtherTill | null;
  /** Somebody has freed it under the hands of whoever works here. */
  readonly isReset: boolean;
}

/** Another till on a table, and since when it is there. */
export interface Rival {
  readonly till: string;
  readonly since: number;
  /** It takes the money of the table. */
  readonly isPaying?: boolean;
}

interface OtherTill extends Rival {
  /** In whose name it holds the table. Of two in one name only they can tell whom the server means; null when they have. */
  readonly name: string | null;
}

/** What may still arrive at the server, and until when, in the device's time. */
export interface Doubt {
  /** It may come back after the table was given back. */
  readonly hold?: number;
  readonly write?: number;
  readonly order?: number;
  /** Whatever a window had asked for that is gone, or a till that can't be asked: until then only the status changes. */
  readonly unknown?: number;
  /** Has no answer yet: should this window end, nobody knows whether it arrives. */
  readonly underWay?: 'hold' | 'write';
}

export const NO_LOCK: TableLock = { wish: null, seen: { own: null, other: null, isReset: false }, doubt: {} };

/** Shall the table be held? */
export const holds = ({ wish }: TableLock): boolean =>
  !!wish && (wish.how === null || wish.payment === 'holds');

export type Step =
  /** Another till has the table, or has removed it. */
  | 'leave it to others'
  /** The server's record is as it should be, and the others may know. */
  | 'tell'
  | 'hold'
  | 'clear'
  /** Only where no other till has it open. */
  | 'remove'
  /** Another till has said that it has the table, in this very name. It may have left since, unheard. */
  | 'ask who has it'
  /** Says that the table was open here, and gives it back: a colleague who works there hears both, and holds it anew. */
  | 'have the last word'
  /** Gives the table back with this status. */
  | number;

/** What is to be done about a table that the server has just shown like this; null when there is none any more. */
export function nextStep(lock: TableLock, now: Desk | null, till: string): Step {
  const { wish, seen, doubt } = lock;
  if (!now || !wish) return 'leave it to others';
  if (isHeldElsewhere(lock, now)) {
    const isLast = wish.hasLastWord && !isLost(lock, now, till);
    if (isLast && !holds(lock)) return 'have the last word';
    const mayBeOwn = !holds(lock) && isOwnName(lock, now.locked_by);
    return mayBeOwn ? 'ask who has it' : 'leave it to others';
  }
  if (holds(lock)) return now.status === DeskStatus.held ? 'tell' : 'hold';
  const { how, before, onPaper, payment } = wish;
  // A late hold may cover that of another till, which goes on working there.
  const isStatusOnly = wish.isStatusOnly || !!payment || !!doubt.unknown || !!seen.other;
  return farewellStep(now, { how: how ?? 'back', before, onPaper, isStatusOnly }) ?? 'tell';
}

/** Somebody else works on the table, at another till. A hold in one's own name that was not made here is that too. */
export function isHeldElsewhere(
  lock: TableLock,
  { status, locked_by }: Pick<Desk, 'status' | 'locked_by'>,
): boolean {
  return status === DeskStatus.held && (!isOwnName(lock, locked_by) || isOthers(lock, locked_by));
}

/** Another till has said that this hold is its own. */
export const isOthers = ({ seen: { own, other } }: TableLock, name: string): boolean =>
  !!other && other.name === (name || own);

/** A hold in this name is this window's own, or may be. The server may name nobody. */
const isOwnName = ({ wish, seen: { own }, doubt }: TableLock, name: string): boolean =>
  (own !== null && (name || own) === own) || (!!doubt.hold && name === wish?.name);

/** Another till has the table that is open at this one. */
export function isLost(lock: TableLock, desk: Pick<Desk, 'status' | 'locked_by'>, till: string): boolean {
  return isHeldElsewhere(lock, desk) && !(isOwnName(lock, desk.locked_by) && cameLast(lock, till));
}

/** Of two tills in one name, the one that came last has the table, unless somebody has reset its lock. */
function cameLast({ wish, seen: { other, isReset } }: TableLock, till: string): boolean {
  if (!wish || !other || isReset) return false;
  return wish.since === other.since ? till > other.till : wish.since > other.since;
}

export function opened(
  { wish, doubt }: TableLock,
  { by, before, since, desk }: { by: string; before: number; since: number; desk?: Desk },
): TableLock {
  const isNewlyPrinted = desk?.status === DeskStatus.printed && !desk.adisyon.is_summary;
  const { hold, write, underWay } = doubt;
  return {
    wish: {
      how: null,
      payment: wish?.payment ?? null,
      name: by,
      before,
      // Whatever comes from now on is missing there.
      onPaper: isNewlyPrinted ? lineIds(desk.adisyon) : wish?.onPaper,
      since,
      isStatusOnly: false,
      hasLastWord: true,
    },
    seen: { own: by, other: null, isReset: false },
    // Whoever works there sees what has come of the rest.
    doubt: { hold, write, underWay },
  };
}

export function left(
  { wish, seen, doubt }: TableLock,
  how: Leaving,
  at: { since: number; now: number; bill?: Desk },
): TableLock {
  const payment = wish?.payment === 'holds' && seen.isReset ? 'freed' : (wish?.payment ?? null);
  const order = how === 'ordered' ? at.now + MAY_ARRIVE_MS : undefined;
  return {
    wish: {
      how,
      payment,
      name: wish?.name ?? null,
      before: wish?.before ?? DeskStatus.free,
      onPaper: at.bill ? lineIds(at.bill.adisyon) : wish?.onPaper,
      since: wish?.since ?? at.since,
      isStatusOnly: false,
      hasLastWord: !!wish?.hasLastWord,
    },
    seen: { ...seen, isReset: false },
    doubt: { ...doubt, order },
  };
}

/** Lines have come since its check was printed, and nobody has the table open: only its status changes. */
export function orderedSince(
  lock: TableLock,
  { adisyon, status }: Desk,
  ids: readonly string[],
  at: { since: number; now: number },
): TableLock {
  const { wish, ...rest } = left(lock, 'back', at);
  const onPaper = lineIds(adisyon).filter((id) => !ids.includes(id));
  return { ...rest, wish: wish && { ...wish, before: status, onPaper, isStatusOnly: true } };
}

/** Nobody else has it after all, as far as anybody has said. */
export const heldAnew = (lock: TableLock): TableLock => ({
  ...lock,
  seen: { ...lock.seen, other: lock.seen.other && { ...lock.seen.other, name: null }, isReset: false },
});

/** From now on a device may have its money. */
export const beingPaid = (lock: TableLock): TableLock => ({
  ...lock,
  wish: lock.wish && { ...lock.wish, payment: lock.wish.payment ?? 'holds' },
});

/** Gives back another till's hold. */
export const resetting = (lock: TableLock, by: string | null, { since }: { since: number }): TableLock => ({
  wish: {
    how: 'back',
    payment: lock.wish?.payment ? 'freed' : null,
    name: lock.wish?.name ?? null,
    before: DeskStatus.free,
    since,
    isStatusOnly: true,
    hasLastWord: false,
  },
  seen: { ...heldAnew(lock).seen, own: by },
  doubt: lock.doubt,
});

/** No other till has it: whoever gives it back here may also remove it. */
export const forgetting = (lock: TableLock): TableLock => ({ ...lock, seen: { ...lock.seen, other: null } });

/** Somebody may have it open: it is asked about again later. */
export const notAlone = (lock: TableLock, now: number): TableLock => ({
  ...forgetting(lock),
  doubt: { ...lock.doubt, unknown: now + MAY_ARRIVE_MS },
});

/** Another till says that it has the table, or that it is free. */
export function heard(
  lock: TableLock,
  { status, locked_by }: Pick<Desk, 'status' | 'locked_by'>,
  rival: Rival,
): TableLock {
  const { seen } = lock;
  if (status === DeskStatus.held) {
    const name = rival.till ? locked_by : null;
    return { ...lock, seen: { ...seen, other: { ...rival, name } } };
  }
  // Whoever worked there has left: nobody has reset a lock.
  const isGivenBack = rival.till === seen.other?.till;
  const isReset = !isGivenBack && holds(lock);
  const free = { ...seen, other: null, isReset };
  // Whoever works here may take it back; a payment alone does not.
  if (!isReset || !lock.wish?.how) return { ...lock, seen: free };
  return { ...lock, wish: { ...lock.wish, payment: 'freed' }, seen: { ...free, isReset: false } };
}

/** The server has shown the table; some reading before may have shown it without the own hold. */
export function looked(lock: TableLock, now: Desk | null, wasSeenWithout = false): TableLock {
  const isOver = wasSeenWithout || now?.status !== DeskStatus.held;
  return isOver && !holds(lock) ? { ...lock, seen: { ...lock.seen, own: null } } : lock;
}

/** The server has taken the table back: the next hold in this name is another till's. */
export const givenBack = ({ wish, seen, doubt }: TableLock): TableLock => ({
  wish: wish && { ...wish, hasLastWord: false },
  seen: { ...seen, own: null },
  doubt,
});

/** The server's record is right: from now on others decide, except about lines that have not arrived. */
export function agreed(lock: TableLock, now: Desk): TableLock {
  const { wish, doubt } = lock;
  if (!wish || (wish.how === 'ordered' && !holdsLines(now))) return lock;
  return {
    ...lock,
    wish: { ...wish, how: 'back', before: now.status, onPaper: undefined },
    doubt: { ...doubt, order: undefined },
  };
}

/** More than that is left when the clock was set back meanwhile. */
export function mayArrive({ hold, write, order, unknown }: Doubt, now: number): boolean {
  const left = [hold, write, order, unknown].map((until = 0) => until - now);
  return left.some((ms) => ms > 0 && ms <= MAY_ARRIVE_MS);
}

/** Something was left for the time when nothing can arrive any more. */
export const waitsForCertainty = ({ wish, doubt }: TableLock): boolean =>
  !!doubt.unknown || wish?.how === 'ordered';

/** Nothing arrives any more. What it leaves to be done can be done at last. */
export function withoutDoubt(lock: TableLock): TableLock {
  const { wish } = lock;
  return { ...lock, wish: wish?.how === 'ordered' ? { ...wish, how: 'back' } : wish, doubt: {} };
}

/** An earlier request of the kind may be on its way for longer. */
export const doubted = (doubt: Doubt, kind: 'hold' | 'write', until: number, now: number): Doubt => ({
  ...doubt,
  [kind]: Math.max(until, Math.min(doubt[kind] ?? 0, now + MAY_ARRIVE_MS)),
});

/** A server that was silent may have yet to do what it was asked before. */
export function afterSilence(doubt: Doubt, { began, now }: { began: number; now: number }): Doubt {
  const later = (until?: number) => until && Math.min(until + now - began, now + MAY_ARRIVE_MS);
  const { hold, write, order, unknown, underWay } = doubt;
  return {
    hold: later(hold),
    write: later(write),
    order: later(order),
    unknown: later(unknown),
    underWay,
  };
}

/** A window that is gone has left the table behind. Nobody knows when it went, so its requests are waited for anew. */
export function inherited(lock: TableLock, theirs: TableLock, now: number): TableLock {
  const { seen, doubt } = lock;
  const until = now + MAY_ARRIVE_MS;
  const mayCome = (kind: 'hold' | 'write') =>
    [theirs.doubt, doubt].some((one) => (one[kind] ?? 0) > now || one.underWay === kind) ? until : undefined;
  const [hold, write] = [mayCome('hold'), mayCome('write')];
  // What that window had told of itself is no word of another till.
  const isItself = theirs.wish?.since === seen.other?.since;
  const other = isItself ? null : seen.other;
  // Whoever works there here gives it back in the end.
  if (holds(lock) && lock.wish) {
    const payment = theirs.wish?.payment === 'freed' ? 'freed' : lock.wish.payment;
    return {
      wish: { ...lock.wish, payment },
      seen: { ...seen, other },
      doubt: { ...doubt, hold, write },
    };
  }
  // This window may not have given back its own hold yet.
  const name = theirs.wish?.name ?? lock.wish?.name ?? null;
  const wish = theirs.wish && { ...theirs.wish, how: theirs.wish.how ?? 'back', name };
  return {
    wish,
    seen: { own: theirs.seen.own ?? seen.own, other, isReset: false },
    doubt: { hold, write, unknown: until },
  };
}

/** A colleague in the same name has the table that a closed window had left: nothing of that window may undo this any more. */
export const isLeftToColleague = ({ seen, doubt }: TableLock): boolean =>
  !!seen.other && seen.other.name === seen.own && !doubt.hold && !doubt.write;
