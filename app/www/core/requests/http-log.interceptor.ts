/*
 * Logs HTTP traffic in up to two lines per request: one as a write leaves, one when its outcome is
 * known. While the response stream runs, `tap` notes the final status or logs an error;
 * `finalize`, which runs last however the stream ends, reads those notes and decides what is left
 * to say.
 */
import { HttpErrorResponse, HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { finalize, tap } from 'rxjs';

const SLOW_REQUEST_MS = 2000;

/** Leaves a trace of writes, failures and slow answers; quick reads stay silent. */
export const httpLogInterceptor: HttpInterceptorFn = (request, next) => {
  const started = Date.now();
  const took = () => `${Date.now() - started}ms`;
  const isWrite = !['GET', 'HEAD', 'OPTIONS'].includes(request.method);
  const address = urlWithoutQuery(request.urlWithParams);
  let status: number | undefined;
  let failed = false;

  if (isWrite) console.info('[HTTP] →', request.method, address);
  return next(request).pipe(
    tap({
      next: (event) => {
        if (event instanceof HttpResponse) status = event.status;
      },
      error: (error: unknown) => {
        failed = true;
        const { status, name, message } = outcome(error);
        console.warn('[HTTP] ✗', request.method, address, `status=${status}`, took(), name, message);
      },
    }),
    finalize(() => {
      // `finalize` runs after an error too, which has its line already.
      if (failed) return;
      // No answer and no error means, as a rule, that the caller unsubscribed first.
      if (status === undefined) console.warn('[HTTP] ⊘ iptal/yanıtsız', request.method, address, took());
      else if (isWrite || Date.now() - started >= SLOW_REQUEST_MS)
        console.info('[HTTP] ←', request.method, address, `status=${status}`, took());
    }),
  );
};

/** Parameters hold names and phone numbers of guests, which no log needs. */
export function urlWithoutQuery(url: string): string {
  return url.split('?', 1)[0];
}

function outcome(error: unknown): { status: number | '-'; name: string; message: string } {
  const { name = 'Error', message = '' } = (error ?? {}) as Partial<Error>;
  if (!(error instanceof HttpErrorResponse)) return { status: '-', name, message };
  // The server's own message wins; a body of null or plain text has none, so Angular's text is
  // used.
  return { status: error.status, name, message: error.error?.message ?? message };
}
