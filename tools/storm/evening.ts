/*
 * Holds what the server has recorded against what the kitchen printed, the payment devices charged
 * and the tills still owe, and puts each contradiction into words. `begin` has to run first: it
 * lets go of held tables, keeps the debt and orders found there, and listens to the server. From
 * then on every event feeds the orders, the discounts and the diary. `errors` turns what tills
 * have unfinished and what people were told into excuses, and hands these to the separate checks.
 */
import { cents, isActive, sum } from '../../local-server/checks.ts';
import { DeskStatus, type Fields, type Saloon } from '../../local-server/records.ts';
import type { Business } from '../../local-server/business.ts';
import type { LocalServer } from '../../local-server/server.ts';
import { bookErrors, campusErrors } from './books.ts';
import { inShort, type Diary } from './diary.ts';
import { Discounts } from './discounts.ts';
import { Orders } from './orders.ts';
import type { PrintClaims } from './guests.ts';
import type { Printers } from './printers.ts';
import type { Sight, Told } from './till.ts';
import { says } from './words.ts';
import { money } from './agreement.ts';

/** What the business has ordered, cooked and earned since the storm began. */
export class Evening {
  private readonly server: LocalServer;
  private readonly printers: Printers;
  private readonly claims: PrintClaims;
  private readonly diary: Diary;
  private readonly orders = new Orders();
  private readonly discounts = new Discounts();
  private debtBefore = 0;

  constructor(server: LocalServer, printers: Printers, claims: PrintClaims, diary: Diary) {
    this.server = server;
    this.printers = printers;
    this.claims = claims;
    this.diary = diary;
  }

  get rooms(): readonly Saloon[] {
    return this.business.saloons;
  }

  /** Nobody has a table open when the tills begin. */
  begin(): void {
    // A function and not a list, so that the listener below also sees tables added after the
    // start.
    const desks = () => this.rooms.flatMap((room) => room.desks);
    for (const desk of desks().filter(({ status }) => status === DeskStatus.held)) {
      // Written straight into the server's records. A check with no active line left counts as
      // free, like a table without a check.
      desk.status = desk.adisyon?.items.some(isActive) ? DeskStatus.ordered : DeskStatus.free;
      desk.locked_by = null;
    }
    // `bookErrors` takes it off the later debt: with 200 now and 250 at the end, 50 must be booked
    // on account.
    this.debtBefore = this.debt();
    this.orders.note(desks(), false);
    this.server.channel.onEvent = (event, payload) => {
      // Any event may touch several tables, so all are noted; only the diary line needs the one
      // desk that the event names, and is left out without it.
      this.orders.note(desks());
      this.discounts.note(desks());
      const { desk_id: id } = payload as Fields;
      const desk = desks().find(({ _id }) => _id === id);
      if (desk) this.diary.note('the server', `${event}: ${inShort(desk)}`);
    };
  }

  /** What does not fit together, in words. What a till still has to do is no error before closing time. */
  errors(
    sights: readonly Sight[],
    told: readonly Told[],
    takenBack: ReadonlySet<string>,
    isClosing: boolean,
  ): string[] {
    const all = sights.map(({ owed }) => owed);
    // Empty at closing time, when an unfinished sale no longer excuses the books.
    const waiting = isClosing ? [] : all;
    // The kitchen begins with the money, of which people have to find out.
    const inDoubt = all.flatMap(({ sales }) => sales.map(({ deskName }) => deskName));
    // At closing time a dish that a till still has to deal with is excused only at a desk with an
    // unfinished sale; a message naming both desk and dish excuses it at any time.
    const isTold = (desk: string, dish: string) =>
      (isClosing && !inDoubt.includes(desk) ? [] : all).some(({ dishes }) =>
        dishes.some((one) => one.desk === desk && one.name === dish),
      ) || told.some(({ text }) => isOfKitchen.test(text) && text.includes(desk) && text.includes(dish));
    // One unfinished sale at any till puts off comparing checks and devices for all desks, but not
    // the customers' accounts.
    const isSettling = waiting.some(({ sales }) => sales.length > 0);
    const isToldOf = (amount: number) =>
      told.some(({ text }) => text.includes(money(amount)) && isOfMoney.test(text));
    // Equal differences count once, as several tills may show the same message. The colon keeps
    // "Masa 1" from matching "Masa 12:". `bookErrors` adds or subtracts them: 25 and 10 also
    // explain 15.
    const toldDifferences = (desk: string) => [
      ...new Set(
        told
          .filter(({ text }) => text.includes(`${desk}:`) && isOfDifference.test(text))
          .map(({ text }) => differenceIn(text)),
      ),
    ];
    const charges = this.server.state.charges;
    const byPhone = new Map(
      this.business.guestOrders.flatMap(({ id, items }) => items.map((line) => [line.unique_id, id])),
    );
    // A line not ordered by phone may be printed once, one from a phone order as often as tills
    // claimed that order: three claims allow three, none still allows one.
    const timesPrinted = (lineId: string) => {
      const orderId = byPhone.get(lineId);
      return orderId === undefined ? 1 : Math.max(1, this.claims.timesOf(orderId));
    };
    return [
      ...this.orders.kitchenErrors(this.printers, isTold, timesPrinted),
      ...bookErrors({ ...this.business, charges }, this.debtBefore, {
        isSettling,
        isToldOf,
        toldDifferences,
        // Such a message gives no usable amount, so it excuses whatever difference the desk has.
        isToldToCompare: (desk) =>
          told.some(({ text }) => text.includes(`${desk}:`) && isOfChange.test(text)),
      }),
      ...this.discounts.errors(
        this.rooms.flatMap(({ desks }) => desks),
        (desk) => takenBack.has(desk) || told.some(({ text }) => isOfMoney.test(text) && text.includes(desk)),
      ),
      ...campusErrors(
        { ...this.business, charges },
        this.rooms.flatMap(({ desks }) => desks),
        all.flatMap(({ meals }) => meals),
      ),
    ];
  }

  summary(): string {
    const { receipts } = this.business;
    // The sum itself, which hides the imported `money` that `errors` uses to write amounts.
    const money = cents(sum(receipts.map(({ total_price }) => total_price)));
    return `${this.printers.tickets.length} tickets, ${receipts.length} payments of ${money}`;
  }

  private debt(): number {
    return sum(this.business.customers.map(({ total_debt }) => total_debt));
  }

  private get business(): Business {
    return this.server.state.businesses[0];
  }
}

/** What people are told when a till can do nothing more about money that was charged. */
const isOfMoney = says(
  'ORDERS_PAVO.PENDING_SALE_SERVICE.ADISYON_CHANGED',
  'ORDERS_PAVO.PENDING_SALE_SERVICE.CANCEL_NOT_SAVED',
  'ORDERS_PAVO.PENDING_SALE_SERVICE.NOT_VERIFIED',
  'ORDERS_PAVO.PENDING_SALE_SERVICE.PAID_BEFORE_MOVE',
  'ORDERS_PAVO.PENDING_SALE_SERVICE.PAID_FOR_OTHERS',
  'ORDERS_PAVO.PENDING_SALE_SERVICE.SAVE_FAILED',
  'ORDERS_PAVO.PENDING_SALE_SERVICE.STILL_ASKED',
  'ORDERS_V2.INGENICO.GIVE_BACK',
  'ORDERS_V2.INGENICO.IN_DOUBT',
  'ORDERS_V2.INGENICO.LEFT_OPEN_PAID_NOW',
  'ORDERS_V2.INGENICO.RECEIPT_PAID_PARTLY',
  'PAY_TOAST.PAID_MEANWHILE',
  'PAY_TOAST.TERMINAL_DIFFERS',
  'PAY_TOAST.TERMINAL_NOT_BOOKED',
);

/** More was ordered or paid while somebody took the money. */
const isOfDifference = says(
  'PAY_TOAST.MONEY_DUE_BACK',
  'PAY_TOAST.ORDERED_MEANWHILE',
  'PAY_TOAST.PAID_MEANWHILE',
  'PAY_TOAST.PAID_TOO_MUCH',
  'PAY_TOAST.TERMINAL_DIFFERS',
);

/** It was changed while somebody took the money, and nobody can reckon by how much. */
const isOfChange = says('PAY_TOAST.CHANGED_MEANWHILE');

const isOfKitchen = says('ORDERS_V2.ALERTS.ORDER_LOST', 'ORDERS_V2.ALERTS.ORDER_UNKNOWN');

/** Some messages name the difference, others what was taken and what was owed. */
function differenceIn(text: string): number {
  // Commas only group thousands: "₺1,250.50" becomes 1250.5. A single amount stands for both, and
  // a text without any gives 0.
  const [first = 0, second = first] = [...text.matchAll(/₺([\d,]+\.?\d*)/g)].map(([, sum]) =>
    Number(sum.replaceAll(',', '')),
  );
  // One amount is the difference itself; 120 taken and 95 owed give 25, in whichever order they
  // stand.
  return cents(first === second ? first : Math.abs(first - second));
}
