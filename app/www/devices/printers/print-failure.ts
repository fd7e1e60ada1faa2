import type { Translations } from '../../core/languages/translations';

/** What the desktop application and this device say when nothing came out, always in Turkish. */
const FAILURES: readonly [words: RegExp, key: string][] = [
  [/^Yazıcı yanıt vermedi \((?<printer>.+?)\)/, 'SILENT'],
  [/^Yazıcıya bağlanılamadı \((?<printer>.+?)\): (?<reason>.+)$/, 'UNREACHABLE'],
  [/^USB yazıcıya gönderilemedi \((?<printer>.+?)\)\..*\[(?<reason>.*)\]$/s, 'NOT_SENT'],
  [/^Bu bilgisayarda bu yazıcı için USB yazıcı seçilmemiş/, 'NOT_CHOSEN'],
  [/^Bu cihazdan fiş yazıcısına ulaşılamıyor/, 'NOT_HERE'],
  [/^Yazdırılamadı$/, 'FAILED'],
];

/** The same in the language of whoever has to look at the printer; other words stay as they are. */
export function printFailureText(message: string, translations: Translations): string {
  for (const [words, key] of FAILURES) {
    const said = words.exec(message);
    if (said) return translations.text(`PRINT_FAILURE.${key}`, { ...said.groups });
  }
  return message;
}
