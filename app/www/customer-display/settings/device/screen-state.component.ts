/*
 * Draws a coloured dot beside a word that is shown as given; the two inputs are independent, so
 * the caller must keep colour and wording in agreement.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** Whether a screen is there: a dot and a word. */
@Component({
  selector: 'app-screen-state',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <span class="size-2.5 shrink-0 rounded-full" [class]="isOn() ? 'bg-success' : 'bg-muted'"></span>
    {{ text() }}
  `,
  host: { class: 'inline-flex items-center gap-2 text-sm font-semibold' },
})
export class ScreenStateComponent {
  readonly isOn = input.required<boolean>();
  readonly text = input.required<string>();
}
