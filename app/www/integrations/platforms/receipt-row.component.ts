/*
 * Lets a business with Pavo choose which local terminal prints a platform's receipts. One setting,
 * whose key depends on the page's platform, is read and written through a `SettingsForm`. The
 * terminals give the choices, and the stored value is matched against these to find the chosen
 * one, or to tell that it is missing. The row is drawn only with Pavo enabled and at least one
 * local terminal.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import {
  PAVO_AUTO_RECEIPT_SETTING_KEYS,
  pavoTerminalChoiceValue,
} from '../../checkout/pavo/auto-receipt-choice';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { isLocalPavoTerminal } from '../../core/settings/payment-terminals';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { ChoiceRowComponent } from '../../shell/settings/choice-row.component';
import { SettingsForm } from '../../shell/settings/settings-form';
import { PlatformSettings } from './platform-settings';

const TEXTS = 'SETTINGS.PLATFORM_PAGE.AUTO_RECEIPT_';

/** The terminal that prints the receipts of the platform's orders by itself; nothing for a business without one. */
@Component({
  selector: 'app-receipt-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChoiceRowComponent, TranslatePipe],
  template: `
    @if (settings.isPavoEnabled() && terminals().length) {
      <app-choice-row
        [title]="'SETTINGS.PLATFORM_PAGE.AUTO_RECEIPT_TITLE' | translate"
        [text]="
          (isMissing()
            ? 'SETTINGS.PLATFORM_PAGE.AUTO_RECEIPT_MISSING'
            : 'SETTINGS.PLATFORM_PAGE.AUTO_RECEIPT_DESC'
          ) | translate
        "
        [choices]="choices()"
        [value]="chosen()"
        (valueChange)="choose($event)"
      />
    }
  `,
  host: { class: 'block empty:hidden' },
})
export class ReceiptRowComponent {
  private readonly translations = inject(Translations);
  protected readonly settings = inject(RestSettingsService);

  private readonly key = PAVO_AUTO_RECEIPT_SETTING_KEYS[inject(PlatformSettings).page.platform]!;
  private readonly form = new SettingsForm(
    (settings) => ({ terminal: textOf(settings[this.key]) }),
    ({ terminal }) => ({ [this.key]: terminal }),
    { failed: `${TEXTS}SAVE_FAILED` },
  );

  protected readonly terminals = computed(() => this.settings.getPavoTerminals().filter(isLocalPavoTerminal));
  /**
   * The empty default has to stay first: `chosen` counts on the first terminal being at index 1.
   */
  protected readonly choices = computed(() => [
    { value: '', text: `${TEXTS}DEFAULT` },
    ...this.terminals().map((terminal) => ({
      value: pavoTerminalChoiceValue(terminal),
      text: `Pavo · ${textOf(terminal.sicil_name) || textOf(terminal.sicil_no)}`,
    })),
  ]);
  /** Older tills have stored "pavo" for the first one. */
  protected readonly chosen = computed(() => {
    const { terminal } = this.form.value();
    return terminal === 'pavo' ? this.choices()[1].value : terminal;
  });
  /**
   * The empty value matches the default choice, so a business that has chosen nothing is not told
   * of a missing terminal.
   */
  protected readonly isMissing = computed(() => this.choices().every(({ value }) => value !== this.chosen()));

  protected choose(terminal: string): void {
    // Taken before the change, as the undo needs it. It is the resolved value, so undoing over an
    // old "pavo" stores the first terminal's own value.
    const before = this.chosen();
    const name = this.choices().find(({ value }) => value === terminal)?.text ?? '';
    const detail = `${this.translations.text(`${TEXTS}TITLE`)}: ${this.translations.text(name)}`;
    this.form.change({ terminal }, detail, () => ({ terminal: before }));
  }
}
