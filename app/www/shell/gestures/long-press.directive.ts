import { DestroyRef, Directive, ElementRef, inject, input, output } from '@angular/core';

/** A place in the window, in pixels. */
export interface Point {
  x: number;
  y: number;
}

const STILL_PX = 10;

/**
 * Tells where somebody asks for more: with a long press, a right-click or the menu key. The click that ends a long
 * press goes nowhere. The listeners are the browser's own, so that a pointer on its way over many redraws none.
 */
@Directive({ selector: '[appLongPress]' })
export class LongPressDirective {
  readonly appLongPress = output<Point>();
  /** How long a long press is, in milliseconds; null where there is nothing more to show. */
  readonly longPressAfter = input<number | null>(500);

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let start: Point = { x: 0, y: 0 };
    let wasLong = false;

    const stop = () => clearTimeout(timer);
    const listeners: { [event: string]: (event: PointerEvent) => void } = {
      pointerdown: ({ clientX: x, clientY: y }) => {
        stop();
        start = { x, y };
        wasLong = false;
        const after = this.longPressAfter();
        if (after === null) return;
        timer = setTimeout(() => {
          wasLong = true;
          this.appLongPress.emit(start);
        }, after);
      },
      pointermove: ({ clientX, clientY }) => {
        if (Math.max(Math.abs(clientX - start.x), Math.abs(clientY - start.y)) > STILL_PX) stop();
      },
      pointerup: stop,
      pointercancel: stop,
      pointerleave: stop,
      contextmenu: (event) => {
        event.preventDefault();
        stop();
        // Phones send this for a long press too.
        if (!wasLong && this.longPressAfter() !== null)
          this.appLongPress.emit({ x: event.clientX, y: event.clientY });
      },
      click: (event) => {
        // The keyboard's clicks count no presses: none of them ends a long one.
        if (wasLong && event.detail) event.stopImmediatePropagation();
        wasLong = false;
      },
    };
    for (const [event, listener] of Object.entries(listeners))
      element.addEventListener(event, listener as EventListener, { capture: event === 'click' });
    inject(DestroyRef).onDestroy(stop);
  }
}
