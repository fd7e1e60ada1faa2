import { Desk, DeskStatus } from '../../checks/desk';
import { MAY_ARRIVE_MS } from '../../core/requests/may-arrive';
import { Leaving, farewellStep, holdsLines } from './desk-farewell';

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
 * Whoever hears it leaves the table alone. If two tills open it at once, both hear each other: the name at the server
 * decides, and of two in one name the one that came last. Whoever asks "held by whom?" names no till, and only the one that
 * has the table answers.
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
  /** Nobody else may take its money yet: it stays held, also when it was left. */
  readonly isKept: boolean;
  /** The status that the table had before. */
  readonly before: number;
  /** Since when, by the server's clock. */
  readonly since: number;
  /** The table is neither emptied nor removed, perhaps because it was already. */
  readonly isStatusOnly: boolean;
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
  /** In this window's own name: which of the two the server means, only they can tell. */
  readonly hasOwnName: boolean;
}

/** What may still arrive at the server, and until when, in the device's time. */
export interface Doubt {
  /** It may come back after the table was given back. */
  readonly hold?: number;
  readonly write?: number;
  readonly order?: number;
  /** Whatever a window had asked for that is gone: until then the table is neither emptied nor removed. */
  readonly unknown?: number;
  /** Has no answer yet: should this window end, nobody knows whether it arrives. */
  readonly underWay?: 'hold' | 'write';
}

export const NO_LOCK: TableLock = { wish: null, seen: { own: null, other: null, isReset: false }, doubt: {} };

/** Shall the table be held? */
export const holds = ({ wish }: TableLock): boolean => !!wish && (wish.how === null || wish.isKept);

export type Step =
  /** Another till has the table, or has removed it. */
  | 'leave it to others'
  /** The server's record is as it should be, and the others may know. */
  | 'tell'
  | 'hold'
  | 'clear'
  | 'remove'
  /** Gives the table back with this status. */
  | number;

/** What is to be done about a table that the server has just shown like this; null when there is none any more. */
export function nextStep(lock: TableLock, now: Desk | null): Step {
  if (!now || isHeldElsewhere(lock, now)) return 'leave it to others';
  const { wish, seen, doubt } = lock;
  if (holds(lock)) return now.status === DeskStatus.held ? 'tell' : 'hold';
  const { how, before } = wish ?? { how: null, before: now.status };
  // A late hold may cover that of another till, which goes on working there.
  const isStatusOnly = !!wish?.isStatusOnly || !!doubt.unknown || !!seen.other;
  return farewellStep(now, { how: how ?? 'back', before, isStatusOnly }) ?? 'tell';
}

/** Somebody else works on the table, at another till. A hold in one's own name that was not made here is that too. */
export function isHeldElsewhere(
  { seen: { own, other } }: TableLock,
  { status, locked_by }: Pick<Desk, 'status' | 'locked_by'>,
): boolean {
  const isOwn = own !== null && !other?.hasOwnName && (!locked_by || locked_by === own);
  return status === DeskStatus.held && !isOwn;
}

/** Another till has the table that is open at this one. */
export function isLost(lock: TableLock, desk: Pick<Desk, 'status' | 'locked_by'>, till: string): boolean {
  return isHeldElsewhere(lock, desk) && !(desk.locked_by === lock.seen.own && cameLast(lock, till));
}

/** Of two tills in one name, the one that came last has the table, unless somebody has reset its lock. */
function cameLast({ wish, seen: { other, isReset } }: TableLock, till: string): boolean {
  if (!wish || !other?.hasOwnName || isReset) return false;
  return wish.since === other.since ? till > other.till : wish.since > other.since;
}

export function opened(
  { wish, seen, doubt }: TableLock,
  { by, before, since }: { by: string; before: number; since: number },
): TableLock {
  return {
    wish: { how: null, isKept: !!wish?.isKept, before, since, isStatusOnly: false },
    seen: { ...seen, own: by, other: null, isReset: false },
    doubt: asOwn(doubt),
  };
}

/** A table that is kept only remembers how it was left. */
export function left(lock: TableLock, how: Leaving, at: { since: number; now: number }): TableLock {
  const { wish, seen, doubt } = lock;
  if (wish?.isKept) return { ...lock, wish: { ...wish, how } };
  const order = how === 'ordered' ? at.now + MAY_ARRIVE_MS : undefined;
  return {
    wish: {
      how,
      isKept: false,
      before: wish?.before ?? DeskStatus.free,
      since: at.since,
      isStatusOnly: false,
    },
    seen: { ...seen, isReset: false },
    doubt: { ...asOwn(doubt), order },
  };
}

/** Nobody else has it after all, as far as anybody has said. */
export const heldAnew = (lock: TableLock): TableLock => ({
  ...lock,
  seen: { ...lock.seen, other: lock.seen.other && { ...lock.seen.other, hasOwnName: false }, isReset: false },
});

export const kept = (lock: TableLock): TableLock => ({
  ...lock,
  wish: lock.wish && { ...lock.wish, isKept: true },
});

/** Gives back another till's hold. */
export const resetting = (lock: TableLock, by: string | null, { since }: { since: number }): TableLock => ({
  wish: { how: 'back', isKept: false, before: DeskStatus.free, since, isStatusOnly: true },
  seen: { ...heldAnew(lock).seen, own: by },
  doubt: asOwn(lock.doubt),
});

/** No other till has it: whoever gives it back here may also remove it. */
export const forgetting = (lock: TableLock): TableLock => ({ ...lock, seen: { ...lock.seen, other: null } });

/** Another till says that it has the table, or that it is free. */
export function heard(
  lock: TableLock,
  { status, locked_by }: Pick<Desk, 'status' | 'locked_by'>,
  rival: Rival,
): TableLock {
  const { seen } = lock;
  if (status === DeskStatus.held) {
    const hasOwnName = !!rival.till && locked_by === seen.own;
    return { ...lock, seen: { ...seen, other: { ...rival, hasOwnName } } };
  }
  // Whoever worked there has left: nobody has reset a lock.
  const isGivenBack = !!rival.till && rival.till === seen.other?.till;
  return { ...lock, seen: { ...seen, other: null, isReset: !isGivenBack && holds(lock) } };
}

/** The server has shown the table. While it is given back, some reading before may have shown it without the own hold. */
export function looked(lock: TableLock, now: Desk | null, wasSeenWithout: boolean): TableLock {
  if (holds(lock)) return lock;
  const isWithout = now?.status !== DeskStatus.held && !lock.doubt.hold;
  return wasSeenWithout || isWithout ? { ...lock, seen: { ...lock.seen, own: null } } : lock;
}

/** The server has taken the table back: the next hold in this name is another till's, unless the own one may still come. */
export const givenBack = (lock: TableLock): TableLock =>
  lock.doubt.hold ? lock : { ...lock, seen: { ...lock.seen, own: null } };

/** The server's record is right: from now on others decide, except about lines that have not arrived. */
export function agreed(lock: TableLock, now: Desk): TableLock {
  const { wish, doubt } = lock;
  if (!wish || (wish.how === 'ordered' && !holdsLines(now))) return lock;
  return {
    ...lock,
    wish: { ...wish, how: 'back', before: now.status },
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
  !!doubt.unknown || (wish?.how === 'ordered' && !wish.isKept);

/** Nothing arrives any more. What it leaves to be done can be done at last. */
export function withoutDoubt(lock: TableLock): TableLock {
  const { wish } = lock;
  const isNoOrder = wish?.how === 'ordered' && !wish.isKept;
  return { ...lock, wish: isNoOrder ? { ...wish, how: 'back' } : wish, doubt: {} };
}

/** An earlier request of the kind may be on its way for longer. */
export const doubted = (doubt: Doubt, kind: 'hold' | 'write', until: number, now: number): Doubt => ({
  ...doubt,
  [kind]: Math.max(until, Math.min(doubt[kind] ?? 0, now + MAY_ARRIVE_MS)),
});

/** A server that was silent may have yet to do what it was asked before. */
export function afterSilence(doubt: Doubt, { began, now }: { began: number; now: number }): Doubt {
  const later = (until?: number) =>
    until && until > began ? Math.min(until + now - began, now + MAY_ARRIVE_MS) : until;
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
  const mayHold = [theirs.doubt, doubt].some(({ hold, underWay }) => hold || underWay === 'hold');
  const hold = mayHold ? until : undefined;
  // What that window had told of itself is no word of another till.
  const isItself = !!theirs.wish?.since && theirs.wish.since === seen.other?.since;
  const other = isItself ? null : seen.other;
  // Whoever works there here gives it back in the end.
  if (holds(lock)) return { ...lock, seen: { ...seen, other }, doubt: { ...doubt, write: until, hold } };
  const wish = theirs.wish && { ...theirs.wish, how: theirs.wish.how ?? 'back' };
  return {
    wish,
    // This window may not have given back its own hold yet.
    seen: { own: theirs.seen.own ?? seen.own, other, isReset: false },
    doubt: { hold, unknown: until, order: wish?.how === 'ordered' ? until : undefined },
  };
}

/** Somebody works on the table here by now, and sees what is on it. */
function asOwn({ unknown = 0, write = 0, ...doubt }: Doubt): Doubt {
  return { ...doubt, write: Math.max(unknown, write) || undefined, order: undefined };
}
