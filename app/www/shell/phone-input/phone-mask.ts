/** The digits of a typed or pasted number, grouped as its country writes them: each "0" of the mask takes one. */
export function maskPhone(text: string, mask: string, dialCode: string): string {
  const room = digitsOf(mask).length;
  const digits = withoutPrefix(digitsOf(text), digitsOf(dialCode), room);
  let masked = '';
  let used = 0;
  for (const place of mask) {
    if (used === digits.length) break;
    masked += place === '0' ? digits[used++] : place;
  }
  return masked;
}

/** Where the caret belongs after the number was grouped anew: behind as many digits as before. */
export function caretBehind(digits: number, masked: string): number {
  let at = 0;
  for (let seen = 0; at < masked.length && seen < digits; at++) if (masked[at] !== ' ') seen++;
  return at;
}

export const digitsOf = (text: string): string => text.replace(/\D/g, '');

/** People also give the dial code that stands beside the field, or the zero that is only dialled at home. */
function withoutPrefix(digits: string, dial: string, room: number): string {
  for (const prefix of [`00${dial}`, dial, '0'])
    if (digits.length > room && digits.startsWith(prefix)) digits = digits.slice(prefix.length);
  return digits;
}
