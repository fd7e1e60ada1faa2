import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { businessCurrency } from '../../core/formats/currency-symbol';
import { countryCodeOf } from '../../core/languages/countries';
import { LanguageService } from '../../core/languages/language.service';
import { RECEIPT_LANGUAGE_KEY, normalizeReceiptLanguage } from '../../core/languages/languages';
import { TextParams, Translations } from '../../core/languages/translations';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { pauseFor } from '../../core/requests/pause-for';
import { NoAnswer, Refusal } from '../../core/requests/server-calls';
import { AccountApiService } from '../../core/session/account-api.service';
import { AuthService } from '../../core/session/auth.service';
import { SessionUser } from '../../core/session/session-records';
import { StaffLoginService } from '../../core/session/staff-login.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { BusinessCheck } from './business-check';
import { SetupEntries } from './setup-entries';
import { SetupLogo } from './setup-logo';
import { SetupPin } from './setup-pin';

const TASKS = 4;
/** Long enough to read what is being done. */
const SETUP_MIN_CREATING_MS = 2600;
const TASK_MS = 700;
const DONE_MS = 700;
/** The till opens without a logo whose upload hangs. */
const LOGO_MS = 20_000;
/** Still there when the lock screen asks for the PIN. */
const NOTICE_MS = 20_000;
const WHERE_COUNTRY_IS_CHANGED = [
  'NAV.SETTINGS',
  'SETTINGS.TABS.RESTAURANT',
  'SETTINGS.RESTAURANT_PAGE.TAB_INFO',
  'SETTINGS.RESTAURANT_PAGE.REGION_LABEL',
];

/** Creates the business from what the wizard has gathered, and opens its till. */
@Injectable()
export class BusinessCreation {
  private readonly entries = inject(SetupEntries);
  private readonly pin = inject(SetupPin);
  private readonly logo = inject(SetupLogo);
  private readonly account = inject(AccountApiService);
  private readonly auth = inject(AuthService);
  private readonly store = inject(TokenStorageService);
  private readonly settings = inject(RestSettingsService);
  private readonly existing = inject(BusinessCheck);
  private readonly staff = inject(StaffLoginService);
  private readonly failures = inject(FailureToasts);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly language = inject(LanguageService);

  private readonly running = signal(false);
  private readonly done = signal(0);
  /** Whoever leaves the screen meanwhile waits no longer, and still gets the till that now exists. */
  private readonly leaving = new AbortController();
  private ticker?: ReturnType<typeof setInterval>;

  readonly busy = this.running.asReadonly();
  /** How many of the four tasks show done. */
  readonly createdTasks = this.done.asReadonly();

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      clearInterval(this.ticker);
      this.leaving.abort();
    });
  }

  /** Ends on the lock screen, or gives the wizard back with all its entries. */
  async create(): Promise<void> {
    if (this.running()) return;
    this.running.set(true);
    this.done.set(0);
    const start = Date.now();
    // The third task goes on for as long as the server needs.
    this.ticker = setInterval(() => this.done.update((done) => Math.min(2, done + 1)), TASK_MS);
    try {
      await this.open(await this.request(), start);
    } catch (error) {
      await this.failCreate(error);
    }
  }

  private request(): Promise<SessionUser> {
    return this.account.createBusiness({
      name: this.entries.name().trim(),
      sector: this.entries.sector(),
      desk_count: this.entries.deskCount(),
      pin: this.pin.pin(),
      phone: this.entries.phone().trim(),
      personnel_name: this.entries.firstName,
    });
  }

  private async open(user: SessionUser, start: number): Promise<void> {
    const { session } = this.store;
    const logo = this.logo.logoFile();
    // The settings say themselves when the upload fails; the business opens without a logo then.
    if (logo)
      await Promise.race([
        this.settings.uploadRestLogo(logo).catch(() => undefined),
        pauseFor(LOGO_MS, this.leaving.signal),
      ]);
    await pauseFor(start + SETUP_MIN_CREATING_MS - Date.now(), this.leaving.signal);
    clearInterval(this.ticker);
    this.done.set(TASKS);
    await pauseFor(DONE_MS, this.leaving.signal);
    // Another window has signed out, or has brought this one into the till already.
    if (this.store.isOver(session)) return;
    // The answer is older than the logo that the device's copy has by now.
    const { rest } = user;
    this.auth.completeLogin(rest ? { ...user, rest: { ...rest, logo: this.store.getRest()?.logo } } : user);
    await this.sayWhichCountry();
  }

  private async failCreate(error: unknown): Promise<void> {
    clearInterval(this.ticker);
    const mayExist = error instanceof NoAnswer || (error as Refusal).message === 'ALREADY_HAS_REST';
    if (mayExist && (await this.existing.openExisting().catch(() => false))) {
      const logo = this.logo.logoFile();
      // Only the answer to this try got lost: its business waits for the logo.
      if (logo && error instanceof NoAnswer) this.settings.uploadRestLogo(logo).catch(() => undefined); // Told.
      this.sayWhichPinCounts();
      return this.sayWhichCountry();
    }
    this.running.set(false);
    if (error instanceof NoAnswer) this.failures.tell(error);
    else this.toasts.error(this.translations.text('ONBOARDING.CREATE_FAILED'));
  }

  /** The business is that of an earlier try, whose answer got lost, or somebody has linked the account to one. */
  private sayWhichPinCounts(): void {
    if (this.staff.findPersonnelByPin(this.pin.pin())) return;
    this.toasts.info(this.translations.text('ONBOARDING.FIRST_PIN_COUNTS'), { duration: NOTICE_MS });
  }

  /** The server takes the country from the owner's phone number, and many leave its preset as it is. */
  private async sayWhichCountry(): Promise<void> {
    const rest = this.store.getRest();
    const spoken = normalizeReceiptLanguage(rest?.settings?.[RECEIPT_LANGUAGE_KEY]);
    if (spoken === this.translations.language()) return;
    // The names of the settings come with the screens behind the lock, in the words of the sector.
    await this.language.setLanguage(this.translations.language());
    const text = (key: string, words?: TextParams) => this.translations.text(key, words);
    const country = text(`SETTINGS.RESTAURANT_PAGE.REGION.${countryCodeOf(rest?.settings)}`);
    const summary = text('SETTINGS.RESTAURANT_PAGE.REGION_SUMMARY', {
      lang: text(`SETTINGS.ORDER_RECEIPT.RECEIPT_LANGUAGE.${spoken.toUpperCase()}`),
      currency: businessCurrency(rest),
    });
    const place = WHERE_COUNTRY_IS_CHANGED.map((key) => text(key)).join(' › ');
    this.toasts.info(`${country} · ${summary}`, { description: place, duration: NOTICE_MS });
  }
}
