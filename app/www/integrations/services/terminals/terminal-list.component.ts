/*
 * Frames the terminals of one maker as a settings group: first the rows that the parent puts
 * inside, then a hint when there are none, and last the button for adding. It keeps no list of its
 * own and only reports the press, so the parent has to do the adding. Keys such as DEVICES_TITLE
 * are appended directly to `texts`, which therefore has to end with its own dot.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { EmptyStateComponent } from '../../../shell/widgets/empty-state.component';

/** The payment terminals of one maker, each an `app-terminal-row` inside, and the way to add one. */
@Component({
  selector: 'app-terminal-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, LineIconComponent, SettingsGroupComponent, TranslatePipe],
  template: `
    <app-settings-group [title]="texts() + 'DEVICES_TITLE' | translate" [text]="text()">
      <ng-content />
      @if (isEmpty()) {
        <app-empty-state
          kind="device"
          [title]="texts() + 'EMPTY_TITLE' | translate"
          [text]="texts() + 'EMPTY_DESC' | translate"
        />
      }
      <button
        type="button"
        class="text-primary active:bg-base-200 flex min-h-16 w-full items-center gap-3 px-4 font-semibold"
        (click)="added.emit()"
      >
        <app-line-icon name="plus" />
        {{ texts() + 'ADD_DEVICE' | translate }}
      </button>
    </app-settings-group>
  `,
  host: { class: 'block' },
})
export class TerminalListComponent {
  /** The group of the maker's texts. */
  readonly texts = input.required<string>();
  /** Below the title. */
  readonly text = input.required<string>();
  /**
   * The parent has to say so, because the rows placed inside are not counted here.
   */
  readonly isEmpty = input.required<boolean>();
  readonly added = output<void>();
}
