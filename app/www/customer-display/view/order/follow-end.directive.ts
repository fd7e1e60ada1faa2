import { DestroyRef, Directive, ElementRef, afterNextRender, inject, input } from '@angular/core';

/**
 * Keeps the end of a list in sight that nobody scrolls, whatever changes its size: a line, a typeface that has arrived, a
 * display that was turned. The class "is-cut" says that the beginning has left.
 */
@Directive({ selector: '[appFollowEnd]' })
export class FollowEndDirective {
  /** Whether it glides there. */
  readonly appFollowEnd = input.required<boolean>();

  constructor() {
    const list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      let isNew = true;
      const sizes = new ResizeObserver(() => {
        const behavior = this.appFollowEnd() && !isNew ? 'smooth' : 'instant';
        isNew = false;
        list.classList.toggle('is-cut', list.scrollHeight > list.clientHeight + 1);
        list.scrollTo({ top: list.scrollHeight, behavior });
      });
      sizes.observe(list);
      for (const part of Array.from(list.children)) sizes.observe(part);
      destroyed.onDestroy(() => sizes.disconnect());
    });
  }
}
