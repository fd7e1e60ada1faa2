import { recordOf, textOf } from '../../core/records/server-record';
import { oneWindowAtATime } from '../../core/session/one-window-at-a-time';
import { isWindowAlive, thisWindow } from '../../core/session/window-life';
import { keepOnDevice, keysOnDevice, readFromDevice } from '../../core/storage/device-storage';
import type { ClaimedAction, ClaimedOrder } from './till-claims.service';

const KEY = 'kavro_claim_';

/** Written down before the server is asked: should this window end in the middle, nobody else could do the work. */
export function keepClaim({ notificationId, platform }: ClaimedOrder, action: ClaimedAction): void {
  keepOnDevice(keyOf(notificationId, action), JSON.stringify({ platform, window: thisWindow }));
}

export function forgetClaim({ notificationId }: ClaimedOrder, action: ClaimedAction): void {
  keepOnDevice(keyOf(notificationId, action), null);
}

/** Gives back those of windows that are gone. */
export const eachLostClaim = (
  giveBack: (order: ClaimedOrder, action: ClaimedAction) => Promise<void>,
): Promise<void> =>
  oneWindowAtATime('claims', async () => {
    for (const key of keysOnDevice(KEY)) {
      const { platform, window } = readClaim(key);
      if (await isWindowAlive(window)) continue;
      const [notificationId, action] = key.slice(KEY.length).split(' ') as [string, ClaimedAction];
      await giveBack({ notificationId, platform }, action);
    }
  });

const keyOf = (notificationId: string, action: ClaimedAction): string => `${KEY}${notificationId} ${action}`;

function readClaim(key: string): { platform: ClaimedOrder['platform']; window: string } {
  try {
    const claim = recordOf(JSON.parse(readFromDevice(key) ?? 'null'));
    return {
      platform: textOf(claim?.['platform']) as ClaimedOrder['platform'],
      window: textOf(claim?.['window']),
    };
  } catch {
    return { platform: 'qr', window: '' };
  }
}
