import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { ApiErrorTranslatorService } from '../../core/requests/api-error-translator.service';
import { TrendyolEticaretApiService } from '../../ordering/marketplace/trendyol-eticaret-api.service';

/** What an outside service says when it refuses something. */
@Injectable({ providedIn: 'root' })
export class ServiceWords {
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly translations = inject(Translations);

  /** In the person's language where the dictionaries know the sentence; `fallback` is the key for a failure without words. */
  whyNot(error: unknown, fallback: string): string {
    const known = this.errors.resolveKey(error);
    return known
      ? this.translations.text(known)
      : TrendyolEticaretApiService.errorMessage(error, this.translations.text(fallback));
  }
}
