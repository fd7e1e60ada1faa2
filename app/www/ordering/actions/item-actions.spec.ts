/*
 * Checks which actions are offered for a line, in two tables of cases. The first compares the full
 * list for different lines and desks, the second only whether 'reorder' is missing when one fact
 * changes.
 */
import { expect, it } from 'vitest';
import { BasketItem } from '../../basket/basket-item';
import { readDesk } from '../../checks/desk';
import { Permission } from '../../core/permissions/permissions';
import { offeredActions } from './item-actions';

/**
 * Everything is allowed here, so an action missing in the first table is ruled out by the line or
 * its desk.
 */
const facts = { can: () => true, hasOptions: true, isMother: false, allowsPrice: true };
const table = readDesk({ _id: 'd' })!;
const byPhone = { ...table, is_online: true };
const platforms = { ...table, is_trendyol: true };

// The joined string also fixes the order of the buttons; an empty one means that nothing is
// offered. A gift, for example, lacks only 'reorder' compared with a sent line.
it.each([
  ['sent', {}, table, 'mars bekle reorder ikram extras_edit note_add price_change sil'],
  ['not sent yet', { new: true }, table, 'onden extras_edit note_add price_change sil'],
  ['on its way', { new: true, is_under_way: true }, table, ''],
  ['on the house', { ikram: true }, table, 'mars bekle reorder extras_edit note_add price_change sil'],
  ['paid', { is_paid: true }, table, 'mars bekle reorder note_add'],
  ['a gift', { prize_id: 'p' }, table, 'mars bekle ikram extras_edit note_add price_change sil'],
  [
    'a dish of a menu',
    { is_children: true, is_meal_item: true },
    table,
    'mars bekle ikram extras_edit note_add price_change',
  ],
  ['a service charge', { is_servis_ucreti: true }, table, 'reorder note_add'],
  ['ordered by phone', {}, byPhone, 'reorder extras_edit note_add sil'],
  ['a platform’s', { trendyol_product: true }, platforms, 'reorder note_add'],
])('a line that is %s', (_, line, desk, offered) =>
  expect(offeredActions(line as unknown as BasketItem, desk, facts).join(' ')).toBe(offered),
);

// Each case overrides a single fact, so nothing else can be the cause.
it.each([
  ['a menu whose dishes would be missing', { isMother: true }],
  ['somebody who may not order', { can: (right: Permission) => right !== 'siparis_girme' }],
])('orders nothing once more for %s', (_, more) =>
  expect(offeredActions({ _id: 'tea' } as BasketItem, table, { ...facts, ...more })).not.toContain('reorder'),
);
