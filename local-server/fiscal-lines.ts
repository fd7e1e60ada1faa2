import { cents, hasKey, isActive, sum, unitsOf } from './checks.ts';
import type { Check, Line } from './records.ts';

/**
 * The lines of a fiscal receipt. `keys` names one for each portion that is paid; without them the whole check is. A receipt
 * comes to what is paid on it: discounts are in the prices of its lines.
 */
export function fiscalLines(check: Check, keys: unknown, paid: number): Line[] {
  const open = check.items.filter(isActive);
  const portions = (line: Line): number =>
    Array.isArray(keys)
      ? Math.min(keys.filter((key) => hasKey(check, line, key)).length, unitsOf(line))
      : unitsOf(line);
  const lines = open
    .filter((line) => portions(line))
    .map((line) => {
      const part = portions(line) / unitsOf(line);
      return { ...line, count: line.count * part, total_price: line.total_price! * part };
    });
  const total = sum(lines.map((line) => line.total_price));
  let exact = 0;
  let shared = 0;
  return lines.map((line) => {
    exact += total ? (paid * line.total_price) / total : 0;
    const share = cents(exact - shared);
    shared = cents(shared + share);
    return { ...line, total_price: share };
  });
}
