import { Injectable, inject } from '@angular/core';
import { TokenStorageService } from '../session/token-storage.service';
import { setCurrentLocale } from './current-locale';
import {
  Language,
  RECEIPT_LANGUAGE_KEY,
  localeForLanguage,
  normalizeLanguage,
  normalizeReceiptLanguage,
} from './languages';
import { RECEIPT_SETTINGS } from './receipt-settings';
import { SectorLoaderService } from './sector-loader.service';
import { DEFAULT_SECTOR } from './sectors';
import { Dictionary, Translations } from './translations';

/** The language of the interface and of the receipts, with the vocabulary of the business's sector. */
@Injectable({ providedIn: 'root' })
export class LanguageService {
  private readonly storage = inject(TokenStorageService);
  private readonly loader = inject(SectorLoaderService);
  private readonly translations = inject(Translations);
  private readonly receipts = inject(RECEIPT_SETTINGS);

  /** Language and sector of the receipt labels last applied. */
  private receiptKey = '';
  private switches = 0;
  private shownSwitch = 0;
  /** The language chosen last, while its dictionary is on the way. */
  private arriving: Language | null = null;

  constructor() {
    this.translations.fillGapsFrom(() => this.loader.fetchDictionary('tr'));
  }

  currentLang(): Language {
    return normalizeLanguage(this.storage.getLanguage() ?? this.translations.language()) ?? 'tr';
  }

  currentLocale(): string {
    return localeForLanguage(this.currentLang());
  }

  /** Switches the interface; when the dictionary cannot be loaded, everything stays as it was. */
  async setLanguage(value: unknown): Promise<void> {
    const language = normalizeLanguage(value);
    if (!language) return;
    const turn = ++this.switches;
    this.arriving = language;
    try {
      const dictionary = await this.loader.getTranslation(language);
      // The last choice wins, whichever dictionary arrives first.
      if (turn < this.shownSwitch) return;
      this.shownSwitch = turn;
      setCurrentLocale(language);
      this.translations.use(language, dictionary);
      this.storage.setLanguage(language);
      document.documentElement.lang = language;
    } catch (error) {
      console.error('[i18n] Failed to load language:', language, error);
    } finally {
      if (turn === this.switches) this.arriving = null;
    }
  }

  /** Takes up the words of another sector, on the screen and on receipts. */
  async refreshSector(): Promise<void> {
    void this.refreshReceipt();
    if (this.loader.currentSector() !== this.loader.loadedSector)
      await this.setLanguage(this.arriving ?? this.currentLang());
  }

  receiptLang(): Language {
    return normalizeReceiptLanguage(this.storage.getRest()?.settings?.[RECEIPT_LANGUAGE_KEY]);
  }

  async refreshReceipt(): Promise<void> {
    const language = this.receiptLang();
    const sector = this.loader.currentSector();
    const key = `${language}:${sector}`;
    if (!this.receipts || key === this.receiptKey) return;
    this.receiptKey = key;
    if (language === 'tr' && sector === DEFAULT_SECTOR) return this.receipts.setLanguage(null, 'tr-TR');
    try {
      const dictionary = await this.loader.fetchDictionary(language, sector);
      // Settings that changed meanwhile have asked for other labels.
      if (this.receiptKey !== key) return;
      this.receipts.setLanguage(dictionary['RECEIPT'] as Dictionary, localeForLanguage(language));
    } catch (error) {
      if (this.receiptKey === key) this.receiptKey = '';
      console.error('[i18n] Failed to load receipt language', error);
    }
  }
}
