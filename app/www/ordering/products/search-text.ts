import { recordOf, textOf } from '../../core/records/server-record';

/** One spelling for everything that a person may type: IŞIK, Işık and isik are the same. */
export const normalizeSearchValue = (value: unknown): string =>
  textOf(value)
    .toLocaleLowerCase('tr')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .replaceAll('ı', 'i');

/** All that is written about a product, down to its options, prices and barcodes. */
export const getProductSearchIndex = (product: unknown): string =>
  normalizeSearchValue(extractProductSearchFields(product).join(' '));

const NOT_SEARCHED = new Set(['imageURL', 'imageUrl', 'cart_item_id', 'unique_id', 'unique_ids']);

/** Nobody types the database's ids, and their letters would answer to "ada" and "ece". */
const DATABASE_ID = /^([\da-f]{24}|[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12})$/i;

function extractProductSearchFields(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(extractProductSearchFields);
  const record = recordOf(value);
  if (record)
    return Object.keys(record).flatMap((field) =>
      NOT_SEARCHED.has(field) ? [] : extractProductSearchFields(record[field]),
    );
  const text = typeof value === 'boolean' ? '' : textOf(value);
  return text && !DATABASE_ID.test(text) ? [text] : [];
}
