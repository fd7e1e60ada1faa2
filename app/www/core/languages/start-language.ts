import { inject } from '@angular/core';
import { CurrencyStateService } from '../formats/currency-state.service';
import { TokenStorageService } from '../session/token-storage.service';
import { LanguageService } from './language.service';
import { normalizeLanguage } from './languages';

/** Before the first screen: the language last used on this device, else the browser's, else Turkish. */
export async function startLanguage(): Promise<void> {
  const language = inject(LanguageService);
  const stored = inject(TokenStorageService).getLanguage();
  inject(CurrencyStateService); // Receipts need it before any screen does.
  const started = language.start(normalizeLanguage(stored) ?? normalizeLanguage(navigator.language) ?? 'tr');
  void language.refreshReceipt();
  await started;
}
