import { cents, sumUp } from '../checks.ts';
import { idOf } from '../ids.ts';
import { DeskStatus, type Check, type Desk, type Line, type Menu, type Product } from '../records.ts';
import type { OpenTable, Ordered } from './rooms.ts';

/** Opens a table's check as if the staff had taken its order. */
export function seat(desk: Desk, table: OpenTable, number: number, menus: Menu[]): void {
  const openedAt = new Date(Date.now() - table.minutes * 60_000).toISOString();
  const check: Check = {
    items: table.order.map((ordered, i) => ({
      ...lineOf(ordered, menus, idOf('line', desk._id, i)),
      user: { name: table.waiter },
      _created_at: openedAt,
    })),
    merged: false,
    discount: table.discount
      ? { type: 'percent', amount: table.discount.percent, why: table.discount.why }
      : null,
    note: table.note ?? '',
    notes: table.note ? [noteOf(table.note, table.waiter, openedAt)] : [],
    number,
    order_number: 18_000 + number,
    kuver: table.guests,
    kuver_detay: { kadin: 0, erkek: 0, cocuk: 0 },
    date: openedAt,
    utc_date: openedAt,
  };
  sumUp(check);
  Object.assign(desk, {
    status: table.heldBy ? DeskStatus.held : table.printed ? DeskStatus.printed : DeskStatus.ordered,
    locked_by: table.heldBy ?? null,
    user: { name: table.waiter },
    opened_at: openedAt,
    utc_opened_at: openedAt,
    adisyon: check,
  });
}

function lineOf([count, dish, special = {}]: Ordered, menus: Menu[], unique_id: string): Line {
  const product = structuredClone(productNamed(dish, menus));
  const portion = (product['alternates'] as Portion[] | undefined)?.find(
    (one) => one.name === special.portion,
  );
  const questions = (product['sorgus'] ?? []) as Question[];
  for (const question of questions)
    question.value = question.types.find((type) => type.name === special.answer) ?? question.types[0];
  const answers = questions.map((question) => `${question.name} (${question.value?.name})`).join(', ');
  const chosen = `${portion ? `Porsiyon: ${portion.name} ` : ''}${answers ? `Ozellikler: ${answers} ` : ''}`;
  const price = portion ? priceOf(portion, product.price) : product.price;
  return {
    ...product,
    unique_id,
    count,
    price: special.treat ? 0 : price,
    price_orj: price,
    ...(portion && { alternate: portion }),
    note: special.note ? `${chosen} | ${special.note}` : chosen,
    sorgu_note: answers && `Ozellikler: ${answers}`,
    customer_note: special.note ?? '',
    ...(special.treat && { ikram: true, is_ikram: true, ikram_note: special.treat }),
    ...(special.cancelled && { canceled: true, cancel_note: special.cancelled }),
    mars: special.fired ?? false,
    onden: special.first ?? false,
    bekle: special.waits ?? false,
  };
}

interface Portion {
  name: string;
  price: number;
  type?: string;
}

interface Question {
  name: string;
  types: { name: string }[];
  value?: { name: string };
}

function priceOf(portion: Portion, base: number): number {
  return portion.type === 'Percentage' ? cents((base * portion.price) / 100) : portion.price;
}

function productNamed(name: string, menus: Menu[]): Product {
  for (const menu of menus)
    for (const category of menu.sub_categories)
      for (const product of category.products) if (product.name === name) return product;
  throw new Error(`Nobody serves ${name} here`);
}

function noteOf(text: string, author: string, at: string) {
  return {
    id: idOf('note', text),
    type: 'manual',
    title: 'Adisyon Notu',
    text,
    created_at: at,
    created_by: { name: author },
    deleted: false,
  };
}
