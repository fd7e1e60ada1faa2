import { foldTurkish } from '../../core/formats/fold-turkish';
import { MenuProduct } from '../../core/menus/menu';

/** All that is written about each product, its name first, down to its options, prices and barcodes. */
export function getProductSearchIndex(products: readonly MenuProduct[]): string[] {
  const texts = products.map(
    (product) => product.name + AFTER_NAME + extractProductSearchFields(product).join(' '),
  );
  // One long text takes a fraction of the time of many short ones.
  return foldTurkish(texts.join(BETWEEN)).split(BETWEEN);
}

export const BETWEEN = '\0';
export const AFTER_NAME = '\n';
/** Stands on both sides of each code. */
const CODE = '\x01';
export const asCode = (term: string): string => CODE + term + CODE;

const NOT_SEARCHED = new Set(['imageURL', 'imageUrl', 'cart_item_id', 'unique_id', 'unique_ids']);

/** Menus come from anywhere: a barcode or the number of a product may stand in a field of any name but these. */
const NO_CODE = /^(name|desc|description|kdv|vat)$|price$/i;

/** Nobody types the database's ids, and their letters would answer to "ada" and "ece". */
const DATABASE_ID = /^([\da-f]{24}|[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12})$/i;

function extractProductSearchFields(value: unknown, texts: string[] = [], mayBeCode = false): string[] {
  if (typeof value === 'number' || typeof value === 'string') {
    const text = String(value);
    if (text.length >= 24 && DATABASE_ID.test(text)) return texts;
    // What has no digit is a word, such as the printer's name.
    texts.push(mayBeCode && /\d/.test(text) ? asCode(text.trim()) : text);
  } else if (value && typeof value === 'object') {
    const isList = Array.isArray(value);
    for (const [field, inner] of Object.entries(value))
      if (!NOT_SEARCHED.has(field))
        extractProductSearchFields(inner, texts, isList ? mayBeCode : !NO_CODE.test(field));
  }
  return texts;
}
