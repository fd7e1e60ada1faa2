export type Language = 'tr' | 'en' | 'fr';

export const SUPPORTED_LANGUAGES: readonly Language[] = ['tr', 'en', 'fr'];

const locales: Readonly<Record<Language, string>> = { tr: 'tr-TR', en: 'en-US', fr: 'fr-FR' };

/** The supported language that a code such as "EN" or "en-GB" names, or nothing. */
export function normalizeLanguage(value: unknown): Language | null {
  const code = String(value ?? '')
    .trim()
    .toLowerCase()
    .split('-')[0];
  return SUPPORTED_LANGUAGES.find((language) => language === code) ?? null;
}

export function localeForLanguage(value: unknown): string {
  return locales[normalizeLanguage(value) ?? 'tr'];
}

/** The business setting that holds the language of printed receipts. */
export const RECEIPT_LANGUAGE_KEY = 'receipt_language';

export function normalizeReceiptLanguage(value: unknown): Language {
  return (typeof value === 'string' && normalizeLanguage(value)) || 'tr';
}
