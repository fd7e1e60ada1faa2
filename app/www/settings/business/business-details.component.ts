/*
 * Derives what the rows of the business page show from two sources: the stored record, read
 * through `BusinessEditing`, and a `SettingsForm` for the table limit. The signal `window` names
 * the window asked for, and `chosenField` and `chosenCountry` narrow it to the kind of value that
 * each window takes. Since the rows are computed from the record, a save made in a window reaches
 * them without a message back. `BankQr` is provided here, while `BusinessEditing` has to come from
 * an injector further up.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { COUNTRIES, CountryCode, countryCodeOf } from '../../core/languages/countries';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { IMAGE_TYPES, takeFile } from '../../core/settings/image-rules';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ChoiceRowComponent } from '../../shell/settings/choice-row.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { SettingsForm } from '../../shell/settings/settings-form';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsRowComponent } from '../../shell/settings/settings-row.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { StepperComponent } from '../../shell/widgets/stepper.component';
import { BankQr } from './bank-qr';
import { BusinessEditing } from './business-editing';
import { BusinessInfo, deskLimitFrom, readDeskLimit, readInfo, readLocation } from './business-fields';
import { CountryWindowComponent, countryWords } from './country-window.component';
import { InfoWindowComponent } from './info-window.component';
import { LocationWindowComponent } from './location-window.component';
import { MapDrawingComponent } from './map-drawing.component';

/** What stands on receipts, where the business is, and how its guests pay into its account. */
@Component({
  selector: 'app-business-details',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ChoiceRowComponent,
    CountryWindowComponent,
    IconButtonComponent,
    InfoWindowComponent,
    LineIconComponent,
    LinkRowComponent,
    LocationWindowComponent,
    MapDrawingComponent,
    SettingsGroupComponent,
    SettingsRowComponent,
    StepperComponent,
    TranslatePipe,
  ],
  providers: [BankQr],
  templateUrl: './business-details.component.html',
  host: { class: 'flex flex-col gap-6' },
})
export class BusinessDetailsComponent {
  private readonly business = inject(BusinessEditing).rest;
  private readonly translations = inject(Translations);
  protected readonly qr = inject(BankQr);

  /**
   * One value for all windows, so two can never be asked for at once; null means none.
   */
  protected readonly window = signal<keyof BusinessInfo | 'location' | CountryCode | null>(null);
  protected readonly country = computed(() => countryCodeOf(this.business()?.settings));
  /**
   * Null also when `window` holds 'location' or a country code, as neither is a field of `info`;
   * 'address' comes through as 'address'.
   */
  protected readonly chosenField = computed(
    () => this.info().find(({ field }) => field === this.window())?.field ?? null,
  );
  protected readonly chosenCountry = computed(
    () => this.countries.find(({ value }) => value === this.window())?.value ?? null,
  );
  protected readonly countries = (Object.keys(COUNTRIES) as CountryCode[]).map((value) => ({
    value,
    text: `SETTINGS.RESTAURANT_PAGE.REGION.${value}`,
  }));
  protected readonly countrySummary = computed(() =>
    this.translations.text(
      'SETTINGS.RESTAURANT_PAGE.REGION_SUMMARY',
      countryWords(this.country(), this.translations),
    ),
  );
  /**
   * `as const` keeps each `field` a literal, which gives `chosenField` its narrow type instead of
   * a plain string.
   */
  protected readonly info = computed(() => {
    const { unvan, vergi_no, address } = readInfo(this.business());
    return [
      { field: 'unvan', title: 'SETTINGS.RESTAURANT.TITLE_LABEL', value: unvan },
      { field: 'vergi_no', title: 'SETTINGS.RESTAURANT.TAX_NUMBER', value: vergi_no },
      { field: 'address', title: 'SETTINGS.RESTAURANT.ADDRESS', value: address },
    ] as const;
  });
  /**
   * A stored 41.04 and 0 read "41.04, 0"; a business without a place gives an empty text.
   */
  protected readonly location = computed(() => readLocation(this.business())?.join(', ') ?? '');

  /**
   * The first function reads the form's value from the settings, 25 where no usable limit is
   * stored; the second turns it back into the field to be saved.
   */
  private readonly form = new SettingsForm(
    (settings) => ({ limit: readDeskLimit(settings) }),
    ({ limit }) => ({ desk_count_of_room: limit }),
    { failed: 'SETTINGS.RESTAURANT.SAVE_FAILED' },
  );
  protected readonly deskLimit = computed(() => this.form.value().limit);
  protected readonly imageTypes = IMAGE_TYPES;

  protected setDeskLimit(limit: number): void {
    this.form.step({ limit }, this.translations.text('SETTINGS.RESTAURANT_PAGE.DESK_LIMIT_SAVED'));
  }

  /**
   * The number is written back by hand because the signal may not change: with a limit of 4,
   * typing "3.6" gives 4 again, so nothing is saved and no binding would replace the typed text.
   */
  protected typeDeskLimit(field: HTMLInputElement): void {
    const limit = deskLimitFrom(field.value);
    field.value = String(limit);
    if (limit !== this.deskLimit()) this.setDeskLimit(limit);
  }

  /**
   * Without a file from `takeFile` nothing is sent. The upload is not awaited here.
   */
  protected chooseQr(chooser: HTMLInputElement): void {
    const file = takeFile(chooser);
    if (file) void this.qr.send(file);
  }
}
