import { Signal, computed, inject } from '@angular/core';
import { countryCodeOf } from '../../core/languages/countries';
import { Translations } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';

/** Where most customers live: the country of the business, by the name that its settings show. */
export function homeCountry(): Signal<string> {
  const storage = inject(TokenStorageService);
  const translations = inject(Translations);
  return computed(() => {
    const code = countryCodeOf(storage.getRest()?.settings);
    return translations.text(`SETTINGS.RESTAURANT_PAGE.REGION.${code}`);
  });
}
