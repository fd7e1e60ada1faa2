/*
 * Plays sales from Checkout.pay through a simulated payment device to the books, and compares what
 * was asked, charged, booked and left unsettled. A test usually orders a check, installs a cashier
 * who answers the questions, gives the device its trouble, pays, and reads the ledger. Many pay
 * twice: the first time with answers that leave the sale open, the second time to see how it is
 * settled. The server bed and the list of free desks are shared by the helpers and set up anew
 * before each test.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { Desk } from '../../checks/desk';
import { getPartialPayableUnitItems } from '../../checks/payable-units';
import { Translations } from '../../core/languages/translations';
import { pauseFor } from '../../core/requests/pause-for';
import { RestSettings } from '../../core/session/session-records';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { Checkout } from '../checkout';
import { PendingPayments } from '../stored-payments/pending-payments';
import { ArmedInvoice } from '../invoice/armed-invoice';
import { PaysList, PaysMap } from '../payment';
import { Answers, honestCashier } from './testing/honest-cashier';

let bed: ServerBed;
let free: Desk[];

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Besides keeping the output quiet, this mock is read by said(), which picks the refusals out of
  // its calls.
  vi.spyOn(console, 'warn').mockReturnValue();
  bed = await serverBed();
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  free = desks.filter(({ status }) => status === 0);
  // The app gets the settings that belong to the device just switched on, so this has to come
  // before a test pays.
  const { settings } = await device({ on: true, guest: 'pays' });
  bed.set(settings);
});

/**
 * Callers pass just what they want changed, such as the trouble or how the guest behaves, and
 * count on the device staying switched on.
 */
const device = (change: object) => bed.control<{ settings: RestSettings }>('devices/ingenico', change);

const create = ({ _id }: Desk, price = 100) => {
  const items = [{ name: 'Pide', price, kdv: 10, count: 1, _id: 'pide', unique_id: _id }];
  return bed.ask('/order/create', { desk_id: _id, items });
};

/**
 * Selecting the table after the check was created gives back a desk that carries the check; the
 * desk from the list of free ones was read before it existed.
 */
async function order(desk: Desk, price = 100): Promise<Desk> {
  await create(desk, price);
  return (await TestBed.inject(TableService).setSelectedTable(desk._id))!;
}

/**
 * The map holds one sum for each method, so two cards of 30 and 70 both end up as { 1: 100 }.
 * Where the single payments matter, paysList carries them in their order. Waiting and polling run
 * on fast time.
 */
const pay = (desk: Desk, pays: PaysMap = { 1: 100 }, paysList?: PaysList, sum = 100) =>
  whileTimeFlies(
    () =>
      TestBed.inject(Checkout).pay(desk, {
        from: 'quick',
        pays,
        paysList,
        sum,
        part: null,
        accountId: '',
      }),
    200,
  );

/**
 * Charges are what went through the device, cash included, and a voided one stays in the list with
 * its flag. Bookings are what the server wrote down for a table. The tests compare the two because
 * either can happen without the other.
 */
interface Ledger {
  charges: { amount: number; isVoided: boolean }[];
  bookings: { desk_id: string; pays: PaysMap }[];
}
const ledger = () => bed.control<Ledger>('ledger');
/** In toasts, and in the one that follows a sale. */
const said = () => [
  ...vi
    .mocked(console.warn)
    .mock.calls.filter(([about]) => about === '[Odeme] cihazda ödeme olmadı:')
    .map((call) => call[2]),
  ...bed.toasts.map((text) => text.split('.').at(-1)),
];
/**
 * Sales still written down on this till. Zero means that nobody will be asked about them again.
 */
const unsettled = () => TestBed.inject(PendingPayments).list().length;

const twoCards: PaysList = [
  [1, 30],
  [1, 70],
];

/**
 * One row of the table below: the trouble, the answers, and everything that must have come of it.
 * A question is named by the key of its yes button, and the window for the rest of a receipt by
 * "resume".
 */
interface Case {
  trouble?: string;
  guest?: string;
  paysList?: PaysList;
  /**
   * Replaces the cashier's own answer to the questions named here; the others are still answered
   * as the cashier sees fit.
   */
  answers?: Answers;
  /** What the person was asked, in order. */
  asked: string[];
  /** What the device has taken, and what the books say of it. */
  charged: number;
  /**
   * Left out when nothing may be booked. The test then also expects pay to resolve to false.
   */
  booked?: PaysMap;
  /**
   * Toasts are cut down to what follows their last dot, while console texts stay whole. That is
   * why the refused card shows two full keys and the others a short one. Left out means that
   * nothing may be said.
   */
  said?: string[];
  /** The sale stays written down, for whoever pays this table next. */
  isOpen?: boolean;
}

/**
 * A pressed no, which differs from null, where nobody answered. After no the paper question goes
 * on to giveUp; after null the sale is postponed and stays written down.
 */
const no = () => false;
/**
 * Two cards show the sums: of 100 the first takes 30 and the second is refused, so the window asks
 * for 100 - 30 = 70. Paid in cash, that gives 100 charged and { 0: 70, 1: 30 } booked. With null
 * instead, 30 stays charged, nothing is booked and the sale stays open. In the case without a new
 * roll the receipt can't be taken back although somebody said yes, so the full 100 is booked all
 * the same.
 */
const cases: Record<string, Case> = {
  'all is well': { asked: [], charged: 100, booked: { 1: 100 } },
  'the bank refuses the card': {
    guest: 'refused',
    asked: [],
    charged: 0,
    said: ['ORDERS_V2.INGENICO.NOT_CHARGED · ORDERS_V2.INGENICO.RECEIPT_VOIDED'],
  },
  'the guest walks away, and the receipt cannot be voided at first': {
    guest: 'leaves',
    trouble: 'keeps receipts',
    answers: { LEFT_OPEN_RETRY: () => device({ trouble: 'none' }) },
    asked: ['LEFT_OPEN_RETRY'],
    charged: 0,
    said: ['RECEIPT_VOIDED'],
  },
  'the second card is refused, and the rest is paid in cash': {
    trouble: 'refuses the second card',
    paysList: twoCards,
    answers: { resume: ({ request }) => [[0, request!.remaining]] },
    asked: ['resume'],
    charged: 100,
    booked: { 0: 70, 1: 30 },
  },
  'the second card is refused, and the rest has to wait': {
    trouble: 'refuses the second card',
    paysList: twoCards,
    answers: { resume: () => null },
    asked: ['resume'],
    charged: 30,
    said: ['RECEIPT_PAID_PARTLY'],
    isOpen: true,
  },
  'there is a new roll for the receipt': {
    trouble: 'out of paper',
    asked: ['PAPER_OUT_CONTINUE'],
    charged: 100,
    booked: { 1: 100 },
  },
  'there is no new roll, and the paid receipt cannot be taken back': {
    trouble: 'out of paper',
    answers: { PAPER_OUT_CONTINUE: no },
    asked: ['PAPER_OUT_CONTINUE', 'PAPER_OUT_CANCEL'],
    charged: 100,
    booked: { 1: 100 },
    said: ['LEFT_OPEN_PAID_NOW'],
  },
  'the question about the paper goes by itself': {
    trouble: 'out of paper',
    answers: { PAPER_OUT_CONTINUE: () => null },
    asked: ['PAPER_OUT_CONTINUE'],
    charged: 100,
    said: ['RESULT_UNKNOWN'],
    isOpen: true,
  },
  'the answer is lost, and the receipt came out': {
    trouble: 'charges without an answer',
    asked: ['NO_OPEN_RECEIPT_YES'],
    charged: 100,
    booked: { 1: 100 },
  },
  'the answer is lost, and nobody looks for the receipt': {
    trouble: 'charges without an answer',
    answers: { NO_OPEN_RECEIPT_YES: () => null },
    asked: ['NO_OPEN_RECEIPT_YES'],
    charged: 100,
    said: ['RESULT_UNKNOWN'],
    isOpen: true,
  },
  'the bridge falls over between two cards': {
    trouble: 'restarts',
    paysList: twoCards,
    asked: ['resume'],
    charged: 100,
    booked: { 1: 100 },
  },
  'the bridge falls over while the device asks for the card': {
    trouble: 'restarts while it asks',
    asked: ['LEFT_OPEN_OK'],
    charged: 0,
    isOpen: true,
  },
  'somebody works on the device itself': {
    trouble: 'busy',
    asked: [],
    charged: 0,
    said: ['PRECHECK_NO_ANSWER'],
  },
  'the bridge is off': {
    trouble: 'bridge is off',
    asked: [],
    charged: 0,
    said: ['BRIDGE_UNREACHABLE_NOT_SENT'],
  },
};

it.each(Object.entries(cases))('%s', async (_, { trouble = 'none', guest = 'pays', ...one }) => {
  const desk = await order(free[0]);
  const asked = honestCashier(bed, one.answers);
  // The trouble starts after the check exists and the cashier is in place, so it meets nothing but
  // the payment.
  await device({ trouble, guest });
  expect(await pay(desk, { 1: 100 }, one.paysList)).toBe(!!one.booked);
  const { charges, bookings } = await ledger();
  // The sum counts voided charges too, so a charge of 0 means that no money ever moved, not that
  // it was given back. The whole outcome is compared at once, which shows on a failure how the
  // parts belong together.
  expect({
    asked,
    charged: charges.reduce((sum, { amount }) => sum + amount, 0),
    booked: bookings[0]?.pays,
    said: said(),
    isOpen: unsettled() > 0,
  }).toEqual({
    asked: one.asked,
    charged: one.charged,
    booked: one.booked,
    said: one.said ?? [],
    isOpen: !!one.isOpen,
  });
});

it('says that the rest is still to be paid until it is', async () => {
  const desk = await order(free[0]);
  // The cashier reads this variable when the question comes, so changing it later changes the
  // answer without installing a new cashier.
  let rest: PaysList | null = null;
  honestCashier(bed, { resume: () => rest });
  await device({ trouble: 'refuses the second card' });
  expect(await pay(desk, { 1: 100 }, twoCards)).toBe(false);
  expect(bed.lastingToasts()).toEqual(['ORDERS_V2.INGENICO.RECEIPT_PAID_PARTLY']);
  // Stored in the unit of the sale and not in the minor units of the receipt: payRest converts
  // before it writes the sum down.
  expect(TestBed.inject(PendingPayments).list()[0].charged).toBe(30);
  rest = [[0, 70]];
  // This asks for 100 again, but the earlier sale is settled first: 70 is paid on its receipt, and
  // that ends this payment too. The lasting notice has to go with it.
  expect(await pay(desk)).toBe(true);
  expect(bed.lastingToasts()).toEqual([]);
});

it('finds out about a refused card also while another till looks at the device', async () => {
  const desk = await order(free[0]);
  const asked = honestCashier(bed);
  await device({ guest: 'refused' });
  // The error comes with HTTP status 200, so it shows only in the body. The first look is let
  // through and the next two find the device busy; reading has to go on after them until the
  // receipt tells about the refusal.
  const busy = { status: false, errcode: 61503 };
  await bed.control('faults', { path: '/has_handle', after: 1, times: 2, status: 200, body: busy });
  expect(await pay(desk)).toBe(false);
  expect([asked, unsettled()]).toEqual([[], 0]);
});

it.each<[string, number, string, boolean]>([
  ['has nothing to show before a sale', 5001, 'pays', true],
  ['says that no receipt was begun after a refused card', 2358, 'refused', false],
])('believes a device that answers with an error: it %s', async (_, errcode, guest, isPaid) => {
  const desk = await order(free[0]);
  const asked = honestCashier(bed);
  await device({ guest });
  // One error is enough for the look before the sale, which then has to go through. After a
  // refused card the error has to last through the repeated looks, and still nobody may be asked
  // and nothing may stay open.
  const times = isPaid ? 1 : 9;
  const body = { status: false, errcode };
  await bed.control('faults', { path: '/has_handle', times, status: 200, body });
  expect(await pay(desk)).toBe(isPaid);
  expect([asked, unsettled()]).toEqual([[], 0]);
});

it('sells a part of a check, and leaves the rest open', async () => {
  const desk = await order(free[0]);
  const items = [{ name: 'Su', price: 20, kdv: 10, count: 2, _id: 'su', unique_id: 'su' }];
  await bed.ask('/order/items', { desk_id: desk._id, items });
  // The water was added after the desk was read, so the table is selected again; the older desk
  // knows nothing of the units to choose from.
  const now = (await TestBed.inject(TableService).setSelectedTable(desk._id))!;
  honestCashier(bed);
  const unit = getPartialPayableUnitItems(now.adisyon).find(({ amount }) => amount === 20)!;
  const part = { selectionKeys: [unit.selectionKey], remaining: null, discount: null };
  const payment = { from: 'dialog', pays: { 1: 20 }, sum: 20, part, accountId: '' } as const;
  expect(await whileTimeFlies(() => TestBed.inject(Checkout).pay(now, payment), 200)).toBe(true);
  expect(await ledger()).toMatchObject({ charges: [{ amount: 20 }], bookings: [{ pays: { 1: 20 } }] });
  // The check came to 100 + 2 × 20 = 140. One water was paid, so 140 - 20 = 120 is left.
  expect((await TestBed.inject(TableService).getTable(desk._id))?.adisyon.remaining_total).toBe(120);
});

it('believes the books when another till has ended the sale for which this one waits with a new roll', async () => {
  const desk = await order(free[0]);
  // Runs while this till waits at the question about the paper. The other till prints the receipt
  // with an empty list of payments, books it and leaves the event with the order number. The order
  // number comes from this till's own list, so the sale must be written down before the question
  // is asked.
  const endElsewhere = async () => {
    const [{ orderNo }] = TestBed.inject(PendingPayments).list();
    await device({ trouble: 'none' });
    await atDevice('payment_resume', []);
    const desk_id = desk._id;
    await bed.ask('/ingenico/confirm', { desk_id, order_no: orderNo, pays: { 1: 100 } });
    await bed.ask('/events', { action: 'desk.pay_all', user: 'Can', desk_id, data: { order_no: orderNo } });
    return true;
  };
  const asked = honestCashier(bed, { PAPER_OUT_CONTINUE: endElsewhere });
  await device({ trouble: 'out of paper' });
  expect(await pay(desk)).toBe(true);
  // The answer was to go on, but the receipt read afterwards is no longer that of this sale. So
  // paperOut asks whether it was printed instead of sending anything more to the device.
  expect(asked).toEqual(['PAPER_OUT_CONTINUE', 'NO_OPEN_RECEIPT_YES']);
  // One booking in all: the other till has made it, and this one must not add a second.
  expect([(await ledger()).bookings.length, unsettled(), said()]).toEqual([1, 0, []]);
});

it('uses up an invoice with the money, also when the server does not hear of it yet', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const desk = await order(free[0]);
  const invoices = TestBed.inject(ArmedInvoice);
  const invoice = { source: 1, no: '', date: '2026-01-31', irsaliye: false, vkNo: '1234567890' };
  // Answers just the next window, the one for the invoice. The cashier installed below deals with
  // the questions of the sale.
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValueOnce({ invoice } as never);
  await invoices.openInvoiceModal();
  expect(invoices.buyer()).toBe('123 456 78 90');
  honestCashier(bed);
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  // The card is charged but the server refuses each confirmation, so pay gives false and the sale
  // stays written down. The invoice has to be gone even so, or the next guest's sale would carry
  // this buyer.
  await bed.control('faults', { method: 'POST', path: '/ingenico/confirm', kind: 'refuse', times: 99 });
  expect(await pay(desk)).toBe(false);
  expect([unsettled(), invoices.buyer()]).toEqual([1, null]);
});

it('offers no campus for the rest of a receipt: nobody there would take a meal right', async () => {
  bed.set({ kampo: true });
  let offered: string[] = [];
  // Notes what the window was offered and then leaves the rest unpaid, since the list is all this
  // test needs.
  const resume: Answers[string] = ({ request }) => {
    offered = request!.methods.map(({ key }) => key);
    return null;
  };
  const desk = await order(free[0]);
  honestCashier(bed, { resume });
  await device({ trouble: 'refuses the second card' });
  await pay(desk, { 1: 100 }, twoCards);
  // Guards the next line: the list starts empty, and without a method that must be there the test
  // would also pass if nobody was ever asked.
  expect(offered).toContain('kredi');
  expect(offered).not.toContain('kampo');
});

/** What another till, or somebody at the device, does with the receipt of this till's first sale. */
async function atDevice(endpoint: string, payments?: object[]): Promise<void> {
  // The address is taken from the first stored sale, so this works only while one is written down.
  const [{ terminal }] = TestBed.inject(PendingPayments).list();
  // An empty list still makes a POST, which prints a receipt that is fully paid. Without a list
  // the request is a plain GET, as for void_all.
  const how = payments && { method: 'POST', body: JSON.stringify({ payments }) };
  await fetch(`http://${terminal['ip']}/${endpoint}?device=${terminal['device']}`, how);
}

const card = (amount: number) => [{ payment: 'CARD', amount }];

/**
 * A cashier who puts everything off. Null leaves the sale written down, which is how these tests
 * get an earlier sale to settle.
 */
const later: Answers = {
  resume: () => null,
  PAPER_OUT_CONTINUE: () => null,
  NO_OPEN_RECEIPT_YES: () => null,
};

it.each<[string, Partial<Case>, string[]]>([
  ['a receipt that came out', { trouble: 'charges without an answer' }, ['NO_OPEN_RECEIPT_YES']],
  ['a receipt on which nothing was paid', { trouble: 'restarts while it asks' }, ['OPEN_RECEIPT_VOID']],
  [
    'a receipt on which a guest pays while somebody is asked whether to void it',
    {
      trouble: 'restarts while it asks',
      answers: { OPEN_RECEIPT_VOID: () => atDevice('payment_resume', card(40)).then(() => true) },
    },
    ['OPEN_RECEIPT_VOID', 'resume'],
  ],
  ['a receipt that waits for paper', { trouble: 'out of paper' }, []],
  ['a receipt that is paid in part', { trouble: 'refuses the second card', paysList: twoCards }, ['resume']],
])(
  'settles an earlier sale before the table is paid again: %s',
  async (_, { trouble, paysList, answers }, questions) => {
    const desk = await order(free[0]);
    honestCashier(bed, later);
    await device({ trouble });
    // The first payment must leave the sale open, or the second would have nothing to settle.
    expect(await pay(desk, { 1: 100 }, paysList)).toBe(false);
    await device({ trouble: 'none' });
    const asked = honestCashier(bed, answers);
    expect(await pay(desk)).toBe(true);
    const { charges, bookings } = await ledger();
    // The total shows that the guest pays once. Where 40 is paid during the question about
    // voiding, the new reading differs from the old one, so nothing is voided; the window asks for
    // the other 60, and 40 + 60 = 100.
    expect([asked, charges.reduce((sum, { amount }) => sum + amount, 0)]).toEqual([questions, 100]);
    expect([bookings.map(({ pays }) => pays), unsettled()]).toEqual([[{ 1: 100 }], 0]);
  },
);

it.each<[string, Partial<Case>, string[], Partial<Ledger>]>([
  [
    'prints the paid receipt of another table, and books it',
    { trouble: 'out of paper' },
    ['PAID_RECEIPT_FINALIZE'],
    { bookings: [{ pays: { 1: 100 } }, { pays: { 1: 100 } }] },
  ],
  [
    'takes back the receipt of another table that is paid in part',
    { trouble: 'refuses the second card', paysList: twoCards },
    ['OPEN_RECEIPT_VOID'],
    { bookings: [{ pays: { 1: 100 } }], charges: [{ isVoided: true }, { isVoided: false }] },
  ],
] as never)('%s before it sells', async (_, { trouble, paysList }, questions, books) => {
  const [first, second] = [await order(free[0]), free[1]];
  honestCashier(bed, later);
  await device({ trouble });
  await pay(first, { 1: 100 }, paysList);
  await device({ trouble: 'none' });
  const asked = honestCashier(bed);
  // The second check is ordered only now, when the receipt of the first table already stands in
  // the way on the device.
  expect(await pay(await order(second))).toBe(true);
  expect(asked).toEqual(questions);
  // Fields that aren't named are ignored, but the lists must have the same length, so one charge
  // or booking too many fails the test.
  expect([await ledger(), unsettled()]).toMatchObject([books, 0]);
});

// Each row gives what happens during the question, the questions asked, the void flag of each
// charge in order, and what is said. The first 30 is always there. With 20 more paid meanwhile,
// the flags are true, true for 30 and 20, and false for the 100 of the second table. A single flag
// means that the second table was not charged at all.
it.each<[string, () => Promise<unknown>, string[], boolean[], string[]]>([
  ['says whose money has to go back', async () => null, ['OPEN_RECEIPT_VOID'], [true, false], ['GIVE_BACK']],
  [
    'asks anew when more was paid on it meanwhile',
    () => atDevice('payment_resume', card(20)),
    ['OPEN_RECEIPT_VOID', 'OPEN_RECEIPT_VOID'],
    [true, true, false],
    ['GIVE_BACK'],
  ],
  [
    'prints it when all was paid meanwhile',
    async () => {
      // The 70 completes the receipt, as 30 + 70 = 100. Without paper it is paid but can't come
      // out, so it is still open when the second till reads it again; the paper is back before
      // that.
      await device({ trouble: 'out of paper' });
      await atDevice('payment_resume', card(70));
      await device({ trouble: 'none' });
    },
    ['OPEN_RECEIPT_VOID', 'PAID_RECEIPT_FINALIZE'],
    [false, false, false],
    ['PAID_RECEIPT_CLOSED'],
  ],
  [
    'asks for no money when another till has voided it meanwhile',
    () => atDevice('void_all'),
    ['OPEN_RECEIPT_VOID'],
    [true, false],
    [],
  ],
  [
    'voids nothing while the device does not answer',
    () => bed.control('faults', { path: '/has_handle', kind: 'refuse', times: 9 }),
    ['OPEN_RECEIPT_VOID'],
    [false],
    ['PRECHECK_NO_ANSWER'],
  ],
  [
    'says it also when nobody hears that it is void',
    () => bed.control('faults', { path: '/void_all', kind: 'lose-answer' }),
    ['OPEN_RECEIPT_VOID'],
    [true, false],
    ['GIVE_BACK'],
  ],
])('has the half paid receipt of another table: %s', async (_, happens, questions, voided, words) => {
  const [first, second] = [await order(free[0]), free[1]];
  honestCashier(bed, later);
  await device({ trouble: 'refuses the second card' });
  await pay(first, { 1: 100 }, twoCards);
  await device({ trouble: 'none' });
  // The first payment has left its own notice, which would otherwise be counted among the words of
  // the second.
  bed.toasts.length = 0;
  // The toasts keep just the key. The values put into the text show here, and they must name the
  // table whose money goes back, not the one that is paying.
  const translate = vi.spyOn(TestBed.inject(Translations), 'text');
  let isFirst = true;
  const meanwhile = async () => {
    // Happens during the first question only. If it came again with the second one, the reading
    // would change each time and the question would never fit the receipt.
    if (isFirst) await happens();
    isFirst = false;
    return true;
  };
  const asked = honestCashier(bed, { OPEN_RECEIPT_VOID: meanwhile });
  await pay(await order(second));
  expect([asked, said()]).toEqual([questions, words]);
  expect((await ledger()).charges.map(({ isVoided }) => isVoided)).toEqual(voided);
  if (words.includes('GIVE_BACK'))
    expect(translate).toHaveBeenCalledWith(
      'ORDERS_V2.INGENICO.GIVE_BACK',
      expect.objectContaining({ desk: first.name }),
    );
});

it.each<[string, () => Promise<unknown>, string, string[]]>([
  [
    'says that its half paid receipt is gone, and whose money may have to go back',
    () => atDevice('void_all'),
    'RECEIPT_GONE',
    ['ORDERS_V2.INGENICO.VOIDED_ELSEWHERE'],
  ],
  [
    'changes nothing while the device does not answer',
    () => device({ trouble: 'bridge is off' }),
    'RECEIPT_PAID_PARTLY',
    [],
  ],
])('%s', async (_, happens, words, next) => {
  honestCashier(bed, later);
  await device({ trouble: 'refuses the second card' });
  const desk = await order(free[0]);
  await pay(desk, { 1: 100 }, twoCards);
  await happens();
  // Being back online makes the till look after its stored sales by itself, without a payment. The
  // pause gives it time to do so before the notices are read.
  await whileTimeFlies(async () => {
    TestBed.inject(PendingPayments).backOnline();
    await pauseFor(20_000);
  });
  // The list is compared as a whole, so the new notice has to replace the one about the part
  // payment and not stand beside it.
  expect(bed.lastingToasts()).toEqual([`ORDERS_V2.INGENICO.${words}`]);
  honestCashier(bed);
  await device({ trouble: 'none' });
  // Where the receipt was voided, the cashier finds no paper and says no. As 30 is stored as
  // charged, askWhetherPrinted warns that this money may have to go back. In the other case the
  // rest is simply paid, and no notice remains.
  await pay(desk);
  expect(bed.lastingToasts()).toEqual(next);
});

it('books the paid receipt of another table also when nobody hears that it was printed', async () => {
  const [first, second] = [await order(free[0]), free[1]];
  honestCashier(bed, later);
  await device({ trouble: 'out of paper' });
  await pay(first);
  await device({ trouble: 'none' });
  honestCashier(bed);
  await bed.control('faults', { method: 'POST', path: '/payment_resume', kind: 'lose-answer' });
  // The answer to the printing got lost, so the second table isn't sold anything yet. The first
  // one is booked afterwards, when the till looks again.
  expect(await pay(await order(second))).toBe(false);
  await whileTimeFlies(async () => {
    TestBed.inject(PendingPayments).backOnline();
    await pauseFor(20_000);
  });
  expect([(await ledger()).bookings.map(({ desk_id }) => desk_id), unsettled()]).toEqual([[first._id], 0]);
});

it('books the paid part of a check of which this till knows nothing, and leaves the rest open', async () => {
  const desk = await order(free[0]);
  const items = [{ name: 'Su', price: 20, kdv: 10, count: 1, _id: 'su', unique_id: 'su' }];
  await bed.ask('/order/items', { desk_id: desk._id, items });
  const now = (await TestBed.inject(TableService).setSelectedTable(desk._id))!;
  const unit = getPartialPayableUnitItems(now.adisyon).find(({ amount }) => amount === 20)!;
  const part = { selectionKeys: [unit.selectionKey], remaining: null, discount: null };
  honestCashier(bed, later);
  await device({ trouble: 'out of paper' });
  const payment = { from: 'dialog', pays: { 1: 20 }, sum: 20, part, accountId: '' } as const;
  expect(await whileTimeFlies(() => TestBed.inject(Checkout).pay(now, payment), 200)).toBe(false);
  const sales = TestBed.inject(PendingPayments);
  // Forgetting the sale puts this till in the place of one that never knew of it: the device holds
  // a paid receipt, and nothing stored here explains it.
  sales.remove(sales.list()[0].orderNo);
  await device({ trouble: 'none' });
  honestCashier(bed);
  // The check stood at 120, but 20 of it is on the receipt and is booked first. That leaves 100,
  // so a payment of 120 no longer fits and is turned down; the next one, over 100, goes through.
  expect(await pay(now, { 1: 120 }, undefined, 120)).toBe(false);
  expect(said().at(-1)).toBe('SUM_CHANGED');
  expect(await pay(now)).toBe(true);
  expect((await ledger()).bookings.map(({ pays }) => pays)).toEqual([{ 1: 20 }, { 1: 100 }]);
});

it('prints the paid receipt of guests who have gone, and lets the next ones at their table pay', async () => {
  // Saying no to a new roll leaves a receipt on the device that is paid and booked but not
  // printed. It must not be booked a second time when it is printed later.
  honestCashier(bed, { PAPER_OUT_CONTINUE: no });
  await device({ trouble: 'out of paper' });
  expect(await pay(await order(free[0]))).toBe(true);
  await device({ trouble: 'none' });
  const asked = honestCashier(bed);
  expect(await pay(await order(free[0], 60), { 1: 60 }, undefined, 60)).toBe(true);
  expect(asked).toEqual(['PAID_RECEIPT_FINALIZE']);
  const { charges, bookings } = await ledger();
  // The new guests are charged their own 60 and nothing of the 100 before, although they sit at
  // the same table.
  expect(charges.map(({ amount }) => amount)).toEqual([100, 60]);
  expect(bookings.map(({ pays }) => pays)).toEqual([{ 1: 100 }, { 1: 60 }]);
});

describe('the paid receipt of a table about which this till has stored nothing', () => {
  /** Paid without paper, by another till. */
  async function leave(desk: Desk): Promise<void> {
    honestCashier(bed, later);
    await device({ trouble: 'out of paper' });
    expect(await pay(desk)).toBe(false);
    const sales = TestBed.inject(PendingPayments);
    // From here on the receipt on the device is the only trace of the sale.
    sales.remove(sales.list()[0].orderNo);
    await device({ trouble: 'none' });
  }
  /** A colleague closes the table from its tile, and others sit down there. */
  async function changeGuests(desk: Desk): Promise<true> {
    await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 1: 100 } });
    // Sets the new check clearly apart in time from the paid one. It needs fast time around it,
    // which the callers provide.
    await pauseFor(90_000);
    await create(desk);
    return true;
  }
  const nobody = async () => true;

  // The functions run before the second table pays and during the first question. The numbers are
  // how often the question comes, and how many items the first table has at the end: 0 for a
  // closed check, 1 for that of the next guests.
  it.each([
    ['closes it while its guests sit there', nobody, nobody, 1, 0],
    ['leaves the next guests their check', changeGuests, nobody, 1, 1],
    ['asks anew when they sit down meanwhile', nobody, changeGuests, 2, 1],
  ])('%s', async (_, before, meanwhile, questions, open) => {
    const desk = await order(free[0]);
    await leave(desk);
    await whileTimeFlies(() => before(desk), 200);
    // Only the first question brings the change of guests; a repeated one gets a plain yes.
    const answer = vi.fn(nobody).mockImplementationOnce(() => meanwhile(desk));
    const asked = honestCashier(bed, { PAID_RECEIPT_FINALIZE: answer });
    expect(await pay(await order(free[1]))).toBe(true);
    expect(asked).toEqual(Array(questions).fill('PAID_RECEIPT_FINALIZE'));
    const now = await TestBed.inject(TableService).getTable(desk._id);
    // Two bookings in each case, one for each paid check. Where a colleague has closed the table,
    // that booking counts, and printing the receipt must not add another or touch the new check.
    expect([(await ledger()).bookings.length, now?.adisyon.items.length]).toEqual([2, open]);
  });

  it('closes the check of a shop, which opened only once the terminal was free', async () => {
    honestCashier(bed, later);
    await device({ trouble: 'refuses the second card' });
    await pay(await order(free[0]), { 1: 100 }, twoCards);
    const desk = (await TestBed.inject(TableService).setSelectedTable(free[1]._id))!;
    // The goods are only in the basket, with no check on the server yet.
    TestBed.inject(BasketService).addToBasket({ _id: 'krem', name: 'Krem', price: 100 });
    await device({ trouble: 'out of paper' });
    // The yes comes late, so the terminal is busy with the receipt of the first table for a while
    // and the check of the shop opens well after its payment was begun.
    const thinks = () => pauseFor(90_000).then(() => true);
    honestCashier(bed, { ...later, OPEN_RECEIPT_VOID: thinks });
    expect(await pay(desk)).toBe(false);
    const sales = TestBed.inject(PendingPayments);
    // All stored sales are forgotten, so the shop's paid receipt must find its check without them.
    sales.list().forEach(({ orderNo }) => sales.remove(orderNo));
    await device({ trouble: 'none' });
    honestCashier(bed);
    expect(await pay(await order(free[2]))).toBe(true);
    const paid = (await ledger()).bookings.map(({ desk_id }) => desk_id);
    // The first table is missing because its half paid receipt was voided and never booked.
    expect(paid).toEqual([free[1]._id, free[2]._id]);
  });
});
