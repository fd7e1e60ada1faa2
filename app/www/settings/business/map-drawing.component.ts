import { ChangeDetectionStrategy, Component } from '@angular/core';

/** A few streets and a pin, for wherever that is. */
@Component({
  selector: 'app-map-drawing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="0 0 480 120" preserveAspectRatio="xMidYMid slice">
      <path class="water" d="M0 92c70-22 120 8 190-6s110-34 170-22 80 4 120-8v64H0z" />
      <path class="street" d="M-10 34L180 62l310-44M96-10l34 140M252-10l-18 140M380-10l24 140M180 62l60 70" />
      <path class="pin" d="M240 74c-14-18-22-27-22-38a22 22 0 0 1 44 0c0 11-8 20-22 38z" />
      <path class="hole" d="M232 36a8 8 0 0 1 16 0 8 8 0 0 1-16 0z" />
    </svg>
  `,
  styles: `
    :host {
      display: block;
      background: var(--color-base-200);
    }

    svg {
      display: block;
      width: 100%;
      height: 100%;
    }

    .water {
      fill: var(--color-primary-tint);
    }

    .street {
      fill: none;
      stroke: var(--color-base-100);
      stroke-width: 10;
    }

    .pin {
      fill: var(--color-primary);
    }

    .hole {
      fill: var(--color-primary-content);
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class MapDrawingComponent {}
