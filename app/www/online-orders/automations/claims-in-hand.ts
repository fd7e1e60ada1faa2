import { numberOf, recordOf, textOf } from '../../core/records/server-record';
import { oneWindowAtATime } from '../../core/session/one-window-at-a-time';
import { isWindowAlive, thisWindow } from '../../core/session/window-life';
import { keepOnDevice, keysOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';
import type { ClaimedAction, ClaimedOrder } from './till-claims';

const KEY = 'kavro_claim_';

/**
 * Written down before the server is asked: should this window end in the middle, nobody else could do the work. What was done
 * though nobody could say who may is written down with its time.
 */
export function keepClaim(
  { notificationId, platform }: ClaimedOrder,
  action: ClaimedAction,
  doneAt: number | null = null,
): void {
  const claim = { platform, window: thisWindow, doneAt };
  keepOnDevice(keyOf(notificationId, action), JSON.stringify(claim));
}

export function forgetClaim({ notificationId }: ClaimedOrder, action: ClaimedAction): void {
  keepOnDevice(keyOf(notificationId, action), null);
}

/** This device has done it, and the server may not have heard of that. */
export const isDoneUnclaimed = ({ notificationId }: ClaimedOrder, action: ClaimedAction): boolean =>
  readClaim(keyOf(notificationId, action)).doneAt !== null;

/** Takes over those of windows that are gone. */
export const eachLostClaim = (
  takeOver: (order: ClaimedOrder, action: ClaimedAction, doneAt: number | null) => Promise<void>,
): Promise<void> =>
  oneWindowAtATime('claims', async () => {
    for (const key of keysOnDevice(KEY)) {
      const { platform, window, doneAt } = readClaim(key);
      if (await isWindowAlive(window)) continue;
      const [notificationId, action] = key.slice(KEY.length).split(' ') as [string, ClaimedAction];
      await takeOver({ notificationId, platform }, action, doneAt);
    }
  });

const keyOf = (notificationId: string, action: ClaimedAction): string => `${KEY}${notificationId} ${action}`;

interface ClaimInHand {
  readonly platform: ClaimedOrder['platform'];
  readonly window: string;
  readonly doneAt: number | null;
}

function readClaim(key: string): ClaimInHand {
  const claim = recordOf(readJsonFromDevice(key));
  return {
    platform: (textOf(claim?.['platform']) || 'qr') as ClaimedOrder['platform'],
    window: textOf(claim?.['window']),
    doneAt: numberOf(claim?.['doneAt']),
  };
}
