import { HttpClient, HttpContext, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { TimeoutError, firstValueFrom, timeout } from 'rxjs';
import { Translations } from '../languages/translations';
import { listOf, recordOf, textOf } from '../records/server-record';
import { TokenStorageService } from '../session/token-storage.service';
import { Toasts } from '../toasts/toasts';
import { SKIP_ERROR_TOAST, SKIP_LOADING } from './request-options';

/** A quick question or a small change. */
const WAIT_MS = 10_000;
/** For whatever moves, merges, orders or pays: a slow yes must not pass for a lost one. */
export const LONG_WAIT_MS = 30_000;

/** What the server says beside its data. */
export interface ServerWords {
  /** For people, in the server's words; '' when it gives none. */
  message: string;
  /** For the pages, such as "PRIZE_SKIPPED"; '' when it gives none. */
  reason: string;
  data: unknown;
}

abstract class ServerFailure extends Error implements ServerWords {
  readonly reason: string;
  readonly data: unknown;

  constructor({ message, reason, data }: Partial<ServerWords> = {}, cause?: unknown) {
    super(message, { cause });
    this.reason = reason ?? '';
    this.data = data;
  }
}

/** The server understood, and said no: nothing has happened. */
export class Refusal extends ServerFailure {
  override readonly name = 'Refusal';
}

/** Nobody answered, or nobody who can be believed: what was asked for may have happened all the same. */
export class NoAnswer extends ServerFailure {
  override readonly name = 'NoAnswer';

  /** The request is on no way any more: what has not happened by now will hardly happen. */
  get connectionBroke(): boolean {
    return this.cause instanceof HttpErrorResponse && this.cause.status === 0;
  }
}

export interface CallOptions {
  /** Nobody waits for it: the loading indicator stays still. */
  silent?: boolean;
  /** The caller tells the person about a failure itself. */
  ownToast?: boolean;
  waitMs?: number;
  headers?: Record<string, string>;
}

type Params = Readonly<Record<string, string | number | boolean>>;
type Read<T> = (data: unknown, words: ServerWords) => T;

const asIs: Read<unknown> = (data) => data;

/**
 * The one way to the server. `read` gives the answer's data their type. Whoever changes something has to tell `Refusal`
 * and `NoAnswer` apart: only after the first may it be done again.
 */
@Injectable({ providedIn: 'root' })
export class ServerCalls {
  private readonly http = inject(HttpClient);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  get<T>(url: string, params: Params, read: Read<T>, options?: CallOptions): Promise<T> {
    return this.send('GET', url, { params }, read, options);
  }

  post(url: string, body: object): Promise<unknown>;
  post<T>(url: string, body: object, read: Read<T>, options?: CallOptions): Promise<T>;
  post(url: string, body: object, read = asIs, options?: CallOptions): Promise<unknown> {
    return this.send('POST', url, { body }, read, options);
  }

  patch<T>(url: string, body: object, read: Read<T>, options?: CallOptions): Promise<T> {
    return this.send('PATCH', url, { body }, read, options);
  }

  delete<T>(url: string, body: object, read: Read<T>, options?: CallOptions): Promise<T> {
    return this.send('DELETE', url, { body }, read, options);
  }

  /** Most requests name the business. */
  restId(): string {
    return this.storage.requireRestId();
  }

  private async send<T>(
    method: string,
    url: string,
    content: { params?: Params; body?: object },
    read: Read<T>,
    { silent = false, ownToast = false, waitMs = WAIT_MS, headers }: CallOptions = {},
  ): Promise<T> {
    const context = new HttpContext().set(SKIP_LOADING, silent).set(SKIP_ERROR_TOAST, ownToast);
    const request = this.http.request(method, url, { ...content, headers, context });
    let body: unknown;
    try {
      body = await firstValueFrom(request.pipe(timeout(waitMs)));
    } catch (error) {
      // Of every other failure the request itself tells.
      if (error instanceof TimeoutError && !ownToast) this.sayLost();
      throw failureOf(error);
    }
    const answer = recordOf(body);
    if (!answer) throw new NoAnswer({ message: 'The answer is not one of the server' });
    const words = wordsOf(answer);
    if (answer['status'] === false) throw new Refusal(words);
    return read(words.data, words);
  }

  private sayLost(): void {
    const text = this.translations.text('ERRORS.NETWORK');
    this.toasts.error(text, { id: text });
  }
}

/** A busy server, a proxy's error page, a cut connection: none of them says what became of the request. */
function failureOf(error: unknown): ServerFailure {
  if (!(error instanceof HttpErrorResponse))
    return new NoAnswer({ message: (error as Error)?.message }, error);
  const { status } = error;
  const isNo = status >= 400 && status < 500 && ![408, 409, 429].includes(status);
  return new (isNo ? Refusal : NoAnswer)(wordsOf(recordOf(error.error) ?? {}), error);
}

/** Several generations of the server put their reasons in several places. */
function wordsOf(answer: Readonly<Record<string, unknown>>): ServerWords {
  const inner = recordOf(answer['error']);
  const detail = recordOf(listOf(inner?.['details'])[0]);
  const first = (...values: unknown[]) => values.map(textOf).find(Boolean) ?? '';
  return {
    message: first(answer['message'], inner?.['message'], detail?.['message']),
    reason: first(answer['reason'], inner?.['code'], answer['error_code'], listOf(answer['errors'])[0]),
    data: answer['data'],
  };
}
