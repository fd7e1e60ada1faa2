import { normalizeId } from '../../core/records/record-id';
import { ServerRecord, firstPresent, isSet, recordOf, textOf } from '../../core/records/server-record';
import { LineRecord } from '../line-record';
import { ProductIlave, nameKey } from './option-records';

/** Extras by the name of their group. */
export type GroupedIlaveler = Record<string, ProductIlave[]>;

/** Extras come as a list, as a map of groups, as a single record, and as all of these inside each other. */
export function normalizeIlaveCollection(extras: unknown): ProductIlave[] {
  if (Array.isArray(extras)) return extras.flatMap(normalizeIlaveCollection);
  const record = recordOf(extras);
  if (!record) return [];
  const isExtra = 'checked' in record || 'is_selected' in record || 'price' in record || getIlaveKey(record);
  return isExtra ? [record] : Object.values(record).flatMap(normalizeIlaveCollection);
}

export const cloneIlaveler = (extras: unknown): ProductIlave[] =>
  structuredClone(normalizeIlaveCollection(extras));

export const ilaveName = (extra: ServerRecord): string =>
  textOf(firstPresent(extra, 'name', 'item_name', 'product_name'));

function groupIlavelerByGroup(extras: unknown): GroupedIlaveler {
  const groups: GroupedIlaveler = {};
  for (const extra of cloneIlaveler(extras)) (groups[textOf(extra.group) || 'diger'] ??= []).push(extra);
  return groups;
}

export const groupCheckedIlaveler = (extras: unknown): GroupedIlaveler =>
  groupIlavelerByGroup(normalizeIlaveCollection(extras).filter(({ checked }) => checked));

/** The extras that were chosen when the line was saved, and are no longer. */
export const deselectedIlaveler = (extras: unknown): ProductIlave[] =>
  cloneIlaveler(extras).filter(({ checked, is_selected }) => checked === false && is_selected);

/** What a line adds to its product. Some lines know only this, and not what else there was to choose. */
export function resolveItemEklenenler(line: LineRecord): GroupedIlaveler {
  const chosen = groupCheckedIlaveler(line['ilaveler']);
  return Object.keys(chosen).length ? chosen : groupIlavelerByGroup(line['eklenenler']);
}

export function resolveItemDeleteitems(line: LineRecord): GroupedIlaveler {
  const deselected = deselectedIlaveler(line['ilaveler']);
  return groupIlavelerByGroup(deselected.length ? deselected : line['deleteitems']);
}

/** What is known about the choices that a line was saved with. */
export function getSelectedIlavelerForEdit(line: LineRecord): ProductIlave[] {
  return [
    ...cloneIlaveler(line['ilaveler']).filter((extra) => 'checked' in extra || 'is_selected' in extra),
    ...cloneIlaveler(line['eklenenler']).filter(({ checked, is_selected }) => checked && is_selected),
    ...deselectedIlaveler(line['deleteitems']),
  ];
}

/** The extras of the menu with the choices of a line; chosen ones that the menu no longer has follow. */
export function mergeIlavelerWithSelection(menuExtras: unknown, selection: unknown): ProductIlave[] {
  // A line names what was chosen in several places.
  const choices = new Map(cloneIlaveler(selection).map((extra) => [getIlaveKey(extra), extra]));
  choices.delete('');
  const merged = cloneIlaveler(menuExtras).map((extra) => {
    const key = getIlaveKey(extra);
    const choice = choices.get(key);
    choices.delete(key);
    return choice ? withChoice(extra, choice) : extra;
  });
  return [...merged, ...choices.values()];
}

function withChoice(extra: ProductIlave, choice: ProductIlave): ProductIlave {
  const is_selected = choice.is_selected ?? extra.is_selected;
  const checked = choice.checked ?? choice.is_selected ?? extra.checked ?? extra.is_selected;
  const known = {
    ...extra,
    ...choice,
    checked: isSet(checked),
    ...(is_selected !== undefined && { is_selected }),
  };
  // What is chosen from now on costs what the menu says today.
  return known.checked ? known : { ...known, price: extra.price };
}

function getIlaveKey(extra: ServerRecord): string {
  const id = ['_id', 'id', 'menuitem_id', 'product_id', 'item_id']
    .map((field) => normalizeId(extra[field]))
    .find(Boolean);
  if (id) return `id:${id}`;
  const name = nameKey(ilaveName(extra));
  return name && `group:${nameKey(extra['group']) || 'extra_items'}|name:${name}`;
}
