import { numberOf, recordsOf, textOf } from '../../core/records/server-record';
import { oneWindowAtATime } from '../../core/session/one-window-at-a-time';
import { isWindowAlive, thisWindow } from '../../core/session/window-life';
import { keepOnDevice, keysOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';
import { Farewell, Leaving } from './desk-farewell';

const KEY = 'kavro_desks_';

/**
 * What a window owes a desk: to hold it as long as it is open there, then to give it back. It is written down on the
 * device, since the server only knows whose name a desk is held in, and several tills may share a name.
 */
export interface DeskDuty extends Omit<Farewell, 'how'> {
  deskId: string;
  restId: string;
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
  /** A hold without an answer may come back after the desk was given back. */
  isHoldInDoubt?: boolean;
  /** Until then a write or an order that got no answer may still arrive. In the device's time. */
  doubtUntil: number;
}

export function keepDuties(duties: readonly DeskDuty[]): void {
  keepOnDevice(KEY + thisWindow, duties.length ? JSON.stringify(duties) : null);
}

/** The duties of windows that no longer live, and what this one wrote down in an earlier session. */
export function inheritDuties(restId: string): Promise<DeskDuty[]> {
  return oneWindowAtATime('desk-duties', async () => {
    const inherited: DeskDuty[] = [];
    for (const key of keysOnDevice(KEY)) {
      const window = key.slice(KEY.length);
      if (window !== thisWindow && (await isWindowAlive(window))) continue;
      const duties = readDuties(key);
      // Those of another business wait until it signs in here again.
      const others = duties.filter((duty) => duty.restId !== restId);
      inherited.push(...duties.filter((duty) => duty.restId === restId));
      keepOnDevice(key, others.length ? JSON.stringify(others) : null);
    }
    return inherited;
  });
}

/** Of what is damaged nothing is left: whoever needs the desk resets its lock. */
function readDuties(key: string): DeskDuty[] {
  return recordsOf(readJsonFromDevice(key)).map((record) => ({
    deskId: textOf(record['deskId']),
    restId: textOf(record['restId']),
    by: record['by'] === null ? null : textOf(record['by']),
    how: (textOf(record['how']) || null) as Leaving | null,
    before: numberOf(record['before']) ?? 0,
    isHoldInDoubt: record['isHoldInDoubt'] === true,
    isKept: record['isKept'] === true,
    doubtUntil: numberOf(record['doubtUntil']) ?? 0,
  }));
}
