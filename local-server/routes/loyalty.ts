/*
 * Puts a guest's loyalty card on a table and manages the discount that greets a new guest. A
 * request names a desk, memberAt finds the card there, and customerOf shapes it for the answer.
 * Attaching or removing a card can also change the discount on the desk or its open check, after
 * which tell sums up that check and announces the desk. The reason stored in WELCOME tells this
 * discount from those given for other reasons.
 */
import { deskOf, type Business } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { sumUp } from '../checks.ts';
import { newId } from '../ids.ts';
import { memberAt, putMember, type Member } from '../loyalty.ts';
import type { Desk, Discount, Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';

const WELCOME = 'Hoşgeldin';

/** The guests' cards: whose lies on which table, and what it has earned. */
export const loyalty: Routes<BusinessCall> = {
  'GET /loyalty/settings': ({ business: { loyalty } }) => ({
    welcome: loyalty.welcome,
    punch: loyalty.punch,
  }),

  'GET /loyalty/desk/customer': ({ business, query }) => {
    const member = memberAt(business, deskOf(business, query['desk_id']));
    return { customer: member ? customerOf(business, member) : null };
  },

  'POST /loyalty/desk/customer': (call) => {
    const { business, body } = call;
    if (business.rest.settings['loyalty'] === false) throw refusal('LOYALTY_DISABLED');
    const desk = deskOf(business, body['desk_id']);
    const tel = String(body['tel'] ?? '');
    // Bare digits pass, 7 to 15 of them; a missing number has become '' and is refused. Members
    // are found by comparing this text exactly, so a single spelling keeps a guest from getting
    // two cards.
    if (!/^\d{7,15}$/.test(tel)) throw refusal('INVALID_PHONE');
    const known = business.loyalty.members.find((member) => member.tel === tel);
    const member = known ?? newMember(tel, body['hide_tel'] === true);
    if (!known) business.loyalty.members.push(member);
    // The comparison has to come before putMember changes the card. A different guest ends the
    // previous welcome, which also clears the way for welcomeAt, while entering the same guest
    // again leaves the discount alone.
    if (memberAt(business, desk) !== member) dropWelcome(desk);
    putMember(desk, member);
    const welcome = known ? undefined : welcomeAt(business, desk);
    tell(call, desk);
    return { customer: { ...customerOf(business, member), is_new: !known, welcome } };
  },

  'POST /loyalty/desk/customer/name': ({ business, body }) => {
    const member = memberAt(business, deskOf(business, body['desk_id']));
    if (!member) throw new Refusal('customer not found');
    const { first_name, last_name } = body as Record<string, string>;
    Object.assign(member, { first_name, last_name });
    return { customer: customerOf(business, member) };
  },

  'POST /loyalty/desk/customer/remove': (call) => {
    const desk = deskOf(call.business, call.body['desk_id']);
    putMember(desk, null);
    dropWelcome(desk);
    tell(call, desk);
    return {};
  },

  'GET /loyalty/desk/prizes': ({ business, query }) => {
    const member = memberAt(business, deskOf(business, query['desk_id']));
    const prizes = member?.prizes.map(({ _id, campaign }) => {
      // A prize holds just the id of its campaign, so the campaign must stay in the list while a
      // member has such a prize; otherwise the destructuring throws.
      const { count, gifts } = business.loyalty.punch.campaigns.find((one) => one._id === campaign)!;
      return { _id, count, gifts };
    });
    return { prizes: prizes ?? [] };
  },
};

const refusal = (code: string) => new Refusal(code, { code }, 400);

const newMember = (tel: string, tel_hidden: boolean): Member => ({
  _id: newId(),
  tel,
  tel_hidden,
  first_name: '',
  last_name: '',
  stamp: 0,
  prizes: [],
});

function customerOf({ loyalty: { punch } }: Business, { prizes, ...member }: Member): Fields {
  return {
    ...member,
    name: `${member.first_name} ${member.last_name}`.trim(),
    punch_count: punch.count,
    punch_active: punch.active,
    open_prizes: prizes.length,
  };
}

/** A new guest gets a discount, unless the table has one. */
function welcomeAt({ loyalty: { welcome } }: Business, desk: Desk): Fields | undefined {
  if (!welcome.active || !welcome.saved) return undefined;
  const { amount, discount_type } = welcome;
  // Before the first order there is no check, so the desk itself carries the discount. dropWelcome
  // looks in the same place.
  const holder: Fields = desk.adisyon ?? desk;
  if (holder['discount']) return { applied: false, amount, discount_type, reason: 'DISCOUNT_EXISTS' };
  holder['discount'] = { type: discount_type === 'percent' ? 'percent' : 'amount', amount, why: WELCOME };
  return { applied: true, amount, discount_type };
}

function dropWelcome(desk: Desk): void {
  const holder: Fields = desk.adisyon ?? desk;
  if ((holder['discount'] as Discount | null)?.why === WELCOME) holder['discount'] = null;
}

function tell({ announce }: BusinessCall, desk: Desk): void {
  // The totals have to follow the changed discount before the announcement goes out.
  if (desk.adisyon) sumUp(desk.adisyon);
  announce('desk_update', { desk_id: desk._id });
}
