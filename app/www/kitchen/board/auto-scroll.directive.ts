import { DestroyRef, Directive, ElementRef, afterNextRender, inject, input } from '@angular/core';

const PIXELS_PER_SECOND = 24;
const EDGE_HOLD_MS = 1800;
/** What is cut by less than this is not worth a journey. */
const LEAST_RANGE = 4;

export interface Journey {
  at: number;
  direction: 1 | -1;
  /** Milliseconds that it still rests. */
  hold: number;
}

export const departure: Journey = { at: 0, direction: 1, hold: EDGE_HOLD_MS };

/** Where a list that is `range` too long stands after another `ms`: it goes down and up, and rests at both ends. */
export function travel(journey: Journey, range: number, ms: number): Journey {
  if (range <= LEAST_RANGE) return departure;
  if (journey.hold > 0) return { ...journey, hold: journey.hold - ms };
  const at = journey.at + (journey.direction * PIXELS_PER_SECOND * ms) / 1000;
  if (at >= range) return { at: range, direction: -1, hold: EDGE_HOLD_MS };
  return at <= 0 && journey.direction < 0 ? departure : { ...journey, at };
}

/** A list without a hand to scroll it shows all it has by itself, slowly. */
@Directive({ selector: '[appAutoScroll]' })
export class AutoScrollDirective {
  readonly appAutoScroll = input.required<boolean>();

  constructor() {
    const list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      if (!this.appAutoScroll() || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
      let journey = departure;
      let last = performance.now();
      const step = (now: number) => {
        journey = travel(journey, list.scrollHeight - list.clientHeight, now - last);
        // The list itself knows whole pixels only, and would never leave the first.
        if (Math.round(list.scrollTop) !== Math.round(journey.at)) list.scrollTop = journey.at;
        last = now;
        frame = requestAnimationFrame(step);
      };
      let frame = requestAnimationFrame(step);
      destroyed.onDestroy(() => cancelAnimationFrame(frame));
    });
  }
}
