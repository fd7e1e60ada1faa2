import { roundMoney } from '../core/formats/round-money';
import { isSet } from '../core/records/server-record';
import type { Adisyon } from './adisyon';
import {
  DiscountState,
  ExemptionType,
  discountGivenHere,
  getCalculatedDiscountAmount,
  isExempt,
  limitedToAdded,
  savedDiscount,
} from './discount';
import { isDivider, isItemIkram, isItemPayed } from './line-flags';
import { PricedLine, currentLineTotal, exemptShare, originalLineTotal, vatShare } from './line-totals';
import { orderSums, platformPart } from './platforms/order-money';
import { isPlatformProduct } from './platforms/platform-desk';

/** A few cents are only another way of rounding. */
const ROUNDING = 0.05;

/** What a till knows about a check before the server does. */
export interface UnsavedFacts {
  lines?: readonly PricedLine[];
  discount?: DiscountState;
  exemption?: ExemptionType | null;
}

/** What a check costs, each amount in whole cents. */
export interface Totals {
  /** The open lines at list price. */
  basketTotal: number;
  /** The VAT that an exemption takes off. */
  diplomatikDiscount: number;
  /** What else lies between the subtotal and the net, lowered prices included. */
  discountAmount: number;
  /** The part of it that is a discount on the whole check. */
  discountOnCheck: number;
  netTotal: number;
  /** The VAT in the net. */
  kdvTotal: number;
  /** Lines that were paid before the rest. */
  paidTotal: number;
  /** What guests paid from their own phones. */
  qrOnlinePaid: number;
  /** What was added here to a delivery platform's order. */
  addedToPlatform: number;
  /** What a platform has taken for its order, when the rest is paid here: at the door, or for what was added. */
  platformPaidPart: number;
  /** What the guest has paid online, when the rest is paid at the door, be it to the platform's own courier. */
  paidBeforeDoor: number;
  /** What whoever brings a platform's order takes there, with the delivery fee. */
  collectedAtDoor: number;
  /** What is still to be paid. */
  remainingTotal: number;
  /** What guests have paid by phone beyond what it costs by now: it has to go back to them. */
  paidTooMuch: number;
}

/** What was ordered after a discount had fixed the total, which makes no difference to what is owed. */
export function orderedAfterDiscount(check: Adisyon, unsaved: UnsavedFacts = {}): number {
  const { fixedTotal, value } = unsaved.discount ?? savedDiscount(check);
  const ordered = fixedTotal ? roundMoney(costsOf(check, unsaved).due - fixedTotal - value) : 0;
  return ordered > ROUNDING ? ordered : 0;
}

/** An open line with its share of the net. */
export interface PayableLine {
  line: PricedLine;
  amount: number;
}

/** The one place where money is summed: for the tile, the order screen, the bill and the sum to be booked. */
export function checkTotals(check: Adisyon, unsaved: UnsavedFacts = {}): Totals {
  const { costs, due, takenOff, added, discount } = costsOf(check, unsaved);
  const qrOnlinePaid = roundMoney(sum(check.online_pays, (pay) => pay.amount));
  // Of a check without its lines only the server knows what it costs.
  const isCounted = !check.is_summary || costs.length > 0;
  const netTotal = roundMoney(isCounted ? due - takenOff : check.total_price + qrOnlinePaid);
  const share = due > 0 ? netTotal / due : 0;
  const basketTotal = roundMoney(sum(costs, (cost) => cost.list));
  const exempted = sum(costs, (cost) => cost.exempted);
  const isCheaper = takenOff + sum(costs, (cost) => cost.list - cost.full) > 0.001;
  // The last of the rows between subtotal and net is what the others leave: so they add up on the screen and on the bill.
  const diplomatikDiscount = roundMoney(exempted && !isCheaper ? basketTotal - netTotal : exempted);

  const owed = roundMoney(netTotal - qrOnlinePaid);
  const { delivery_platform: platform, order_money: money } = check;
  const sold =
    platform && isCounted
      ? netTotal - (added - discountGivenHere(discount, platform))
      : (money?.total ?? netTotal);
  const atDoor = money && orderSums(money, sold, owed);
  const platformPaidPart = money ? platformPart(money, sold, owed) : 0;
  return {
    basketTotal,
    diplomatikDiscount,
    discountAmount: isCheaper ? roundMoney(basketTotal - diplomatikDiscount - netTotal) : 0,
    discountOnCheck: takenOff ? roundMoney(due - netTotal) : 0,
    netTotal,
    kdvTotal: roundMoney(sum(costs, (cost) => cost.vat) * share),
    paidTotal: roundMoney(sum(countedLines(check.items).filter(isPaid), currentLineTotal)),
    qrOnlinePaid,
    addedToPlatform: money ? Math.max(0, roundMoney(platform && isCounted ? added : owed - sold)) : 0,
    platformPaidPart,
    paidBeforeDoor: atDoor?.paidBefore ?? 0,
    collectedAtDoor: atDoor?.toCollect ?? 0,
    remainingTotal: Math.max(0, roundMoney(owed - platformPaidPart)),
    paidTooMuch: Math.max(0, -owed),
  };
}

/** What guests have paid by phone, what that was for by now, and what has to go back to them; null when nothing has. */
export function moneyDueBack(check: Adisyon): { taken: number; owed: number; amount: number } | null {
  const { qrOnlinePaid: taken, netTotal: owed, paidTooMuch: amount } = checkTotals(check);
  return amount ? { taken, owed, amount } : null;
}

/** Shares the net out to the open lines, so that paying them one by one comes to the same. */
export function payableLines(check: Adisyon, unsaved: UnsavedFacts = {}): PayableLine[] {
  let exact = 0;
  let sharedOut = 0;
  return costsOf(check, unsaved).costs.map(({ line, due, takenOff }) => {
    exact += due - takenOff;
    const before = sharedOut;
    sharedOut = roundMoney(exact);
    return { line, amount: roundMoney(sharedOut - before) };
  });
}

/** What an open line costs, in money that is not rounded yet. */
interface LineCost {
  line: PricedLine;
  /** At list price, or at its own when that is higher. */
  list: number;
  /** With all of its VAT. */
  full: number;
  exempted: number;
  /** Before the discount on the check. */
  due: number;
  /** The VAT in `due`. */
  vat: number;
  /** Its share of the discount on the check. */
  takenOff: number;
}

function costsOf(
  check: Adisyon,
  unsaved: UnsavedFacts,
): { costs: LineCost[]; due: number; takenOff: number; added: number; discount: DiscountState } {
  const saved = check.diplomatik_discount?.type ?? null;
  const { lines = [], discount: inForce = savedDiscount(check), exemption = saved } = unsaved;
  // An exemption does not come in whole cents: its check is rounded once, at the end.
  const round = exemption || isExempt(check) ? (amount: number) => amount : roundMoney;
  const cost = (inPrice: ExemptionType | null) => (line: PricedLine) =>
    costOf(line, round, inPrice, exemption);
  const savedCosts = openLines(check.items).map(cost(saved));
  const costs = [...savedCosts, ...openLines(lines).map(cost(null))];

  const due = sum(costs, (one) => one.due);
  const added = sum(costs.filter(isAddedHere), (one) => one.due);
  const discount = limitedToAdded(inForce, check.delivery_platform, added);
  const carriers =
    discount.type === 'percentage' ? costs.filter(({ line }) => !isSet(line['not_discount'])) : costs;
  const carried = sum(carriers, (one) => one.due);
  const takenOff = discount.value
    ? getCalculatedDiscountAmount(discount, due, carried)
    : unexplainedDiscount(
        check,
        sum(savedCosts, (one) => one.due),
      );
  for (const one of carriers) one.takenOff = carried > 0 ? (takenOff * one.due) / carried : 0;
  return { costs, due, takenOff, added, discount };
}

/** The server takes an exemption out of the prices of its lines; in those of new lines the VAT is still there. */
function costOf(
  line: PricedLine,
  round: (amount: number) => number,
  inPrice: ExemptionType | null,
  exemption: ExemptionType | null,
): LineCost {
  const price = round(currentLineTotal(line));
  const full = price / (1 - exemptShare(line, inPrice));
  const due = inPrice === exemption ? price : full * (1 - exemptShare(line, exemption));
  const exempted = full - due;
  return {
    line,
    list: Math.max(round(originalLineTotal(line)), full),
    full,
    exempted,
    due,
    vat: full * vatShare(line) - exempted,
    takenOff: 0,
  };
}

/** The server may have a reason that it does not tell. */
function unexplainedDiscount(check: Adisyon, savedDue: number): number {
  const { total_price: owed, online_pays, discount } = check;
  if (!owed || discount?.amount || isExempt(check)) return 0;
  const difference = roundMoney(savedDue - owed - sum(online_pays, (pay) => pay.amount));
  return difference > ROUNDING ? difference : 0;
}

const isPaid = (line: PricedLine): boolean => isSet(line['is_paid']);

/** What was sold and not taken back. A line that the server lists twice counts as it was written last. */
function countedLines(lines: readonly PricedLine[]): PricedLine[] {
  const counted = lines.filter(
    (line) => !isSet(line['canceled']) && !isSet(line['deleted']) && !isDivider(line),
  );
  const last = new Map(counted.map((line) => [line['unique_id'], line]));
  return counted.filter((line) => !line['unique_id'] || last.get(line['unique_id']) === line);
}

/** What somebody still owes. */
const openLines = (lines: readonly PricedLine[]): PricedLine[] =>
  countedLines(lines).filter((line) => !isPaid(line) && !isItemIkram(line));

const isAddedHere = ({ line }: LineCost): boolean =>
  !isPlatformProduct(line) && !isItemPayed(line) && !isSet(line['paid']);

const sum = <T>(list: readonly T[], amount: (one: T) => number): number =>
  list.reduce((total, one) => total + amount(one), 0);
