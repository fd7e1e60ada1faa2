import { Duty } from '../../core/duties/duty-shelf';
import { ServerRecord, numberOf, recordsOf, textOf } from '../../core/records/server-record';
import { Farewell, Leaving } from './desk-farewell';

/**
 * What a window owes a desk: to hold it as long as it is open there, then to give it back. It is written down on the
 * device, since the server only knows whose name a desk is held in, and several tills may share a name.
 */
export interface DeskDuty extends Duty, Omit<Farewell, 'how'> {
  deskId: string;
  /** In whose name it is held, also when the till was locked meanwhile; null when it is not held here. */
  by: string | null;
  /** Null while the desk is open. */
  how: Leaving | null;
  /** Nobody else may take its money yet: it stays held, also when it was left; `leftAs` says how it was. */
  isKept?: boolean;
  leftAs?: Leaving;
  /** Since when it is open here, by the server's clock. */
  since?: number;
  /** Somebody has freed it under the hands of whoever works here. */
  isReset?: boolean;
  /** The last moment, in those of this page, at which the server is known to have had the hold. */
  heldAt?: number;
  /** A request about it has no answer yet: should this window end, it may still arrive. */
  underWay?: 'hold' | 'write';
  /** A hold without an answer may come back after the desk was given back. */
  isHoldInDoubt?: boolean;
  /** Left behind by a window that is gone: until its requests are over the desk is neither emptied nor removed. */
  isInherited?: boolean;
  /** Until then a write or an order that got no answer may still arrive. In the device's time. */
  doubtUntil: number;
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
        how: leaving('how'),
        before: numberOf(stored['before']) ?? 0,
        isStatusOnly: is('isStatusOnly'),
        isKept: is('isKept'),
        leftAs: leaving('leftAs') ?? undefined,
        since: numberOf(stored['since']) ?? undefined,
        underWay: (textOf(stored['underWay']) || undefined) as DeskDuty['underWay'],
        isHoldInDoubt: is('isHoldInDoubt'),
        doubtUntil: numberOf(stored['doubtUntil']) ?? 0,
      }
    : null;
}
