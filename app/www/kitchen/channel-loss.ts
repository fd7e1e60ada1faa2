import { DestroyRef, Signal, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PrimarySocketService } from '../core/channels/primary-socket.service';

/** A short break is none of the guests' business. */
const PATIENCE_MS = 5_000;

/** Whether nothing has been heard from the server for longer than a moment. */
export function channelLoss(): Signal<boolean> {
  const channel = inject(PrimarySocketService);
  const isLost = signal(false);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const found = () => {
    clearTimeout(timer);
    timer = undefined;
    isLost.set(false);
  };
  const lost = () => (timer ??= setTimeout(() => isLost.set(true), PATIENCE_MS));
  channel.fromEvent('connect').pipe(takeUntilDestroyed()).subscribe(found);
  for (const event of ['disconnect', 'connect_error'])
    channel.fromEvent(event).pipe(takeUntilDestroyed()).subscribe(lost);
  inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  return isLost.asReadonly();
}
