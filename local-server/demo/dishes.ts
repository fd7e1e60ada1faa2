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
  /** Questions with one answer each; answers that cost more stand in a map with their price. */
  asks?: Record<string, string[] | Record<string, number>>;
  /** Groups of extras with their prices. */
  extras?: Record<string, Extras>;
  /** What the kitchen takes for it; the first list can be left out on wish. */
  recipe?: { optional: string[]; fixed?: string[] };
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

/** `url` is where the server shows the pictures. */
export function menuOf(name: string, categories: Category[], url: string): Menu {
  return {
    _id: idOf('menu', name),
    name,
    sub_categories: categories.map((category) => ({
      _id: idOf('category', category.name),
      name: category.name,
      products: category.dishes.map((dish, i) => ({
        ...productOf(dish, category),
        imageURL: `${url}/pictures/${dish.picture ?? `${category.pictures}-${i}`}.svg`,
      })),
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
    printer: category.printer,
  };
  if (dish.portions)
    product['alternates'] = Object.entries(dish.portions).map(([name, price]) =>
      typeof price === 'number'
        ? { _id: id(name), name, price }
        : { _id: id(name), name, price: parseFloat(price), type: 'Percentage' },
    );
  if (dish.asks)
    product['sorgus'] = Object.entries(dish.asks).map(([question, answers]) => ({
      _id: id(question),
      name: question,
      types: (Array.isArray(answers)
        ? answers.map((name) => [name, 0] as const)
        : Object.entries(answers)
      ).map(([name, price]) => ({ _id: id(question, name), name, price })),
    }));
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
