/*
 * Turns a short order, such as two of a dish with an extra, into the full lines that a till sends.
 * servedOf first fits the usual orders to the menus at hand; linesOf then finds the dish by its
 * name and has configured mark the choices on a copy of the product, write the notes and work out
 * the price. The parts of a combo become lines of their own that point to the main line.
 */
import { cents } from './checks.ts';
import { idOf } from './ids.ts';
import type { Fields, Line, Menu, Product } from './records.ts';
import { Refusal } from './refusal.ts';

/** How many of which dish, and what was special about it. */
export type Ordered = [count: number, dish: string, special?: Special];

interface Special {
  portion?: string;
  /** To the dish's questions; a question without one gets its first answer. */
  answers?: string[];
  extras?: string[];
  /** What the kitchen leaves out. */
  without?: string[];
  /** What it takes in place of something. */
  instead?: Record<string, { name: string; price: number }>;
  note?: string;
  /** On the house. */
  treat?: string;
  fired?: true;
  first?: true;
  waits?: true;
  cancelled?: string;
}

/** What guests order who haven't said it: such dishes, or the first ones where these aren't on the menu. */
export function servedOf(usual: Ordered[], menus: Menu[]): Ordered[] {
  const names = menus.flatMap((menu) =>
    menu.sub_categories.flatMap(({ products }) => products.map(({ name }) => name)),
  );
  if (!names.length) throw new Refusal('There is nothing on the menu yet.', null, 400);
  // The fallback comes into play only when none of the usual dishes is served. Three usual orders
  // then become one each of the first three names on the menu, without anything special.
  const served = usual.filter(([, dish]) => names.includes(dish));
  return served.length ? served : names.slice(0, usual.length).map((name) => [1, name]);
}

/** The lines that a till would send for such an order; a combo brings its parts. */
export function linesOf([count, dish, special = {}]: Ordered, menus: Menu[], unique_id: string): Line[] {
  const products = menus.flatMap((menu) => menu.sub_categories.flatMap((category) => category.products));
  const product = products.find((one) => one.name === dish);
  // Dishes are matched by their exact name, so an order should have gone through servedOf or be
  // known to fit these menus.
  if (!product) throw new Error(`Nobody serves ${dish} here`);
  // `brings` is taken off, so the main line does not carry its parts a second time.
  const { brings = [], ...ordered } = product as Product & { brings?: Product[] };
  // The parts get the same count and no specials, so their questions take the first answers. Their
  // ids derive from `unique_id` and the position, and the same order gives the same ids again.
  return [
    configured(ordered, count, special, unique_id),
    ...brings.map((part, i) => ({
      ...configured(part, count, {}, idOf(unique_id, i)),
      parent: unique_id,
    })),
  ];
}

function configured(menuProduct: Product, count: number, special: Special, unique_id: string): Line {
  // The choices are written into the product below; without the clone they would stay on the menu
  // and show up in the next order.
  const product = structuredClone(menuProduct) as Product & Options;
  const portion = product.alternates?.find((one) => one.name === special.portion);
  const extras = product.ilaveler?.filter((one) => special.extras?.includes(one.name)) ?? [];
  for (const extra of extras) extra.checked = extra.is_selected = true;
  const answers = (product.sorgus ?? []).map((question) => ({ question, given: answer(question, special) }));
  const rows = product.recete?.recete ?? [];
  // A row holds 'cikar' when it is left out, the replacement object when it is swapped, and
  // 'kalsin' otherwise. Leaving out wins over swapping.
  for (const row of rows)
    row.selected = special.without?.includes(row.name) ? 'cikar' : (special.instead?.[row.name] ?? 'kalsin');
  const swaps = Object.entries(special.instead ?? {});

  const sorgu_note = chosen(
    'Ozellikler',
    answers.map(({ question, given }) => `${question.name} (${given.map(({ name }) => name).join(', ')})`),
  );
  // Parts without a choice are empty strings and vanish; each of the others is followed by a
  // space.
  const summary = [
    chosen('Porsiyon', portion ? [portion.name] : []),
    chosen(
      'Eklenecekler',
      extras.map(({ name }) => name),
    ),
    sorgu_note,
    chosen('Cikarilacaklar', special.without ?? []),
    chosen(
      'Degisecekler',
      swaps.map(([name, swap]) => `${name} ==> ${swap.name}`),
    ),
  ]
    .map((part) => part && `${part} `)
    .join('');

  // A portion replaces the base price, and extras, answers and swaps are added to it. A dish of
  // 200 in a portion of 150 percent with an extra of 20 costs 200 * 150 / 100 + 20 = 320. A treat
  // is charged at 0, but keeps the 320 in `price_orj`.
  const price =
    (portion ? priceOf(portion, product.price) : product.price) +
    [...extras, ...answers.flatMap(({ given }) => given), ...swaps.map(([, swap]) => swap)].reduce(
      (sum, one) => sum + one.price,
      0,
    );
  return {
    ...product,
    unique_id,
    count,
    price: special.treat ? 0 : price,
    price_orj: price,
    ...(portion && { alternate: portion }),
    ...(extras.length && { eklenenler: Object.groupBy(extras, ({ group }) => group) }),
    note: special.note ? `${summary} | ${special.note}` : summary,
    sorgu_note,
    customer_note: special.note ?? '',
    ...(special.treat && { ikram: true, is_ikram: true, ikram_note: special.treat }),
    ...(special.cancelled && { canceled: true, cancel_note: special.cancelled }),
    mars: special.fired ?? false,
    onden: special.first ?? false,
    bekle: special.waits ?? false,
  };
}

interface Choice extends Fields {
  name: string;
  price: number;
}

interface Options {
  alternates?: (Choice & { type?: string })[];
  ilaveler?: (Choice & { group: string; checked: boolean; is_selected?: boolean })[];
  sorgus?: Question[];
  recete?: { recete: { name: string; selected: unknown }[] };
}

interface Question {
  name: string;
  /** Several answers, at least so many. */
  min?: number;
  types: (Choice & { checked?: boolean })[];
  value?: Choice;
}

/**
 * Marks the answers on the question and returns them for note and price. If no wanted name is
 * among the types, the first ones are taken: two when `min` is 2, one when it is missing or 0.
 * With `min` each answer is flagged as checked; without it `value` holds the first one.
 */
function answer(question: Question, { answers = [] }: Special): Choice[] {
  const given = question.types.filter(({ name }) => answers.includes(name));
  if (!given.length) given.push(...question.types.slice(0, question.min || 1));
  if (question.min) for (const one of given) one.checked = true;
  else question.value = given[0];
  return given;
}

function chosen(label: string, names: string[]): string {
  return names.length ? `${label}: ${names.join(', ')}` : '';
}

/**
 * A percentage portion is a share of the base price; any other states its full price.
 */
function priceOf(portion: Choice, base: number): number {
  return portion['type'] === 'Percentage' ? cents((base * portion.price) / 100) : portion.price;
}
