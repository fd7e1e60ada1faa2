import { Adisyon, readAdisyon } from '../../checks/adisyon';
import { openedAt } from '../../checks/check-identity';
import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { resolveDeskBasketItems } from '../../checks/desk-basket-items';
import { Exemption, NO_DISCOUNT, readExemption } from '../../checks/discount';
import { displayBasket } from '../../checks/display-basket';
import {
  countOf,
  getMergedUniqueIds,
  inOneRow,
  isDivider,
  isItemIkram,
  lineNoteOf,
} from '../../checks/line-flags';
import { LineRecord } from '../../checks/line-record';
import { PricedLine, getItemLineTotal, isPricedAt } from '../../checks/line-totals';
import { PaymentEntry, PaymentsRecord } from '../../checks/payments-record';
import { roundMoney } from '../../core/formats/round-money';
import { amountOf, firstPresent, textOf } from '../../core/records/server-record';
import { ReceiptLine, ReceiptPrintData, dishWords, receiptText } from '../../devices/printing';

/** What this much is paid before it counts. */
const CENT = 0.009;

interface BillLook {
  /** The business wants like products in one row. */
  sameProductMerge: boolean;
  /** What was paid before has a section of its own. */
  hasPaidItems: boolean;
}

/**
 * The customer's check of a desk, as it was read. `payments` tell what was paid before; without them, only what guests paid
 * from their phones is known.
 */
export function deskBill(desk: Desk, payments: PaymentsRecord | null, look: BillLook): ReceiptPrintData {
  const { adisyon } = desk;
  const { hasParts, subtotal, discount, kdvTotal } = wholeCheck(adisyon, payments);
  return {
    deskName: desk.name || 'MASA',
    checkNo: textOf(firstPresent(adisyon, 'number', 'adisyon_number') ?? desk['adisyon_number']),
    orderNo: textOf(adisyon['order_code']),
    date: openedOn(desk),
    kuver: adisyon.kuver,
    taxTotal: kdvTotal || amountOf(adisyon['total_kdv']) || amountOf(desk['total_kdv']),
    items: billLines(adisyon, hasParts && !look.hasPaidItems, look.sameProductMerge),
    subtotal,
    discount,
    ...paymentTotals(adisyon, payments),
    generalNote: inOneRow(adisyon.note),
    generalNoteTitle: receiptText('DESK_NOTE'),
  };
}

/** The lines that were paid before the rest, the latest payment first. */
export function paidItems(payments: PaymentsRecord | null): ReceiptLine[] {
  return partsOf(payments)
    .toReversed()
    .flatMap(({ items }) => items)
    .map(({ name, count, price }) => ({
      name,
      qty: count,
      unitPrice: price,
      totalPrice: roundMoney(price * count),
    }));
}

/**
 * What some guests have paid for belongs to the total, so it belongs to whatever leads to the total. Diplomats find no VAT
 * in their lines, so there is none in the subtotal.
 */
function wholeCheck(check: Adisyon, payments: PaymentsRecord | null) {
  const { basketTotal, diplomatikDiscount, discountAmount, kdvTotal, netTotal } = checkTotals(check);
  const parts = paidParts(check, payments);
  const paid = sumOfParts(parts);
  const hasParts = paid > 0 && check.items.some((item) => item.is_paid);
  if (!hasParts) {
    const subtotal = roundMoney(basketTotal - diplomatikDiscount);
    return { hasParts, subtotal, discount: discountAmount, kdvTotal };
  }
  const items = check.items.map((item) => ({ ...item, is_paid: false }));
  const full = checkTotals({ ...check, items, discount: null, online_pays: [], total_price: 0 });
  const subtotal = roundMoney(full.basketTotal - full.diplomatikDiscount);
  const discount = roundMoney(subtotal - netTotal - paid);
  return {
    hasParts,
    subtotal,
    // A few cents are only another way of rounding.
    discount: discount > 0.05 ? discount : 0,
    kdvTotal: roundMoney(kdvTotal + vatOfParts(check, parts)),
  };
}

/** The VAT in what was paid before: each payment had its own dishes, and a discount of its own or none. */
function vatOfParts(check: Adisyon, parts: readonly PaidPart[]): number {
  const { items } = check;
  const paidLines = items.filter((item) => item.is_paid).map((item) => ({ ...item, is_paid: false }));
  return parts.reduce((vat, part) => {
    if (!part.total) return vat;
    const lines = part.items.map(({ product_id, price, count }) => {
      const like = items.filter(({ _id }) => _id === product_id);
      const line = like.find((one) => roundMoney(one.price) === roundMoney(price)) ?? like[0];
      const { kdv, kdv_orj, tip, price_orj } = line ?? {};
      return { kdv, kdv_orj, tip, price_orj, price, count };
    });
    // Not every payment tells what it was for.
    const sold = lines.length ? lines : paidLines;
    const paid = readAdisyon({ items: sold, diplomatik_discount: exemptionWhenPaid(sold, check) });
    const discount = { ...NO_DISCOUNT, type: 'amount', value: part.total, fixedTotal: part.total } as const;
    return vat + checkTotals(paid, { discount }).kdvTotal;
  }, 0);
}

const EXEMPTIONS = [null, readExemption({ type: 'diplomatik' }), readExemption({ type: 'tevkifat' })];

/** The check may have become exempt since, or is no more: the prices that were paid tell. */
function exemptionWhenPaid(lines: readonly PricedLine[], { diplomatik_discount: now }: Adisyon) {
  const isInPrices = (diplomatik_discount: Exemption | null) =>
    lines.every((line) => isPricedAt(line, amountOf(line['price_orj']), { diplomatik_discount }));
  const found = [now, ...EXEMPTIONS].find(isInPrices);
  return found === undefined ? now : found;
}

function billLines(check: Adisyon, withPaid: boolean, sameProductMerge: boolean): ReceiptLine[] {
  // A merged check lists only what is open.
  const paidBefore = check.merged ? check.items.filter((item) => item.is_paid) : [];
  const lines = [...paidBefore, ...resolveDeskBasketItems(check)].filter(
    (item) => !item.canceled && !item.deleted && (withPaid || !item.is_paid),
  );
  const look = { isDeskMerged: false, sameProductMerge: sameProductMerge && !check.merged };
  return displayBasket(lines, look).map((line) => ({
    ...billWords(line),
    name: textOf(line['name']) || 'URUN',
    qty: countOf(line),
    unitPrice: amountOf(line['price']),
    totalPrice: getItemLineTotal(line),
    cizgi: isDivider(line),
    ikram: isItemIkram(line),
  }));
}

/** How a dish was ordered; a row that stands for several lines has their notes below each other. */
export function billWords(line: LineRecord): Pick<ReceiptLine, 'choices' | 'note'> {
  const note = lineNoteOf(line);
  const { choices, note: words } = dishWords(getMergedUniqueIds(line).length > 1 ? note.split('\n') : [note]);
  return { choices, note: inOneRow(words) };
}

/** With a part paid before, the total is that of the whole check, and what is left stands below. */
function paymentTotals(check: Adisyon, payments: PaymentsRecord | null): Partial<ReceiptPrintData> {
  const { netTotal, qrOnlinePaid, paidBeforeDoor } = checkTotals(check);
  // A guest may have paid since the payments were asked for.
  const paid = Math.max(payments?.totals.paid_total ?? 0, qrOnlinePaid) + paidBeforeDoor;
  if (paid <= CENT) return { total: netTotal };
  return {
    total: roundMoney(netTotal + sumOfParts(paidParts(check, payments))),
    previousPayments: roundMoney(paid),
    onlinePayments: roundMoney(Math.max(payments?.totals.online_total ?? 0, qrOnlinePaid) + paidBeforeDoor),
    remaining: Math.max(0, roundMoney(netTotal - qrOnlinePaid - paidBeforeDoor)),
  };
}

const partsOf = (payments: PaymentsRecord | null) =>
  (payments?.payments ?? []).filter(({ kind, canceled }) => kind === 'partial' && !canceled);

type PaidPart = Pick<PaymentEntry, 'items' | 'total'>;

/** What was paid for lines that are open no more. What guests had paid by phone before may have gone into it. */
function paidParts(check: Adisyon, payments: PaymentsRecord | null): readonly PaidPart[] {
  const total = roundMoney((payments?.totals.online_total ?? 0) - checkTotals(check).qrOnlinePaid);
  const isUsed = total > CENT && check.items.some((item) => item.is_paid);
  return isUsed ? [...partsOf(payments), { items: [], total }] : partsOf(payments);
}

const sumOfParts = (parts: readonly PaidPart[]): number => parts.reduce((sum, { total }) => sum + total, 0);

function openedOn(desk: Desk): Date | null {
  const time = openedAt(desk);
  return Number.isNaN(time) ? null : new Date(time);
}
