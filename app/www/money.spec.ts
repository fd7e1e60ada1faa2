/*
 * The tests here drive the till's checkout and compare what the person was told with what stands
 * in the books. A fixture opens a desk with a check of 100.10 before each test, and bed reaches
 * the server past the till: it pays or orders as a guest, acts as another till, or sets faults
 * that refuse, delay or lose requests. The roads table describes ways to pay, and the loop at the
 * end runs one set of tests over each road, with each fault at each request the road lists. The
 * tests between cover discounts, bills, changes by others and payments in doubt. The imported desk
 * follows the table opened last, so a payment has to be built after openDesk.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { idOf } from '../../local-server/ids';
import { BasketService } from './basket/basket.service';
import { CheckDiscount } from './basket/check-discount';
import { CheckTotals } from './basket/check-totals';
import { OrderToasts } from './basket/order-toasts';
import { BillPrinting } from './checkout/bills/bill-printing';
import { Checkout } from './checkout/checkout';
import { PendingPayments } from './checkout/stored-payments/pending-payments';
import { Payment } from './checkout/payment';
import { PaymentDraft } from './checkout/payment-modal/payment-draft';
import { QuickCloseService } from './checkout/quick-close/quick-close.service';
import {
  all,
  bed,
  booked,
  bookings,
  desk,
  faults,
  inCash,
  line,
  openDesk,
  openPayingTable,
  order,
  pay,
  startSession,
  tables,
  tea,
} from './checkout/testing/paying-table';
import { orderedAfterDiscount } from './checks/check-totals';
import { Desk, readDesk } from './checks/desk';
import { DiscountIntent } from './checks/discount';
import { getPartialPayableUnitItems } from './checks/payable-units';
import { primaryIndexFor } from './checks/platforms/closing-methods';
import { PermissionService } from './core/permissions/permission.service';
import { pauseFor } from './core/requests/pause-for';
import { TokenStorageService } from './core/session/token-storage.service';
import { whileTimeFlies } from './core/testing/fast-time';
import { CustomerDisplayService } from './customer-display/customer-display.service';
import { CashDrawerService } from './devices/drawer/cash-drawer.service';
import { ManagerApproval } from './discounts/manager-approval';
import { LineActions } from './ordering/actions/line-actions';
import { DeskActionList } from './ordering/screen/desk-action-list';
import { OrderSending } from './sending/order-sending';
import { ConfirmService } from './shell/window/confirm.service';
import { Dialogs } from './shell/window/dialogs';
import { DeskActionsService } from './tables/desks/desk-actions.service';

/*
 * Every way to take money, cut at every request. What must hold at the end of each run: charged once and booked once, or
 * the person was told plainly what is open.
 */

beforeEach(openPayingTable);

/**
 * The first entry of requests has to be the POST that takes the money, because the test about
 * another till cuts exactly that one. Each entry is a method and a path with one space between,
 * since the loop at the end splits it there.
 */
interface Road {
  /** Another desk than the one with a check of 100.10. */
  desk?(): Promise<string>;
  /**
   * Gets the desk as it is once opened, so sums and selection keys come from the check that is
   * really being paid.
   */
  payment(now: Desk): Payment;
  /** What the books say then; the sum of the payment, unless somebody else has taken a part. */
  booked?: number;
  /** Where it can be cut. */
  requests: string[];
  /** What is left to pay when it has gone well. */
  rest: number;
}

/**
 * The name is a constant because several tests look this road up by it, and a mistyped key would
 * give undefined.
 */
const addedToPlatform = 'what was added to an order that was paid at a platform';
/**
 * The keys are both the titles of the test groups below and the names by which single tests pick a
 * road, so renaming one means renaming it there too.
 */
const roads: Record<string, Road> = {
  cash: {
    // This road also has its read of the table cut, not only the payment itself, so an outcome
    // must come out right even when the till cannot look at the desk.
    payment: () => inCash,
    requests: ['POST /table/pay_all', 'GET /table/get'],
    rest: 0,
  },
  'cash and card': {
    // The keys of pays are the numbers of payment methods. The parts have to add up to sum to the
    // cent: 33.37 + 66.73 = 100.10.
    payment: () => ({ ...all, pays: { 0: 33.37, 1: 66.73 }, sum: 100.1 }),
    requests: ['POST /table/pay_all'],
    rest: 0,
  },
  'on account': {
    // Nothing is handed over at the till, so pays stays empty while sum still holds the whole
    // check. The accountId sends it to a route of its own.
    payment: () => ({ ...all, pays: {}, sum: 100.1, accountId: idOf('customer', 0) }),
    requests: ['POST /table/pay_cari'],
    rest: 0,
  },
  [addedToPlatform]: {
    // The platform's order is worth 75, and the line added afterwards 33.35. It is added directly
    // at the server, so the till first sees both when the desk is opened.
    desk: async () => {
      const order = [[1, 'Ayran']];
      const { _id } = await bed.control<Desk>('platforms/order', { platform: 'deliveryhero', order });
      await bed.ask('/order/items', { desk_id: _id, items: [{ ...line, unique_id: 'a' }] });
      return _id;
    },
    // Only the added line is taken at the till, but the books show the whole order: 75 + 33.35 =
    // 108.35. That is why this road needs booked next to sum.
    payment: () => ({ ...all, pays: { 0: 33.35 }, sum: 33.35 }),
    booked: 108.35,
    requests: ['POST /table/pay_all'],
    rest: 0,
  },
  'every portion': {
    // The payment comes from a draft in which all units are chosen singly. It still has to go out
    // through pay_all and leave nothing open.
    payment: () => everyPortion().payment(),
    requests: ['POST /table/pay_all'],
    rest: 0,
  },
  'one portion': {
    // Pays the first unit on the check, 33.35, which leaves 100.10 - 33.35 = 66.75.
    payment: ({ adisyon }) => {
      const [unit] = getPartialPayableUnitItems(adisyon);
      const part = { selectionKeys: [unit.selectionKey], remaining: null, discount: null };
      return { ...all, pays: { 0: unit.amount }, sum: unit.amount, part };
    },
    requests: ['POST /table/pay_partial', 'GET /table/payments'],
    rest: 66.75,
  },
  'every portion with a discount of its own, and a treat': {
    // A treat and a line priced 0 add nothing to the sum, but they are still on the check. The
    // road shows that such lines neither change the amount nor keep the table open.
    desk: async () => {
      const free = [
        { ...line, unique_id: 't', ikram: true },
        { ...line, unique_id: 'w', price: 0 },
      ];
      await bed.ask('/order/items', { desk_id: desk._id, items: free });
      return desk._id;
    },
    // 100.10 less 10.10 is 90. The discount needs a request of its own besides the payment, so a
    // cut can fall between the two, and a second try must not take the 10.10 off again.
    payment: () => ({ ...all, pays: { 0: 90 }, sum: 90, discount: off({ value: 10.1 }) }),
    requests: ['POST /table/pay_all', 'POST /order/iskonto_yap'],
    rest: 0,
  },
  'a check with a discount': {
    // Returns the id of the same desk, so that the caller opens it anew and pays from a check that
    // already has its discount.
    desk: async () => {
      await give({ type: 'percentage', value: 10 });
      return desk._id;
    },
    // Ten percent of 100.10 is 10.01, which leaves 90.09. The payment names the reduced sum and no
    // discount, because the check already has it.
    payment: () => ({ ...all, pays: { 0: 90.09 }, sum: 90.09 }),
    requests: ['POST /table/pay_all'],
    rest: 0,
  },
  'one portion with a discount of its own, below that of the check': {
    desk: async () => {
      await give({ type: 'percentage', value: 10 });
      return desk._id;
    },
    // The portion first gets its share of the discount on the check, 33.35 less 10 percent =
    // 30.02, and then its own 5.02, which makes 25. The others owe 66.75 less 10 percent = 60.08,
    // so the 5.02 must not touch them.
    payment: ({ adisyon }) => {
      const [{ selectionKey }] = getPartialPayableUnitItems(adisyon);
      const part = { selectionKeys: [selectionKey], remaining: null, discount: off({ value: 5.02 }) };
      return { ...all, pays: { 0: 25 }, sum: 25, part };
    },
    requests: ['POST /table/pay_partial'],
    rest: 60.08,
  },
};

/** The payment window, where somebody has chosen them one by one. */
function everyPortion(): PaymentDraft {
  // PaymentDraft is made with new but injects what it needs, which Angular allows only inside an
  // injection context.
  const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
  // The draft is switched to single items first, then the keys of all its units are chosen. A unit
  // that is not on the check at this moment is not part of the payment.
  draft.setWhat('items');
  draft.chooseUnits(draft.units().map(({ selectionKey }) => selectionKey));
  return draft;
}

/** As the discount window hands them over. */
const off = (discount: Partial<DiscountIntent>): DiscountIntent => ({
  category: 'normal',
  type: 'amount',
  value: 0,
  amount: discount.value ?? 0,
  reason: 'Esnaf',
  ...discount,
});
/**
 * Goes to the check of the selected table. Through off, a value alone also fills amount, while an
 * amount given explicitly wins because the spread comes last: value 50 with amount 57.53 keeps
 * both.
 */
const give = (discount: Partial<DiscountIntent>) =>
  TestBed.inject(CheckDiscount).applyDiscountIntent(off(discount));

/** Takes the payment, and once more when the till says that it was not booked, as a cashier does. */
async function payAsPeopleDo(road: Road): Promise<void> {
  // Built once and used for both tries, as the second tap of a cashier repeats the same payment
  // and must not charge a changed sum.
  const payment = road.payment(desk);
  // A payment that returns false is acceptable only if something was shown and the books are
  // empty. Then the same payment must go through at the second try, so a false after a hidden
  // booking fails here.
  if (!(await whileTimeFlies(() => pay(payment), 150))) {
    expect(bed.toasts.length).toBeGreaterThan(0);
    expect(await booked()).toEqual([]);
    expect(await whileTimeFlies(() => pay(payment), 150)).toBe(true);
  }
  // The sum at the till and the sum in the books differ only where the road says so, as with 33.35
  // and 108.35 for a platform's order.
  const sum = road.booked ?? payment.sum;
  // Matching an array also compares its length, so a second booking fails the test even if the
  // first one is right.
  expect(await bookings()).toMatchObject([{ total_price: sum, due: sum }]);
  // A desk for one order alone is gone by then.
  const check = (await tables().getTable(desk._id))?.adisyon;
  // The guests who stay are checked along with the money. With a rest of 66.75 the pair must be
  // 66.75 and 1, and with a rest of 0 the && gives 0, so both must be 0.
  expect([check?.remaining_total ?? 0, check?.kuver ?? 0]).toEqual([road.rest, road.rest && 1]);
}

/**
 * Sends what is still unsent in the basket for the current desk. As a step it can come before or
 * after a discount, which is the order the totals below depend on.
 */
const send = () => TestBed.inject(OrderSending).send(desk);
/**
 * The guest pays at the server, so the till has to refresh before the next step, or it would go on
 * counting with the full check.
 */
const payByPhone = async () => {
  await bed.control('guests/pay', { desk: desk._id, amount: 30 });
  await tables().refreshSelectedTable();
};
/**
 * Pays one portion directly at the server, as another till would, and then lets this till read the
 * check again. None of the till's own checks before a payment run here.
 */
const payOne = async () => {
  const part = { selectedPartialPaymentItemKeys: ['a'], pays: { 0: 33.35 } };
  await bed.ask('/table/pay_partial', { desk_id: desk._id, ...part });
  await tables().refreshSelectedTable();
};
/**
 * Moves to the last free table of the room, with status 0. Steps after it work on that empty table
 * and no longer on the check of 100.10.
 */
const sitDown = async () => {
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  await openDesk(desks.findLast(({ status }) => status === 0)!._id);
};
// The tea costs 20.45, so check and tea make 120.55. Ten percent off is 108.50, and after 30 paid
// by phone 78.50. A fixed total of 80 stays 80 although more is ordered. Without 10 percent VAT it
// is 120.55 / 1.1 = 109.59. Half of that VAT is 5.48, which leaves 115.07, and 57.53 off that
// leaves 57.54.
it.each<[string, (() => Promise<unknown>)[], number]>([
  [
    'a percentage, given before the order',
    [order, () => give({ type: 'percentage', value: 10 }), send],
    108.5,
  ],
  [
    'the same at a table that was free',
    [sitDown, order, () => give({ type: 'percentage', value: 10 }), send],
    18.41,
  ],
  ['the same once a portion was paid', [payOne, () => give({ type: 'percentage', value: 10 })], 60.08],
  ['an amount, given after it', [order, send, () => give({ value: 20.55 })], 100],
  ['a new total, and more is ordered', [() => give({ value: 20.1, fixedTotal: 80 }), order, send], 80],
  ['no VAT', [order, () => give({ category: 'diplomatik' }), send], 109.59],
  [
    'half of the VAT, and a percentage',
    [order, send, () => give({ category: 'tevkifat', type: 'percentage', value: 50, amount: 57.53 })],
    57.54,
  ],
  [
    'a discount after a guest has paid by phone',
    [payByPhone, order, send, () => give({ type: 'percentage', value: 10 })],
    78.5,
  ],
])('costs the same on every screen, on paper and in the books: %s', async (_, steps, total) => {
  // Makes the till print a bill when the table is closed, which the last check of this test waits
  // for.
  bed.set({ print_close: true });
  // One after the other, as each step builds on the check the one before has left. Started
  // together, a discount could come before or after the order at random.
  for (const step of steps) await step();
  expect(TestBed.inject(CheckTotals).remainingTotal()).toBe(total);
  const { desks } = await bed.ask<{ desks: unknown[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  // The tile is read from the list of the room, a different source than the single table. Both
  // have to come to the same total.
  const tile = desks.map((one) => readDesk(one)).find((one) => one?._id === desk._id);
  expect(tile?.adisyon.remaining_total).toBe(total);
  await tables().refreshSelectedTable();
  // A new draft after the refresh, so that the payment window counts from the check and not from
  // something chosen earlier.
  const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
  expect(draft.amount()).toBe(total);
  expect(await pay({ ...draft.payment(), pays: { 0: total } })).toBe(true);
  // Only the last booking is compared, because a portion or a payment by phone may have been
  // booked before it.
  expect((await booked()).at(-1)).toBe(total);
  // A bill may name the amount as the total or as what is left, the latter where a part was paid
  // before. Two decimals are forced, so 80 is looked for as 80.00.
  const bill = new RegExp(`(TOPLAM|KALAN) +${total.toFixed(2)} TL`);
  // Printing may still be going on when the payment has returned, so the papers are polled.
  await vi.waitFor(async () => expect((await bed.papers()).map(({ text }) => text).join('\n')).toMatch(bill));
});

// After one portion of 33.35 the others owe 66.75. Ten percent off that leaves 60.08, and the
// extra 10 leaves 50.08, which must stay the amount through both refusals.
it('puts the discount of the last portions onto the check, together with what it has and once, and pays all', async () => {
  bed.set({ print_close: true });
  await give({ type: 'percentage', value: 10 });
  await payOne();
  // Opened anew, so that the draft offers only the portions still unpaid.
  await openDesk(desk._id);
  const draft = everyPortion();
  draft.extraDiscount.set(off({ value: 10, reason: 'Kasa' }));
  // The answer has HTTP status 200 and says no only in its body, so a till that looks at the HTTP
  // status alone would take it for a success.
  const no = { status: 200, body: { status: false, message: 'no' } };
  // The first time the discount is refused, then the payment.
  for (const [path, isStillExtra] of [
    ['/order/iskonto_yap', true],
    ['/table/pay_all', false],
  ]) {
    // If the discount is refused, it stays in the draft and goes along with the next try. If only
    // the payment is refused, the check already has it, and the draft must have let go of it, or
    // the 10 would come off twice.
    await bed.control('faults', { method: 'POST', path, ...no });
    expect(await pay(draft.payment())).toBe(false);
    expect([draft.amount(), !!draft.extraDiscount(), await booked()]).toEqual([50.08, isStillExtra, [33.35]]);
  }
  const { discount } = (await tables().getTable(desk._id))!.adisyon;
  // Both discounts have become one amount, 6.67 + 10 = 16.67, and the reasons are joined, so the
  // bill can still tell why.
  expect(discount).toMatchObject({ type: 'amount', amount: 16.67, why: 'Esnaf — Kasa' });
  expect(await pay(draft.payment())).toBe(true);
  expect(await booked()).toEqual([33.35, 50.08]);
  // The total covers what was paid before and what is paid now: 33.35 + 50.08 = 83.43. The pattern
  // [^] also matches line breaks, which a dot would not.
  const bill = /ISKONTO[^]*TOPLAM +83.43 TL[^]*KALAN +50.08 TL/;
  await vi.waitFor(async () => expect((await bed.papers()).map(({ text }) => text).join()).toMatch(bill));
});

// The portion is chosen while others are still open, and then another till takes those for 66.75.
// The first tap is stopped because the check has changed. After the desk is opened again the same
// draft pays 33.35 - 3.35 = 30.
it('gives its discount to a portion that has become the last one, at the next tap', async () => {
  const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
  draft.setWhat('items');
  draft.chooseUnits([draft.units()[0].selectionKey]);
  draft.extraDiscount.set(off({ value: 3.35 }));
  const others = { selectedPartialPaymentItemKeys: ['a', 'a', 'b'], pays: { 0: 66.75 } };
  await bed.ask('/table/pay_partial', { desk_id: desk._id, ...others });
  expect([await pay(draft.payment()), bed.toasts]).toEqual([false, ['PAY_TOAST.SUM_CHANGED']]);
  await openDesk(desk._id);
  expect([await pay(draft.payment()), await booked()]).toEqual([true, [66.75, 30]]);
});

// 3.03 in the portion that was paid, 6.07 in the others, and 20 in a drink.
it.each<[string, (() => Promise<unknown>)[], string, string]>([
  [
    'with a discount on the rest',
    [payOne, () => give({ type: 'percentage', value: 50 })],
    '16\\.06',
    '93\\.38',
  ],
  ['for diplomats since', [payOne, () => give({ category: 'diplomatik' })], '3\\.03', '160\\.68'],
  ['withheld since', [payOne, () => give({ category: 'tevkifat' })], '16\\.06', '173\\.72'],
  [
    'for diplomats no more',
    [
      () => give({ category: 'diplomatik' }),
      payOne,
      () => TestBed.inject(CheckDiscount).clearTevkifatDiplomatikDiscount(),
    ],
    '26\\.07',
    '186\\.75',
  ],
])('prints the VAT of what was paid and that of the rest: %s', async (_, steps, vat, left) => {
  // The drink of 120 contains 20 VAT and brings the unpaid rest to 186.75 with 26.07 VAT. Half off
  // that rest gives 3.03 + 13.03 = 16.06 VAT and 93.38 to pay. For diplomats the rest loses its
  // 26.07, so 160.68 is left and only the 3.03 already paid is printed.
  await bed.ask('/order/items', { desk_id: desk._id, items: [{ ...line, _id: 'r', price: 120, kdv: 20 }] });
  await tables().refreshSelectedTable();
  for (const step of steps) await step();
  expect(await TestBed.inject(BillPrinting).printTest(desk)).toBe(true);
  // What was paid keeps the VAT it had at that time. A portion paid while the check was for
  // diplomats adds none, so after that is cleared the bill shows 26.07 and not 29.10.
  expect((await bed.papers())[0].text).toMatch(new RegExp(`KDV +${vat} TL[^]*KALAN +${left} TL`));
});

// The draft still holds 10 off when the other till closes the table. The payment must stop before
// that discount is written, or the emptied table would pass it on.
it('leaves no discount of the last portions to the next guests of a table that another till has closed', async () => {
  const draft = everyPortion();
  draft.extraDiscount.set(off({ value: 10 }));
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 100.1 } });
  expect([await pay(draft.payment()), bed.toasts]).toEqual([false, ['PAY_TOAST.CLOSED_MEANWHILE']]);
  expect((await tables().getTable(desk._id))?.adisyon.discount).toBeNull();
});

it('names once what guests have ordered by phone after a discount had fixed the total', async () => {
  // The confirm dialog stands for the question about what was ordered later. Its answers change
  // during the test and its calls are counted, to show where the till asks and where it does not.
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  const openTable = vi.spyOn(TestBed.inject(DeskActionsService), 'open').mockResolvedValue();
  const printBill = () => TestBed.inject(BillPrinting).printTest(desk);
  const orderByPhone = () => bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
  // The check of 100.10 less 20.10 is 80, and it stays 80 whatever is ordered afterwards. Without
  // a question the guests would get those orders for nothing.
  const toPay = { ...all, pays: { 0: 80 }, sum: 80 };
  await give({ value: 20.1 });
  await orderByPhone();
  await tables().refreshSelectedTable();
  // What a waiter adds is known.
  await order();
  expect(await send()).toBe('sent');
  // One question for the payment and one for the bill, both answered with no, so nothing is booked
  // or printed.
  expect([await pay(toPay), await printBill(), await booked()]).toEqual([false, false, []]);
  expect(openTable).not.toHaveBeenCalled();
  expect(confirm).toHaveBeenCalledTimes(2);
  confirm.mockResolvedValue(true);
  expect(await printBill()).toBe(true);
  await orderByPhone();
  tables().clearSelectedTable();
  confirm.mockResolvedValue(false);
  // Only the second order by phone counts as new, 75. The first one was on the bill that was
  // printed after a yes.
  const now = (await tables().getTable(desk._id))!;
  // No till asks again about what the bill was printed with.
  expect(orderedAfterDiscount(now.adisyon)).toBe(75);
  // Closing from the tile asks too, and after a no it opens the table, so that somebody can look
  // at the order. The payment and the bill above started at the open table and must not do that.
  expect(await TestBed.inject(QuickCloseService).close(now, 0)).toMatchObject({ ok: false });
  expect(openTable).toHaveBeenCalledOnce();
  // The guest pays 30 while the question is open, and the answer is then yes. The 80 is out of
  // date by that time and has to be refused.
  confirm.mockImplementation(async () => !!(await bed.control('guests/pay', { desk: desk._id, amount: 30 })));
  expect(await pay({ ...toPay, from: 'tile' })).toBe(false);
  // 80 - 30 = 50 goes through without asking again: the count stays at five, two for the first
  // refusals, one for the bill, one for the tile and one for the payment of 80.
  expect(await pay({ ...toPay, pays: { 0: 50 }, sum: 50, from: 'tile' })).toBe(true);
  expect([await booked(), confirm.mock.calls.length]).toEqual([[30, 50], 5]);
});

// The tile still shows 100.10 after the guest has paid 30, so closing with that old desk must
// fail. With the desk read anew it books 70.10.
it('closes a table from its tile for what a guest has left to pay', async () => {
  const quickClose = TestBed.inject(QuickCloseService);
  expect(quickClose.plan(desk).amount).toBe(100.1);
  await bed.control('guests/pay', { desk: desk._id, amount: 30 });
  expect(await quickClose.close(desk, 0)).toMatchObject({ ok: false });
  const now = (await tables().getTable(desk._id))!;
  expect(await quickClose.close(now, 0)).toMatchObject({ ok: true });
  expect(await booked()).toEqual([30, 70.1]);
  await vi.waitFor(async () => expect((await tables().getTable(desk._id))?.status).toBe(0));
});

// With nothing left to pay, closing still books a payment of 0. That entry is what ends the check
// and frees the table.
it.each([
  ['its tile', async (now: Desk) => (await TestBed.inject(QuickCloseService).close(now, 0)).ok],
  ['the order screen', (now: Desk) => pay({ ...all, pays: { 0: 0 }, sum: now.adisyon.remaining_total })],
])('frees a table from %s whose guests have paid all by phone', async (_, close) => {
  await bed.control('guests/pay', { desk: desk._id });
  expect(await close((await tables().getTable(desk._id))!)).toBe(true);
  expect(await booked()).toEqual([100.1, 0]);
  await vi.waitFor(async () => expect((await tables().getTable(desk._id))?.status).toBe(0));
});

// The desk in hand is the copy from before the other till locked the table. The refusal therefore
// has to come from a fresh look at the server and not from that copy.
it('closes no table from its tile that another till has opened unheard', async () => {
  tables().clearSelectedTable();
  const table = { _id: desk._id, name: desk.name, status: 1, locked_by: 'Can' };
  await bed.ask('/table/save', { saloon_id: desk.room_id, table });
  expect(await TestBed.inject(QuickCloseService).close(desk, 0)).toMatchObject({ ok: false });
  expect([bed.toasts, await booked()]).toEqual([['TABLE_SKETCH.TOAST_TABLE_BUSY'], []]);
});

it('closes a table from its tile also where the room brings no lines', async () => {
  const [, garden] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: unknown[] }>(`/saloon/get?saloon_id=${garden._id}`);
  // Looks for an occupied tile whose check is only a summary. Its lines are missing, so what is
  // owed has to be read from the table itself.
  const tile = desks.map((one) => readDesk(one)).find((one) => one?.adisyon.is_summary && one.status === 2)!;
  const owed = (await tables().getTable(tile._id))!.adisyon.remaining_total;
  expect(await TestBed.inject(QuickCloseService).close(tile, 0)).toMatchObject({ ok: true });
  expect(await booked(tile._id)).toEqual([owed]);
});

it('sends what is new before the money, then prints the bill and opens the drawer', async () => {
  bed.set({ print_close: true });
  TestBed.inject(CashDrawerService).saveConfig({ enabled: true, printer: 'Bar' });
  // The kitchen's printer was out of paper: it gets the ticket again once the table has paid.
  vi.spyOn(window.desktopApi!.printer, 'print').mockResolvedValueOnce({ ok: false, message: 'paper' });
  // Left unsent in the basket on purpose. The booking of 100.10 + 20.45 = 120.55 shows that it
  // reached the check before the money was taken.
  TestBed.inject(BasketService).addToBasket({ _id: 'cay', name: 'Çay', price: 20.45, printer: 'Mutfak' });
  await TestBed.inject(Checkout).payByMethod(0);
  expect(await booked()).toEqual([120.55]);
  // Three printers work independently, so the papers are sorted by the printer's name to get bill,
  // drawer and ticket in a fixed order.
  const papers = () =>
    bed.papers().then((all) => all.map(({ printer, text }) => `${printer}: ${text}`).sort());
  await vi.waitFor(async () => expect(await papers()).toHaveLength(3));
  const [bill, kick, ticket] = await papers();
  expect(bill).toMatch(/^Adisyon: [^]*TOPLAM +120\.55 TL/);
  expect(kick).toMatch(/^Bar: .*the drawer opens/);
  expect(ticket).toMatch(/^Mutfak: [^]*Cay/);
});

// The payment is refused, and a read of the table answers with a failure instead of a desk. A
// missing table must not count as a table that was closed by this payment.
it('does not take a server that shows no table for one that has booked the money', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse' });
  const no = { status: false, message: 'busy' };
  await bed.control('faults', { path: '/table/get', after: 1, status: 200, body: no });
  await payAsPeopleDo(roads['cash']);
});

it('lets no guest pay twice who pays by phone while the till still asks for something', async () => {
  bed.set({ print_close: true });
  const slow = { path: '/table/payments', kind: 'late-answer', delayMs: 150, times: 9 };
  await bed.control('faults', slow);
  const asked = async () =>
    (await bed.control<{ path: string }[]>('requests')).filter(({ path }) => path === slow.path).length;
  // Earlier requests to the same path are counted first, so that the wait below ends with one that
  // belongs to this payment.
  const before = await asked();
  const isPaid = pay(inCash);
  await vi.waitUntil(async () => (await asked()) > before);
  // Falls between the till's question and the payment. All 100.10 would be 30 too much now, so
  // only the guest's money may be in the books.
  await bed.control('guests/pay', { desk: desk._id, amount: 30 });
  expect(await isPaid).toBe(false);
  expect(await booked()).toEqual([30]);
});

it.each([
  ['orders', 'order', { order: [[2, 'Ayran']] }, 'ORDERED_MEANWHILE'],
  ['pays', 'pay', { amount: 30 }, 'PAID_MEANWHILE'],
])('says what a guest %s by phone while the payment is on its way', async (_, does, how, told) => {
  const slow = { method: 'POST', path: '/table/pay_all', kind: 'delay', delayMs: 300 };
  await bed.control('faults', slow);
  // The log entry of the payment is held back longer than the payment itself, so the till cannot
  // rely on finding its own entry there at once.
  await bed.control('faults', { ...slow, path: '/events', delayMs: 600, having: { action: 'desk.pay_all' } });
  const isPaid = pay(inCash);
  const asked = async () => JSON.stringify(await bed.control('requests'));
  await vi.waitFor(async () => expect(await asked()).toContain(slow.path));
  await bed.control(`guests/${does}`, { desk: desk._id, ...how });
  // The log does not answer at once.
  await bed.control('faults', { path: '/events/adisyons/*', kind: 'refuse' });
  expect(await isPaid).toBe(true);
  // The message may come well after the payment has returned, since the log has to be read again
  // after the refusal.
  await vi.waitFor(() => expect(bed.toasts).toEqual([`PAY_TOAST.${told}`]), 5_000);
});

it('says what a guest has ordered though nobody could read the log for long, and it lacks the payment', async () => {
  const slow = { method: 'POST', path: '/table/pay_all', kind: 'delay', delayMs: 200 };
  await bed.control('faults', slow);
  // The till's own entry does not get into the log here, and the first reads of it fail as well.
  // What the guest ordered must still be found without a payment to compare with.
  await bed.control('faults', { method: 'POST', path: '/events', kind: 'refuse', times: 99 });
  await bed.control('faults', { path: '/events/adisyons/*', kind: 'refuse', times: 4 });
  const isPaid = pay(inCash);
  await vi.waitFor(async () => expect(JSON.stringify(await bed.control('requests'))).toContain(slow.path));
  await bed.control('guests/order', { desk: desk._id, order: [[2, 'Ayran']] });
  expect(await isPaid).toBe(true);
  // Waits a minute of sped-up time, so that retries come to their end and a second message would
  // show.
  await whileTimeFlies(() => pauseFor(60_000));
  expect(bed.toasts).toEqual(['PAY_TOAST.ORDERED_MEANWHILE']);
});

it('says what a waiter at another till has ordered, who writes it down only after the payment', async () => {
  const slow = { method: 'POST', path: '/table/pay_all', kind: 'delay', delayMs: 200 };
  await bed.control('faults', slow);
  const isPaid = pay(inCash);
  await vi.waitFor(async () => expect(JSON.stringify(await bed.control('requests'))).toContain(slow.path));
  const items = [{ ...tea, count: 1, unique_id: 'late' }];
  await bed.ask('/order/create', { desk_id: desk._id, items, kuver: 2 });
  await bed.control('faults', { path: '/events/adisyons/*', kind: 'delay', delayMs: 200 });
  expect(await isPaid).toBe(true);
  // Lets the first look at the log pass before the other till writes its entry. The order is then
  // visible only to a till that looks again.
  await pauseFor(700);
  const about = { user: 'Can', adisyon_number: desk.adisyon['number'], data: { items } };
  await bed.ask('/events', { action: 'desk.add_item', ...about });
  await vi.waitFor(() => expect(bed.toasts).toEqual(['PAY_TOAST.ORDERED_MEANWHILE']), 5_000);
});

it('names in one message what was ordered meanwhile, also what is known a moment later only', async () => {
  // Spied on directly, because the arguments are compared, which the plain list of messages does
  // not show.
  const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
  const tellOf = async (unique_id: string) => {
    const data = { items: [{ ...tea, count: 1, unique_id }] };
    const about = { user: 'Can', adisyon_number: desk.adisyon['number'], data };
    await bed.ask('/events', { action: 'desk.add_item', ...about });
  };
  await tellOf('one');
  expect(await pay(inCash)).toBe(true);
  await vi.waitFor(() => expect(warning).toHaveBeenCalledTimes(1));
  await tellOf('two');
  await vi.waitFor(() => expect(warning).toHaveBeenCalledTimes(2), 5_000);
  const [one, both] = warning.mock.calls;
  // The second warning names both teas together: 2 x 20.45 = 40.90.
  expect(both[1]).toMatchObject({ amount: '₺40,90' });
  // Without this check two ids that are both undefined would count as equal in the next line. The
  // same id is what ties the second warning to the first.
  expect(both[2]?.id).toEqual(expect.any(String));
  expect(both[2]?.id).toBe(one[2]?.id);
});

// The till has refreshed and believes in 90.09, while the check is back at 100.10. The old sum
// must be refused rather than booked with a discount that is gone.
it('gives no discount that another till has taken off meanwhile', async () => {
  await give({ type: 'percentage', value: 10 });
  await tables().refreshSelectedTable();
  await bed.ask(`/order/iskonto_yap?desk_id=${desk._id}`, {}, 'DELETE');
  expect(await pay({ ...all, pays: { 0: 90.09 }, sum: 90.09 })).toBe(false);
  expect([await booked(), bed.toasts]).toEqual([[], ['PAY_TOAST.SUM_CHANGED']]);
});

// After a no, nothing may remain that blocks the payment: the same payment goes through as soon as
// the answer is yes.
it('takes money beside a guest who is paying by phone only when somebody wants it so', async () => {
  await bed.control('guests/start-paying', { desk: desk._id });
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  expect(await pay(inCash)).toBe(false);
  expect(await booked()).toEqual([]);
  confirm.mockResolvedValue(true);
  expect(await pay(inCash)).toBe(true);
  expect(await booked()).toEqual([100.1]);
});

it('takes nothing twice when that guest has paid while somebody was thinking', async () => {
  await bed.control('guests/start-paying', { desk: desk._id, amount: 30 });
  // The guest's payment is booked before the question is answered with yes. The till therefore has
  // to compare the sum after the answer and not only before it.
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockImplementation(
    async () => !!(await bed.control('guests/pay', { desk: desk._id })),
  );
  expect(await pay(inCash)).toBe(false);
  expect([await booked(), bed.toasts]).toEqual([[30], ['PAY_TOAST.SUM_CHANGED']]);
});

it('books under the name of whoever took the money, also when the till is locked meanwhile', async () => {
  const storage = TestBed.inject(TokenStorageService);
  const name = storage.getStaffName();
  const paid = pay(inCash);
  // Runs right after pay has started and before it is awaited, so the name has to be kept by the
  // payment from its beginning.
  storage.clearPersonnel();
  expect(await paid).toBe(true);
  expect([name, (await bookings()).map(({ closed_by }) => closed_by)]).toEqual(['Deniz', [name]]);
});

it('takes no money from somebody who may not close tables', async () => {
  vi.spyOn(TestBed.inject(PermissionService), 'can').mockImplementation((right) => right !== 'masa_kapama');
  expect(await pay(inCash)).toBe(false);
  expect([await booked(), bed.toasts]).toEqual([[], ['COMMON.NO_PERMISSION']]);
});

it.each([
  ['one portion with a discount of its own, below that of the check', 1],
  ['every portion with a discount of its own, and a treat', 0],
])('asks who stays where somebody does: %s', async (name, questions) => {
  const road = roads[name];
  if (road.desk) await openDesk(await road.desk());
  expect(await pay(road.payment(desk))).toBe(true);
  // For the whole check nobody stays, so there is no question, even with treats on it. For a
  // portion there is exactly one. The fixture has already replaced open by a mock, or its calls
  // could not be counted.
  expect(TestBed.inject(Dialogs).open).toHaveBeenCalledTimes(questions);
});

it('pays an order that a platform was paid for neither in parts nor on account', async () => {
  await openDesk(await roads[addedToPlatform].desk!());
  const [{ selectionKey }] = getPartialPayableUnitItems(desk.adisyon);
  const part = { selectionKeys: [selectionKey], remaining: null, discount: null };
  const ofAll = roads[addedToPlatform].payment(desk);
  // The same payment is tried first with a part and then with an account in place of money. Both
  // must fail before anything is booked.
  expect(await pay({ ...ofAll, part })).toBe(false);
  expect(await pay({ ...ofAll, pays: {}, accountId: idOf('customer', 0) })).toBe(false);
  expect(await booked()).toEqual([]);
});

it('adds to the money of a platform what is paid in the same way', async () => {
  await openDesk(await roads[addedToPlatform].desk!());
  const index = primaryIndexFor('deliveryhero');
  // The platform's 75 is already under this method. The two must be added under the one key, as
  // overwriting it would leave 33.35 instead of 108.35.
  expect(await pay({ ...all, pays: { [index]: 33.35 }, sum: 33.35 })).toBe(true);
  expect((await bookings()).map(({ pays }) => pays)).toEqual([{ [index]: 108.35 }]);
});

it.each([
  ['cash and card', 100.1],
  ['every portion with a discount of its own, and a treat', 90],
  ['on account', 0],
  [addedToPlatform, 33.35],
])('thanks guests for what they have given at the till: %s', async (name, given) => {
  const road = roads[name];
  if (road.desk) await openDesk(await road.desk());
  const thanks = vi.spyOn(TestBed.inject(CustomerDisplayService), 'notePayment');
  expect(await pay(road.payment(desk))).toBe(true);
  // What counts is the money handed over now. An account gives 0, and a platform's order 33.35 and
  // not the 108.35 in the books.
  expect(thanks.mock.lastCall).toEqual([given]);
});

it('charges an account once a manager has said yes', async () => {
  bed.set({ cari_send_notice: true });
  const onAccount = roads['on account'].payment(desk);
  const approval = vi.spyOn(TestBed.inject(ManagerApproval), 'ask').mockResolvedValue(false);
  expect(await pay(onAccount)).toBe(false);
  approval.mockResolvedValue(true);
  expect(await pay(onAccount)).toBe(true);
  // The manager gets the lines of the check to decide on, and not just a sum.
  expect(approval.mock.lastCall).toMatchObject([{ items: [{ name: 'Pide', count: 3 }, { count: 1 }] }]);
  expect(await booked()).toEqual([100.1]);
});

it('knows its own payment after the guests have come from another table with their check', async () => {
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  const { _id } = desks.findLast(({ status }) => status === 0)!;
  await bed.moveGuests(desk, _id);
  await openDesk(_id);
  // The server books the money but its answer is lost. The till has to recognise the booking as
  // its own at the new table, or it would report a failure or charge again.
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'lose-answer' });
  expect(await whileTimeFlies(() => pay(inCash), 150)).toBe(true);
  expect(await booked()).toEqual([100.1]);
});

it('frees the table once somebody has paid for a portion and the others have paid by phone meanwhile', async () => {
  const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
  draft.setWhat('items');
  draft.chooseUnits([draft.units()[0].selectionKey]);
  // 100.10 - 66.75 = 33.35, exactly the chosen portion. What began as a part is now all that is
  // left, so the table has to be closed and its lines cleared.
  await bed.control('guests/pay', { desk: desk._id, amount: 66.75 });
  await tables().refreshSelectedTable();
  expect([await pay(draft.payment()), await booked()]).toEqual([true, [66.75, 33.35]]);
  expect((await tables().getTable(desk._id))?.adisyon.items).toEqual([]);
});

it('asks nobody who stays when all have paid', async () => {
  const whoStays = vi.spyOn(TestBed.inject(Dialogs), 'open');
  expect(await pay(roads['every portion'].payment(desk))).toBe(true);
  expect(whoStays).not.toHaveBeenCalled();
});

it('keeps the table open for whoever has gone on there while nobody knew of the money', async () => {
  // Held back long enough for the till to report doubt before the money arrives. Somebody can go
  // on at the table in that time.
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay', delayMs: 40_000 });
  const isPaid = whileTimeFlies(() => pay(inCash), 150);
  await vi.waitUntil(() => bed.toasts.includes('PAY_TOAST.IN_DOUBT'), { interval: 1 });
  await order();
  expect(await isPaid).toBe(true);
  // Gives a late change of screen the time to happen. Only then does it mean something that the
  // table is still selected and the new line still in the basket.
  await new Promise((done) => setTimeout(done, 50));
  expect(tables().getSelectedTable()?._id).toBe(desk._id);
  expect(TestBed.inject(BasketService).unsentItems()).toHaveLength(1);
});

it('says what was ordered at the table before a payment arrived of which nobody knew', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay' });
  const payment = async () => {
    const isPaid = await pay(inCash);
    // Keeps the time running fast after the payment has returned, because the message about the
    // order comes later.
    await pauseFor(3_000);
    return isPaid;
  };
  const isPaid = whileTimeFlies(payment, 150);
  await vi.waitUntil(() => bed.toasts.includes('PAY_TOAST.IN_DOUBT'), { interval: 1 });
  await order();
  expect(await TestBed.inject(OrderSending).send(desk)).toBe('sent');
  // Lifting the faults lets the held payment arrive, after the order was sent.
  await bed.control('faults', undefined, 'DELETE');
  expect(await isPaid).toBe(true);
  expect(bed.toasts.at(-1)).toBe('PAY_TOAST.ORDERED_MEANWHILE');
});

it('takes nothing off a check of which nobody knows whether it is paid', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse' });
  // Any dialog would be answered at once, so removing a line or giving a discount would go through
  // if it got that far. That open was not called shows they stop before asking.
  const ask = vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue('Yanlış' as never);
  const isPaid = whileTimeFlies(async () => {
    const end = pay(inCash);
    await vi.waitUntil(() => bed.toasts.includes('PAY_TOAST.IN_DOUBT'), { interval: 1 });
    for (const one of TestBed.inject(BasketService).basketItems())
      await TestBed.inject(LineActions).runItemAction('sil', one);
    const list = TestBed.inject(DeskActionList);
    await list
      .actions()
      .find(({ name }) => name.endsWith('APPLY_DISCOUNT'))!
      .run();
    await list.openLoyaltyCustomerModal();
    return end;
  }, 150);
  expect(await isPaid).toBe(false);
  expect([await booked(), bed.toasts.at(-1)]).toEqual([[], 'PAY_TOAST.NOT_ARRIVED']);
  expect(ask).not.toHaveBeenCalled();
});

it('takes no money for a line that is just being taken off', async () => {
  const slow = { method: 'DELETE', path: '/order/desks/*', kind: 'delay', delayMs: 100 };
  await bed.control('faults', slow);
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue('Yanlış' as never);
  const [pide] = TestBed.inject(BasketService).basketItems();
  // Not awaited, so the removal is still on its way to the server when the payment starts. The sum
  // in hand includes a line that is about to go.
  void TestBed.inject(LineActions).runItemAction('sil', pide);
  expect(await pay(inCash)).toBe(false);
  expect([await booked(), bed.toasts.at(-1)]).toEqual([[], 'PAY_TOAST.SUM_CHANGED']);
});

it('asks who stays before some have paid, and drops the payment of whoever does not say', async () => {
  const payment = roads['one portion'].payment(desk);
  const whoStays = vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue(null);
  expect(await pay(payment)).toBe(false);
  // The guest pays 90 while the question is open, which leaves 10.10 and less than the portion of
  // 33.35. An answer to who stays must not carry the old payment through.
  whoStays.mockImplementation(async () => {
    await bed.control('guests/pay', { desk: desk._id, amount: 90 });
    return { kuver: 1 } as never;
  });
  expect(await pay(payment)).toBe(false);
  expect(await booked()).toEqual([90]);
});

it('takes no second payment while nobody knows of the first, and leaves both to their session', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse' });
  const payment = inCash;
  const storage = TestBed.inject(TokenStorageService);
  const both = async () => {
    const first = pay(payment);
    await vi.waitUntil(() => bed.toasts.length > 0);
    const second = await pay(payment);
    // A new session begins while the first payment is still in doubt. That payment ends with false
    // and without a further message in the new session.
    storage.beginSession(storage.getUser()!);
    return [await first, second];
  };
  expect(await whileTimeFlies(both)).toEqual([false, false]);
  expect(bed.toasts).toEqual(['PAY_TOAST.IN_DOUBT', 'PAY_TOAST.IN_DOUBT']);
  expect(await booked()).toEqual([]);
});

it('warns of money in doubt until its outcome is known, whatever is tapped for the same table meanwhile', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse' });
  const isInDoubt = () => bed.lastingToasts().includes('PAY_TOAST.IN_DOUBT');
  const whoStays = vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation(async () => {
    // The second payment waits in its dialog until the first is in doubt, so that the two really
    // overlap. Its refusal must not take away the lasting warning of the first.
    await vi.waitUntil(isInDoubt, { interval: 1 });
    return { kuver: 1 } as never;
  });
  const both = async () => {
    const first = pay(inCash);
    expect(await pay(roads['one portion'].payment(desk))).toBe(false);
    await pauseFor(1);
    expect([whoStays.mock.calls.length, isInDoubt()]).toEqual([1, true]);
    return first;
  };
  expect(await whileTimeFlies(both)).toBe(false);
  // The warning of doubt is replaced and not joined by the outcome, so one lasting message is
  // left.
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
});

it('leaves a portion that is on its way to whoever waits for it', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_partial', kind: 'delay' });
  const isPaid = whileTimeFlies(() => pay(roads['one portion'].payment(desk)), 150);
  await vi.waitUntil(() => bed.toasts.includes('PAY_TOAST.IN_DOUBT'), { interval: 1 });
  // Coming back online makes the till look after stored payments. This one still has somebody
  // waiting for it, so it must not be handled a second time: one booking and one message.
  TestBed.inject(PendingPayments).backOnline();
  await new Promise((done) => setTimeout(done, 100));
  await bed.control('faults', undefined, 'DELETE');
  expect([await isPaid, await booked(), bed.toasts]).toEqual([true, [33.35], ['PAY_TOAST.IN_DOUBT']]);
});

describe('cash whose page ends before the server has answered', () => {
  const path = '/table/pay_all';
  // Counts the payments that reached the server, which shows whether the reloaded page has sent
  // the money again.
  const sent = async () =>
    (await bed.control<{ path: string }[]>('requests')).filter((one) => one.path === path);
  /** Pays, and loads the page anew as soon as the money is on its way. */
  const reloadMeanwhile = async (fault: object, from: Payment['from'], since: () => Promise<unknown>) => {
    await bed.control('faults', { method: 'POST', path, ...fault });
    // From a tile there is no open table, so the stored payment alone has to tell which desk it
    // belongs to.
    if (from === 'tile') tables().clearSelectedTable();
    // Not awaited, as the page that would get the answer is about to end.
    void pay({ ...inCash, from });
    await vi.waitUntil(async () => (await sent()).length, { interval: 1 });
    bed.reload();
    // Emptied in place, so that the messages checked later come from the new page only.
    bed.toasts.length = 0;
    await since();
    await whileTimeFlies(async () => {
      // The new session finds the stored payment. While it is in doubt the table has to stay
      // occupied, and a new payment for it has to be refused.
      startSession();
      await pauseFor(3_000);
      // Nobody takes it again until it is known.
      expect(bed.toasts).toEqual(['PAY_TOAST.IN_DOUBT']);
      expect((await bed.ask<Desk>(`/table/get?desk_id=${desk._id}`)).status).toBe(1);
      expect(await pay(inCash)).toBe(false);
      // A held request can arrive from here on, and a lost one can be given up. The long wait in
      // sped-up time leaves room for either.
      await bed.control('faults', undefined, 'DELETE');
      await pauseFor(90_000);
    }, 100);
  };
  // Hides the imported order within this group: here it is the guests who order by phone, not the
  // waiter at this till.
  const order = () => bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
  const nothing = async () => undefined;

  it.each<[string, object, Payment['from'], () => Promise<unknown>, string[], number[]]>([
    ['it was lost', faults['the request is lost'], 'quick', nothing, ['NOT_ARRIVED'], []],
    ['it was lost, from its tile', faults['the request is lost'], 'tile', nothing, ['NOT_ARRIVED'], []],
    ['it arrives later', { kind: 'delay' }, 'quick', nothing, [], [100.1]],
    ['guests order before it arrives', { kind: 'delay' }, 'tile', order, ['ORDERED_MEANWHILE'], [100.1]],
  ])('is looked for, never sent again: %s', async (_, fault, from, since, said, inBooks) => {
    await reloadMeanwhile(fault, from, since);
    // What the guests add may raise the sum in the books, so each sum is cut off at 100.10. A
    // missing, doubled or too small booking still shows.
    expect((await booked()).map((sum) => Math.min(sum, 100.1))).toEqual(inBooks);
    const told = said.map((key) => `PAY_TOAST.${key}`);
    // Exactly one request in total, from before the reload. Doubt is left out of the messages
    // because it was already checked above.
    expect([bed.toasts.filter((key) => !key.endsWith('IN_DOUBT')), (await sent()).length]).toEqual([told, 1]);
    // Nothing may stay in the store once the outcome is known, or the next session would take it
    // up again.
    expect(TestBed.inject(PendingPayments).list()).toEqual([]);
  });
});

for (const [name, road] of Object.entries(roads))
  describe(name, () => {
    // Runs after the beforeEach for the whole document, so a road starts from the usual table and
    // moves to another desk only if it names one.
    beforeEach(async () => {
      if (road.desk) await openDesk(await road.desk());
    });

    it('is booked once', () => payAsPeopleDo(road));

    // Pairs each request of the road with each fault, while the tests are being collected. A road
    // with two requests gets twice as many tests as there are faults.
    const cuts = road.requests.flatMap((request) => Object.keys(faults).map((fault) => [request, fault]));
    it.each(cuts)('%s: %s', async (request, fault) => {
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, ...faults[fault] });
      await payAsPeopleDo(road);
    });

    it('takes no second payment for a second tap', async () => {
      const payment = road.payment(desk);
      // Both taps start in the same moment and either may win, so the results are sorted: one true
      // and one false, in whatever order they came.
      expect((await Promise.all([pay(payment), pay(payment)])).sort()).toEqual([false, true]);
      expect(await booked()).toEqual([road.booked ?? payment.sum]);
    });

    it('takes no more than what is left when a guest has paid by phone meanwhile', async () => {
      // Leaves the till with a payment built on a check that has since changed. It must be refused
      // whole, not cut down to the rest.
      await bed.control('guests/pay', { desk: desk._id, amount: 90 });
      expect(await pay(road.payment(desk))).toBe(false);
      expect(await booked()).toEqual([90]);
      expect(bed.toasts).toEqual(['PAY_TOAST.SUM_CHANGED']);
    });

    it('says who was faster at another till', async () => {
      const path = road.requests[0].split(' ')[1];
      // Narrows the refusal to requests that carry this till's rest_id. The direct payment further
      // down passes none and has to be booked.
      const having = { rest_id: TestBed.inject(TokenStorageService).getRestId() };
      await bed.control('faults', { method: 'POST', path, kind: 'refuse', having });
      const isPaid = whileTimeFlies(() => pay(road.payment(desk)), 150);
      // Ten seconds are over in a moment.
      const isAsked = async () => {
        const requests = await bed.control<{ path: string }[]>('requests');
        return requests.some((request) => request.path === path);
      };
      // The other till pays only after this one has tried, so the doubt is real and the till must
      // find out whose payment closed the table.
      await vi.waitUntil(isAsked, { interval: 1 });
      const { total_price } = desk.adisyon;
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 1: total_price } });
      // The books alone show that the check was paid, while this entry in the log names who did
      // it, which the last message relies on.
      await bed.ask('/events', {
        action: 'desk.pay_all',
        user: 'Can',
        desk_id: desk._id,
        adisyon_number: desk.adisyon['number'],
      });
      expect(await isPaid).toBe(false);
      expect(await booked()).toEqual([total_price]);
      expect(bed.toasts.at(-1)).toBe('PAY_TOAST.ENDED_BY');
    });
  });
