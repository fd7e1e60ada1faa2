import { Directive, ElementRef, afterNextRender, afterRenderEffect, inject, input } from '@angular/core';

/** What was on the screen last, how far down it was scrolled, and which of its buttons had the keyboard's focus. */
let last = { content: '', top: 0, focus: -1 };

/** Whoever comes back from an order finds the desks where they were; another room begins at its top. */
@Directive({ selector: '[appKeepPlace]' })
export class KeepPlaceDirective {
  /** The id of what the element shows. */
  readonly appKeepPlace = input.required<string>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const buttons = () => [...element.querySelectorAll('button')];
    const isSame = () => this.appKeepPlace() === last.content;
    afterRenderEffect(() => {
      element.scrollTop = isSame() ? last.top : 0;
    });
    afterNextRender(() => {
      if (isSame()) buttons()[last.focus]?.focus({ preventScroll: true });
    });
    // The browser's own listeners: scrolling draws nothing anew.
    element.addEventListener('scroll', () => {
      last = { ...last, content: this.appKeepPlace(), top: element.scrollTop };
    });
    element.addEventListener('focusin', () => {
      const focus = buttons().findIndex((button) => button.matches(':focus-visible'));
      last = { ...last, content: this.appKeepPlace(), focus };
    });
  }
}
