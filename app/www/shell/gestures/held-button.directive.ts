import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';

const HELD_AFTER_MS = 500;
/** As fast as one can still let go in time. */
const REPEATED_MS = 110;

/** A button that is clicked over and over while it is held: nobody taps twenty times for a banquet. */
@Directive({ selector: 'button[appHeldButton]', host: { 'data-counts': '' } })
export class HeldButtonDirective {
  constructor() {
    const button = inject<ElementRef<HTMLButtonElement>>(ElementRef).nativeElement;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isHeld = false;

    const stop = () => clearTimeout(timer);
    // One that is off by now hears of no finger that lets it go.
    const repeat = () => (button.disabled ? stop() : button.click());
    const listeners: { [event: string]: (event: PointerEvent) => void } = {
      pointerdown: (event) => {
        stop();
        isHeld = false;
        if (event.button) return;
        timer = setTimeout(() => {
          isHeld = true;
          timer = setInterval(repeat, REPEATED_MS);
        }, HELD_AFTER_MS);
      },
      pointerup: stop,
      pointercancel: stop,
      pointerleave: stop,
      // Else phones end the press with a menu.
      contextmenu: (event) => event.preventDefault(),
      click: (event) => {
        // It only ends the press; those above count no presses.
        if (isHeld && event.detail) event.stopImmediatePropagation();
      },
    };
    for (const [event, listener] of Object.entries(listeners))
      button.addEventListener(event, listener as EventListener, { capture: event === 'click' });
    inject(DestroyRef).onDestroy(stop);
  }
}
