import { Injectable, inject } from '@angular/core';
import { Translations } from '../core/languages/translations';
import { listOf, recordOf, textOf } from '../core/records/server-record';
import { ApiErrorTranslatorService } from '../core/requests/api-error-translator.service';
import { environment } from '../core/requests/environment';
import { followWrite } from '../core/requests/follow-write';
import { LONG_WAIT_MS, Refusal, ServerCalls, silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Toasts } from '../core/toasts/toasts';
import { CustomerGelir, GelirPay, readCustomerGelir } from './customer-gelir';

export interface GelirQuery {
  skip?: number;
  limit?: number;
  /** Only what was closed on the account. */
  cari_only?: boolean;
  /** Days, such as 2026-03-31. */
  date_from?: string;
  date_to?: string;
}

const PAGE = 50;

/** What customers had, and what they still owe for it. */
@Injectable({ providedIn: 'root' })
export class CustomerGelirs {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** The latest first. */
  fetchCustomerGelirs(
    customer_id: string,
    { skip = 0, limit = 10, cari_only = false, date_from, date_to }: GelirQuery = {},
    options = {},
  ): Promise<CustomerGelir[]> {
    const days = { ...(date_from && { date_from }), ...(date_to && { date_to }) };
    const params = { customer_id, rest_id: this.calls.restId(), skip, limit, cari_only, ...days };
    return this.calls.get(environment.get_customer_gelirs_url, params, readGelirs, options);
  }

  /** Collects a debt. Gives the time at which it was booked; null when it was not, and the person knows why. */
  async payGelir(
    customerId: string,
    gelir: CustomerGelir,
    pays: readonly GelirPay[],
  ): Promise<string | null> {
    const name = this.storage.getPersonnel()?.email;
    const body = {
      gelir_id: gelir._id,
      rest_id: this.calls.restId(),
      payments: pays,
      ...(name && { closed_by: { name } }),
    };
    const options = { ownToast: true, waitMs: LONG_WAIT_MS };
    const answer = this.calls
      .post(environment.pay_gelir_url, body, (data) => textOf(recordOf(data)?.['paid_at']), options)
      // When another till has collected it, the debt is gone as well: a no stays a no.
      .catch((error: unknown) => {
        if (error instanceof Refusal) return error;
        throw error;
      });
    const { fate, firstWord } = followWrite(answer, () => this.isCollected(customerId, gelir._id));
    if (!(await firstWord))
      this.toasts.info(this.translations.text('PAY_TOAST.IN_DOUBT', { desk: gelir.desk_name }));
    const end = await fate;
    if (end.is !== 'done') return this.refuse(null);
    if (end.answer instanceof Refusal) return this.refuse(end.answer);
    this.toasts.success(this.translations.text('CUSTOMERS.CUSTOMER_SERVICE.PAYMENT_COMPLETED'));
    return end.answer || new Date().toISOString();
  }

  private refuse(refusal: Refusal | null): null {
    this.toasts.error(this.errors.toMessage(refusal, refusal?.message || 'TABLE.PAY_ERROR'));
    return null;
  }

  private async isCollected(customerId: string, gelirId: string): Promise<boolean> {
    for (let skip = 0; ; skip += PAGE) {
      const page = { skip, limit: PAGE, cari_only: true };
      const gelirs = await this.fetchCustomerGelirs(customerId, page, silently);
      const found = gelirs.find(({ _id }) => _id === gelirId);
      if (found || gelirs.length < PAGE) return !!found?.is_paid;
    }
  }
}

const readGelirs = (data: unknown): CustomerGelir[] =>
  listOf(recordOf(data)?.['gelirs'])
    .map(readCustomerGelir)
    .filter((gelir) => gelir !== null);
