import { Directive, ElementRef, afterRenderEffect, inject, input } from '@angular/core';

/** What was on the screen last, how far down it was scrolled, and which of its buttons had the keyboard's focus. */
let last = { content: '', top: 0, focus: -1 };

/** Whoever comes back from an order finds the desks where they were; another room begins at its top. */
@Directive({ selector: '[appKeepPlace]', exportAs: 'appKeepPlace' })
export class KeepPlaceDirective {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** The id of what the element shows. */
  readonly appKeepPlace = input.required<string>();

  constructor() {
    afterRenderEffect(() => {
      if (!this.isSame()) this.element.scrollTop = 0;
    });
    // The browser's own listeners: scrolling draws nothing anew.
    this.element.addEventListener('scroll', () => {
      last = { ...last, content: this.appKeepPlace(), top: this.element.scrollTop };
    });
    this.element.addEventListener('focusin', () => {
      const focus = this.buttons().findIndex((button) => button.matches(':focus-visible'));
      last = { ...last, content: this.appKeepPlace(), focus };
    });
  }

  /** To be called once what was there stands there again. */
  restore(): void {
    if (!this.isSame()) return;
    this.element.scrollTop = last.top;
    this.buttons()[last.focus]?.focus({ preventScroll: true });
  }

  private isSame(): boolean {
    return this.appKeepPlace() === last.content;
  }

  private buttons(): HTMLElement[] {
    return [...this.element.querySelectorAll<HTMLElement>('button, [role="button"]')];
  }
}
