import { Directive, ElementRef, afterEveryRender, inject } from '@angular/core';

/** As long as a finger that is on its way needs to see what lies below it now. */
const SEEN_AFTER_MS = 400;

/**
 * A row of a list that others change too. Right after it has come to its place, a tap there was meant for what stood there
 * before: it goes nowhere.
 */
@Directive({ selector: '[appSettledTaps]' })
export class SettledTapsDirective {
  constructor() {
    const row = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let place = '';
    let movedAt = 0;
    afterEveryRender({
      read: () => {
        const now = placeOf(row);
        if (now !== place) movedAt = performance.now();
        place = now;
      },
    });
    const tapped = (event: MouseEvent) => {
      // The keyboard's clicks go where the focus is, and that moves along.
      if (!event.detail || event.timeStamp - movedAt >= SEEN_AFTER_MS) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    row.addEventListener('click', tapped, { capture: true });
  }
}

/** On its page, however far that is scrolled: whoever scrolls sees what comes. */
function placeOf(row: HTMLElement): string {
  let [left, top] = [0, 0];
  for (let at: Element | null = row; at instanceof HTMLElement; at = at.offsetParent) {
    left += at.offsetLeft;
    top += at.offsetTop;
  }
  return `${left} ${top}`;
}
