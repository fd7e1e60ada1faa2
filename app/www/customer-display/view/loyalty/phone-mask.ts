export const DEFAULT_MASK = '000 000 00 00';

/** The places of a number as it is written: the position of a digit, or null for a gap between groups. */
export function maskParts(mask: string): (number | null)[] {
  const parts: (number | null)[] = [];
  let slots = 0;
  for (const sign of mask) {
    if (sign === '0') parts.push(slots++);
    else if (parts.length && parts.at(-1) !== null) parts.push(null);
  }
  return parts;
}
