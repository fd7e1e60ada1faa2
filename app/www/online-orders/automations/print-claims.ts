/*
 * Keeps a note on the device for each order being printed, with the order's id in the key and its
 * platform and window in the value. A later sweep goes through these notes and hands back the
 * claims whose window no longer lives.
 */
import { recordOf, textOf } from '../../core/records/server-record';
import { oneWindowAtATime } from '../../core/session/one-window-at-a-time';
import { isWindowAlive, thisWindow } from '../../core/session/window-life';
import { keepOnDevice, keysOnDevice, readFromDevice } from '../../core/storage/device-storage';
import type { ClaimedOrder } from './till-claims.service';

const KEY = 'kavro_print_claim_';

/** Written down while this window prints: should it end in the middle, the server would let nobody else print the order. */
export function keepClaim({ notificationId, platform }: ClaimedOrder): void {
  keepOnDevice(KEY + notificationId, JSON.stringify({ platform, window: thisWindow }));
}

export function forgetClaim({ notificationId }: ClaimedOrder): void {
  keepOnDevice(KEY + notificationId, null);
}

/** Gives back those of windows that are gone. */
export const eachLostClaim = (giveBack: (order: ClaimedOrder) => Promise<void>): Promise<void> =>
  oneWindowAtATime('print-claims', async () => {
    for (const key of keysOnDevice(KEY)) {
      const { platform, window } = readClaim(key);
      if (await isWindowAlive(window)) continue;
      const order = { notificationId: key.slice(KEY.length), platform };
      await giveBack(order);
      // Only after the claim was given back: if that fails, the note stays for a later sweep, and
      // this one ends there.
      forgetClaim(order);
    }
  });

function readClaim(key: string): { platform: ClaimedOrder['platform']; window: string } {
  try {
    const claim = recordOf(JSON.parse(readFromDevice(key) ?? 'null'));
    return {
      platform: textOf(claim?.['platform']) as ClaimedOrder['platform'],
      window: textOf(claim?.['window']),
    };
  } catch {
    // A note that cannot be parsed must not throw, or the sweep would never reach the keys after
    // it.
    return { platform: 'qr', window: '' };
  }
}
