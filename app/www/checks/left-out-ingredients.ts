import { recordOf, textOf } from '../core/records/server-record';
import { LineRecord } from './line-record';
import { labelled } from './options/note-labels';
import { ReceteItem, nameKey, receteOf } from './options/option-records';

const LEFT_OUT = labelled('Cikarilacaklar');

/** The server keeps what the kitchen leaves out in the line's note: the recipe's choices follow it. */
export function normalizeItemReceteFromNote<T extends LineRecord>(item: T): T {
  const ingredients = receteOf(item);
  if (!ingredients.length) return item;
  const [, names = ''] = LEFT_OUT.exec(textOf(item['note'])) ?? [];
  const leftOut = asListed(names);
  return {
    ...item,
    recete: {
      ...recordOf(item['recete']),
      recete: ingredients.map((ingredient) => withChoice(ingredient, leftOut)),
    },
  };
}

function withChoice(ingredient: ReceteItem, leftOut: string): ReceteItem {
  if (!nameKey(ingredient)) return ingredient;
  if (leftOut.includes(asListed(ingredient.name))) return { ...ingredient, selected: 'cikar' };
  return ingredient.selected === 'cikar' ? { ...ingredient, selected: 'kalsin' } : ingredient;
}

/** Commas around each name: one ingredient may have commas in its own, such as "hazelnuts, walnuts". */
const asListed = (names: unknown): string => `,${nameKey(names).replace(/\s*,\s*/g, ',')},`;
