/*
 * Shows what a new country would bring and changes the settings once the person agrees. `change`
 * saves a patch through `RestSettingsService`, then has the receipt language refreshed, shows a
 * toast and emits `closed`. While `isSaving` is set, the window is persistent and cancelling is
 * disabled. `countryWords` fills the placeholders here and in the summary on the business page.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { COUNTRIES, CountryCode, countrySettingsPatch } from '../../core/languages/countries';
import { LanguageService } from '../../core/languages/language.service';
import { TextParams, TranslatePipe, Translations } from '../../core/languages/translations';
import { AuthService } from '../../core/session/auth.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Asks before the business gets another country, whose money and language its receipts speak. */
@Component({
  selector: 'app-country-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BusyButtonComponent, TranslatePipe, WindowComponent],
  template: `
    @let title = 'SETTINGS.RESTAURANT_PAGE.REGION_CONFIRM_TITLE' | translate;
    <app-window width="28rem" [label]="title" [persistent]="isSaving()" (closed)="closed.emit()">
      <div class="flex flex-col gap-2 p-6">
        <h2 class="text-xl font-bold">{{ title }}</h2>
        <p class="font-semibold">{{ 'SETTINGS.RESTAURANT_PAGE.REGION.' + country() | translate }}</p>
        <p class="text-muted">{{ 'SETTINGS.RESTAURANT_PAGE.REGION_CONFIRM_NOTE' | translate: words() }}</p>
        <div class="mt-4 grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" [disabled]="isSaving()" (click)="closed.emit()">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <app-busy-button type="button" [busy]="isSaving()" (click)="change()">
            {{ 'SETTINGS.RESTAURANT_PAGE.REGION_CONFIRM' | translate }}
          </app-busy-button>
        </div>
      </div>
    </app-window>
  `,
})
export class CountryWindowComponent {
  private readonly auth = inject(AuthService);
  private readonly language = inject(LanguageService);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  readonly country = input.required<CountryCode>();
  readonly closed = output<void>();

  protected readonly words = computed(() => countryWords(this.country(), this.translations));
  protected readonly isSaving = signal(false);

  protected async change(): Promise<void> {
    // Stops a second click that arrives before the busy state is drawn.
    if (this.isSaving()) return;
    this.isSaving.set(true);
    // Turned into text whatever its stored type, and sent along with the change.
    const pin = String(this.auth.currentPersonnel()?.pass ?? '');
    // The patch is made from the settings handed in as `now`, not from a copy taken when the
    // window opened.
    const isSaved = await this.settings.changeSettings((now) => countrySettingsPatch(this.country(), now), {
      pin,
    });
    // Comes before the check of the result, so after a failed save the buttons work again and the
    // person can retry or cancel.
    this.isSaving.set(false);
    if (!isSaved) return;
    // Not awaited: the toast and the closing do not wait for the receipt texts. It has to follow
    // the save, since a failed one leaves the country as it was.
    void this.language.refreshReceipt();
    this.toasts.success(this.translations.text('SETTINGS.RESTAURANT_PAGE.REGION_SAVED'));
    this.closed.emit();
  }
}

/** The receipts' language and the money of a country, in the language of the person. */
export function countryWords(country: CountryCode, translations: Translations): TextParams {
  const { language, currency } = COUNTRIES[country];
  // The language code becomes the end of a key in capitals, so 'tr' would ask for
  // RECEIPT_LANGUAGE.TR. The currency is passed on as it stands in `COUNTRIES`.
  const lang = translations.text(`SETTINGS.ORDER_RECEIPT.RECEIPT_LANGUAGE.${language.toUpperCase()}`);
  return { lang, currency };
}
