import { HttpClient } from '@angular/common/http';
import { Injectable, Injector, inject } from '@angular/core';
import { Observable, firstValueFrom } from 'rxjs';
import { GlobalSocketHandler } from '../channels/global-socket-handler';
import { Translations } from '../languages/translations';
import { environment } from '../requests/environment';
import { FailureToasts } from '../requests/error-toast.interceptor';
import { ownToast } from '../requests/request-options';
import { AuthService } from '../session/auth.service';
import { ApiResponse, Personnel, RestSettings } from '../session/session-records';
import { Toasts } from '../toasts/toasts';
import { CustomerDisplayMediaConfig, storedCustomerDisplayMedia } from './customer-display-media';
import { OrderScreenConfig, storedOrderScreenConfig } from './order-screen-config';
import { RestSettingsReader } from './rest-settings.reader';

/** The cash in the till as the server counts it, in currency units. */
export interface KasaDurumu {
  nakit: number;
  gider_total: number;
  kasadevri: number;
  beklenen_nakit: number;
}

type Upload = ApiResponse<{ url?: string }>;

/**
 * The settings of the business: the questions of `RestSettingsReader`, and the changes. A change that the server
 * takes is announced to the business's other devices. A request that fails has told the person why; an answer with
 * `status` false is the caller's to explain.
 */
@Injectable({ providedIn: 'root' })
export class RestSettingsService extends RestSettingsReader {
  private readonly http = inject(HttpClient);
  private readonly toasts = inject(Toasts);
  private readonly failures = inject(FailureToasts);
  private readonly translations = inject(Translations);
  /** The session and the channel need the settings themselves, so they are asked for when they are used. */
  private readonly injector = inject(Injector);

  /** Changes settings on the server alone. A staff PIN confirms what only a manager may change. */
  updateRestaurantSettings(settings: RestSettings, pin?: string): Promise<ApiResponse> {
    const headers = pin ? { 'X-Personnel-Pin': pin } : undefined;
    return this.change(
      environment.update_rest_settings,
      { settings },
      'SETTINGS.RESTAURANT.SAVE_FAILED',
      headers,
    );
  }

  async saveSettingsPatch(patch: RestSettings, pin?: string): Promise<ApiResponse> {
    const answer = await this.updateRestaurantSettings(patch, pin);
    if (answer.status !== false) this.patchLocalRestSettings(patch);
    return answer;
  }

  updateCustomerDisplayMedia(config: CustomerDisplayMediaConfig): Promise<ApiResponse> {
    return this.saveSettingsPatch({ customer_display: storedCustomerDisplayMedia(config) });
  }

  updateOrderScreenConfig(config: OrderScreenConfig): Promise<ApiResponse> {
    return this.saveSettingsPatch({ order_screen: storedOrderScreenConfig(config) });
  }

  updatePavoCategoryPayments(payments: Record<string, unknown>): Promise<ApiResponse> {
    return this.updateRestaurantSettings({ pavo_category_payments: payments });
  }

  savePersonnel(personnel: Personnel): Promise<ApiResponse> {
    return this.change(environment.save_personnel_url, { personnel }, 'SETTINGS.PERSONNEL.SAVE_FAILED');
  }

  removePersonnel(personnel_name: string): Promise<ApiResponse> {
    return this.change(
      environment.remove_personnel_url,
      { personnel_name },
      'SETTINGS.PERSONNEL.REMOVE_FAILED',
    );
  }

  /** E-mail addresses, joined by commas. */
  updateManagers(managers: string): Promise<ApiResponse> {
    return this.change(environment.save_manager_url, { managers }, 'SETTINGS.MANAGERS.SAVE_FAILED');
  }

  /** Telephone numbers, joined by commas. */
  updatePhones(phones: string): Promise<ApiResponse> {
    return this.change(environment.save_phone_rest_url, { phones }, 'SETTINGS.PHONE.SAVE_FAILED');
  }

  saveRestaurantInfo(info: Record<string, unknown>): Promise<ApiResponse> {
    return this.change(`${environment.apiUrl}/rest/save_info`, info, 'SETTINGS.RESTAURANT.SAVE_FAILED');
  }

  async endDay(): Promise<ApiResponse> {
    const body = { personnel: this.storage.getPersonnel(), enforce_open_table: true };
    const answer = await this.post(environment.end_day_url, body, 'SETTINGS.END_DAY.SAVE_FAILED');
    const toast = (result: unknown) => `SETTINGS.END_DAY.TOAST.${result}`;
    if (answer.status === true) this.toasts.success(this.translations.text(toast('SUCCESS')));
    else {
      const reason = toast(answer.message);
      const isKnown = this.translations.has(reason);
      this.toasts.error(this.translations.text(isKnown ? reason : toast('SOMETHING_WENT_WRONG')));
    }
    return answer;
  }

  /** Hands the till over with `tutar` in it; `sayilan` is what was counted, `sebep` why the two differ. */
  async saveKasaDevri(tutar: number, sebep = '', sayilan: number | null = null): Promise<ApiResponse> {
    const failed = 'SETTINGS.KASA_DEVRI.SAVE_FAILED';
    const body = { tutar, sebep, sayilan, personnel: this.storage.getPersonnel() };
    const answer = await this.post(environment.kasa_devri_url, body, failed);
    if (answer.status === true)
      this.toasts.success(this.translations.text('SETTINGS.KASA_DEVRI.TOAST.SUCCESS'));
    else this.toasts.error(this.translations.text(failed));
    return answer;
  }

  getKasaDurumu(): Promise<ApiResponse<KasaDurumu>> {
    return this.ask('SETTINGS.KASA_DEVRI.LOAD_FAILED', (rest_id) =>
      this.http.get<ApiResponse<KasaDurumu>>(environment.kasa_durumu_url, {
        params: { rest_id },
        context: ownToast(),
      }),
    );
  }

  uploadCustomerScreenImage(file: File, folder?: string): Promise<Upload> {
    return this.upload(environment.upload_customer_screen_file_url, { file, ...(folder && { folder }) });
  }

  async uploadRestLogo(file: File): Promise<Upload> {
    const answer = await this.upload(environment.upload_rest_logo_url, { file });
    const rest = this.storage.getRest();
    const url = answer.status !== false && answer.data?.url;
    if (url && rest) this.storage.setRest({ ...rest, logo: [url] });
    return answer;
  }

  patchLocalRestSettings(patch: RestSettings): void {
    this.injector.get(AuthService).syncRestSettingsInCurrentUser(patch);
  }

  private async change(
    url: string,
    body: object,
    failed: string,
    headers?: Record<string, string>,
  ): Promise<ApiResponse> {
    const answer = await this.post(url, body, failed, headers);
    if (answer.status !== false) this.injector.get(GlobalSocketHandler).notifyRestSettingsUpdated();
    return answer;
  }

  private post(
    url: string,
    body: object,
    failed: string,
    headers?: Record<string, string>,
  ): Promise<ApiResponse> {
    return this.ask(failed, (rest_id) =>
      this.http.post<ApiResponse>(url, { rest_id, ...body }, { headers, context: ownToast() }),
    );
  }

  private upload(url: string, fields: Record<string, string | File>): Promise<Upload> {
    return this.ask('SETTINGS.RESTAURANT.SAVE_FAILED', (restId) => {
      const form = new FormData();
      form.set('rest_id', restId);
      for (const [name, value] of Object.entries(fields)) form.set(name, value);
      return this.http.post<Upload>(url, form, { context: ownToast() });
    });
  }

  /** Every request names the business; `failed` is the key of what the person reads when it does not succeed. */
  private async ask<T>(failed: string, request: (restId: string) => Observable<T>): Promise<T> {
    const restId = this.storage.requireRestId();
    try {
      return await firstValueFrom(request(restId));
    } catch (error) {
      this.failures.explain(failed, error);
      throw error;
    }
  }
}
