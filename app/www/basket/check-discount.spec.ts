/*
 * Checks when a discount or an exemption entered on the till outweighs what the check says, and
 * when it gives way again. Most tests open a desk, start an action without awaiting it, look at
 * the totals while its request is still open, then answer with `take` or `answerDesk` and await
 * the result. The order of these answers is what many tests are about: a reading counts against an
 * entry only if it was asked for after the server's yes.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { DiscountIntent } from '../checks/discount';
import { TokenStorageService } from '../core/session/token-storage.service';
import { TableService } from '../tables/desks/table.service';
import { settle, tablesBed } from '../tables/testing/tables-bed';
import { BasketService } from './basket.service';
import { CheckDiscount } from './check-discount';

/**
 * The price contains 18 % VAT: 118 with it, 100 for an exempt guest.
 */
const food = { _id: 'food', name: 'Pide', unique_id: 'a', price: 118, price_orj: 118, kdv: 18, count: 1 };
const tenPercent: DiscountIntent = {
  category: 'normal',
  type: 'percentage',
  value: 10,
  amount: 11.8,
  reason: 'Esnaf',
};
/**
 * The same discount as the server writes it: `amount` holds the percentage, not the 11.8 it comes
 * to, and the giver is somebody other than the staff of this till.
 */
const onCheck = { type: 'percent', amount: 10, why: 'Esnaf', user: { name: 'Mert' } };

let bed: ReturnType<typeof tablesBed>;
let tables: TableService;
let discount: CheckDiscount;
beforeEach(() => {
  bed = tablesBed();
  tables = TestBed.inject(TableService);
  discount = TestBed.inject(CheckDiscount);
});

/**
 * Without a check the field is left out altogether, as on a desk that has no order yet.
 */
const answerDesk = (check: object | null, desk = {}) =>
  bed.answer('/table/get', {
    _id: 'd',
    name: 'Masa 1',
    status: 1,
    ...desk,
    ...(check && { adisyon: check }),
  });

async function open(check: object | null): Promise<void> {
  tables.setSelectedTable('d').catch(() => undefined);
  await answerDesk(check);
}

/** Gives what was sent to this address, after the server has said yes or no to it. */
async function take(path: string, status = true, more = {}): Promise<unknown> {
  await settle();
  // `match` also takes the requests it finds off the list, so the next `take` of the same path
  // sees only later ones. The path may be any part of the url, a query included.
  const [call] = bed.server.match(({ url }) => url.includes(path));
  if (!call) throw new Error(`Nobody asked for ${path}`);
  call.flush({ status, ...more });
  await settle();
  return call.request.body;
}

/**
 * Empties the list as well: a second call tells only what was tracked since the first.
 */
const events = () =>
  bed.server.match(({ url }) => url.endsWith('/events')).map(({ request }) => request.body.action);

it('keeps a discount in force from the tap on, and takes the word of the server once it has it', async () => {
  await open({ items: [food] });
  const applied = discount.applyDiscountIntent(tenPercent);
  // 118 − 11.8, before any answer: the discount is entered before the first `await` of
  // `applyDiscountIntent`.
  expect(discount.totals().netTotal).toBe(106.2);

  // This reading left before the server's yes, and knows nothing of it.
  tables.refreshSelectedTable().catch(() => undefined);
  const payload = await take('/iskonto_yap');
  expect(payload).toMatchObject({
    desk_id: 'd',
    discount_type: 'percent',
    yuzde: 10,
    t: 106.2,
    neden: 'Esnaf',
  });
  expect(await applied).toBe(true);
  expect(events()).toEqual(['desk.set_discount']);
  // The older is the refresh from above, the newer the reading that `conclude` asks for after the
  // yes. `until` lies between them, so the first leaves the entry in force and the second replaces
  // it.
  const [older, newer] = bed.server.match(({ url }) => url.endsWith('/table/get'));
  older.flush({ status: true, data: { _id: 'd', status: 1, adisyon: { items: [food] } } });
  await settle();
  expect(discount.state()).toMatchObject({ type: 'percentage', value: 10 });

  // Meanwhile a manager has made it 20 at another till.
  const adisyon = { items: [food], discount: { ...onCheck, amount: 20 } };
  newer.flush({ status: true, data: { _id: 'd', status: 1, adisyon } });
  await settle();
  expect(discount.state().value).toBe(20);
});

it.each([
  ['the server says no', (path: string) => take(path, false, { message: 'Yetki yok' }), 'Yetki yok'],
  [
    'nobody answers, and it is not there',
    async (path: string) => {
      await settle();
      bed.server.match(({ url }) => url.includes(path))[0].error(new ProgressEvent('error'));
      // After a lost answer the desk is read to see whether the discount arrived. Here it did not,
      // so the entry is withdrawn.
      await answerDesk({ items: [food] });
    },
    'ORDERS_V2.ALERTS.DISCOUNT_APPLY_FAILED',
  ],
])('gives no discount when %s', async (_, fail, words) => {
  await open({ items: [food] });
  const applied = discount.applyDiscountIntent(tenPercent);
  await fail('/iskonto_yap');
  expect(await applied).toBe(false);
  // Back to the full price, with one message and no event. A refusal is told in the server's
  // words, a lost answer with the general text.
  expect([discount.totals().netTotal, bed.told, events()]).toEqual([118, [words], []]);
});

it('takes a discount for given when only the answer was lost', async () => {
  await open({ items: [food] });
  const applied = discount.applyDiscountIntent(tenPercent);
  await settle();
  bed.server.match(({ url }) => url.includes('/iskonto_yap'))[0].error(new ProgressEvent('error'));
  await answerDesk({ items: [food], discount: onCheck });
  expect([await applied, bed.told]).toEqual([true, []]);
});

it('keeps the check at the total that an amount has led to, as the server does', async () => {
  await open({ items: [food] });
  // `amount` is still 11.8 here; 118 − 18 = 100 shows that `value` is what is taken off.
  const applied = discount.applyDiscountIntent({ ...tenPercent, type: 'amount', value: 18 });
  expect(await take('/iskonto_yap')).toMatchObject({ value: 18, t: 100 });
  await applied;
  TestBed.inject(BasketService).addToBasket(food);
  // The lines now come to 236, but the total stays at 100 and not at 236 − 18 = 218.
  expect(discount.totals().netTotal).toBe(100);
});

it('leaves a discount alone that the server gives without a word', async () => {
  await open({ items: [food], total_price: 100 });
  // The lines cost 118 and the check says 100. The difference is respected, but with no discount
  // on record there is nothing to send along.
  expect([discount.totals().netTotal, discount.getPersistedDeskDiscountPayload()]).toEqual([100, null]);
});

it('reads a discount that was given before the first order, and sends it with the lines', async () => {
  tables.setSelectedTable('d').catch(() => undefined);
  await answerDesk(null, { discount: onCheck });
  TestBed.inject(BasketService).addToBasket({ ...food, unique_id: undefined }, 2);
  // 2 × 118 = 236, less 10 %.
  expect(discount.totals()).toMatchObject({ basketTotal: 236, discountAmount: 23.6, remainingTotal: 212.4 });
  // Whoever sends the lines has not given the discount.
  expect(discount.getPersistedDeskDiscountPayload()).toMatchObject({
    type: 'percent',
    amount: 10,
    t: 212.4,
    user: { name: 'Mert' },
  });
});

it('holds an exemption until there are lines, then saves it before the discount', async () => {
  await open({ items: [] });
  const basket = TestBed.inject(BasketService);
  const { unique_id } = basket.addToBasket(food);
  const exempt = { ...tenPercent, category: 'diplomatik', value: 0, amount: 0, reason: 'Elçilik' } as const;
  // Can be awaited at once: the only line is unsent and the discount is 0, so `save` has nothing
  // to send.
  expect(await discount.applyDiscountIntent(exempt)).toBe(true);
  // The check itself is not exempt yet, so the entry is simply dropped, without a request.
  expect(await discount.clearTevkifatDiplomatikDiscount()).toBe(true);
  expect(discount.totals().netTotal).toBe(118);
  await discount.applyDiscountIntent(exempt);
  await answerDesk({ items: [] });
  // The empty check that was just read does not end the exemption, because nothing has been saved
  // and `until` is still infinite.
  expect(discount.totals().netTotal).toBe(100);
  expect(discount.getPersistedDiplomatikDiscountPayload()).toMatchObject({
    user: 'Ayşe',
    discount_type: 'diplomatik',
    neden: 'Elçilik',
  });

  void discount.applyDiscountIntent(tenPercent);
  await take('/iskonto_yap');
  await answerDesk({ items: [], discount: onCheck });
  // From here on the line counts as saved, which `save` requires before it sends an exemption.
  basket.markItemsAsPersisted([unique_id]);
  const saved = discount.persistAfterOrder(tables.getSelectedTable()!);
  expect(await take('/tevkifat_diplomatik')).toMatchObject({ desk_id: 'd', discount_type: 'diplomatik' });
  // 10 % of the exempt 100, not of 118; that is why the exemption has to go first.
  expect(await take('/iskonto_yap')).toMatchObject({ value: 10, t: 90 });
  expect(await saved).toBe(true);

  // Now the exemption is in the price.
  const exemption = { diplomatik_discounted: true, diplomatik_discount: { type: 'diplomatik' } };
  await answerDesk({ items: [{ ...food, unique_id, price: 100 }], discount: onCheck, ...exemption });
  // The line already costs 100, so the VAT must not come off twice: 118 − 18 − 10 = 90.
  expect(discount.totals()).toMatchObject({ basketTotal: 118, diplomatikDiscount: 18, netTotal: 90 });

  const cleared = discount.clearTevkifatDiplomatikDiscount();
  expect(discount.totals().netTotal).toBe(106.2);
  // Both requests belong to taking the exemption off; the discount would be saved anew only after
  // that had succeeded. As the second is refused, the entry is withdrawn and the total returns
  // from 106.2 to 90.
  await take('/iskonto_yap');
  await take('/tevkifat_diplomatik', false);
  expect(await cleared).toBe(false);
  expect(discount.totals().netTotal).toBe(90);
  expect(bed.told).toEqual(['ORDERS_V2.ALERTS.DISCOUNT_REMOVE_FAILED']);
});

it('takes a discount off, also with the last line and when a table is left without an order', async () => {
  const check = { items: [food], discount: onCheck };
  await open(check);
  const cleared = discount.clearDiscount();
  await take('/iskonto_yap?desk_id=d');
  expect([await cleared, discount.totals().netTotal, events()]).toEqual([
    true,
    118,
    ['desk.remove_discount'],
  ]);

  await open({ ...check, items: [{ ...food, is_paid: true }] });
  // A paid line is still a line, so this returns without a request; otherwise the `await` would
  // wait for an answer nobody gives.
  await discount.clearIfBasketEmpty();
  await open({ ...check, items: [{ ...food, canceled: true }] });
  const emptied = discount.clearIfBasketEmpty();
  // The canceled line does not count, and the discount is gone before the server has answered.
  expect(discount.state().value).toBe(0);
  await take('/iskonto_yap?desk_id=d');
  await emptied;

  // What a campus has paid for is not given away with it.
  await open({ items: [], discount: { type: 'amount', amount: 20, why: 'Kampo ödemesi' } });
  await discount.clearIfBasketEmpty();

  await open({ items: [], discount: onCheck });
  void discount.discardOnAbandon(tables.getSelectedTable()!);
  await take('/iskonto_yap?desk_id=d');
  await open({ items: [] });
  await discount.discardOnAbandon(tables.getSelectedTable()!);
  // The earlier requests were taken off the list, so an empty one proves that a desk without a
  // discount sends nothing.
  expect(bed.server.match(({ url }) => url.includes('/iskonto_yap'))).toEqual([]);
});

it('gives no other discount beside a meal right, nor a treat and a discount where the business forbids both', async () => {
  const settings = { adisyonda_ikram_urun_varsa_iskonto_engelle: true };
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings });
  await open({ items: [food], discount: { type: 'amount', amount: 20, why: 'KAMPO ÖDEMESİ' } });
  expect([discount.canShowDiscountControls(), await discount.applyDiscountIntent(tenPercent)]).toEqual([
    false,
    false,
  ]);
  // The treat was canceled, and still it blocks the discount.
  await open({ items: [food, { ...food, unique_id: 'b', is_ikram: true, canceled: true }] });
  expect([discount.canShowDiscountControls(), await discount.applyDiscountIntent(tenPercent)]).toEqual([
    false,
    false,
  ]);
  // One warning for each attempt. Both are turned down before anything is entered or sent, which
  // is why they could be awaited directly.
  expect(bed.told).toEqual([
    'ORDERS_PAVO.KAMPO.BLOCKS_MANUAL_DISCOUNT',
    'ORDERS_V2.ALERTS.DISCOUNT_BLOCKED_BY_IKRAM',
  ]);
});
