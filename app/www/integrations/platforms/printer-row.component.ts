/*
 * Shows one row for choosing the printer of a branch, or of the account when `branch` is null. The
 * name read from the record's `printer` field serves both as the row's value and as input to its
 * list of choices, and a new choice goes back through `PlatformSettings.changeField`.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { textOf } from '../../core/records/server-record';
import { ChoiceRowComponent } from '../../shell/settings/choice-row.component';
import { EnteredBranch, PlatformSettings } from './platform-settings';

/** Where the tickets of a branch, or of the account, come out. */
@Component({
  selector: 'app-printer-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChoiceRowComponent],
  template: `
    <app-choice-row
      [title]="platform.say('PRINTER')"
      [choices]="choices()"
      [value]="stored()"
      (valueChange)="choose($event)"
    />
  `,
  host: { class: 'block' },
})
export class PrinterRowComponent {
  protected readonly platform = inject(PlatformSettings);

  /** Null for the account. */
  readonly branch = input.required<EnteredBranch | null>();

  /**
   * A branch whose `entry` is null or undefined shows the account's printer too.
   */
  protected readonly stored = computed(() =>
    textOf((this.branch()?.entry ?? this.platform.account())['printer']),
  );
  protected readonly choices = computed(() => this.platform.printers(this.stored()));

  protected choose(name: string): void {
    // An empty name is still what gets passed on as the value; only the text shown for it becomes
    // PRINTER_DEFAULT.
    const shown = name || this.platform.say('PRINTER_DEFAULT');
    void this.platform.changeField(this.branch(), 'printer', name, shown);
  }
}
