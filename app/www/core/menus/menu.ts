import { listOf, recordOf, textOf } from '../records/server-record';

/** A product as the server sends it; the order screens and the product settings read its further fields. */
export interface MenuProduct {
  _id: string;
  name: string;
  [field: string]: unknown;
}

export interface MenuCategory {
  _id: string;
  name: string;
  products: MenuProduct[];
}

export interface Menu {
  _id: string;
  name: string;
  sub_categories: MenuCategory[];
}

/** New menus have no categories yet, and new categories no products. The products themselves stay as they came. */
export function readMenu(value: unknown): Menu {
  return {
    ...readNamed(value),
    sub_categories: listOf(recordOf(value)?.['sub_categories']).map((category) => ({
      ...readNamed(category),
      products: listOf(recordOf(category)?.['products']).filter(
        (each): each is MenuProduct => !!recordOf(each),
      ),
    })),
  };
}

function readNamed(value: unknown): { _id: string; name: string } {
  const record = recordOf(value);
  return { ...record, _id: textOf(record?.['_id']), name: textOf(record?.['name']) };
}
