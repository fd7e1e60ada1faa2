import { listOf, recordOf, textOf } from '../core/records/server-record';
import { AdisyonItem } from './adisyon-item';

const LEFT_OUT = /Cikarilacaklar:(.*?)(?=\s+(?:Porsiyon|Eklenecekler|Ozellikler|Degisecekler):|\s*\||$)/is;

/** The server keeps what the kitchen leaves out in the line's note: the recipe's choices follow it. */
export function normalizeItemReceteFromNote(item: AdisyonItem): AdisyonItem {
  const recipe = recordOf(item['recete']);
  const ingredients = listOf(recipe?.['recete']);
  if (!ingredients.length) return item;
  const [, names = ''] = LEFT_OUT.exec(textOf(item['note'])) ?? [];
  const leftOut = new Set(names.split(',').map(sameName).filter(Boolean));
  return {
    ...item,
    recete: { ...recipe, recete: ingredients.map((ingredient) => withChoice(ingredient, leftOut)) },
  };
}

function withChoice(ingredient: unknown, leftOut: ReadonlySet<string>): unknown {
  const record = recordOf(ingredient);
  const name = sameName(record?.['name']);
  if (!record || !name) return ingredient;
  if (leftOut.has(name)) return { ...record, selected: 'cikar' };
  return record['selected'] === 'cikar' ? { ...record, selected: 'kalsin' } : ingredient;
}

const sameName = (name: unknown): string => textOf(name).toLocaleLowerCase('tr');
