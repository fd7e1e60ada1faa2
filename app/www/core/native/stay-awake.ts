import { DestroyRef, inject } from '@angular/core';
import { fromEvent, startWith } from 'rxjs';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

/** Keeps the screen on while the page that asks for it is open: nobody taps a board. */
export function stayAwake(): void {
  // Older browsers have none, nor do pages without https.
  const { wakeLock } = navigator as Partial<Pick<Navigator, 'wakeLock'>>;
  if (!wakeLock) return;
  let lock: Promise<WakeLockSentinel | null> | undefined;
  // The browser takes it back whenever the page is hidden.
  fromEvent(document, 'visibilitychange')
    .pipe(startWith(null), takeUntilDestroyed())
    .subscribe(() => {
      // Refused where the battery is low, for example.
      if (!document.hidden) lock = wakeLock.request('screen').catch(() => null);
    });
  inject(DestroyRef).onDestroy(() => void lock?.then((held) => held?.release()));
}
