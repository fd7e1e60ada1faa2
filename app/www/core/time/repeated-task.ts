import { DestroyRef } from '@angular/core';

/**
 * Something that is done again and again, such as asking the server for news that it tells nobody. Started twice, it runs once.
 * What a screen repeats ends with it; what a session repeats is stopped with that.
 */
export class RepeatedTask {
  private timer?: ReturnType<typeof setInterval>;

  constructor(
    private readonly everyMs: number,
    private readonly task: () => unknown,
  ) {}

  /** For the first time after a whole period. */
  start(owner?: DestroyRef): void {
    owner?.onDestroy(() => this.stop());
    this.timer ??= setInterval(() => void this.task(), this.everyMs);
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }
}
