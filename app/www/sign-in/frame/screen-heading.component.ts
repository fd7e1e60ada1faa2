import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterNextRender,
  inject,
  input,
} from '@angular/core';

/** The question of a step. It takes the keyboard's focus, so that Tab goes on from here and it is read aloud. */
@Component({
  selector: 'app-step-heading',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h1 class="text-3xl leading-tight font-bold text-balance outline-none" tabindex="-1">{{ title() }}</h1>
    <p class="text-muted mt-1">{{ subtitle() }}</p>
  `,
  host: { class: 'mb-6 block' },
})
export class StepHeadingComponent {
  readonly title = input.required<string>();
  readonly subtitle = input.required<string>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => element.querySelector('h1')?.focus({ preventScroll: true }));
  }
}
