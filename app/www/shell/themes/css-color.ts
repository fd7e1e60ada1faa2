import { toHexColor } from './hex-color';
import { OklchColor, hexToOklch, parseOklch } from './oklch-color';

/** Reads a colour in any notation that a person may type, by name too; null for nonsense and for glass. */
export function parseCssColor(text: string): OklchColor | null {
  const typed = text.trim();
  const plain = parseOklch(typed);
  if (plain) return plain;
  if (/^#[\da-f]{3}$/i.test(typed)) return hexToOklch(typed.replace(/[\da-f]/gi, '$&$&'));
  // Only an opaque colour that the browser understands looks the same on black and on white.
  const onBlack = toHexColor(typed, '#000000');
  return onBlack && onBlack === toHexColor(typed, '#ffffff') ? hexToOklch(onBlack) : null;
}
