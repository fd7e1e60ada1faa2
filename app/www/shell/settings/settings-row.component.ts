/*
 * Lays out one line of a settings page: icon, title and smaller text on the left, and whatever the
 * caller projects on the right. The abstract directive holds the inputs that row components share;
 * the stepper, switch and text rows extend it and hand these inputs on to a row in their own
 * template. The component below does the drawing and adds flags for a spinner and a warning mark.
 * It keeps no state, so a row shows just what its inputs say.
 */
import { ChangeDetectionStrategy, Component, Directive, input } from '@angular/core';
import { LineIconComponent } from '../drawings/line-icon.component';
import { LineIconName } from '../drawings/line-icons';

/** What every row of settings says. */
@Directive()
export abstract class SettingsRow {
  /**
   * The empty string stands for no icon: the template then leaves the icon element out, and the
   * title moves to the left edge.
   */
  readonly icon = input<LineIconName | ''>('');
  readonly title = input.required<string>();
  readonly text = input('');
}

/** A row with its control at the right edge; where both have no room, the control stands below. */
@Component({
  selector: 'app-settings-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent],
  template: `
    <span class="flex min-w-0 flex-[1_1_8rem] items-center gap-4">
      @if (icon(); as icon) {
        <app-line-icon class="text-muted" [name]="icon" />
      }
      <span class="min-w-0 flex-1">
        <span class="block leading-snug font-semibold wrap-anywhere">
          {{ title() }}
          @if (warns()) {
            <span
              class="bg-warning text-warning-content ml-1 inline-grid rounded-md px-1.5 py-0.5 align-middle"
            >
              <app-line-icon name="warning" class="size-4" />
            </span>
          }
        </span>
        @if (text()) {
          <span class="text-muted block text-sm leading-snug">{{ text() }}</span>
        }
      </span>
    </span>
    <span class="ml-auto flex max-w-full min-w-0 items-center gap-3">
      @if (waits()) {
        <span class="spinner text-muted size-5 starting:opacity-0 transition-opacity delay-200"></span>
      }
      <ng-content />
    </span>
  `,
  host: { class: 'flex min-h-16 w-full flex-wrap items-center gap-x-4 gap-y-2 px-4 py-2.5 text-left' },
})
export class SettingsRowComponent extends SettingsRow {
  /** Its change is being saved. */
  readonly waits = input(false);
  /** Not to be touched lightly. */
  readonly warns = input(false);
}
