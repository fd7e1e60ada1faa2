/*
 * Turns the nested menus of the till into the flat list that a platform is sent, and counts what
 * they hold. Both functions walk from menu to category to product and leave their input as it is.
 */
import { Menu } from '../../core/menus/menu';
import { numberOf, textOf } from '../../core/records/server-record';

/** A product as delivery platforms take it. */
export interface PlatformMenuItem {
  _id: string;
  name: string;
  menu_name: string;
  category_name: string;
  price: number;
  image: unknown;
  printer: string;
  languages: unknown;
}

/**
 * Keeps the order of the menus. A product without a usable price goes out with 0 instead of being
 * dropped, so the list is as long as the count of products.
 */
export function flattenMenuForPlatform(menus: readonly Menu[]): PlatformMenuItem[] {
  return menus.flatMap((menu) =>
    menu.sub_categories.flatMap((category) =>
      category.products.map((product) => ({
        _id: textOf(product._id),
        name: textOf(product.name),
        menu_name: menu.name,
        category_name: category.name,
        price: numberOf(product['price']) ?? 0,
        image: product['imageURL'],
        printer: textOf(product['printer'] || ''),
        languages: product['languages'],
      })),
    ),
  );
}

/**
 * Empty categories are counted too.
 */
export function countMenu(menus: readonly Menu[]): { products: number; categories: number } {
  const categories = menus.flatMap((menu) => menu.sub_categories);
  const products = categories.reduce((sum, category) => sum + category.products.length, 0);
  return { products, categories: categories.length };
}
