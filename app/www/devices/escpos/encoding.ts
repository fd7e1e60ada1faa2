import { transliterateTurkishChars } from './ascii';

export const ESC_POS_TURKISH_CODE_PAGE = 28;

/** The one page on which old printers have the euro and the pound. */
const EURO_CODE_PAGE = 19;
const signsOnEuroPage: Record<string, number> = { '€': 213, '£': 156 };

let currentCodePage = ESC_POS_TURKISH_CODE_PAGE;

/**
 * Selects the code page of a printout. The page is remembered, because a euro sign leaves it and has to find
 * back: build one printout to its end before the next begins.
 */
export function buildEscPosCodePageCommand(page = ESC_POS_TURKISH_CODE_PAGE): Uint8Array {
  currentCodePage = page & 0xff;
  return selectCodePage(currentCodePage);
}

/** One byte for each character of the printout's code page; what no page has becomes a question mark. */
export function encodeEscPosText(text: string | null | undefined): Uint8Array {
  const bytes: number[] = [];
  for (const character of transliterateTurkishChars(text).replace(/\r\n?/g, '\n')) {
    const code = character.codePointAt(0)!;
    if (character in signsOnEuroPage) {
      bytes.push(...cancelKanjiMode, ...selectCodePage(EURO_CODE_PAGE), signsOnEuroPage[character]);
      bytes.push(...selectCodePage(currentCodePage));
    } else {
      const printable = code === 10 || (code >= 32 && code <= 126) || (code >= 160 && code <= 255);
      bytes.push(printable ? code : questionMark);
    }
  }
  return Uint8Array.from(bytes);
}

/** How a printout travels to the printer plugin. */
export function uint8ArrayToBase64(bytes: Uint8Array): string {
  let text = '';
  for (let at = 0; at < bytes.length; at += 32768) {
    text += String.fromCharCode(...bytes.subarray(at, at + 32768));
  }
  return btoa(text);
}

const questionMark = 63;
// Printers made for Asian markets would read the sign's byte as half of a character.
const cancelKanjiMode = [28, 46];

function selectCodePage(page: number): Uint8Array {
  return Uint8Array.of(27, 116, page);
}
