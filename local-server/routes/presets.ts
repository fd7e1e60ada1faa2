/*
 * Builds the same four routes, to read, add, change and delete, for four named lists of presets.
 * Each call to `list` closes over one name, which serves both as the path and as the key in
 * `business.presets`, so the lists share code but no entries.
 */
import type { BusinessCall, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { sameName } from './saloon.ts';

/** What staff choose from instead of typing: reasons for what is taken back or given away, and quick notes. */
export const presets: Routes<BusinessCall> = {
  ...list('delete_reasons'),
  ...list('ikram_bahaneler'),
  ...list('iskonto_bahaneler'),
  ...list('quick_notes'),
};

function list(name: string): Routes<BusinessCall> {
  // Stores the empty list on first use, so that a later push reaches the array the business keeps.
  const itemsOf = ({ business }: BusinessCall) => (business.presets[name] ??= []);
  const itemOf = (call: BusinessCall) => {
    const item = itemsOf(call).find(({ _id }) => _id === call.path['id']);
    if (!item) throw new Refusal('NOT_FOUND');
    return item;
  };
  return {
    [`GET /rest/${name}`]: (call) => ({ items: itemsOf(call) }),

    [`POST /rest/${name}`]: (call) => {
      refuseTwice(itemsOf(call), call.body);
      // The new id comes after the spread and so wins over an `_id` in the body.
      const item = { ...call.body, _id: newId() };
      itemsOf(call).push(item);
      return item;
    },

    [`PUT /rest/${name}/:id`]: (call) => {
      const item = itemOf(call);
      // The entry itself is left out of the comparison, or saving it with its reason unchanged
      // would be refused.
      refuseTwice(
        itemsOf(call).filter((other) => other !== item),
        call.body,
      );
      return Object.assign(item, call.body);
    },

    [`DELETE /rest/${name}/:id`]: (call) => {
      // `itemOf` throws for an unknown id, so `indexOf` cannot give -1 here, which would cut off
      // the last entry.
      itemsOf(call).splice(itemsOf(call).indexOf(itemOf(call)), 1);
      return {};
    },
  };
}

/** Notes may repeat; reasons may not. */
function refuseTwice(items: Fields[], { bahane }: Fields): void {
  // Entries without a `bahane` pass unchecked.
  if (bahane && items.some((item) => sameName(String(item['bahane']), String(bahane))))
    throw new Refusal('BAHANE_ALREADY_EXISTS');
}
