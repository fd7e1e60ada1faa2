import { Directive, ElementRef, inject, input, output } from '@angular/core';
import { haptic } from '../../core/native/haptic';

export type SwipeSide = 'forward' | 'back';

const SCROLLS_PX = 10;
const LOCKS_PX = 12;
/** So much of the width has to be swiped before anything happens. */
const ACTS_AT = 0.4;

/**
 * A finger that draws the element aside far enough acts: to the right forward, to the left back. The element needs
 * `touch-action: pan-y`. It follows the finger without a redraw of its component.
 */
@Directive({ selector: '[appSwipeToAct]' })
export class SwipeToActDirective {
  /** Where it may go now. */
  readonly appSwipeToAct = input.required<readonly SwipeSide[]>();
  /** What comes to light behind it, for as long as it does. */
  readonly uncovered = output<SwipeSide | null>();
  readonly swiped = output<SwipeSide>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private wasSwiped = false;

  constructor() {
    this.element.addEventListener('pointerdown', (event) => this.start(event));
    // The click that ends a swipe goes nowhere.
    const swallow = (event: Event) => {
      if (this.wasSwiped) event.stopPropagation();
      this.wasSwiped = false;
    };
    this.element.addEventListener('click', swallow, { capture: true });
  }

  private start({ button, pointerId, clientX: startX, clientY: startY, target }: PointerEvent): void {
    this.wasSwiped = false;
    const sides = this.appSwipeToAct();
    const control = (target as Element).closest('button, a, input');
    if (!sides.length || button !== 0 || (control && !control.hasAttribute('data-swipes'))) return;

    const width = Math.max(1, this.element.offsetWidth);
    const listening = new AbortController();
    const { signal } = listening;
    let share = 0;
    let side: SwipeSide | null = null;

    const move = ({ clientX, clientY }: PointerEvent) => {
      const [dx, dy] = [clientX - startX, clientY - startY];
      if (!this.wasSwiped) {
        if (Math.abs(dy) > SCROLLS_PX && Math.abs(dy) > Math.abs(dx)) return end();
        if (Math.abs(dx) < LOCKS_PX) return;
        if (!sides.includes(dx > 0 ? 'forward' : 'back')) return end();
        this.wasSwiped = true;
        this.element.setPointerCapture(pointerId);
        this.element.style.transition = 'none';
      }
      const before = Math.abs(share) >= ACTS_AT;
      const [least, most] = [sides.includes('back') ? -1 : 0, sides.includes('forward') ? 1 : 0];
      share = Math.min(most, Math.max(least, dx / width));
      this.element.style.translate = `${share * width}px`;
      const isReady = Math.abs(share) >= ACTS_AT;
      if (isReady !== before) haptic('tap');
      const now = share > 0 ? 'forward' : share < 0 ? 'back' : null;
      if (now !== side) this.uncovered.emit((side = now));
    };
    const end = () => {
      listening.abort();
      this.element.style.transition = '';
      this.element.style.translate = '';
      if (side) this.uncovered.emit(null);
    };
    const release = () => {
      end();
      if (!side || Math.abs(share) < ACTS_AT) return;
      haptic('hold');
      this.swiped.emit(side);
    };
    this.element.addEventListener('pointermove', move, { signal });
    this.element.addEventListener('pointerup', release, { signal });
    this.element.addEventListener('pointercancel', end, { signal });
  }
}
