import { deskOf } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { cents, openTotal, sumUp } from '../checks.ts';
import type { Check, Desk, Discount, Exemption, Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';

/** The discount on a whole check, and its exemption from VAT; one does not touch the other. */
export const discounts: Routes<BusinessCall> = {
  'POST /order/iskonto_yap': (call) => {
    const { desk_id, discount_type, discount, neden, kampo_hak, ...said } = call.body;
    return change(call, desk_id, (desk) => {
      // A desk without a check keeps it for the check to come.
      const holder = desk.adisyon ?? desk;
      const given = { ...said, type: discount_type, amount: discount, why: neden } as Discount;
      holder['discount'] = withRights(holder['discount'] as Discount | null, given, kampo_hak as Fields);
    });
  },

  'DELETE /order/iskonto_yap': (call) =>
    change(call, call.query['desk_id'] ?? call.body['desk_id'], (desk) => {
      if (desk.adisyon) desk.adisyon.discount = null;
      delete desk['discount'];
    }),

  'POST /order/tevkifat_diplomatik': (call) =>
    change(call, call.body['desk_id'], ({ adisyon }) => {
      if (!adisyon) throw new Refusal('adisyon not found');
      exemptFromVat(adisyon, call.body);
    }),

  'DELETE /order/tevkifat_diplomatik': (call) =>
    change(call, call.query['desk_id'] ?? call.body['desk_id'], ({ adisyon }) => {
      if (adisyon) Object.assign(adisyon, { diplomatik_discounted: false, diplomatik_discount: null });
    }),
};

/** Discounts also travel with the lines of an order; one that is missing there changes nothing. */
export function takeDiscounts(check: Check, { discount, diplomatik_discount }: Fields): void {
  if (discount) check.discount = withRights(check.discount, discount as Discount);
  if (diplomatik_discount) exemptFromVat(check, diplomatik_discount as Fields);
  sumUp(check);
}

/** Meal rights stay on a check, each once, and are worth what they are worth: a till may not know of all of them. */
function withRights(before: Discount | null | undefined, given: Discount, right?: Fields): Discount {
  const known = given.why === before?.why ? ((before?.['kampo'] ?? []) as Fields[]) : [];
  const isNew = right && !known.some(({ request_id }) => request_id === right['request_id']);
  const kampo = isNew ? [...known, right] : known;
  if (!kampo.length) return given;
  const worth = known.length ? before!.amount : 0;
  return { ...given, kampo, amount: cents(worth + (isNew ? Number(right['tutar']) : 0)) };
}

function exemptFromVat(check: Check, { discount_type, reason, neden }: Fields): void {
  check.diplomatik_discount = null;
  sumUp(check);
  const total_orj = openTotal(check);
  const type = discount_type as Exemption['type'];
  check.diplomatik_discount = { type, reason: reason ?? neden, total_orj };
  check.diplomatik_discounted = true;
  sumUp(check);
  const total = openTotal(check);
  Object.assign(check.diplomatik_discount, { total, price: total_orj - total });
}

function change({ business, announce }: BusinessCall, id: unknown, how: (desk: Desk) => void): Desk {
  const desk = deskOf(business, id);
  how(desk);
  if (desk.adisyon) sumUp(desk.adisyon);
  announce('desk_update', { desk_id: desk._id });
  return desk;
}
