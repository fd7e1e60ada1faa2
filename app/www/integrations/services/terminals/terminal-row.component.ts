import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { SettingsRowComponent } from '../../../shell/settings/settings-row.component';
import { IconButtonComponent } from '../../../shell/widgets/icon-button.component';

/** How a terminal is doing, in a word. */
export interface TerminalStatus {
  readonly text: string;
  readonly tone: 'good' | 'waits' | 'bad' | '';
}

/** One payment terminal. Its content are the buttons; what is marked `more` stands below. */
@Component({
  selector: 'app-terminal-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IconButtonComponent, SettingsRowComponent, TranslatePipe],
  template: `
    <app-settings-row [title]="name()" [text]="facts()" [waits]="isBusy()">
      <span class="tag" [class]="looks[status().tone]">{{ status().text | translate }}</span>
      <ng-content />
      <app-icon-button
        icon="trash"
        [label]="('COMMON.DELETE' | translate) + ' · ' + name()"
        (pressed)="removed.emit()"
      />
    </app-settings-row>
    <div class="px-4 pb-3 empty:hidden"><ng-content select="[more]" /></div>
  `,
  host: { class: 'block' },
})
export class TerminalRowComponent {
  readonly name = input.required<string>();
  /** What tells it from the others, such as its number and its address. */
  readonly facts = input.required<string>();
  readonly status = input.required<TerminalStatus>();
  readonly isBusy = input(false);
  readonly removed = output<void>();

  protected readonly looks = {
    good: 'bg-success text-success-content',
    waits: 'bg-warning text-warning-content',
    bad: 'bg-error text-error-content',
    '': '',
  };
}
