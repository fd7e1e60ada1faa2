import { ChangeDetectionStrategy, Component } from '@angular/core';

/** A few streets and a pin, for wherever that is. */
@Component({
  selector: 'app-map-drawing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="0 0 960 112" preserveAspectRatio="xMidYMid slice">
      <path class="water" d="M0 96c150-34 250 6 400-10s240-40 380-26 130 2 180-14v66H0z" />
      <path
        class="street"
        d="M-10 30l430 34 550-52M150-10l44 132M420 64l76 60M566-10l-26 132M760-10l34 132M300-10l-20 62"
      />
      <path class="pin" d="M480 78c-15-19-24-29-24-41a24 24 0 0 1 48 0c0 12-9 22-24 41z" />
      <path class="hole" d="M471 37a9 9 0 0 1 18 0 9 9 0 0 1-18 0z" />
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
