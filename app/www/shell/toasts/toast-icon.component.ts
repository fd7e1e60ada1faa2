/*
 * Draws the mark of a toast as an SVG whose lines are traced by CSS, the outline first and the
 * sign inside it after. Each traced shape has a `pathLength` of 1, so a dash of 1 covers it
 * whatever its real length, and one animation fits them all. The outline takes 0.42 s and the
 * strokes start at 0.3 s, so the two overlap. `type` is both the class that sets the colour and
 * the switch between shapes; the small components at the end each fix one type.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** The mark of a typed toast, which draws itself: a check, a cross, a warning triangle or an "i". */
@Component({
  selector: 'app-toast-icon',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg class="toast-art" [class]="type()" viewBox="0 0 26 26" aria-hidden="true">
      @if (type() === 'warning') {
        <path
          class="edge"
          pathLength="1"
          d="M11.1 4.3a2.2 2.2 0 0 1 3.8 0l8.2 14.4a2.2 2.2 0 0 1-1.9 3.3H4.8a2.2 2.2 0 0 1-1.9-3.3Z"
        />
      } @else {
        <circle class="edge" pathLength="1" cx="13" cy="13" r="10.5" transform="rotate(-90 13 13)" />
      }
      @switch (type()) {
        @case ('success') {
          <path class="stroke" pathLength="1" d="m8.4 13.4 3.2 3.2 6.2-6.8" />
        }
        @case ('error') {
          <path class="stroke" pathLength="1" d="m9.4 9.4 7.2 7.2" />
          <path class="stroke second" pathLength="1" d="m16.6 9.4-7.2 7.2" />
        }
        @case ('warning') {
          <path class="stroke" pathLength="1" d="M13 10v4.5" />
          <circle class="dot" cx="13" cy="18.2" r="1.4" />
        }
        @default {
          <path class="stroke" pathLength="1" d="M13 18v-5.5" />
          <circle class="dot" cx="13" cy="8.6" r="1.4" />
        }
      }
    </svg>
  `,
  styles: `
    svg {
      display: block;
      width: 1.625rem;
      height: 1.625rem;
      overflow: visible;
      fill: none;
      stroke: var(--tone);
      stroke-width: 2.2;
      stroke-linecap: round;
      stroke-linejoin: round;
      --tone: var(--toast-info);
    }

    .success {
      --tone: var(--toast-success);
    }

    .error {
      --tone: var(--toast-error);
      animation: toast-shake 0.36s 0.62s;
    }

    .warning {
      --tone: var(--toast-warning);
    }

    .edge,
    .stroke {
      stroke-dasharray: 1;
      animation: toast-draw 0.42s var(--motion-ease) backwards;
    }

    .stroke {
      animation-duration: 0.26s;
      animation-delay: 0.3s;
    }

    .second {
      animation-delay: 0.42s;
    }

    .dot {
      fill: var(--tone);
      stroke: none;
      transform-origin: center;
      transform-box: fill-box;
      animation: toast-pop 0.24s 0.36s var(--motion-ease) backwards;
    }
  `,
})
export class ToastIconComponent {
  /**
   * Takes any string: one without a case of its own gets the circle and the "i".
   */
  readonly type = input<string>('info');
}

// The toast facility gives an icon no inputs, so each type has a component of its own.

@Component({
  selector: 'app-toast-icon-success',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ToastIconComponent],
  template: `<app-toast-icon type="success" />`,
})
export class ToastIconSuccess {}

/**
 * The one mark with two traced strokes: the second waits until 0.42 s and is done at 0.68 s, while
 * the shake sets in at 0.62 s, just before the cross is complete.
 */
@Component({
  selector: 'app-toast-icon-error',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ToastIconComponent],
  template: `<app-toast-icon type="error" />`,
})
export class ToastIconError {}

/**
 * The one mark with a triangle for its outline. Its dot pops in from 0.36 s to 0.6 s, as the
 * stroke above it ends at 0.56 s.
 */
@Component({
  selector: 'app-toast-icon-warning',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ToastIconComponent],
  template: `<app-toast-icon type="warning" />`,
})
export class ToastIconWarning {}

/**
 * 'info' has neither a case nor a class rule; it rests on the default branch and on the tone set
 * for `svg`, so a change to either changes this mark.
 */
@Component({
  selector: 'app-toast-icon-info',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ToastIconComponent],
  template: `<app-toast-icon type="info" />`,
})
export class ToastIconInfo {}
