import { BasketItem } from '../../basket/basket-item';
import { idsOnCheck } from '../../basket/saved-lines';
import { Adisyon } from '../../checks/adisyon';
import { AdisyonItem, isActive } from '../../checks/adisyon-item';
import { checkIdentity, sameCheck } from '../../checks/check-identity';
import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { getItemKeyCandidates, getMergedUniqueIds } from '../../checks/line-flags';
import { PricedLine, getItemLineTotal, priceWithVat } from '../../checks/line-totals';
import { isDeskPaidOnline } from '../../checks/platforms/desk-order-money';
import {
  deskOnlinePlatform,
  isPlatformOrderDesk,
  isPlatformProduct,
} from '../../checks/platforms/platform-desk';
import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, amountOf, recordOf, recordsOf, textOf } from '../../core/records/server-record';

/** What goes to the other table: the whole check, or some of it. */
export interface MovePlan {
  source: Desk;
  target: Desk;
  /** Of the room to which the target belongs; '' when it asks for none. */
  password: string;
  all: boolean;
  items: readonly BasketItem[];
  advances: readonly ServerRecord[];
  kuver: number;
}

/** What guests have not paid yet can go; what was not sent stays with whoever has typed it. */
export const movableItems = (lines: readonly BasketItem[]): BasketItem[] =>
  lines.filter((line) => isActive(line) && !line.new);

/**
 * The row and whatever came with it: nobody can take the dishes of a menu off a table that the menu has left. Menus that
 * share a row go together.
 */
export function familyOf(row: BasketItem, rows: readonly BasketItem[], check: Adisyon): BasketItem[] {
  const menusOf = (one: BasketItem) =>
    linesBehind(one, check)
      .flatMap((line) => [line['unique_id'], line['parent']])
      .map(textOf)
      .filter(Boolean);
  const rest = new Map(rows.map((one) => [one, menusOf(one)]));
  const family = new Set([row]);
  // What joins on the way is looked at in its turn.
  for (const member of family) {
    const menus = menusOf(member);
    rest.delete(member);
    for (const [one, own] of rest) if (own.some((id) => menus.includes(id))) family.add(one);
  }
  return rows.filter((one) => family.has(one));
}

/** Several lines shown as one go together. */
export function moveKeysOf(line: BasketItem): string[] {
  const merged = getMergedUniqueIds(line);
  return merged.length ? merged : getItemKeyCandidates(line).slice(0, 1);
}

/** Money that guests left before they ordered; older tills keep one sum of it. */
export function advancesOf({ adisyon }: Desk): ServerRecord[] {
  const { avans } = adisyon;
  if (Array.isArray(avans)) return recordsOf(avans);
  const amount = amountOf(avans);
  return recordOf(avans) ? [recordOf(avans)!] : amount ? [{ amount }] : [];
}

export const advanceAmount = (advance: ServerRecord): number =>
  ['amount', 'price', 'total'].map((field) => amountOf(advance[field])).find(Boolean) ?? 0;

/** What a platform was paid for what goes; the guest would have to pay it once more at the new table. */
export function paidToPlatform({ source, all, items }: Pick<MovePlan, 'source' | 'all' | 'items'>): number {
  // Reservation platforms do not mark what they have sold.
  const isOfOrder = all || !isPlatformOrderDesk(source) || items.some(isPlatformProduct);
  if (!isOfOrder || !deskOnlinePlatform(source)) return 0;
  const { platformPaidPart, remainingTotal } = checkTotals(source.adisyon);
  return platformPaidPart || (isDeskPaidOnline(source) ? remainingTotal : 0);
}

/** What guests have paid by phone beyond what stays at the table; 0 where that was paid too much before. */
export function overpaidByMove(plan: Pick<MovePlan, 'source' | 'all' | 'items'>): number {
  const { adisyon } = plan.source;
  // Their money goes along.
  if (isWhole(plan)) return 0;
  const { paidTooMuch } = checkTotals({ ...adisyon, items: linesLeft(plan), total_price: 0 });
  return paidTooMuch > checkTotals(adisyon).paidTooMuch ? paidTooMuch : 0;
}

/** Whoever chooses every single dish takes along what else stands on the check, too. */
const isWhole = (plan: Pick<MovePlan, 'source' | 'all' | 'items'>): boolean =>
  plan.all || !linesLeft(plan).some(isActive);

function linesLeft({ source, items }: Pick<MovePlan, 'source' | 'items'>): AdisyonItem[] {
  const chosen = new Set(items.flatMap((line) => linesBehind(line, source.adisyon)).map(keyOf));
  return source.adisyon.items.filter((line) => !isActive(line) || !chosen.has(keyOf(line)));
}

const keyOf = (line: PricedLine): string | undefined => getItemKeyCandidates(line)[0];

/** What the target owes for it afterwards. */
export function moveAmount(plan: Pick<MovePlan, 'source' | 'all' | 'items'>): number {
  const { source, items } = plan;
  if (isWhole(plan)) return Math.max(0, balanceOf(source.adisyon));
  return roundMoney(items.reduce((sum, line) => sum + getItemLineTotal(line), 0));
}

/** Below 0 where guests have paid too much by phone: that goes along with them. */
function balanceOf(check: Adisyon): number {
  const { platformPaidPart, paidTooMuch } = checkTotals(check);
  // What a platform was paid for its order stays on the table that holds the order.
  return roundMoney(check.remaining_total + platformPaidPart - paidTooMuch);
}

/** What the target owes afterwards: the discount on its check comes off what joins it, too. */
export function totalAfterMove(plan: Pick<MovePlan, 'source' | 'target' | 'all' | 'items'>): number {
  const { source, target, all, items } = plan;
  const [from, to] = [source.adisyon, target.adisyon];
  const isFree = !to.is_summary && !to.items.length;
  const isTaxedAlike = from.diplomatik_discount?.type === to.diplomatik_discount?.type;
  const isLeft = isWhole(plan);
  // To a free table a check goes as it is, and where discounts meet nobody owes more than before.
  if ((all && isFree) || (isLeft && (isTaxedAlike || from.discount || to.discount)))
    return Math.max(0, roundMoney(balanceOf(to) + balanceOf(from)));
  // Without its exemption a dish has its VAT again.
  const lines = items
    .flatMap((line) => linesBehind(line, from))
    .map((line) => ({ ...line, price: priceWithVat(line, from) }));
  const paid = isLeft ? from.online_pays : [];
  const total = to.is_summary
    ? to.remaining_total +
      checkTotals({ ...to, discount: null, online_pays: paid, total_price: 0 }, { lines }).remainingTotal
    : checkTotals({ ...to, online_pays: [...to.online_pays, ...paid] }, { lines }).remainingTotal;
  return roundMoney(total);
}

/** Several lines shown as one may have several prices. */
function linesBehind(line: BasketItem, { items }: Adisyon): readonly PricedLine[] {
  const ids = getMergedUniqueIds(line);
  return ids.length ? items.filter(({ unique_id }) => ids.includes(unique_id)) : [line];
}

export function moveDeskRequest(plan: MovePlan, user: string): object {
  const { source, target, password, all, items, advances, kuver } = plan;
  return {
    source_desk: source._id,
    target_desk: target._id,
    user: { name: user },
    allitems: all,
    kuver,
    fiyuu_data: source['fiyuu_delivery'] ?? null,
    ...(!all && { items: items.flatMap(moveKeysOf), move_avans: advances }),
    ...(password && { target_password: password }),
  };
}

/** As the log of a check keeps it. */
export const moveEventData = ({ source, target, all, items }: MovePlan): object => ({
  items,
  source: { _id: source._id, name: source.name },
  target: { _id: target._id, name: target.name },
  all,
});

/**
 * Whether the lines have arrived. What has no id of its own can only be missed at the source, which may be gone: a desk that
 * was made for the moment goes with its guests.
 */
export function hasMoved({ source, items }: MovePlan, from: Desk | null, to: Desk): boolean {
  if (!items.length) return !sameCheck(checkIdentity(from), checkIdentity(source));
  const ids = items.flatMap((line) => [line.unique_id, ...getMergedUniqueIds(line)]).filter(Boolean);
  if (!ids.length) return !from?.adisyon.items.some(isActive);
  const arrived = new Set(idsOnCheck(to.adisyon));
  return ids.some((id) => arrived.has(id));
}
