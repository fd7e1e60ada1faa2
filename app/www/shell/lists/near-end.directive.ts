import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Tells when what is left to scroll is less than two screens. Listens by itself, so that scrolling redraws nothing. */
@Directive({ selector: '[appNearEnd]' })
export class NearEndDirective {
  readonly appNearEnd = output<void>();

  constructor() {
    const box = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const look = () => {
      const left = box.scrollHeight - box.scrollTop - box.clientHeight;
      if (left < 2 * box.clientHeight) this.appNearEnd.emit();
    };
    box.addEventListener('scroll', look, { passive: true });
    inject(DestroyRef).onDestroy(() => box.removeEventListener('scroll', look));
  }
}
