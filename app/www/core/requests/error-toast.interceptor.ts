import { HttpErrorResponse, HttpInterceptorFn, HttpRequest } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { tap } from 'rxjs';
import { Translations } from '../languages/translations';
import { Toasts } from '../toasts/toasts';
import { ApiErrorTranslatorService } from './api-error-translator.service';
import { belongsToSession } from './own-servers';
import { isExpiredAccessTokenError } from './request-failures';
import { SKIP_ERROR_TOAST } from './request-options';

/** Tells the person about a failed request. */
export const errorToastInterceptor: HttpInterceptorFn = (request, next) => {
  const failures = inject(FailureToasts);
  return next(request).pipe(
    tap({
      error: (failure: HttpErrorResponse) => {
        // An expired token is renewed and the request repeated: what comes of that is the news.
        const isRenewed = isExpiredAccessTokenError(failure) && belongsToSession(request.url);
        if (!isRenewed) failures.show(request, failure);
      },
    }),
  );
};

@Injectable({ providedIn: 'root' })
export class FailureToasts {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly errors = inject(ApiErrorTranslatorService);

  /** Nothing is shown for a request that asks for silence: its caller speaks for it. */
  show(request: HttpRequest<unknown>, failure: HttpErrorResponse): void {
    if (request.headers.has('X-Skip-Error-Toast') || request.context.get(SKIP_ERROR_TOAST)) return;
    const text = this.translations.text(this.reasonFor(failure) ?? 'ERRORS.GENERIC');
    // A screen that loses the server loses several requests at once, and says so once.
    this.toasts.error(text, { id: text });
  }

  /** For a caller that speaks for its request: one toast with what did not happen, and why if that is known. */
  explain(what: string, failure: unknown): void {
    // Anything else means that the session has ended, and the person reads of that already.
    if (!(failure instanceof HttpErrorResponse)) return;
    const reason = this.reasonFor(failure);
    this.toasts.error(this.translations.text(what), {
      id: what,
      description: reason ? this.translations.text(reason) : undefined,
    });
  }

  private reasonFor(failure: HttpErrorResponse): string | null {
    return failure.status === 0 ? 'ERRORS.NETWORK' : this.errors.resolveKey(failure);
  }
}
