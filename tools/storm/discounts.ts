import { isActive, netOf, openTotal } from '../../local-server/checks.ts';
import type { Check, Desk } from '../../local-server/records.ts';

/** In whole cents; an exemption is rounded once for a check, and here for each line. */
const ROUNDING = 0.1;

/** What people take off a check stays off it, whatever becomes of its dishes, until somebody takes it back. */
export class Discounts {
  /** By check: the desks at which it stood since somebody gave it ₺50 off. */
  private readonly given = new Map<string, Set<string>>();

  note(desks: readonly Desk[]): void {
    for (const { name, adisyon: check } of desks) {
      if (!check) continue;
      const key = keyOf(check);
      // Whoever orders after all was voided begins anew.
      if (!check.items.some(isActive)) this.given.delete(key);
      else if (check.discount?.given) this.given.set(key, new Set([...(this.given.get(key) ?? []), name]));
    }
  }

  /** Where it is gone, in words. `isKnown` says whether people have taken it back at a desk, or were told. */
  errors(desks: readonly Desk[], isKnown: (desk: string) => boolean): string[] {
    return desks.flatMap(({ name, adisyon: check }) => {
      const stood = check && this.given.get(keyOf(check));
      if (!stood || [...stood, name].some(isKnown) || isStillOff(check)) return [];
      return [`${name} has lost its discount: ${openTotal(check)} cost ${netOf(check)}`];
    });
  }
}

/** Guests who have joined others keep it as a part of what both checks have off. */
function isStillOff(check: Check): boolean {
  const { given = 0, amount = 0, t } = check.discount ?? {};
  const least = Math.min(given || (t ? 0 : amount), openTotal(check));
  return least > 0 && openTotal(check) - netOf(check) > least - ROUNDING;
}

const keyOf = ({ number, utc_date }: Check): string => `${number} ${String(utc_date)}`;
