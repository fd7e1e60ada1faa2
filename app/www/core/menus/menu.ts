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
