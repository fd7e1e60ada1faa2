/*
 * Listens for keys on its host, looks for the button that lies in the direction of the arrow, and
 * focuses it.
 */
import { Directive, ElementRef, inject } from '@angular/core';

/** The arrow keys move the focus among the buttons inside. Tabs open as they get it. */
@Directive({ selector: '[appArrowKeys]' })
export class ArrowKeysDirective {
  constructor() {
    const place = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    place.addEventListener('keydown', (event) => {
      if (event.ctrlKey || event.metaKey || event.altKey) return;
      // Collected at each press, so buttons that come later count and disabled ones are skipped.
      const next = neighbour(event, [...place.querySelectorAll<HTMLElement>('button:enabled')]);
      if (!next) return;
      event.preventDefault();
      next.focus();
      if (next.getAttribute('role') === 'tab') next.click();
    });
  }
}

/**
 * Nothing comes back at either end or when the focus is on something else; the key then keeps its
 * usual effect.
 */
function neighbour({ key, target }: KeyboardEvent, buttons: HTMLElement[]): HTMLElement | undefined {
  const from = buttons.indexOf(target as HTMLElement);
  if (from < 0) return undefined;
  if (key === 'ArrowRight') return buttons[from + 1];
  if (key === 'ArrowLeft') return buttons[from - 1];
  if (key !== 'ArrowDown' && key !== 'ArrowUp') return undefined;
  const way = key === 'ArrowDown' ? 1 : -1;
  const here = buttons[from].getBoundingClientRect();
  // Only buttons wholly below or above count. Multiplying by `way` lets one minimum serve both
  // directions: going up, tops of 0 and 50 become 0 and -50, and the row at 50 wins.
  const beyond = buttons
    .map((button) => ({ button, box: button.getBoundingClientRect() }))
    .filter(({ box }) => (way > 0 ? box.top >= here.bottom : box.bottom <= here.top));
  // The nearest row, and in it what stands nearest below or above.
  const row = Math.min(...beyond.map(({ box }) => way * box.top));
  const aside = ({ box }: { box: DOMRect }) =>
    Math.abs(box.left + box.width / 2 - here.left - here.width / 2);
  return beyond.filter(({ box }) => way * box.top === row).sort((a, b) => aside(a) - aside(b))[0]?.button;
}
