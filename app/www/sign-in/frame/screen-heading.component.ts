/*
 * Shows the title as the screen's h1 and the projected content in a paragraph below, so that
 * content should be inline text rather than blocks.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** What a screen is about. */
@Component({
  selector: 'app-screen-heading',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h1 class="text-3xl leading-tight font-bold text-balance wrap-anywhere">{{ title() }}</h1>
    <p class="text-muted mt-1 text-pretty wrap-anywhere"><ng-content /></p>
  `,
  host: { class: 'mb-6 block' },
})
export class ScreenHeadingComponent {
  readonly title = input.required<string>();
}
