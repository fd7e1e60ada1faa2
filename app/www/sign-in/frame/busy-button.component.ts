import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/**
 * A main action that turns a ring in place of its text while it works, and takes no tap meanwhile. It is not
 * disabled then: that would cost a keyboard its place.
 */
@Component({
  selector: 'app-busy-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <button
      class="btn btn-large w-full"
      [class]="look()"
      [type]="type()"
      [disabled]="disabled()"
      [attr.aria-disabled]="busy()"
    >
      <span class="text"><ng-content /></span>
      @if (busy()) {
        <span class="ring"></span>
      }
    </button>
  `,
  styles: `
    :host {
      display: block;
    }

    .btn {
      position: relative;
    }

    .text {
      display: inherit;
      align-items: inherit;
      gap: inherit;
    }

    .btn[aria-disabled='true'] {
      pointer-events: none;

      .text {
        visibility: hidden;
      }
    }

    .ring {
      position: absolute;
      inset: 0;
      width: 1.5rem;
      height: 1.5rem;
      margin: auto;
      border: 3px solid color-mix(in oklab, currentColor 30%, transparent);
      border-top-color: currentColor;
      border-radius: 50%;
      animation: busy-turn 0.8s linear infinite;
    }

    @keyframes busy-turn {
      to {
        rotate: 1turn;
      }
    }
  `,
})
export class BusyButtonComponent {
  readonly busy = input(false);
  readonly disabled = input(false);
  readonly type = input<'submit' | 'button'>('submit');
  readonly look = input<'btn-primary' | 'btn-neutral'>('btn-primary');
}
