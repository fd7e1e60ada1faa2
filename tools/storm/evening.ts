import { cents, isActive, sum } from '../../local-server/checks.ts';
import { DeskStatus, type Saloon } from '../../local-server/records.ts';
import type { Business } from '../../local-server/business.ts';
import type { LocalServer } from '../../local-server/server.ts';
import { bookErrors, campusErrors } from './books.ts';
import { Orders } from './orders.ts';
import type { PrintClaims } from './guests.ts';
import type { Printers } from './printers.ts';
import type { Sight } from './till.ts';
import { money } from './agreement.ts';

/** What the business has ordered, cooked and earned since the storm began. */
export class Evening {
  private readonly server: LocalServer;
  private readonly printers: Printers;
  private readonly claims: PrintClaims;
  private readonly orders = new Orders();
  private debtBefore = 0;

  constructor(server: LocalServer, printers: Printers, claims: PrintClaims) {
    this.server = server;
    this.printers = printers;
    this.claims = claims;
  }

  get rooms(): readonly Saloon[] {
    return this.business.saloons;
  }

  /** Nobody has a table open when the tills begin. */
  begin(): void {
    const desks = () => this.rooms.flatMap((room) => room.desks);
    for (const desk of desks().filter(({ status }) => status === DeskStatus.held)) {
      desk.status = desk.adisyon?.items.some(isActive) ? DeskStatus.ordered : DeskStatus.free;
      desk.locked_by = null;
    }
    this.debtBefore = this.debt();
    this.orders.note(desks(), false);
    this.server.channel.onEvent = () => this.orders.note(desks());
  }

  /** What does not fit together, in words. What a till still has to do is no error before closing time. */
  errors(sights: readonly Sight[], told: readonly string[], isClosing: boolean): string[] {
    const waiting = isClosing ? [] : sights;
    // The kitchen begins with the money, of which people have to find out.
    const inDoubt = sights.flatMap(({ sales }) => sales.map(({ deskName }) => deskName));
    const isTold = (desk: string, dish: string) =>
      (isClosing ? sights.filter(() => inDoubt.includes(desk)) : sights).some(({ tickets }) =>
        tickets.some((one) => one.desk === desk && one.name === dish),
      ) || told.some((text) => text.includes(desk) && text.includes(dish));
    const isSettling = waiting.some(({ sales }) => sales.length > 0);
    const isToldOf = (amount: number) =>
      told.some((text) => text.includes(money(amount)) && isOfMoney.test(text));
    const isToldOfGuests = (desk: string) =>
      told.some(
        (text) => text.includes(`${desk}:`) && /(came in|was paid) by phone during the payment/.test(text),
      );
    const charges = this.server.state.charges;
    const byPhone = new Map(
      this.business.guestOrders.flatMap(({ id, items }) => items.map((line) => [line.unique_id, id])),
    );
    const timesPrinted = (lineId: string) => {
      const orderId = byPhone.get(lineId);
      return orderId === undefined ? 1 : Math.max(1, this.claims.timesOf(orderId));
    };
    return [
      ...this.orders.kitchenErrors(this.printers.tickets, isTold, timesPrinted),
      ...bookErrors({ ...this.business, charges }, this.debtBefore, {
        isSettling,
        isToldOf,
        isToldOfGuests,
      }),
      ...campusErrors(
        { ...this.business, charges },
        this.rooms.flatMap(({ desks }) => desks),
        sights.flatMap(({ meals }) => meals),
      ),
    ];
  }

  summary(): string {
    const { receipts } = this.business;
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
const isOfMoney =
  /paid twice|paid too much|could not be found out|refuses to record|not in the books|Settle the difference|give the customer|rest is still to be paid|take the payment again|before you charge again/;
