import { HttpClient, HttpContext } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { TokenStorageService } from '../session/token-storage.service';
import { environment } from './environment';
import { FailureToasts } from './failure-toasts';
import { LargeAnswers } from './large-answers';
import { SKIP_ERROR_TOAST, SKIP_LOADING } from './request-options';
import { NoAnswer, Refusal, ServerAnswer, SessionOver, answerTo } from './server-failures';
import { httpStatus } from './session-verdict';
import { WordlessRefusals } from './wordless-refusals';

export { NoAnswer, Refusal };

/** A quick question or a small change. */
const WAIT_MS = 10_000;
/** For whatever moves, merges, orders or pays: a slow yes must not pass for a lost one. */
export const LONG_WAIT_MS = 30_000;
/** A photo needs its time on a phone's line. */
export const UPLOAD_WAIT_MS = 120_000;

export interface CallOptions {
  /** Nobody waits for it: the loading indicator stays still. */
  silent?: boolean;
  /** The caller tells the person about a failure itself. */
  ownToast?: boolean;
  waitMs?: number;
  /** Megabytes of data, read beside the page and without the loading indicator. */
  isLarge?: boolean;
  /** For the last word of a page that is being closed. */
  keepalive?: boolean;
  headers?: Record<string, string>;
  /** Money hangs on this reading: only the server's own words say that there is none, however long it refuses without. */
  needsWords?: boolean;
}

/** Nobody waits for it, and the caller tells the person about a failure, if anybody has to know. */
export const silently: CallOptions = { silent: true, ownToast: true };

/** The same for a reading from which somebody concludes what became of money. */
export const aboutMoney: CallOptions = { ...silently, needsWords: true };

type Params = Readonly<Record<string, string | number | boolean | readonly string[]>>;
type Read<T> = (data: unknown, answer: ServerAnswer) => T;

const asIs: Read<unknown> = (data) => data;

/**
 * The one way to the server. `read` gives the answer's data their type. Whoever changes something has to tell `Refusal`
 * and `NoAnswer` apart: only after the first may it be done again. Of a reading, `Refusal` says that there is none; one that
 * nobody denied in words fails with `NoAnswer` and is asked for again.
 */
@Injectable({ providedIn: 'root' })
export class ServerCalls {
  private readonly http = inject(HttpClient);
  private readonly large = inject(LargeAnswers);
  private readonly storage = inject(TokenStorageService);
  private readonly failures = inject(FailureToasts);
  private readonly wordless = new WordlessRefusals();
  private isWitnessAsked = false;

  get<T>(url: string, params: Params, read: Read<T>, options?: CallOptions): Promise<T> {
    return this.send('GET', url, { params }, read, options);
  }

  post(url: string, body: object): Promise<unknown>;
  post<T>(url: string, body: object, read: Read<T>, options?: CallOptions): Promise<T>;
  post(url: string, body: object, read = asIs, options?: CallOptions): Promise<unknown> {
    return this.send('POST', url, { body }, read, options);
  }

  put<T>(url: string, body: object, read: Read<T>, options?: CallOptions): Promise<T> {
    return this.send('PUT', url, { body }, read, options);
  }

  patch<T>(url: string, body: object, read: Read<T>, options?: CallOptions): Promise<T> {
    return this.send('PATCH', url, { body }, read, options);
  }

  /** Without fields no body goes out: not every server takes one here. */
  delete<T>(url: string, body: object, read: Read<T>, options?: CallOptions): Promise<T> {
    const content = Object.keys(body).length ? { body } : {};
    return this.send('DELETE', url, content, read, options);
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
    {
      silent = false,
      ownToast = false,
      waitMs = WAIT_MS,
      isLarge = false,
      headers,
      keepalive,
      needsWords = false,
    }: CallOptions = {},
  ): Promise<T> {
    const reading = method === 'GET' ? `${url}?${JSON.stringify(content.params)}` : '';
    const context = new HttpContext().set(SKIP_LOADING, silent).set(SKIP_ERROR_TOAST, true);
    try {
      const http = isLarge && 'Worker' in globalThis ? this.large : this.http;
      // A browser that may keep the answer lets the same question wait for the first one, also when that hangs.
      const cache = 'no-store';
      const request = http.request(method, url, { ...content, headers, context, keepalive, cache });
      const answer = await answerTo(request, waitMs);
      if (reading) this.wordless.heardYes(reading);
      return readWith(read, answer);
    } catch (error) {
      const failure = reading ? this.asAnswer(error, reading, needsWords) : error;
      if (silent && !needsWords && failure instanceof NoAnswer && failure.wasRefused) this.callWitness(url);
      // A desk that another till has deleted is no news to somebody who did not ask for it.
      const isNoNews = silent && failure instanceof Refusal;
      if (!ownToast && !isNoNews) this.failures.tell(failure);
      throw failure;
    }
  }

  /** A refusal without words means something only beside a yes to another reading, and perhaps nobody asks for anything else. */
  private callWitness(url: string): void {
    const { get_saloons_url: rooms } = environment;
    const rest_id = this.storage.getRestId();
    if (url === rooms || this.isWitnessAsked || !rest_id) return;
    this.isWitnessAsked = true;
    const end = () => void (this.isWitnessAsked = false);
    this.get(rooms, { rest_id }, () => undefined, silently).then(end, end);
  }

  /** What a refused reading tells: that there is none, or nothing at all. */
  private asAnswer(error: unknown, reading: string, needsWords: boolean): unknown {
    if (!(error instanceof Refusal) || error instanceof SessionOver) return error;
    const isNone = error.isInWords || (this.wordless.meansNone(reading) && !needsWords);
    // Whose token is refused reads nothing, whatever there is.
    const isSignedIn = httpStatus(error) !== 401;
    return isNone && isSignedIn ? error : new NoAnswer(error, error.cause ?? error);
  }
}

/** An answer that cannot be read says yes, but not to what. */
function readWith<T>(read: Read<T>, answer: ServerAnswer): T {
  try {
    return read(answer.data, answer);
  } catch (error) {
    console.error('An answer of the server could not be read:', error);
    throw new NoAnswer({ reason: 'The answer could not be read' }, error);
  }
}
