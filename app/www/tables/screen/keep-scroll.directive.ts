import { Directive, ElementRef, afterRenderEffect, inject, input } from '@angular/core';

/** What was on the screen last, and how far down it was scrolled. */
let last = { content: '', top: 0 };

/** Whoever comes back from an order finds the desks where they were; another room begins at its top. */
@Directive({ selector: '[appKeepScroll]' })
export class KeepScrollDirective {
  /** The id of what the element shows. */
  readonly appKeepScroll = input.required<string>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      element.scrollTop = this.appKeepScroll() === last.content ? last.top : 0;
    });
    // The browser's own listener: scrolling draws nothing anew.
    element.addEventListener('scroll', () => {
      last = { content: this.appKeepScroll(), top: element.scrollTop };
    });
  }
}
