/*
 * Draws the way between two desks as inline SVG, in one of two sizes, from its two inputs alone.
 * One input picks the drawing, the other sets a class on the host, and CSS does the rest. Both
 * drawings use the same class names for the desks and the way, so one set of styles serves both.
 * Screen readers skip it, so what it shows must also be said in words nearby.
 */
import { ChangeDetectionStrategy, Component, booleanAttribute, input } from '@angular/core';

/** From one table of the room to another. The way is drawn once it is known where it ends. */
@Component({
  selector: 'app-route-drawing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (small()) {
      <svg viewBox="0 0 88 48">
        <rect class="from" x="4" y="24" width="20" height="16" rx="5" />
        <rect class="to" x="64" y="24" width="20" height="16" rx="5" />
        <path class="way" d="M14 18C22 4 62 2 73 17" />
        <path class="tip" d="M66 13l7.5 5 3-8.5" />
      </svg>
    } @else {
      <svg viewBox="0 0 240 150">
        <path
          class="floor"
          d="M102 14h36a8 8 0 0 1 8 8v18a8 8 0 0 1-8 8h-36a8 8 0 0 1-8-8V22a8 8 0 0 1 8-8zM186 14h32a8 8 0 0 1 8 8v18a8 8 0 0 1-8 8h-32a8 8 0 0 1-8-8V22a8 8 0 0 1 8-8zM22 100h32a8 8 0 0 1 8 8v18a8 8 0 0 1-8 8H22a8 8 0 0 1-8-8v-18a8 8 0 0 1 8-8z"
        />
        <rect class="from" x="14" y="14" width="52" height="34" rx="8" />
        <rect class="to" x="170" y="98" width="56" height="36" rx="8" />
        <path class="way" d="M42 56C48 100 110 66 160 110" />
        <path class="tip" d="M148 110l13 1.5-3-12.5" />
      </svg>
    }
  `,
  styles: `
    :host {
      display: block;
      color: var(--color-primary-text);
    }

    svg {
      width: 100%;
      fill: none;
      stroke: currentColor;
      stroke-width: 2;
      stroke-linecap: round;
      stroke-linejoin: round;
    }

    .floor {
      stroke: var(--color-line);
    }

    .from {
      fill: currentColor;
    }

    .to {
      stroke-dasharray: 5 5;
      transition: fill var(--motion-slow) var(--motion-ease);
    }

    .way,
    .tip {
      opacity: 0.4;
      transition: opacity var(--motion-slow) var(--motion-ease);
    }

    .way {
      stroke-dasharray: 1 7;
      stroke-width: 3;
    }

    :host(.arrived) {
      .to {
        fill: color-mix(in oklab, currentColor 25%, var(--color-base-100));
        stroke-dasharray: none;
      }

      .way,
      .tip {
        opacity: 1;
      }
    }
  `,
  host: { 'aria-hidden': 'true', '[class.arrived]': 'arrived()' },
})
export class RouteDrawingComponent {
  /**
   * Fills the target, makes its outline solid and raises the way from 0.4 to full opacity. The
   * bare attribute is enough, as `booleanAttribute` turns an empty value into true and the string
   * "false" into false.
   */
  readonly arrived = input(false, { transform: booleanAttribute });
  /**
   * Takes the 88 by 48 drawing, which has no other tables around. Either one fills the width of
   * its host, so the surroundings decide the real size.
   */
  readonly small = input(false, { transform: booleanAttribute });
}
