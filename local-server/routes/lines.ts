/*
 * Changes single lines of a check that is already on a desk. A handler passes its edit to change
 * or changeOpen, which find the line by the path, apply the edit and leave the rest to answerFor:
 * new sums, an announcement and an answer with the line and all its neighbours. Edits that touch
 * money go through changeOpen, which turns away lines that are no longer active. Deleting may
 * first need an approval, whose reference is made, approved and then sent along in separate calls.
 */
import { deskOf } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { hasKey, isActive, sumUp } from '../checks.ts';
import { newId } from '../ids.ts';
import { addLines, productOf } from '../open-check.ts';
import type { Check, Fields, Line } from '../records.ts';
import { Refusal } from '../refusal.ts';

const line = '/order/desks/:desk/items/:key';

/** What staff do with one line of a check that was sent. */
export const lines: Routes<BusinessCall> = {
  [`GET ${line}/popup`]: (call) => ({ item: lineOf(call).item }),

  // A missing note keeps the old one, while an empty text replaces it.
  [`PATCH ${line}/note`]: (call) =>
    change(call, (item) => (item['note'] = call.body['note'] ?? item['note'])),

  [`PATCH ${line}/price`]: (call) => {
    const { price, permissions, save_permanent, menu_price } = call.body;
    // Checked before the line is touched, so a refused price leaves the check as it was.
    checkPrice(price, permissions);
    const answer = changeOpen(call, (item) => {
      // Must come before setPrice, which deletes taxed_price. Where that is set, it is the price
      // to remember, not the one in price.
      item['old_price'] = item.taxed_price ?? item.price;
      item['changed_price'] = true;
      setPrice(item, price as number);
    });
    if (save_permanent) setMenuPrice(call, answer.item._id, menu_price as number);
    return answer;
  },

  'PATCH /order/menu-items/:product/price': (call) => {
    checkPrice(call.body['price'], call.body['permissions']);
    return setMenuPrice(call, call.path['product'], call.body['price'] as number);
  },

  // Without a value in the call this works as a switch and turns the present one around.
  [`PATCH ${line}/onden`]: (call) =>
    change(call, (item) => (item['onden'] = call.body['onden'] ?? !item['onden'])),

  [`PATCH ${line}/alternate`]: (call) =>
    changeOpen(call, (item) => (item['alternate'] = item['selected_alternate'] = call.body['alternate'])),

  [`PATCH ${line}/extras`]: (call) =>
    changeOpen(call, (item) => {
      // The price is kept out of the options, because assigning it directly would bypass setPrice
      // and leave an old taxed_price on the line.
      const { price, ...options } = call.body;
      Object.assign(item, options);
      if (typeof price !== 'number') return;
      setPrice(item, price);
      item.price_orj = price;
    }),

  [`PATCH ${line}/musteri`]: (call) => change(call, (item) => (item['musteri'] = call.body['musteri'])),

  // mars and bekle exclude each other, so each call sets both.
  [`POST ${line}/mars`]: (call) => change(call, (item) => Object.assign(item, { bekle: false, mars: true })),

  [`POST ${line}/bekle`]: (call) => change(call, (item) => Object.assign(item, { mars: false, bekle: true })),

  [`POST ${line}/ikram`]: (call) =>
    changeOpen(call, (item) => {
      const { ikram_note, permissions, user } = call.body;
      if ((permissions as Fields | undefined)?.['urun_ikram'] === false) throw new Refusal('urun_ikram');
      // A second treat would overwrite old_price with 0 and lose what the line had cost.
      if (item.ikram) throw new Refusal('ALREADY_TREAT');
      item['old_price'] = item.taxed_price ?? item.price;
      setPrice(item, 0);
      Object.assign(item, { ikram: true, is_ikram: true, ikram_note, ikram_user: user });
    }),

  /** The same again, as a line of its own. */
  [`POST ${line}/reorder`]: (call) => {
    const { business, path, body } = call;
    const own = { unique_id: newId(), user: body['user'], mars: false, bekle: false, is_paid: false };
    // A deep copy, so that later edits to nested values of one line do not show in the other. The
    // id must be new, or a search by key would find the first line; the marks of payment and
    // serving start afresh.
    const again = { ...structuredClone(lineOf(call).item), ...own };
    const check = addLines(business, deskOf(business, path['desk']), [again], body['user'] as Fields);
    // Relies on addLines putting the new line at the end.
    return answerFor(call, check, check.items.at(-1)!);
  },

  [`GET ${line}/delete-context`]: (call) => {
    // Called just for its refusal when the line is not there.
    lineOf(call);
    return { required_approvals: call.server.state.deleteApprovals.channels };
  },

  [`POST ${line}/delete-approvals`]: ({ server, body }) => {
    const channel = String(body['channel']);
    const { channels, given } = server.state.deleteApprovals;
    if (!channels.includes(channel)) throw new Refusal('APPROVAL_NOT_REQUIRED');
    const reference = newId();
    // False means asked for but not yet approved. The approve call turns it to true, and deleting
    // accepts nothing else.
    given.set(reference, false);
    if (channel === 'sms') server.say(`The code for ${body['phone']} is ${smsCode}`);
    return { reference };
  },

  'POST /order/delete-approvals/:reference/approve': ({ server, path, body }) => {
    const { given } = server.state.deleteApprovals;
    const reference = path['reference'] ?? '';
    if (!given.has(reference)) throw new Refusal('APPROVAL_NOT_FOUND');
    if (body['channel'] === 'sms' && body['code'] !== smsCode) throw new Refusal('INVALID_APPROVAL_CODE');
    if (body['channel'] === 'notice' && body['approved'] !== true) throw new Refusal('APPROVAL_REJECTED');
    given.set(reference, true);
    return {};
  },

  /** The line stays on the check, crossed out, with all that belongs to it; a divider just goes. */
  [`DELETE ${line}`]: (call) => {
    const { reason, user, approval_references } = call.body;
    const { check, item } = openLineOf(call);
    if (!reason) throw new Refusal('DELETE_REASON_REQUIRED');
    if (item['is_children']) throw new Refusal('MEAL_CHILD_DELETE_BLOCKED');
    const { channels, given } = call.server.state.deleteApprovals;
    const references = Object.values((approval_references ?? {}) as Record<string, string>);
    // With no channels set, no reference is needed. Unknown and unapproved references both fail
    // the test.
    if (channels.length && !references.some((one) => given.get(one))) throw new Refusal('APPROVAL_REQUIRED');

    // The divider leaves the list before the loop, so it is not marked as canceled, though the
    // answer still returns it as item.
    if (item.cizgi) check.items.splice(check.items.indexOf(item), 1);
    // Deleting a menu also crosses out each line whose parent is the menu's unique_id. Crossed-out
    // lines stay in the list, but lineOf no longer finds them.
    for (const one of check.items)
      if (one === item || one['parent'] === item.unique_id)
        Object.assign(one, { canceled: true, cancel_note: reason, canceled_by: user });
    return answerFor(call, check, item);
  },
};

/** Every SMS of this server has the same code. */
const smsCode = '123456';

/**
 * The line is looked up by default; changeOpen hands in one that has passed the stricter lookup
 * instead.
 */
function change(call: BusinessCall, how: (item: Line) => unknown, { check, item } = lineOf(call)) {
  how(item);
  return answerFor(call, check, item);
}

/** Of what is paid nothing changes that costs money. */
const changeOpen = (call: BusinessCall, how: (item: Line) => unknown) => change(call, how, openLineOf(call));

/**
 * Sums come before the announcement, so that whoever reloads the desk because of it gets the new
 * total.
 */
function answerFor({ path, announce }: BusinessCall, check: Check, item: Line) {
  sumUp(check);
  announce('desk_update', { desk_id: path['desk'] });
  return { item, items: check.items };
}

/**
 * A free desk, an unknown key and a canceled line all end in the same refusal, so deleting a line
 * twice gives NO_ITEM.
 */
function lineOf({ business, path }: BusinessCall): { check: Check; item: Line } {
  const check = deskOf(business, path['desk']).adisyon;
  const item = check?.items.find(
    (one) => !one.canceled && !one['deleted'] && hasKey(check, one, path['key']),
  );
  if (!check || !item) throw new Refusal('NO_ITEM');
  return { check, item };
}

/**
 * Dividers are let through even when they do not count as active, since they too can be deleted.
 */
function openLineOf(call: BusinessCall): { check: Check; item: Line } {
  const line = lineOf(call);
  if (!isActive(line.item) && !line.item.cizgi) throw new Refusal('ITEM_NOT_EDITABLE');
  return line;
}

/**
 * Only an explicit false forbids the change. A price of 0 is allowed, a number sent as text is
 * not.
 */
function checkPrice(price: unknown, permissions: unknown): void {
  if ((permissions as Fields | undefined)?.['siparis_price_change'] === false)
    throw new Refusal('siparis_price_change');
  if (typeof price !== 'number' || price < 0) throw new Refusal('INVALID_PRICE');
}

/** With VAT, whether the check is exempt or not. */
function setPrice(item: Line, price: number): void {
  // The old taxed_price belongs to the old price. Left in place, it would bring that one back when
  // an exemption ends.
  item.price = price;
  delete item.taxed_price;
}

function setMenuPrice({ business, announce }: BusinessCall, id: unknown, price: number): Fields {
  const product = productOf(business, id);
  if (!product) throw new Refusal('NO_ITEM');
  product.price = price;
  // The version goes up with each change of price, and the announcement carries it as text.
  business.menuVersion++;
  announce('menu_updated', { version: String(business.menuVersion) });
  return product;
}
