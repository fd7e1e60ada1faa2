import { idOf } from '../ids.ts';
import type { Menu, Product } from '../records.ts';
import type { Subject } from './pictures.ts';

/** A dish as one writes it down; `menuOf` makes the server's records of it. */
export interface Dish {
  name: string;
  price: number;
  desc?: string;
  /** Its picture, when it is not the next one of its category. */
  picture?: string;
  /** Portions besides the normal one: a price, or a share of the dish's price. */
  portions?: Record<string, number | `${number}%`>;
  /** Questions, mostly with one answer each; answers that cost more stand in a map with their price. */
  asks?: Record<string, string[] | Record<string, number> | Several>;
  /** Groups of extras with their prices. */
  extras?: Record<string, Extras>;
  /** What the kitchen takes for it; the first list can be left out on wish. */
  recipe?: { optional: string[]; fixed?: string[] };
  /** The kitchens that get its ticket, when they are not that of its category. */
  printer?: string;
  /** What a scanner reads on its bottle, under whatever name a menu has for that. */
  codes?: Record<string, string | number | string[]>;
  /** The dishes that come with it; they have no price of their own. */
  brings?: string[];
}

/** A question with several answers. */
interface Several {
  answers: Record<string, number>;
  min: number;
  max?: number;
}

interface Extras {
  choices: Record<string, number>;
  min?: number;
  max?: number;
  free?: number;
}

export interface Category {
  name: string;
  printer: string;
  pictures: Subject;
  /** Without it 10 % VAT; alcohol has 20 %. */
  alcohol?: boolean;
  dishes: Dish[];
}

/** What a scanner can read there, dish by dish. */
export const codesIn = (categories: readonly Category[]) =>
  categories
    .flatMap(({ dishes }) => dishes)
    .flatMap(({ name, codes }) => (codes ? [{ name, codes: Object.values(codes).flat() }] : []));

/** `url` is where the server shows the pictures. */
export function menuOf(name: string, categories: Category[], url: string): Menu {
  return {
    _id: idOf('menu', name),
    name,
    sub_categories: categories.map((category) => ({
      _id: idOf('category', category.name),
      name: category.name,
      products: category.dishes.map((dish, i) => {
        const imageURL = `${url}/pictures/${dish.picture ?? `${category.pictures}-${i}`}.svg`;
        const product = { ...productOf(dish, category), imageURL };
        if (!dish.brings) return product;
        const brings = dish.brings.map((name) => ({
          ...productOf({ name, price: 0 }, category),
          imageURL,
          parent: product._id,
          is_children: true,
          is_meal_item: true,
        }));
        return { ...product, is_meal: true, is_mother_item: true, brings };
      }),
    })),
  };
}

function productOf(dish: Dish, category: Category): Product {
  const id = (...names: string[]) => idOf('product', category.name, dish.name, ...names);
  const product: Product = {
    _id: id(),
    name: dish.name,
    price: dish.price,
    desc: dish.desc ?? '',
    kdv: category.alcohol ? 20 : 10,
    tip: category.alcohol ? 'Alkollü İçecek' : 'Yiyecek',
    category: category.name,
    printer: dish.printer ?? category.printer,
    ...dish.codes,
  };
  if (dish.portions)
    product['alternates'] = Object.entries(dish.portions).map(([name, price]) =>
      typeof price === 'number'
        ? { _id: id(name), name, price }
        : { _id: id(name), name, price: parseFloat(price), type: 'Percentage' },
    );
  if (dish.asks)
    product['sorgus'] = Object.entries(dish.asks).map(([question, asked]) => {
      const { answers, ...limits } = 'min' in asked ? (asked as Several) : { answers: pricesOf(asked) };
      const types = Object.entries(answers).map(([name, price]) => ({
        _id: id(question, name),
        name,
        price,
      }));
      return { _id: id(question), name: question, ...limits, types };
    });
  if (dish.extras)
    product['ilaveler'] = Object.entries(dish.extras).flatMap(
      ([group, { choices, min = 0, max = 0, free = 0 }]) =>
        Object.entries(choices).map(([name, price]) => ({
          _id: id(group, name),
          name,
          price,
          group,
          min,
          max,
          free,
          checked: false,
        })),
    );
  if (dish.recipe) {
    const row = (name: string, replaceable: boolean) => ({ name, selected: 'kalsin', replaceable });
    product['recete'] = {
      recete: [
        ...dish.recipe.optional.map((name) => row(name, true)),
        ...(dish.recipe.fixed ?? []).map((name) => row(name, false)),
      ],
    };
  }
  return product;
}

function pricesOf(answers: string[] | Record<string, unknown>): Record<string, number> {
  if (!Array.isArray(answers)) return answers as Record<string, number>;
  return Object.fromEntries(answers.map((name) => [name, 0]));
}
