import { DestroyRef, WritableSignal, effect, inject, signal } from '@angular/core';

interface Running {
  /** Another clock than the device's own. */
  now?: () => number;
  /** While nobody looks, it stands still. */
  isWanted?: () => boolean;
}

/**
 * The time, read anew every so many milliseconds for as long as its screen or service lives; who knows that it is later sets it.
 * To be called where services are injected.
 */
export function runningTime(
  everyMs: number,
  { now = Date.now, isWanted }: Running = {},
): WritableSignal<number> {
  const time = signal(now());
  const run = () => {
    const clock = setInterval(() => time.set(now()), everyMs);
    return () => clearInterval(clock);
  };
  if (!isWanted) inject(DestroyRef).onDestroy(run());
  else
    effect((onCleanup) => {
      if (!isWanted()) return;
      time.set(now());
      onCleanup(run());
    });
  return time;
}
