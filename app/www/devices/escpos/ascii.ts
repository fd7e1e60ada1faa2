/** Receipt printers rarely know ş, ğ and ı, whatever their manuals say: Turkish goes to paper without its marks. */
export function transliterateTurkishChars(text: string | number | null | undefined): string {
  return String(text || '').replace(/[ÇÖÜĞİŞçöüğış]/g, (letter) => plainLetters[letter]);
}

/** What phones and word processors make of plain signs, made plain again: no printer's code page has them. */
export function plainPunctuation(text: string): string {
  return text
    .replace(/[œŒ]/g, (letter) => plainLetters[letter])
    .replace(/[‘’‚]/g, "'")
    .replace(/[“”„]/g, '"')
    .replace(/…/g, '...')
    .replace(/[–—]/g, '-');
}

/** Printable ASCII, for the labels that the dictionaries bring in any of the languages. */
export function toReceiptAscii(text: string | null | undefined): string {
  return plainPunctuation(transliterateTurkishChars(text))
    .replace(/[\u00a0\u202f\u2007]/g, ' ')
    .replace(/[æÆ°]/g, (letter) => plainLetters[letter])
    .replace(/[«»]/g, '"')
    .normalize('NFD')
    .replace(/[^\x20-\x7e\n]/g, '');
}

const plainLetters: Record<string, string> = {
  Ç: 'C',
  Ö: 'O',
  Ü: 'U',
  Ğ: 'G',
  İ: 'I',
  Ş: 'S',
  ç: 'c',
  ö: 'o',
  ü: 'u',
  ğ: 'g',
  ı: 'i',
  ş: 's',
  œ: 'oe',
  Œ: 'OE',
  æ: 'ae',
  Æ: 'AE',
  '°': 'o',
};
