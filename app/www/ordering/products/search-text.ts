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

const NOT_SEARCHED = new Set(['imageURL', 'imageUrl', 'cart_item_id', 'unique_id', 'unique_ids']);

/** Nobody types the database's ids, and their letters would answer to "ada" and "ece". */
const DATABASE_ID = /^([\da-f]{24}|[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12})$/i;

function extractProductSearchFields(value: unknown, texts: string[] = []): string[] {
  if (typeof value === 'number') texts.push(String(value));
  else if (typeof value === 'string') {
    if (value.length < 24 || !DATABASE_ID.test(value)) texts.push(value);
  } else if (value && typeof value === 'object') {
    for (const [field, inner] of Object.entries(value))
      if (!NOT_SEARCHED.has(field)) extractProductSearchFields(inner, texts);
  }
  return texts;
}
