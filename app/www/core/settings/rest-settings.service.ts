import { Injectable, Injector, computed, inject, signal } from '@angular/core';
import { GlobalSocketHandler } from '../channels/global-socket-handler';
import { Translations } from '../languages/translations';
import { sameRecord } from '../records/same-record';
import { numberOf, recordOf, textOf } from '../records/server-record';
import { askAgain } from '../requests/retries';
import { changeKept } from '../records/change-kept';
import { environment } from '../requests/environment';
import { FailureToasts } from '../requests/failure-toasts';
import {
  CallOptions,
  LONG_WAIT_MS,
  NoAnswer,
  Refusal,
  ServerCalls,
  UPLOAD_WAIT_MS,
} from '../requests/server-calls';
import { StillUnknown, waitForWrite } from '../requests/wait-for-write';
import { AuthService } from '../session/auth.service';
import { Personnel, RestSettings } from '../session/session-records';
import { Toasts } from '../toasts/toasts';
import { RestSettingsReader } from './rest-settings.reader';
import { holdsMark } from './stored-secrets';

/** The cash in the till as the server counts it, in currency units. */
export interface KasaDurumu {
  nakit: number;
  gider_total: number;
  kasadevri: number;
  beklenen_nakit: number;
}

export interface SaveOptions {
  /** A staff PIN confirms what only a manager may change. */
  pin?: string;
  /** The key of what the person reads when it was not saved. */
  failed?: string;
  /** The caller tells the person about a failure itself. */
  ownToast?: boolean;
}

/**
 * The settings of the business: the questions of `RestSettingsReader`, and the changes. A change that the server takes is
 * announced to the business's other devices. One that fails has told the person what was not saved, and why.
 */
@Injectable({ providedIn: 'root' })
export class RestSettingsService extends RestSettingsReader {
  private readonly calls = inject(ServerCalls);
  private readonly toasts = inject(Toasts);
  private readonly failures = inject(FailureToasts);
  private readonly translations = inject(Translations);
  /** The session and the channel need the settings themselves, so they are asked for when they are used. */
  private readonly injector = inject(Injector);

  /** Changes of settings that are not answered yet; each begins when the one before has ended. */
  private readonly changes = signal(0);
  private lastChange: Promise<unknown> = Promise.resolve();
  readonly isSaving = computed(() => this.changes() > 0);

  /** Changes settings on the server alone. What holds a secret has to come from there too: this device keeps only marks. */
  async updateRestaurantSettings(settings: RestSettings, options?: SaveOptions): Promise<void> {
    if (holdsMark(settings)) throw new Refusal({ message: 'A mark is no secret' });
    return this.change(environment.update_rest_settings, { settings }, options);
  }

  async saveSettingsPatch(patch: RestSettings, options?: SaveOptions): Promise<void> {
    await this.updateRestaurantSettings(patch, options);
    this.patchLocalRestSettings(patch);
  }

  /**
   * Changes settings as they stand on the server now: another till may have changed them a moment ago. `change` gives what is
   * to be saved, or nothing when all is so already; it is asked again after a lost answer, and where another till has written
   * over the change in the same moment. The answer is whether it was saved.
   */
  changeSettings(
    change: (newest: RestSettings) => RestSettings,
    options: SaveOptions = {},
  ): Promise<boolean> {
    const once = () => this.changeNewest(change, options);
    return this.told(options, async () => {
      try {
        await once();
      } catch (error) {
        if (!(error instanceof NoAnswer)) throw error;
        await once();
        this.injector.get(GlobalSocketHandler).notifyRestSettingsUpdated();
      }
    });
  }

  /** Changes a setting that holds a whole list. `change` gives null when it is not possible any more. */
  changeStored<T>(
    key: string,
    change: (newest: unknown) => T | null,
    options: SaveOptions = {},
  ): Promise<boolean> {
    let sent: unknown;
    const changeList = (newest: RestSettings) => {
      // Only the answer got lost: a list must not be added to twice.
      if (sent && sameRecord(newest[key], sent)) return {};
      const changed = change(newest[key]);
      if (changed === null) throw new Refusal();
      sent = JSON.parse(JSON.stringify(changed));
      return { [key]: changed };
    };
    return this.changeSettings(changeList, options);
  }

  updatePavoCategoryPayments(payments: Record<string, unknown>): Promise<void> {
    return this.updateRestaurantSettings({ pavo_category_payments: payments });
  }

  savePersonnel(personnel: Personnel, options?: SaveOptions): Promise<void> {
    const failed = 'SETTINGS.PERSONNEL.SAVE_FAILED';
    return this.change(environment.save_personnel_url, { personnel }, { failed, ...options });
  }

  removePersonnel(personnel_name: string, options?: SaveOptions): Promise<void> {
    const failed = 'SETTINGS.PERSONNEL.REMOVE_FAILED';
    return this.change(environment.remove_personnel_url, { personnel_name }, { failed, ...options });
  }

  /** E-mail addresses, joined by commas. */
  updateManagers(managers: string, options?: SaveOptions): Promise<void> {
    const failed = 'SETTINGS.MANAGERS.SAVE_FAILED';
    return this.change(environment.save_manager_url, { managers }, { failed, ...options });
  }

  /** Telephone numbers, joined by commas. */
  updatePhones(phones: string, options?: SaveOptions): Promise<void> {
    const failed = 'SETTINGS.PHONE.SAVE_FAILED';
    return this.change(environment.save_phone_rest_url, { phones }, { failed, ...options });
  }

  saveRestaurantInfo(info: Record<string, unknown>, options?: SaveOptions): Promise<void> {
    return this.change(environment.save_rest_info_url, info, options);
  }

  /**
   * Gives the day's report, or its id where the answer got lost and `find` shows that it has ended. Whoever does it again may end
   * the next day too: it takes until that is known, and of `StillUnknown` the caller tells the person.
   */
  async endDay(find: () => Promise<string | null> = async () => null): Promise<unknown> {
    const body = {
      rest_id: this.calls.restId(),
      personnel: this.storage.getPersonnel(),
      enforce_open_table: true,
    };
    try {
      const ending = this.calls.post(environment.end_day_url, body, (data) => data, ownWords);
      const report = await Promise.race([waitForWrite(ending, find), refusedInWords(ending)]);
      this.toasts.success(this.translations.text('SETTINGS.END_DAY.TOAST.SUCCESS'));
      return report;
    } catch (error) {
      if (error instanceof Refusal) {
        const reason = `SETTINGS.END_DAY.TOAST.${error.message}`;
        const isKnown = this.translations.has(reason);
        const key = isKnown ? reason : 'SETTINGS.END_DAY.TOAST.SOMETHING_WENT_WRONG';
        this.toasts.error(this.translations.text(key));
      } else if (!(error instanceof StillUnknown))
        this.failures.explain('SETTINGS.END_DAY.SAVE_FAILED', error);
      throw error;
    }
  }

  /** Hands the till over with `tutar` in it; `sayilan` is what was counted, `sebep` why the two differ. */
  async saveKasaDevri(tutar: number, sebep = '', sayilan: number | null = null): Promise<void> {
    const body = { tutar, sebep, sayilan, personnel: this.storage.getPersonnel() };
    const send = () => this.post(environment.kasa_devri_url, body, ownWords, nothing, ownWords.waitMs);
    try {
      // It says what stays in the till: that may be said twice.
      await askAgain(send);
    } catch (error) {
      this.failures.explain('SETTINGS.KASA_DEVRI.SAVE_FAILED', error);
      throw error;
    }
    this.toasts.success(this.translations.text('SETTINGS.KASA_DEVRI.TOAST.SUCCESS'));
  }

  async getKasaDurumu(): Promise<KasaDurumu> {
    const params = { rest_id: this.calls.restId() };
    try {
      return await this.calls.get(environment.kasa_durumu_url, params, readKasaDurumu, { ownToast: true });
    } catch (error) {
      this.failures.explain('SETTINGS.KASA_DEVRI.LOAD_FAILED', error);
      throw error;
    }
  }

  /** Gives the address of the image; '' when the server names none. */
  uploadCustomerScreenImage(file: File, folder?: string, options?: SaveOptions): Promise<string> {
    const failed = 'SETTINGS.CUSTOMER_DISPLAY.UPLOAD_FAILED';
    const fields = { file, ...(folder && { folder }) };
    return this.upload(environment.upload_customer_screen_file_url, fields, { failed, ...options });
  }

  async uploadRestLogo(file: File): Promise<string> {
    const failed = 'SETTINGS.RESTAURANT_PAGE.LOGO_UPLOAD_FAILED';
    const url = await this.upload(environment.upload_rest_logo_url, { file }, { failed });
    const rest = this.storage.getRest();
    if (url && rest) this.storage.setRest({ ...rest, logo: [url] });
    return url;
  }

  patchLocalRestSettings(patch: RestSettings): void {
    this.injector.get(AuthService).syncRestSettingsInCurrentUser(patch);
  }

  private changeNewest(change: (newest: RestSettings) => RestSettings, options: SaveOptions): Promise<void> {
    return changeKept<RestSettings>({
      read: async () => (await this.injector.get(AuthService).refreshCurrentUser()).rest?.settings ?? {},
      change,
      write: (patch) => this.saveSettingsPatch(patch, { ...options, ownToast: true }),
    });
  }

  /** Whether it was saved; the person hears of what was not. */
  private async told(options: SaveOptions, save: () => Promise<void>): Promise<boolean> {
    this.changes.update((count) => count + 1);
    const saving = this.lastChange.then(save);
    this.lastChange = saving.catch(() => undefined);
    try {
      await saving;
      return true;
    } catch (error) {
      this.explain(options, error);
      return false;
    } finally {
      this.changes.update((count) => count - 1);
    }
  }

  private async change(url: string, body: object, options: SaveOptions = {}): Promise<void> {
    await this.post(url, body, options, nothing);
    this.injector.get(GlobalSocketHandler).notifyRestSettingsUpdated();
  }

  private upload(
    url: string,
    fields: Record<string, string | File>,
    options: SaveOptions = {},
  ): Promise<string> {
    const form = new FormData();
    form.set('rest_id', this.calls.restId());
    for (const [name, value] of Object.entries(fields)) form.set(name, value);
    return this.post(url, form, options, (data) => textOf(recordOf(data)?.['url']), UPLOAD_WAIT_MS);
  }

  private async post<T>(
    url: string,
    body: object,
    options: SaveOptions,
    read: (data: unknown) => T,
    waitMs?: number,
  ): Promise<T> {
    const headers = options.pin ? { 'X-Personnel-Pin': options.pin } : undefined;
    const content = body instanceof FormData ? body : { rest_id: this.calls.restId(), ...body };
    try {
      return await this.calls.post(url, content, read, { ownToast: true, waitMs, headers });
    } catch (error) {
      this.explain(options, error);
      throw error;
    }
  }

  private explain({ failed, ownToast }: SaveOptions, error: unknown): void {
    if (!ownToast) this.failures.explain(failed ?? 'SETTINGS.RESTAURANT.SAVE_FAILED', error);
  }
}

/** Closing a day must not happen twice because the server was slow. */
const ownWords: CallOptions = { ownToast: true, waitMs: LONG_WAIT_MS };

const nothing = (): void => undefined;

/** Fails once the server says no in its own words: then nobody has to look whether it has happened. */
const refusedInWords = (write: Promise<unknown>): Promise<never> =>
  new Promise((_, refuse) => {
    write.catch((error: unknown) => error instanceof Refusal && error.isInWords && refuse(error));
  });

function readKasaDurumu(data: unknown): KasaDurumu {
  const amount = (name: keyof KasaDurumu) => numberOf(recordOf(data)?.[name]) ?? 0;
  return {
    nakit: amount('nakit'),
    gider_total: amount('gider_total'),
    kasadevri: amount('kasadevri'),
    beklenen_nakit: amount('beklenen_nakit'),
  };
}
