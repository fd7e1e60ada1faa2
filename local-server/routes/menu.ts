/*
 * Serves the menu, its version and the drawings of the dishes. The menu is worked out anew for
 * each request, so favourites follow the latest orders without being stored.
 */
import type { Business } from '../business.ts';
import type { BusinessCall, Call, Routes } from '../calls.ts';
import { sum } from '../checks.ts';
import { drawing } from '../demo/pictures.ts';
import { idOf } from '../ids.ts';
import type { Menu } from '../records.ts';
import { Refusal } from '../refusal.ts';

export const menu: Routes<BusinessCall> = {
  'GET /menu/get': ({ business }) => menusOf(business),
  'GET /menu/version': ({ business }) => ({ version: String(business.menuVersion) }),
};

export const pictures: Routes<Call> = {
  'GET /pictures/:name.svg': ({ path }) => {
    const svg = drawing(path['name'] ?? '');
    // The explicit 404 tells whoever loads the picture that it doesn't exist.
    if (!svg) throw new Refusal('NOT_FOUND', null, 404);
    return new Blob([svg], { type: 'image/svg+xml' });
  },
};

/** Where the business wishes so, what guests order most stands first, in a category of its own. */
function menusOf({ menus, receipts, rest, saloons }: Business): Menu[] {
  const [first, ...others] = menus;
  if (!first || !rest.settings['favori_urunler_hep_gozuksun']) return menus;
  // Open checks count along with receipts, so a dish rises as soon as it is ordered. Desks without
  // a check add nothing.
  const open = saloons.flatMap(({ desks }) => desks.flatMap(({ adisyon }) => adisyon?.items ?? []));
  const lines = Map.groupBy([...receipts.flatMap(({ items }) => items), ...open], ({ name }) => name);
  // Lines are matched by product name: 2 on a receipt and 3 on an open check make 5.
  const ordered = (name: string) => sum((lines.get(name) ?? []).map(({ count }) => count));
  const products = menus
    .flatMap(({ sub_categories }) => sub_categories.flatMap((category) => category.products))
    .filter(({ name }) => ordered(name))
    .sort((one, other) => ordered(other.name) - ordered(one.name))
    .slice(0, 8);
  const favourites = { _id: idOf('favourites'), name: 'Favoriler', products };
  // Copies the first menu around the new category. Adding it to the stored menu would pile up
  // another one with each request.
  return [{ ...first, sub_categories: [favourites, ...first.sub_categories] }, ...others];
}
