import { DestroyRef, Signal, inject, signal } from '@angular/core';
import { amountOf, recordOf } from '../../core/records/server-record';

/** The wait of a server that names none. */
const DEFAULT_SECONDS = 45;

/** The seconds until another code may be asked for. */
export class Countdown {
  private readonly left = signal(0);
  private readonly screen = inject(DestroyRef);
  private timer?: ReturnType<typeof setInterval>;
  readonly seconds: Signal<number> = this.left.asReadonly();

  constructor() {
    this.screen.onDestroy(() => this.stop());
  }

  /** `data` is what the server said when it sent the last code. */
  start(data?: unknown): void {
    this.stop();
    // The answer that names the wait may come after the screen was left.
    if (this.screen.destroyed) return;
    // Phones stop the timers of a page while its owner looks for the code in another one.
    const end = Date.now() + (amountOf(recordOf(data)?.['wait_seconds']) || DEFAULT_SECONDS) * 1000;
    const update = () => {
      this.left.set(Math.max(0, Math.ceil((end - Date.now()) / 1000)));
      if (this.left() === 0) this.stop();
    };
    this.timer = setInterval(update, 1000);
    update();
  }

  stop(): void {
    clearInterval(this.timer);
  }
}

/** 0:09, 2:00 */
export function remainingTime(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
