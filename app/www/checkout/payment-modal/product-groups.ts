/*
 * Gathers the payable units of the same line into one group, in the order in which each line first
 * appears, and splits their selection keys into chosen and open.
 */
import { PartialPayableUnit } from '../../checks/payable-units';
import { getProductImageUrl } from '../../core/menus/product-image';
import { textOf } from '../../core/records/server-record';

/** The portions of one line. */
export interface ProductGroup {
  /** The line. */
  key: string;
  name: string;
  imageUrl: string;
  /** What one of them costs. */
  amount: number;
  chosen: readonly string[];
  open: readonly string[];
}

export function productGroups(
  units: readonly PartialPayableUnit[],
  chosenUnits: readonly PartialPayableUnit[],
): ProductGroup[] {
  // Matches by object identity: an equal copy of a unit counts as open.
  const chosen = new Set(chosenUnits);
  return [...Map.groupBy(units, ({ sourceKey }) => sourceKey)].map(([key, portions]) => {
    // A group has at least one portion, and the first speaks for all.
    const [{ item, amount }] = portions;
    const keysOf = (isChosen: boolean) =>
      portions.filter((unit) => chosen.has(unit) === isChosen).map(({ selectionKey }) => selectionKey);
    return {
      key,
      name: textOf(item['name']) || '-',
      imageUrl: getProductImageUrl(item['imageURL']),
      amount,
      chosen: keysOf(true),
      open: keysOf(false),
    };
  });
}
