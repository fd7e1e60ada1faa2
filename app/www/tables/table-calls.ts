import { HttpClient, HttpContext, HttpHeaders } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { TimeoutError, firstValueFrom, timeout } from 'rxjs';
import { Translations } from '../core/languages/translations';
import { SKIP_ERROR_TOAST, withSkipLoading } from '../core/requests/request-options';
import { ApiResponse } from '../core/session/session-records';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Toasts } from '../core/toasts/toasts';

/** After a drop-out of the network a request may stay without an answer for good: by then it counts as failed. */
const REFRESH_TIMEOUT_MS = 10_000;

/** The server has understood, and said no. */
export class Refusal extends Error {
  constructor(
    /** In the server's words; '' when it gives none. */
    readonly reason: string,
    otherwise: string,
  ) {
    super(reason || otherwise);
  }
}

interface CallOptions {
  /** Runs in the background: no loading indicator. */
  silent?: boolean;
  /** The caller tells the person about a failure itself. */
  ownToast?: boolean;
}

/** Asks the server about saloons and desks. */
@Injectable({ providedIn: 'root' })
export class TableCalls {
  private readonly http = inject(HttpClient);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  read<T = unknown>(
    url: string,
    params: Record<string, string>,
    options?: CallOptions,
  ): Promise<ApiResponse<T>> {
    return this.send('GET', url, { params }, options);
  }

  post<T = unknown>(url: string, body: object, options?: CallOptions): Promise<ApiResponse<T>> {
    return this.send('POST', url, { body }, options);
  }

  /** A post that fails when the server refuses. */
  async change<T = unknown>(
    url: string,
    body: object,
    failure: string,
    options?: CallOptions,
  ): Promise<ApiResponse<T>> {
    const answer = await this.post<T>(url, body, options);
    const { status, message, reason } = answer as ApiResponse<T> & { reason?: string };
    if (status === false) throw new Refusal((message || reason || '').trim(), failure);
    return answer;
  }

  patch<T = unknown>(url: string, body: object, options?: CallOptions): Promise<ApiResponse<T>> {
    return this.send('PATCH', url, { body }, options);
  }

  restId(): string {
    return this.storage.requireRestId();
  }

  private async send<T>(
    method: string,
    url: string,
    content: { params?: Record<string, string>; body?: object },
    { silent = false, ownToast = false }: CallOptions = {},
  ): Promise<ApiResponse<T>> {
    const answer = this.http.request<ApiResponse<T>>(method, url, {
      ...content,
      headers: withSkipLoading(new HttpHeaders(), silent),
      context: new HttpContext().set(SKIP_ERROR_TOAST, ownToast),
    });
    try {
      return await firstValueFrom(answer.pipe(timeout(REFRESH_TIMEOUT_MS)));
    } catch (error) {
      // Of every other failure the request itself tells.
      if (error instanceof TimeoutError && !ownToast) this.sayLost();
      throw error;
    }
  }

  private sayLost(): void {
    const text = this.translations.text('ERRORS.NETWORK');
    this.toasts.error(text, { id: text });
  }
}
