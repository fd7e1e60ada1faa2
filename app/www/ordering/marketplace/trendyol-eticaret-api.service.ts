import { Injectable, inject } from '@angular/core';
import { environment } from '../../core/requests/environment';
import { LONG_WAIT_MS, ServerCalls, silently } from '../../core/requests/server-calls';
import { ServerAnswer, ServerFailure } from '../../core/requests/server-failures';
import {
  TrendyolEticaretActionRequest,
  TrendyolEticaretAnswer,
  readTrendyolEticaretAnswer,
} from './trendyol-eticaret-order';

/** The server's side of the Trendyol marketplace; the server itself talks to the marketplace. */
@Injectable({ providedIn: 'root' })
export class TrendyolEticaretApiService {
  private readonly calls = inject(ServerCalls);
  private readonly address = `${environment.baseURL}/trendyol_eticaret`;

  getOrder(desk_id: string): Promise<TrendyolEticaretAnswer> {
    const params = { rest_id: this.calls.restId(), desk_id };
    return this.calls.get(`${this.address}/order`, params, readAnswer, silently);
  }

  /** Gives the order as it is afterwards. */
  action(body: TrendyolEticaretActionRequest): Promise<TrendyolEticaretAnswer> {
    const url = `${this.address}/action?rest_id=${encodeURIComponent(this.calls.restId())}`;
    return this.calls.post(url, body, readAnswer, { ownToast: true, waitMs: LONG_WAIT_MS });
  }

  /** What the server says, or else `fallback`. */
  static errorMessage(error: unknown, fallback: string): string {
    return (error instanceof ServerFailure && error.message) || fallback;
  }
}

/** Some answers are the order itself, without an envelope's data. */
const readAnswer = (data: unknown, { whole }: ServerAnswer): TrendyolEticaretAnswer =>
  readTrendyolEticaretAnswer(data ?? whole);
