import { HttpEventType, HttpRequest, HttpResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { filter, firstValueFrom, fromEvent, identity, map, takeUntil, tap, timeout } from 'rxjs';
import { DirectHttpClient } from './direct-http-client';

/** No device has more to say: whatever goes on is something else at its address. */
const MOST_BYTES = 1024 * 1024;

export interface DeviceRequest {
  /** Makes it a POST. */
  body?: string;
  /** The type of the body, for a device that takes no other. Whatever is no plain text gets lost before it. */
  type?: string;
  /** The answer is a plain text and no JSON. */
  isText?: boolean;
  /** For the whole answer. A request without it ends with its signal. */
  waitMs?: number;
  signal?: AbortSignal;
}

/**
 * Asks devices on the shop's own network, which know neither the session nor the browser's questions before a request
 * from elsewhere: a body travels as plain text. Fails as `HttpClient` does, or with a `TimeoutError`; in both cases the
 * device may have done what it was asked for.
 */
@Injectable({ providedIn: 'root' })
export class DeviceRequests {
  private readonly http = inject(DirectHttpClient);

  async send(
    url: string,
    { body, type = 'text/plain; charset=utf-8', isText = false, waitMs, signal }: DeviceRequest,
  ): Promise<unknown> {
    signal?.throwIfAborted();
    const options = { responseType: isText ? 'text' : 'json', reportProgress: true } as const;
    const request =
      body === undefined
        ? new HttpRequest<unknown>('GET', url, options)
        : new HttpRequest<unknown>('POST', url, body, options).clone({
            setHeaders: { 'Content-Type': type },
          });
    return firstValueFrom(
      this.http.request(request).pipe(
        tap((event) => {
          if (event.type === HttpEventType.DownloadProgress && event.loaded > MOST_BYTES)
            throw new Error(`The answer of ${url} does not end`);
        }),
        filter((event) => event instanceof HttpResponse),
        map((answer) => answer.body),
        waitMs ? timeout(waitMs) : identity,
        signal ? takeUntil(fromEvent(signal, 'abort')) : identity,
      ),
    );
  }
}
