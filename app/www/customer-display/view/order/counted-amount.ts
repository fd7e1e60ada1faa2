import { DestroyRef, Signal, effect, inject, signal, untracked } from '@angular/core';

const COUNT_MS = 700;

/**
 * An amount that counts to its target instead of jumping. What appears for the first time, or after nothing, stands there at
 * once. A target that changes on the way is counted to from where the figures are.
 */
export function countedAmount(target: Signal<number>, animate: Signal<boolean>): Signal<number> {
  const shown = signal(0);
  let frame = 0;

  const countTo = (to: number, animated: boolean) => {
    cancelAnimationFrame(frame);
    const from = shown();
    if (!animated || from === to || from === 0) {
      shown.set(to);
      return;
    }
    let start: number | null = null;
    const step = (now: number) => {
      start ??= now;
      const part = Math.min(1, (now - start) / COUNT_MS);
      if (part === 1) {
        shown.set(to);
        return;
      }
      const eased = 1 - (1 - part) ** 3;
      shown.set(Math.round((from + (to - from) * eased) * 100) / 100);
      frame = requestAnimationFrame(step);
    };
    frame = requestAnimationFrame(step);
  };

  effect(() => {
    const [to, animated] = [target(), animate()];
    untracked(() => countTo(to, animated));
  });
  inject(DestroyRef).onDestroy(() => cancelAnimationFrame(frame));
  return shown.asReadonly();
}
