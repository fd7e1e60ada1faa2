import { DestroyRef, Injectable, inject } from '@angular/core';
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

const FIRST_PAUSE_MS = 1000;
const MOST_PAUSE_MS = 30_000;

/** The language of the interface and of the receipts, with the vocabulary of the business's sector. */
@Injectable({ providedIn: 'root' })
export class LanguageService {
  private readonly storage = inject(TokenStorageService);
  private readonly loader = inject(SectorLoaderService);
  private readonly translations = inject(Translations);
  private readonly receipts = inject(RECEIPT_SETTINGS);
  private readonly life = inject(DestroyRef);

  /** Language and sector of the receipt labels last applied. */
  private receiptKey = '';
  private switches = 0;
  private shownSwitch = 0;
  /** The language chosen last, while its dictionary is on the way. */
  private arriving: Language | null = null;
  /** The sign-in screens do with their own texts, until one asks for another. */
  private needsAll = false;
  private isFilling = false;

  constructor() {
    this.translations.whenMissing(() => void this.fillGaps());
  }

  currentLang(): Language {
    return normalizeLanguage(this.storage.getLanguage() ?? this.translations.language()) ?? 'tr';
  }

  /** Chooses the language of the first screen. */
  async start(language: Language): Promise<void> {
    this.translations.use(language, {}, false);
    await this.setLanguage(language);
  }

  /** Switches the interface; when the dictionary cannot be loaded, everything stays as it was. */
  async setLanguage(value: unknown): Promise<void> {
    const language = normalizeLanguage(value);
    if (!language) return;
    const turn = ++this.switches;
    this.arriving = language;
    const isWhole = this.needsAll || !!this.storage.getAccessToken();
    try {
      const dictionary = await this.loader.getTranslation(language, isWhole);
      // The last choice wins, whichever dictionary arrives first.
      if (turn < this.shownSwitch) return;
      this.shownSwitch = turn;
      setCurrentLocale(language);
      this.translations.use(language, dictionary, isWhole);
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
    if (this.loader.currentSector() !== this.loader.loadedSector || !this.translations.isWhole())
      await this.setLanguage(this.arriving ?? this.currentLang());
  }

  /** Loads the rest of the language; where that lacks a text too, the Turkish one stands in. */
  private async fillGaps(): Promise<void> {
    if (this.isFilling) return;
    this.isFilling = this.needsAll = true;
    if (this.translations.isWhole())
      this.translations.useForGaps(await this.loader.fetchDictionary('tr').catch(() => ({})));
    // Nobody can work with screens that say nothing: this goes on until the texts are there.
    let pause = FIRST_PAUSE_MS;
    while (!this.translations.isWhole() && !this.life.destroyed) {
      await this.setLanguage(this.arriving ?? this.currentLang());
      if (this.translations.isWhole()) break;
      await new Promise((over) => setTimeout(over, pause));
      pause = Math.min(2 * pause, MOST_PAUSE_MS);
    }
    this.isFilling = false;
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
