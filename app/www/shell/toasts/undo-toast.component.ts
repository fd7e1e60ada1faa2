/*
 * Draws the content of one undo toast and keeps its ring in step with the toast's remaining time.
 * UndoToastController hands the data and the duration over as componentProps, and the undo in the
 * data already closes the toast before it takes the change back. The ring is animated from an
 * effect that also follows the toaster, so both clocks stop and go on together.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  effect,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { NgxSonnerToaster } from 'ngx-sonner';
import { TranslatePipe } from '../../core/languages/translations';
import type { UndoToastData } from './undo-toast';

/** The card of an undo toast; a ring shows how long the change can still be taken back. */
@Component({
  selector: 'app-undo-toast',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    @for (shown of data() ? [data()!] : []; track shown.id) {
      <div class="toast-card" role="status" aria-live="polite">
        <svg class="toast-art tick" viewBox="0 0 26 26" aria-hidden="true">
          <circle pathLength="1" cx="13" cy="13" r="10.5" transform="rotate(-90 13 13)" />
          <path pathLength="1" d="m8.4 13.4 3.2 3.2 6.2-6.8" />
        </svg>
        <div class="min-w-0 flex-1">
          <p class="font-semibold">{{ shown.title }}</p>
          @if (shown.detail) {
            <p class="toast-note line-clamp-2">{{ shown.detail }}</p>
          }
        </div>
        @if (shown.undo; as undo) {
          <button type="button" class="toast-button" (click)="undo()">
            <svg class="countdown" viewBox="0 0 20 20" aria-hidden="true">
              <circle cx="10" cy="10" r="8" />
              <circle #ring pathLength="1" cx="10" cy="10" r="8" transform="rotate(-90 10 10)" />
            </svg>
            {{ 'COMMON.UNDO' | translate }}
          </button>
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    svg {
      flex-shrink: 0;
      fill: none;
      stroke-linecap: round;
      stroke-linejoin: round;
    }

    .tick {
      width: 1.75rem;
      stroke: var(--toast-success);
      stroke-width: 2.2;

      circle,
      path {
        stroke-dasharray: 1;
        animation: toast-draw 0.45s var(--motion-ease) backwards;
      }

      path {
        animation-duration: 0.3s;
        animation-delay: 0.3s;
      }
    }

    .countdown {
      width: 1.25rem;
      stroke: currentColor;
      stroke-width: 2.6;

      circle:first-child {
        opacity: 0.25;
      }

      circle + circle {
        stroke-dasharray: 1;
      }
    }
  `,
})
export class UndoToastComponent {
  /**
   * With null no card is drawn. The template wraps the value in a list of one, tracked by id, so
   * data with a new id builds a new card and its drawing starts from the beginning.
   */
  readonly data = input<UndoToastData | null>(null);
  /**
   * Has to be the duration given to the toast itself, or the ring runs out before or after the
   * toast closes.
   */
  readonly duration = input(5000);
  /**
   * Undefined when the data has no undo, because the ring is part of the button; the effect then
   * has nothing to animate.
   */
  private readonly ring = viewChild<ElementRef<SVGCircleElement>>('ring');

  constructor() {
    // The toast facility stops its own timers as long as somebody is at the toasts.
    const toaster = inject(NgxSonnerToaster, { optional: true });
    // Runs again whenever the toaster's state changes. It looks for the ring's existing animation
    // first, so a pause is applied to that one and no second countdown starts from zero. The
    // optional calls leave the ring still where the browser has no such animations.
    effect(() => {
      const ring = this.ring()?.nativeElement;
      const countdown =
        ring?.getAnimations?.()[0] ??
        // Not a style animation: the ring tells the time, so it runs whatever the motion setting is.
        ring?.animate?.([{ strokeDashoffset: 0 }, { strokeDashoffset: 1 }], {
          duration: this.duration(),
          fill: 'forwards',
        });
      if (toaster?.expanded() || toaster?.interacting()) countdown?.pause();
      else countdown?.play();
    });
  }
}
