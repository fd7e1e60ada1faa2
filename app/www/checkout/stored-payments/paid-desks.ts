import { Injectable, effect, inject, signal } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { checkIdentity, sameCheck } from '../../checks/check-identity';
import { Retries } from '../../core/requests/retries';
import { silently } from '../../core/requests/server-calls';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { holdsLines } from '../../tables/desks/desk-farewell';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { paymentShelf } from './payment-shelf';
import { StoredPayment, isOfDebt, isOfDevice } from './stored-payment';

/** Ends the visit of a table whose payment is booked when nobody waits for that any more. */
@Injectable({ providedIn: 'root' })
export class PaidDesks {
  private readonly payments = paymentShelf();
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly tickets = inject(KitchenTickets);
  private readonly retries = inject(Retries);
  private readonly leaving = inject(DeskLeavingService);

  private readonly paid = signal<Pick<StoredPayment, 'deskId'> | null>(null);
  /** The last table whose whole check was paid here. */
  readonly last = this.paid.asReadonly();

  /** The visits in which the checks were seen here: the next guests' is another one. */
  private readonly visits = new Map<string, number>();
  private readonly bills = new Map<string, () => void>();

  constructor() {
    effect(() => {
      const desk = this.tables.selectedTable();
      const payments = this.payments.own();
      for (const map of [this.visits, this.bills])
        for (const id of map.keys()) if (!payments.some((one) => one.id === id)) map.delete(id);
      for (const { id, deskId, check } of payments)
        if (check && desk?._id === deskId && sameCheck(check, checkIdentity(desk)))
          this.visits.set(id, this.tables.visit());
    });
  }

  /** The bill was made right before the money: a paid desk has no lines any more. */
  printOnceBooked(deskId: string, print: () => void): void {
    const sale = this.payments.own().findLast((one) => one.deskId === deskId && !one.partial);
    // One of an earlier try has its own already.
    if (sale && !this.bills.has(sale.id)) this.bills.set(sale.id, print);
  }

  /** Whoever has found out that a payment stands in the books. */
  printBill(paymentId: string): void {
    this.bills.get(paymentId)?.();
    this.bills.delete(paymentId);
  }

  /** Whoever has its payment window open asks for no more. */
  notePaid(deskId: string): void {
    this.paid.set({ deskId });
  }

  async free(sale: StoredPayment): Promise<void> {
    const { id, deskId, check, partial } = sale;
    if (isOfDebt(sale)) return;
    const visit = this.visits.get(id);
    if (!partial) this.notePaid(deskId);
    const desk = await this.retries.untilAnswered(() => this.tables.getTable(deskId, silently));
    // The server may have booked it before anybody here has heard of the money.
    void this.tickets.release(desk, check ?? undefined);
    if (!desk) return;
    const isOpen = this.tables.getSelectedTable()?._id === deskId;
    const isInUse = holdsLines(desk) || this.basket.unsentItems().length > 0 || this.tables.visit() !== visit;
    // A table whose cash was in doubt is given back with the doubt.
    if (isOpen ? isInUse : !isOfDevice(sale)) return;
    // Those who have paid a part leave the others there.
    await this.leaving.leave(desk, holdsLines(desk) ? 'back' : 'paid');
  }
}
