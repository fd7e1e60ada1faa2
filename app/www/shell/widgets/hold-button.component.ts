/*
 * Turns a press into an action only after it has lasted `REJECT_HOLD_MS`; letting go earlier shows
 * a hint in place of the label. Pointer and keyboard events both end in `start` and `stop`, which
 * share one timer: it runs either the hold or the hint, and setting one cancels the other. The
 * parent hears of a completed hold through `held`, and of nothing when the press was cut short.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { haptic } from '../../core/native/haptic';
import { REJECT_HOLD_MS } from '../toasts/reject-hold';

const HINT_MS = 1600;

/** For what cannot be taken back: it acts only when it was pressed for a while. Whoever taps it reads how it works. */
@Component({
  selector: 'app-hold-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <button
      type="button"
      class="btn w-full"
      [class]="look()"
      [class.holding]="isHeld()"
      [disabled]="disabled()"
      (pointerdown)="$event.stopPropagation(); $event.button === 0 && start()"
      (pointerup)="stop()"
      (pointerleave)="stop()"
      (pointercancel)="stop()"
      (keydown)="press($event)"
      (keyup.enter)="stop()"
      (keyup.space)="stop()"
      (blur)="stop()"
      (contextmenu)="$event.preventDefault()"
    >
      <span [class.invisible]="hint()">{{ label() }}</span>
      @if (hint()) {
        <span class="hint">{{ 'ORDER_INBOX.HOLD' | translate }}</span>
      }
    </button>
  `,
  styles: `
    :host {
      display: grid; /* The button takes the height of what stands beside it. */
      min-width: 0;
    }

    .btn {
      position: relative;
      isolation: isolate;
      overflow: hidden;
      touch-action: none;

      &.toast-button {
        border-color: transparent;
      }

      -webkit-touch-callout: none;

      &::before {
        content: '';
        position: absolute;
        inset: 0;
        z-index: -1;
        background: color-mix(in oklab, var(--color-error) 32%, transparent);
        transform: scaleX(0);
        transform-origin: left;
      }
    }

    /* It is longer than most labels, and nothing may move below the finger. */
    .hint {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      font-size: 0.875rem;
      line-height: 1.1;
      text-wrap: balance;
    }

    /* It tells the time, so it runs whatever the motion setting is. */
    .holding::before {
      transform: none;
      transition: transform ${REJECT_HOLD_MS}ms linear !important;
    }
  `,
})
export class HoldButtonComponent {
  readonly label = input.required<string>();
  readonly look = input('');
  readonly disabled = input(false);
  readonly held = output<void>();

  protected readonly isHeld = signal(false);
  protected readonly hint = signal(false);
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    // Without this, a button removed in mid-hold would still run its callback later.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  protected press({ key, repeat }: KeyboardEvent): void {
    // A key kept down sends repeats. Without the check, a key still down after a completed hold
    // would start the next one.
    if (!repeat && (key === 'Enter' || key === ' ')) this.start();
  }

  protected start(): void {
    // A key pressed while a finger already holds the button must not start the count anew.
    if (this.isHeld() || this.disabled()) return;
    this.hint.set(false);
    this.isHeld.set(true);
    haptic('tap');
    this.after(REJECT_HOLD_MS, () => {
      // Cleared before the finger lifts, so the `stop` that follows finds nothing held and shows
      // no hint.
      this.isHeld.set(false);
      haptic('hold');
      this.held.emit();
    });
  }

  protected stop(): void {
    // One release can bring several events, such as pointerup and then pointerleave or blur; only
    // the first counts.
    if (!this.isHeld()) return;
    this.isHeld.set(false);
    this.hint.set(true);
    // Besides timing the hint, this cancels the running hold, so `held` does not fire after an
    // early release.
    this.after(HINT_MS, () => this.hint.set(false));
  }

  private after(ms: number, then: () => void): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(then, ms);
  }
}
