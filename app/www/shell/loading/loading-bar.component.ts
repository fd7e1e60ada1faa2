/*
 * Draws a progress line whose movement is an estimate, because the loading stream is read as
 * nothing more than on or off. An on starts, after a short delay, an interval that moves the width
 * towards a ceiling. An off, or a timeout, runs the finish: jump to full width, fade the line,
 * fade the strip, then reset. The delays of start and finish share one set of timers, so
 * destroying the component can cancel whatever is still pending.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LoadingService } from '../../core/loading/loading.service';

const MAX_PROGRESS = 98;
const TIMEOUT_DURATION = 5000;
const START_DELAY = 150;
const TICK = 50;

/** A thin line along the top edge while the server is awaited; the screen stays usable. */
@Component({
  selector: 'app-loading-bar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (isVisible()) {
      <div class="strip" [class.faded]="stripFaded()">
        <div class="line" [class.faded]="lineFaded()" [style.width.%]="progress()"></div>
      </div>
    }
  `,
  styles: `
    .strip {
      position: fixed;
      inset: calc(env(safe-area-inset-top) + var(--page-top, 0px)) 0 auto;
      z-index: 9999;
      height: 4px;
      pointer-events: none;
      transition: opacity 0.5s;
    }

    .line {
      height: 100%;
      background: linear-gradient(90deg, var(--color-primary), var(--color-secondary));
      box-shadow: 0 0 8px color-mix(in oklab, var(--color-primary) 60%, transparent);
      transition:
        width 0.3s ease-out,
        opacity 0.5s;
    }

    .faded {
      opacity: 0;
    }
  `,
})
export class LoadingBarComponent {
  protected readonly progress = signal(0);
  protected readonly isVisible = signal(false);
  protected readonly lineFaded = signal(false);
  protected readonly stripFaded = signal(false);

  private readonly waiting = new Set<ReturnType<typeof setTimeout>>();
  private ticking?: ReturnType<typeof setInterval>;
  private safety?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(LoadingService)
      .loading$.pipe(takeUntilDestroyed())
      .subscribe((loading) => {
        if (loading) this.later(START_DELAY, () => this.startProgress());
        else void this.completeProgress();
      });
    inject(DestroyRef).onDestroy(() => {
      this.stopProgress();
      this.waiting.forEach(clearTimeout);
    });
  }

  private startProgress(): void {
    // Clears the interval and timeout of an earlier start; otherwise two intervals would push the
    // same signal and the older one could no longer be stopped.
    this.stopProgress();
    this.isVisible.set(true);
    this.progress.set(0);
    let elapsed = 0;
    this.ticking = setInterval(() => {
      elapsed += TICK;
      const at = this.progress();
      if (at >= MAX_PROGRESS) return;
      // During the first second a tick adds 5 to 10 points. After that the step shrinks with the
      // distance left: at 95 and 1000 ms it is (98 - 95) / (20 + 10) = 0.1.
      const step = elapsed < 1000 ? 5 + Math.random() * 5 : (MAX_PROGRESS - at) / (20 + elapsed / 100);
      this.progress.set(Math.min(MAX_PROGRESS, at + step));
    }, TICK);
    this.safety = setTimeout(() => void this.completeProgress(), TIMEOUT_DURATION);
  }

  private async completeProgress(): Promise<void> {
    this.stopProgress();
    // A bar stopped at 40 first moves to 50, then to 100 after 50 ms; one stopped at 80 stays
    // there for 100 ms before it fills.
    const fast = this.progress() < 70;
    if (fast) this.progress.update((at) => Math.min(MAX_PROGRESS, at + 10));
    await this.wait(fast ? 50 : 100);
    this.progress.set(100);
    await this.wait(fast ? 100 : 200);
    this.lineFaded.set(true);
    await this.wait(500);
    this.stripFaded.set(true);
    await this.wait(100);
    this.progress.set(0);
    this.isVisible.set(false);
    this.lineFaded.set(false);
    this.stripFaded.set(false);
  }

  private stopProgress(): void {
    clearInterval(this.ticking);
    clearTimeout(this.safety);
  }

  private wait(ms: number): Promise<void> {
    // If the component is destroyed first, the timer is cleared and this promise stays pending, so
    // the finish sets no further signals.
    return new Promise((resolve) => this.later(ms, resolve));
  }

  /** Ends with the bar. */
  private later(ms: number, action: () => void): void {
    const timer = setTimeout(() => {
      this.waiting.delete(timer);
      action();
    }, ms);
    this.waiting.add(timer);
  }
}
