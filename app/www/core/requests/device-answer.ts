import { HttpEvent, HttpEventType, HttpResponse } from '@angular/common/http';
import { Observable, filter, firstValueFrom, fromEvent, map, takeUntil, tap, timeout } from 'rxjs';

/** No device has more to say about one sale. */
const MAX_BYTES = 1_000_000;

/** What a request needs so that its answer can be measured while it comes. */
export const measured = { observe: 'events', reportDownloadProgress: true } as const;

/**
 * What a device on the shop's network answers to a `measured` request. One that finds no end, in length or in time, ends
 * the request.
 */
export async function answerOfDevice<T>(
  request: Observable<HttpEvent<T>>,
  { waitMs, signal }: { waitMs?: number; signal?: AbortSignal } = {},
): Promise<T | null> {
  signal?.throwIfAborted();
  const answer = request.pipe(
    tap((event) => {
      if (event.type === HttpEventType.DownloadProgress && event.loaded > MAX_BYTES)
        throw new Error('The answer of the device is too long');
    }),
    filter((event) => event instanceof HttpResponse),
    map(({ body }) => body),
  );
  const limited = waitMs ? answer.pipe(timeout(waitMs)) : answer;
  return firstValueFrom(signal ? limited.pipe(takeUntil(fromEvent(signal, 'abort'))) : limited);
}
