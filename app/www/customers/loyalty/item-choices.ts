import { Menu } from '../../core/menus/menu';
import { LoyaltySource } from './programme';

export interface ItemChoice {
  id: string;
  label: string;
  /** The label as the search compares it. */
  searched: string;
}

export type ItemChoices = Readonly<Record<LoyaltySource, readonly ItemChoice[]>>;

/** More than these are no help to anybody who looks for one. */
export const MOST_SHOWN = 50;

const { compare } = new Intl.Collator('tr');
/** Only what the server has stored can be added as a whole. */
const isStored = (id: string) => /^[\da-f]{24}$/i.test(id);
const comparable = (text: string) => text.toLocaleLowerCase('tr').trim();

export function itemChoices(menus: readonly Menu[]): ItemChoices {
  const lists = { item: new Map<string, string>(), category: new Map(), menu: new Map() };
  for (const menu of menus) {
    if (isStored(menu._id)) lists.menu.set(menu._id, menu.name);
    for (const category of menu.sub_categories) {
      if (isStored(menu._id) && isStored(category._id))
        lists.category.set(category._id, `${menu.name} / ${category.name}`);
      for (const { _id, name } of category.products)
        if (_id && !lists.item.has(_id)) lists.item.set(_id, name || '');
    }
  }
  return { item: sorted(lists.item), category: sorted(lists.category), menu: sorted(lists.menu) };
}

const sorted = (names: ReadonlyMap<string, string>): ItemChoice[] =>
  [...names]
    .map(([id, label]) => ({ id, label, searched: comparable(label) }))
    .sort((a, b) => compare(a.label, b.label));

/** The first that match, and one more than are shown when there are more. */
export function findChoices(
  choices: readonly ItemChoice[],
  query: string,
  excluded: ReadonlySet<string>,
): ItemChoice[] {
  const term = comparable(query);
  const found: ItemChoice[] = [];
  for (const choice of choices) {
    if (excluded.has(choice.id) || !choice.searched.includes(term)) continue;
    found.push(choice);
    if (found.length > MOST_SHOWN) break;
  }
  return found;
}
