/*
 * Draws a fixed picture of a card with eight places, three of them stamped, and a gift box beside
 * it; it takes no input and says nothing about a real guest's card. The template runs over
 * `places` twice, first for the circles and then for the ticks, because SVG paints later shapes on
 * top. The gift comes last for the same reason and covers a corner of the card. Screen readers
 * skip the whole picture.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';

/** A card with its first stamps, and the gift that waits at its end. It stands on the ground of a main action. */
@Component({
  selector: 'app-stamp-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="0 0 240 150">
      <g transform="rotate(-8 100 80)">
        <rect class="card" x="14" y="34" width="160" height="92" rx="14" />
        @for (place of places; track $index) {
          <circle [class.stamped]="place.isStamped" r="13" [attr.cx]="place.x" [attr.cy]="place.y" />
        }
        @for (place of places; track $index) {
          @if (place.isStamped) {
            <path class="tick" [attr.d]="'M' + (place.x - 5) + ' ' + place.y + 'l3.5 4 6.5-8'" />
          }
        }
      </g>
      <g class="gift">
        <rect x="172" y="84" width="54" height="46" rx="6" />
        <rect x="167" y="70" width="64" height="18" rx="5" />
        <path d="M199 70v60M199 70c-6-18-26-18-24-6 1 6 14 6 24 6zM199 70c6-18 26-18 24-6-1 6-14 6-24 6z" />
      </g>
    </svg>
  `,
  styles: `
    :host {
      display: block;
    }

    svg {
      display: block;
      width: 100%;
      fill: none;
      stroke: currentColor;
      stroke-width: 2.5;
      stroke-linecap: round;
      stroke-linejoin: round;
    }

    .card {
      fill: color-mix(in oklab, currentColor 12%, transparent);
      stroke: none;
    }

    circle {
      stroke-dasharray: 4 5;
      opacity: 0.6;
    }

    .stamped {
      fill: currentColor;
      stroke: none;
      opacity: 1;
    }

    .tick {
      stroke: var(--color-base-100);
    }

    .gift rect {
      fill: var(--color-base-100);
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class StampCardComponent {
  /**
   * Two rows of four, 36 apart, measured before the group is tilted. The sixth place, `i` = 5, has
   * column 1 and row 1, so it sits at x 76 and y 98, and is empty because only 0, 1 and 2 are
   * stamped.
   */
  protected readonly places = Array.from({ length: 8 }, (_, i) => ({
    x: 40 + (i % 4) * 36,
    y: 62 + Math.floor(i / 4) * 36,
    isStamped: i < 3,
  }));
}
