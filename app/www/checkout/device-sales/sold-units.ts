import { Adisyon } from '../../checks/adisyon';
import { isActive } from '../../checks/adisyon-item';
import { countOf, getItemKeyCandidates, getMergedUniqueIds } from '../../checks/line-flags';

/** The key of each open line, once for each of its units. What costs nothing is sold too. */
export function openUnits({ items }: Pick<Adisyon, 'items'>): string[] {
  return items.filter(isActive).flatMap((item) => {
    const ids = getMergedUniqueIds(item);
    const units = Math.max(1, Math.floor(countOf(item)));
    // Lines that are shown as one: the server spreads the units over them.
    const keys = ids.length ? ids : getItemKeyCandidates(item).slice(0, 1);
    return Array.from({ length: Math.max(units, keys.length) }, (_, i) => keys[i % keys.length]);
  });
}

/** What a check has open of the units that were sold, and whether anything else is open on it. */
export function soldAndOpen(
  sold: readonly string[],
  check: Pick<Adisyon, 'items'>,
): { own: string[]; hasOthers: boolean } {
  const open = openUnits(check);
  const own = sold.filter((key) => {
    const at = open.indexOf(key);
    if (at >= 0) open.splice(at, 1);
    return at >= 0;
  });
  return { own, hasOthers: open.length > 0 };
}
