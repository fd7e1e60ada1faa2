import { Duty, NewDuty } from '../../core/duties/duty-shelf';
import { ServerRecord, numberOf, recordsOf, textOf } from '../../core/records/server-record';
import { Leaving } from './desk-farewell';
import { TableLock } from './table-lock';

/**
 * What a window owes a desk, as it is written down on the device: to hold it as long as it is open there, then to give it
 * back. Windows of the version before read it as well, and may live beside this one for days.
 */
export interface DeskDuty extends Duty {
  deskId: string;
  by: string | null;
  /** In which a late hold of that window may come; `by` may be whose lock it was resetting. */
  name?: string | null;
  /** Null as long as the desk is held. */
  how: Leaving | null;
  before: number;
  onPaper?: readonly string[];
  isStatusOnly?: boolean;
  /** A payment holds it. */
  isKept?: boolean;
  /** Somebody has freed it of that payment: windows of the version before take it for one that was left. */
  isFreed?: boolean;
  /** How a desk was left that is kept. */
  leftAs?: Leaving;
  since?: number;
  underWay?: 'hold' | 'write';
  isHoldInDoubt?: boolean;
  doubtUntil: number;
}

export function dutyOf(id: string, deskId: string, { wish, seen, doubt }: TableLock): NewDuty<DeskDuty> {
  const { how = 'back', payment = null, before = 0, onPaper, since, isStatusOnly } = wish ?? {};
  const isKept = payment === 'holds';
  const { hold = 0, write = 0, order = 0, unknown = 0, underWay } = doubt;
  return {
    id,
    deskId,
    by: seen.own ?? (hold || underWay === 'hold' ? (wish?.name ?? null) : null),
    name: wish?.name,
    how: isKept ? null : how,
    leftAs: (isKept && how) || undefined,
    before,
    onPaper,
    since,
    isStatusOnly,
    isKept,
    isFreed: payment === 'freed',
    underWay,
    isHoldInDoubt: hold > 0,
    doubtUntil: Math.max(hold, write, order, unknown),
  };
}

export function lockOf(duty: DeskDuty): TableLock {
  const { by, how, leftAs, isKept, isFreed, before, onPaper, since = 0, isStatusOnly = false } = duty;
  const { isHoldInDoubt, doubtUntil, underWay } = duty;
  return {
    wish: {
      how: how ?? leftAs ?? null,
      payment: isKept ? 'holds' : isFreed ? 'freed' : null,
      name: duty.name ?? by,
      before,
      onPaper,
      since,
      isStatusOnly,
      // Whoever takes it over asks the other tills.
      hasLastWord: false,
    },
    seen: { own: by, other: null, isReset: false },
    doubt: { hold: isHoldInDoubt ? doubtUntil : undefined, write: doubtUntil || undefined, underWay },
  };
}

/** The version before kept all desks of a window in one list. */
export const readEarlierDesks = ({ list }: ServerRecord, window: string): ServerRecord[] =>
  recordsOf(list).map(({ restId: rest, ...duty }) => ({
    ...{ ...duty, rest, window },
    id: `${textOf(duty['deskId'])} ${window}`,
  }));

/** Of what is damaged nothing is left: whoever needs the desk resets its lock. */
export function readDeskDuty(stored: ServerRecord): DeskDuty | null {
  const leaving = (name: string) => (textOf(stored[name]) || null) as Leaving | null;
  const is = (name: string) => stored[name] === true;
  const deskId = textOf(stored['deskId']);
  return deskId
    ? {
        id: textOf(stored['id']),
        window: textOf(stored['window']),
        rest: textOf(stored['rest']),
        deskId,
        by: stored['by'] === null ? null : textOf(stored['by']),
        name: textOf(stored['name']) || null,
        how: leaving('how'),
        before: numberOf(stored['before']) ?? 0,
        onPaper: Array.isArray(stored['onPaper']) ? stored['onPaper'].map(textOf) : undefined,
        isStatusOnly: is('isStatusOnly'),
        isKept: is('isKept'),
        isFreed: is('isFreed'),
        leftAs: leaving('leftAs') ?? undefined,
        since: numberOf(stored['since']) ?? undefined,
        underWay: (textOf(stored['underWay']) || undefined) as DeskDuty['underWay'],
        isHoldInDoubt: is('isHoldInDoubt'),
        doubtUntil: numberOf(stored['doubtUntil']) ?? 0,
      }
    : null;
}
