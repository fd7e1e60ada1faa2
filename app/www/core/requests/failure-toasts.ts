import { Injectable, inject } from '@angular/core';
import { Translations } from '../languages/translations';
import { Toasts } from '../toasts/toasts';
import { ApiErrorTranslatorService } from './api-error-translator.service';
import { NoAnswer, SessionOver, failureOf } from './server-failures';

/** Tells the person what went wrong with a request. */
@Injectable({ providedIn: 'root' })
export class FailureToasts {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly errors = inject(ApiErrorTranslatorService);

  tell(failure: unknown): void {
    if (failure instanceof SessionOver) return;
    const text = this.reasonFor(failure) || this.translations.text('ERRORS.GENERIC');
    // A screen that loses the server loses several requests at once, and says so once.
    this.toasts.error(text, { id: text });
  }

  /** For a caller that speaks for its request: one toast with what did not happen, and why if that is known. */
  explain(what: string, failure: unknown): void {
    if (failure instanceof SessionOver) return;
    this.toasts.error(this.translations.text(what), {
      id: what,
      description: this.reasonFor(failure) || undefined,
    });
  }

  private reasonFor(error: unknown): string {
    const failure = failureOf(error);
    const key = this.errors.resolveKey(failure);
    if (key) return this.translations.text(key);
    const isCutOff = failure instanceof NoAnswer && !failure.isServerTrouble;
    return isCutOff ? this.translations.text('ERRORS.NETWORK') : '';
  }
}
