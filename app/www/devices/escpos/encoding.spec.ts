/*
 * Compares the bytes that receipt text turns into with arrays written out by hand, so a change in
 * the encoder shows as a changed byte. The encoder keeps the page of the current printout in a
 * module variable, which the tests share. The hook sets it back to 28 after each test, or the page
 * chosen in one would end the euro bytes of the next.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { toReceiptAscii } from './ascii';
import { buildEscPosCodePageCommand, encodeEscPosText, uint8ArrayToBase64 } from './encoding';

const bytes = (text: string) => [...encodeEscPosText(text)];
const ascii = (text: string) => [...text].map((letter) => letter.charCodeAt(0));

afterEach(() => buildEscPosCodePageCommand());

describe('text on its way to the printer', () => {
  it.each([
    ['Turkish loses its marks', 'Çiğ köfte İŞ', ascii('Cig kofte IS')],
    ['other accents are single bytes of the code page', 'Café', [...ascii('Caf'), 233]],
    ['what no page has becomes a question mark', '寿司 🍕', ascii('?? ?')],
    ['lines end as the printer wants it', 'a\r\nb\rc\td', [97, 10, 98, 10, 99, 63, 100]],
    ['a euro borrows another page', '5 €', [53, 32, 28, 46, 27, 116, 19, 213, 27, 116, 28]],
    ['so does a pound', '£5', [28, 46, 27, 116, 19, 156, 27, 116, 28, 53]],
  ])('%s', (_, text, expected) => expect(bytes(text)).toEqual(expected));

  it('comes back from the euro to the page of its own printout', () => {
    expect([...buildEscPosCodePageCommand(284)]).toEqual([27, 116, 28]);
    // Page 13 is now the remembered one, so the nine bytes of the euro end in 27, 116, 13.
    buildEscPosCodePageCommand(13);
    expect(bytes('€').slice(-3)).toEqual([27, 116, 13]);
  });

  it('travels whole, however long it is', () => {
    // More than one step of 32768 bytes: three full steps make 98304, and a fourth takes the last
    // 1697, so a byte lost where two pieces meet would show.
    const long = Uint8Array.from({ length: 100_001 }, (_, i) => i % 256);
    expect(uint8ArrayToBase64(long)).toBe(Buffer.from(long).toString('base64'));
  });
});

it('turns the labels of any language into plain ASCII', () => {
  expect(toReceiptAscii('REÇU\u00a0« L’œuf » – déjà… ₺')).toBe('RECU " L\'oeuf " - deja... ');
});
