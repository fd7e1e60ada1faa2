import { HttpClient, HttpContext, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';
import { ServerRecord, amountOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { SKIP_ERROR_TOAST } from '../../core/requests/request-options';
import { kampoHeaders } from './kampo.service';

/** Texts are keys, or the service's own words. */
export type KampoVerifyResult =
  | {
      ok: true;
      discountAmount: number;
      discountReason: string;
      message: string;
      fullName: string;
      balanceRemaining?: number;
      /** Meals left; null for no limit. */
      foodRemaining?: number | null;
    }
  | {
      ok: false;
      reason: string;
      title: string;
      message: string;
      fullName: string;
      balance?: number;
      foodRemaining?: number | null;
    };

export interface KampoVerifyDesk {
  /** The business. */
  _id: string;
  name: string;
  rest_name: string;
  personel: string;
  items: readonly { name: string; count: number; price: number }[];
  /** The desk. */
  order_number: string;
}

/** The window stays as long as it waits, and nobody can pay otherwise. */
const WAIT_MS = 60_000;

const text = (key: string): string => `PAYMENT.KAMPO_SERVICE.${key}`;

/**
 * The older way to the meal service of a campus: one request names the guest and takes the right at once. It has no number
 * for it, so nobody can ask later what became of it.
 */
@Injectable({ providedIn: 'root' })
export class KampoPaymentService {
  private readonly http = inject(HttpClient);

  async verify(qrcode: string, desk: KampoVerifyDesk, kap: number | null = null): Promise<KampoVerifyResult> {
    const { _id, name, rest_name, personel, items, order_number } = desk;
    const no = (reason: string, title: string, message: string): KampoVerifyResult => {
      return { ok: false, reason, title: text(title), message: text(message), fullName: '' };
    };
    if (!_id.trim()) return no('no_session', 'NO_SESSION_TITLE', 'NO_SESSION_MESSAGE');
    const body = {
      qrcode,
      ...(kap && { kap }),
      personel,
      _id,
      name,
      ...(rest_name && { rest_name }),
      ...(name && { desk_name: name }),
      items,
      order_number,
    };
    const context = new HttpContext().set(SKIP_ERROR_TOAST, true);
    const options = { headers: kampoHeaders(), context };
    const answer = await firstValueFrom(
      this.http.post<unknown>(environment.kampo_verify_url, body, options).pipe(timeout(WAIT_MS)),
    ).catch((error: unknown) => (error instanceof HttpErrorResponse ? saidIn(error) : null));
    const record = recordOf(answer);
    const isAnswer = record && ('status' in record || 'data' in record);
    return isAnswer ? readVerified(record) : no('network', 'NETWORK_TITLE', 'NETWORK_MESSAGE');
  }
}

/** A service in trouble that gives no reason may have taken the right before. */
const saidIn = ({ status, error }: HttpErrorResponse): unknown =>
  status < 500 || recordOf(recordOf(error)?.['data']) ? error : null;

function readVerified(answer: ServerRecord): KampoVerifyResult {
  const data = recordOf(answer['data']) ?? {};
  const fullName = textOf(data['full_name']);
  const meals = data['food_remaining'];
  const foodRemaining = meals === null || meals === undefined ? meals : (numberOf(meals) ?? undefined);
  if (answer['status'] !== true)
    return {
      ok: false,
      reason: textOf(data['reason']),
      title: textOf(data['title']),
      message: textOf(data['description']) || textOf(answer['message']) || text('FAILED'),
      fullName,
      balance: numberOf(data['balance']) ?? undefined,
      foodRemaining,
    };
  const discountAmount = amountOf(data['discount_amount']);
  if (!discountAmount)
    return {
      ok: false,
      reason: 'discount_missing',
      title: text('CONFIG_TITLE'),
      message: text('DISCOUNT_MISSING_MESSAGE'),
      fullName,
    };
  return {
    ok: true,
    discountAmount,
    discountReason: textOf(data['discount_reason']) || 'Kampo ödemesi',
    message: textOf(data['message']) || text('SUCCESS'),
    fullName,
    balanceRemaining: numberOf(data['balance_remaining']) ?? undefined,
    foodRemaining,
  };
}
