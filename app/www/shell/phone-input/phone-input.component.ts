/*
 * Lets people type a phone number that is grouped as they go, and pick its country from a list
 * that can be searched. The countries are loaded at construction, and the chosen one supplies the
 * dial code and the mask for the number. The list is named, sorted, filtered and then cut to a
 * stretch around the chosen country, which grows frame by frame while the window is open. Choosing
 * another country empties the number and closes the window.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  afterRenderEffect,
  booleanAttribute,
  computed,
  inject,
  input,
  model,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { LayoutService } from '../layout/layout.service';
import { EmptyStateComponent } from '../widgets/empty-state.component';
import { WindowHeaderComponent } from '../widgets/window-header.component';
import { WindowComponent } from '../window/window.component';
import { findCountries, nameCountries } from './country-names';
import { CountryNames, CountryRecord, CountryService } from './country.service';
import { caretBehind, digitsOf, maskPhone } from './phone-mask';

const HOME = 'TR';
const DEFAULT_DIAL_CODE = '+90';
/**
 * Holds while no country is chosen, or when its mask is empty. With room for eleven digits it
 * keeps a leading zero: 05321234567 becomes 0532 123 4567.
 */
const DEFAULT_MASK = '0000 000 0000';
/** The rows on either side of the chosen country that are drawn at once, and with every frame after that. */
const FIRST_ROWS = 12;
const MORE_ROWS = 8;

/** A phone number with its country. The number carries the blanks of the country's way of writing. */
@Component({
  selector: 'app-phone-input',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, EmptyStateComponent, LineIconComponent, WindowHeaderComponent, WindowComponent],
  templateUrl: './phone-input.component.html',
  styleUrl: './phone-input.component.css',
})
export class PhoneInputComponent {
  protected readonly layout = inject(LayoutService);
  private readonly translations = inject(Translations);
  private readonly injector = inject(Injector);
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  readonly phoneNumber = model('');
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly size = input<'default' | 'large'>('default');
  /** The code of the country to start with. */
  readonly country = input(HOME, { transform: (code?: string) => code ?? HOME });
  readonly isInvalid = input(false);
  /** "tel-national" where people give their own number; a guest's is not what the browser knows. */
  readonly autocomplete = input('off');
  readonly selectedCountryChange = output<CountryRecord>();

  private readonly countries = signal<CountryRecord[]>([]);
  private readonly names = signal<CountryNames>({});
  protected readonly selectedCountry = signal<CountryRecord | null>(null);
  protected readonly isCountriesModalOpen = signal(false);
  protected readonly searchTerm = signal('');
  private readonly namedCountries = computed(() =>
    nameCountries(this.countries(), this.names(), this.translations.language()),
  );
  private readonly filteredCountries = computed(() =>
    findCountries(this.namedCountries(), this.searchTerm()),
  );
  private readonly reach = signal(FIRST_ROWS);
  /** The countries around the chosen one, and how many have no row yet on either side. */
  protected readonly rows = computed(() => {
    const countries = this.filteredCountries();
    // The index is -1 when the search has filtered the chosen country out; the stretch then begins
    // at the top of the list.
    const middle = Math.max(
      0,
      countries.findIndex(({ record }) => record === this.selectedCountry()),
    );
    // With 200 countries, the chosen one at index 50 and a reach of 12, this gives the rows 38 to
    // 61, with 38 left above and 138 below.
    const from = Math.max(0, middle - this.reach());
    const to = Math.min(countries.length, middle + this.reach());
    return { above: from, countries: countries.slice(from, to), below: countries.length - to };
  });

  protected readonly dialCode = computed(() => this.selectedCountry()?.dial_code ?? DEFAULT_DIAL_CODE);
  protected readonly shownNumber = computed(() => this.mask(this.phoneNumber()));

  constructor() {
    // The service is injected here because inject works only during construction, not after an
    // await. Nobody waits for the loading: until it is done, the default dial code and mask apply.
    void this.loadCountries(inject(CountryService));
    // Growing the reach changes the rows, which this effect reads, so it runs again after the next
    // render and asks for another frame. That ends when no country is left on either side or the
    // window closes.
    afterRenderEffect((onCleanup) => {
      if (!this.isCountriesModalOpen() || !(this.rows().above || this.rows().below)) return;
      const frame = requestAnimationFrame(() => this.reach.update((rows) => rows + MORE_ROWS));
      onCleanup(() => cancelAnimationFrame(frame));
    });
  }

  protected onPhoneNumberChange(field: HTMLInputElement): void {
    // Digits are counted instead of characters, because the blanks move when the number is grouped
    // anew. Without a known caret the whole text counts.
    const before = digitsOf(field.value.slice(0, field.selectionStart ?? undefined)).length;
    const typed = digitsOf(field.value).length;
    // Written to the field itself: after a stray letter the masked number equals the one in the
    // model, so no change of the signal would take the letter out.
    field.value = this.mask(field.value);
    // Digits that the mask dropped no longer count. For 05321234567 under the mask 000 000 00 00,
    // with the caret at the end, 11 - (11 - 10) leaves 10 digits, which puts it at 13.
    const caret = caretBehind(before - (typed - digitsOf(field.value).length), field.value);
    field.setSelectionRange(caret, caret);
    this.phoneNumber.set(field.value);
  }

  protected openCountriesModal(open: boolean): void {
    // Only opening is barred; a window that is already open can still be closed.
    if (open && this.disabled()) return;
    this.isCountriesModalOpen.set(open);
    this.reach.set(FIRST_ROWS);
    // The rows exist only after the next render, so scrolling to the chosen one waits for it. The
    // injector is passed along because this runs outside construction.
    if (!open) this.searchTerm.set('');
    else afterNextRender({ read: () => this.showSelected() }, { injector: this.injector });
  }

  protected selectCountry(country: CountryRecord): void {
    if (this.disabled()) return;
    this.selectedCountry.set(country);
    this.selectedCountryChange.emit(country);
    this.phoneNumber.set('');
    this.openCountriesModal(false);
  }

  private showSelected(): void {
    this.list()?.nativeElement.querySelector('[aria-current]')?.scrollIntoView({ block: 'center' });
  }

  private mask(text: string): string {
    return maskPhone(text, this.selectedCountry()?.mask || DEFAULT_MASK, this.dialCode());
  }

  private async loadCountries(service: CountryService): Promise<void> {
    try {
      const countries = await service.getCountries();
      // The input is read after the await, since during construction it would still hold its
      // default. An unknown code falls back to the first country.
      const country = countries.find(({ code }) => code === this.country()) ?? countries[0];
      this.countries.set(countries);
      this.selectedCountry.set(country);
      this.selectedCountryChange.emit(country);
    } catch (error) {
      console.error('Error when loading countries:', error);
    }
    // Stands outside the try, so the names are asked for even if the countries failed. When they
    // arrive, the list is named and sorted anew.
    this.names.set(await service.getNames().catch(() => ({}))); // The English names do as well.
  }
}
