import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterNextRender,
  inject,
  input,
} from '@angular/core';

/** What a screen is about. It takes the keyboard's focus, so that Tab goes on from here and it is read aloud. */
@Component({
  selector: 'app-screen-heading',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h1 class="text-3xl leading-tight font-bold text-balance wrap-anywhere outline-none" tabindex="-1">
      {{ title() }}
    </h1>
    <p class="text-muted mt-1 text-pretty wrap-anywhere"><ng-content /></p>
  `,
  host: { class: 'mb-6 block' },
})
export class ScreenHeadingComponent {
  readonly title = input.required<string>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => element.querySelector('h1')?.focus());
  }
}
