/*
 * Checks the customer's bill on three levels: the amounts that `deskBill` works out, the block
 * that `receiptOnlineOrder` gives for a delivery order, and the paper that comes out in the end.
 * The first tests hand a desk and its payments straight to these functions and need no server.
 * From `openDesk` on, each test sets up a server bed, lets the injected services talk to it and
 * then reads the printed papers and the toasts back from that bed. Settings and changes on the
 * server therefore have to come before the call that prints.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { readPaper } from '../../../../local-server/printers/paper';
import english from '../../assets/i18n/en.json';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { Desk, readDesk } from '../../checks/desk';
import { readPaymentsRecord } from '../../checks/payments-record';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { buildReceiptBytes, setReceiptLanguage } from '../../devices/printing';
import { TableService } from '../../tables/desks/table.service';
import { BillPrinting } from './bill-printing';
import { deskBill } from './desk-bill';
import { receiptOnlineOrder } from './platform-receipt';

/**
 * The VAT is contained in the price: ten percent in 90 makes 90 × 10 / 110 = 8.18, which the
 * discounted case below relies on.
 */
const line = { _id: 'p', name: 'Pide', price: 50, count: 1, kdv: 10 };
/**
 * `fields` is spread last, so a case can replace any default of the desk, not only add to it.
 */
const desk = (adisyon: object, fields: object = {}) =>
  readDesk({ _id: 'd', name: 'Masa 4', status: 2, adisyon, ...fields }) as Desk;
/**
 * Payment `a` names no dishes, so its VAT has to be worked out from the lines marked `is_paid`.
 * Payments in `cancelled` join the list but leave the totals as they are.
 */
const paid = (kind: string, total: number, online_total = 0, cancelled: object[] = []) =>
  readPaymentsRecord({
    payments: [{ id: 'a', kind, total, items: [] }, ...cancelled],
    totals: { paid_total: total, online_total },
  });
/**
 * With `hasPaidItems` off, lines that were paid before stay among the bill's items; that is why
 * such cases expect two of them.
 */
const look = { sameProductMerge: false, hasPaidItems: false };
const two = [
  { ...line, unique_id: 'a' },
  { ...line, unique_id: 'b' },
];

// Only the amounts named in a case are compared, and `items: [{}, {}]` checks no more than the
// number of rows. In the case with drinks, half off the open 110 leaves 55; with 110 and 60 paid
// before, the total is 225, and 340 - 225 gives the discount of 115. The VAT is 5 + 10 + 10 = 25,
// as the drinks carry twenty percent. In the case of the phone payment, 50, 20 and 30 hold 4.55,
// 1.82 and 2.73, so 9.1 is a sum of rounded parts; 100 taken at once would give 9.09.
it.each([
  ['nothing paid yet', { items: two }, null, { total: 100 }],
  [
    'a guest paid by phone',
    { items: two, total_price: 70, online_pays: [{ amount: 30 }] },
    null,
    { total: 100, previousPayments: 30, onlinePayments: 30, remaining: 70 },
  ],
  [
    'one line was paid before',
    { items: [two[0], { ...two[1], is_paid: true }] },
    paid('partial', 50),
    { items: [{}, {}], subtotal: 100, total: 100, previousPayments: 50, onlinePayments: 0, remaining: 50 },
  ],
  [
    'the same on a merged check, which lists only what is open',
    { items: [two[0], { ...two[1], is_paid: true }], merged: true },
    paid('partial', 50),
    { items: [{}, {}], subtotal: 100, total: 100, remaining: 50 },
  ],
  [
    'one line was paid before, and another payment was taken back',
    { items: [two[0], { ...two[1], is_paid: true }] },
    paid('partial', 50, 0, [{ id: 'b', kind: 'partial', total: 50, items: [], canceled: true }]),
    { subtotal: 100, total: 100, previousPayments: 50, remaining: 50 },
  ],
  [
    'one line was paid before, with ten percent off',
    { items: [two[0], { ...two[1], is_paid: true }], discount: { type: 'percent', amount: 10 } },
    paid('partial', 45),
    { subtotal: 100, discount: 10, total: 90, taxTotal: 8.18, previousPayments: 45, remaining: 45 },
  ],
  [
    'drinks were paid for with a discount, food before it, and the rest gets another one',
    {
      items: [
        { ...line, _id: 'raki', price: 120, kdv: 20, is_paid: true },
        { ...two[0], price: 110, is_paid: true },
        { ...two[1], price: 110 },
      ],
      discount: { type: 'percent', amount: 50 },
    },
    readPaymentsRecord({
      payments: [
        { id: 'a', kind: 'partial', total: 110, items: [{ product_id: 'p', price: 110 }] },
        { id: 'b', kind: 'partial', total: 60, items: [{ product_id: 'raki', price: 120 }] },
      ],
      totals: { paid_total: 170 },
    }),
    { subtotal: 340, discount: 115, total: 225, taxTotal: 25, remaining: 55 },
  ],
  [
    'what a guest had paid by phone went into a portion that was paid before',
    { items: [two[0], { ...two[1], is_paid: true }], online_pays: [{ amount: 0 }] },
    readPaymentsRecord({
      payments: [{ id: 'a', kind: 'partial', total: 20, items: [{ product_id: 'p', price: 50 }] }],
      totals: { paid_total: 50, online_total: 30 },
    }),
    { subtotal: 100, discount: 0, total: 100, taxTotal: 9.1, previousPayments: 50, remaining: 50 },
  ],
  [
    'ten percent off',
    { items: two, discount: { type: 'percent', amount: 10 } },
    null,
    { subtotal: 100, discount: 10, total: 90 },
  ],
  [
    'the same for diplomats, whose lines have lost their VAT',
    {
      items: [{ ...line, price: 100, price_orj: 110 }],
      discount: { type: 'percent', amount: 10 },
      diplomatik_discount: { type: 'diplomatik' },
    },
    null,
    { items: [{ totalPrice: 100 }], subtotal: 100, discount: 10, total: 90 },
  ],
])('adds up on the bill: %s', (_, check, payments, amounts) =>
  expect(deskBill(desk(check), payments, look)).toMatchObject(amounts),
);

it('says when the table was opened, also where the server leaves out that it means UTC', () => {
  const opened = new Date('2026-03-04T19:00:00Z');
  // JavaScript would take the text without a zone for local time, which shifts the hour wherever
  // the tests run outside UTC. The number counts milliseconds since 1970 and needs no zone.
  for (const utc_date of ['2026-03-04 19:00:00', opened.getTime()])
    expect(deskBill(desk({ items: two, utc_date }), null, look).date).toEqual(opened);
});

it('prints like lines as one, and a note in one row', () => {
  // The third line differs in price and note and still joins the row, so the total has to be 50 +
  // 50 + 60 and not three times one price.
  const items = [...two, { ...line, unique_id: 'c', note: ' | az\n| pişmiş', price: 60 }];
  const bill = deskBill(desk({ items }), null, { ...look, sameProductMerge: true });
  expect(bill.items).toMatchObject([{ qty: 3, totalPrice: 160, note: 'az | pişmiş' }]);
});

it('says on an English bill what was left out, on a line of its own', () => {
  setReceiptLanguage(english.RECEIPT, 'en-US');
  // The language outlives the bill it was set for. Put back this way, it does not reach later
  // tests even when an expectation here fails.
  onTestFinished(() => setReceiptLanguage());
  // Both lines end up in one row, but each note is read by itself. The labels at the start of the
  // first become rows of their own; in the second a separator comes before the label, so it stays
  // plain note text.
  const notes = ['Porsiyon: Duble Cikarilacaklar: Onion | hot', ' | Porsiyon: x'];
  const items = notes.map((note, i) => ({ ...line, unique_id: `${i}`, note }));
  const paper = readPaper(
    buildReceiptBytes(deskBill(desk({ items }), null, { ...look, sameProductMerge: true })),
  );
  expect(paper).toMatch(
    /2 x Pide.*\n│ {2}WITHOUT: Onion .*\n│ {2}PORTION: Duble .*\n│ {2}hot \| Porsiyon: x /,
  );
});

// The last case has nothing but a paid status, which is not enough for a block. The pickup time
// shows that hours are printed three ahead of UTC.
it.each([
  [
    { is_trendyol: true, trendyol: { orderCode: '7', address: { pinCode: '12', city: 'Muğla' } } },
    ['7 - 12', 'Muğla'],
  ],
  [{ deliveryhero: { code: 'ab', expeditionType: 'pickup' } }, ['ab', 'GEL-AL SIPARISI']],
  [
    { deliveryhero: { expeditionType: 'delivery', delivery: { riderPickupTime: '2026-03-04T19:00:00Z' } } },
    ['VALE SIPARISI', '04.03.2026 22:00:00'],
  ],
  [{ online_platform: 'fuudy', fuudy: { id: 9, address: { address: 'Moda Cad. 3' } } }, ['Moda Cad. 3']],
  [{ deliveryhero: { payment: { status: 'paid' } } }, []],
])('tells the rider what the platform knows', (fields, words) => {
  const order = receiptOnlineOrder(desk({ items: two }, { notification_id: 'n', ...fields }), false, null);
  for (const word of words) expect(JSON.stringify(order)).toContain(word);
  // An empty list of words leaves the loop above without a check, so this line alone proves that
  // such a desk gets no block at all.
  expect(!!order).toBe(words.length > 0);
});

/**
 * Takes the first room's first desk with status 2 and selects it, as the services expect a desk
 * they have loaded themselves. Without such a desk the test fails here.
 */
async function openDesk(bed: ServerBed): Promise<Desk> {
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  return (await TestBed.inject(TableService).setSelectedTable(
    desks.find(({ status }) => status === 2)!._id,
  ))!;
}

it('prints the check on the printer at the till, as often as the business wants it', async () => {
  const bed = await serverBed();
  bed.set({ how_many_bill: 2 });
  const open = await openDesk(bed);
  expect(await TestBed.inject(BillPrinting).printTest(open)).toBe(true);
  const papers = await bed.papers();
  // Comparing the whole list also catches a copy too many or one sent to another printer.
  expect(papers.map(({ printer }) => printer)).toEqual(['Adisyon', 'Adisyon']);
  expect(papers[0].text).toContain(open.name);
});

it('prints no empty check for a table that was paid elsewhere meanwhile', async () => {
  const bed = await serverBed();
  const open = await openDesk(bed);
  // `open` was read before this payment and still holds its dishes, so the printing cannot learn
  // from it that the check is gone.
  await bed.ask('/table/pay_all', { desk_id: open._id, pays: { 0: open.adisyon.total_price } });
  expect(await TestBed.inject(BillPrinting).printTest(open)).toBe(false);
  expect(await bed.papers()).toEqual([]);
  expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.RECEIPT_CLOSED_MEANWHILE']);
});

it('calls no order unsent whose discount alone was not saved', async () => {
  const bed = await serverBed();
  const open = await openDesk(bed);
  const { unique_id } = TestBed.inject(BasketService).addToBasket({ _id: 'tea', name: 'Çay', price: 50 });
  // Only the saving of the discount fails; the order itself still goes to the server.
  vi.spyOn(TestBed.inject(CheckDiscount), 'persistAfterOrder').mockResolvedValue(false);
  expect(await TestBed.inject(BillPrinting).printTest(open)).toBe(false);
  // Asks for the table anew, since `open` dates from before the order. The id given by the basket
  // shows that the last line is the one just sent.
  const now = await TestBed.inject(TableService).getTable(open._id);
  expect(now!.adisyon.items.at(-1)).toMatchObject({ unique_id });
  expect(bed.toasts).toContain('ORDERS_V2.ALERTS.DISCOUNT_SAVE_FAILED');
  expect(bed.toasts).not.toContain('ORDERS_V2.ALERTS.ORDER_SUBMIT_FAILED');
});

it('says what is left to collect for a dish that was added to an order paid at its platform', async () => {
  const bed = await serverBed();
  const { _id } = await bed.control<Desk>('platforms/order', { order: [[1, 'Ayran']] });
  await bed.ask('/order/items', { desk_id: _id, items: [{ ...line, unique_id: 'a' }] });
  // The desk is selected only after the dish was added, so that it holds both: 75 paid at the
  // platform and 50 still open.
  await TestBed.inject(BillPrinting).printTest((await TestBed.inject(TableService).setSelectedTable(_id))!);
  const [{ text }] = await bed.papers();
  // `[^]*` also runs across line breaks, so other rows may stand in between, but the order of
  // these four is fixed.
  expect(text).toMatch(/TOPLAM +125\.00[^]*ONLINE +-75\.00[^]*KALAN +50\.00[^]*TAHSIL EDILECEK/);
});

it('says the number that the terminal has given the check', async () => {
  const bed = await serverBed();
  bed.set({ receipt_show_pos_no: true });
  const open = await openDesk(bed);
  const bill = TestBed.inject(BillPrinting).build(
    { ...open, adisyon: { ...open.adisyon, tsm_no: 'T4711' } },
    null,
  );
  // Printer commands are not valid UTF-8. Latin-1 gives every byte a character and leaves ASCII
  // such as this number readable.
  expect(new TextDecoder('latin1').decode(bill)).toContain('T4711');
});
