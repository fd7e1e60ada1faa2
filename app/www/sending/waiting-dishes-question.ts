import { Injectable, inject } from '@angular/core';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Dialogs } from '../shell/window/dialogs';
import { TableService } from '../tables/desks/table.service';
import { KitchenTicket } from './kitchen-ticket';
import { KitchenTickets } from './kitchen-tickets';
import { dishNames } from './printable-item';
import { TicketDelivery } from './ticket-delivery';
import { TicketPrinting } from './ticket-printing';
import { WaitingTable, WaitingTablesComponent } from './waiting-tables.component';

/**
 * Dishes wait for the money of a table, or for a printer that is off. Where whoever ordered them has left the table, somebody
 * has to say whether the kitchen shall start.
 */
@Injectable({ providedIn: 'root' })
export class WaitingDishesQuestion {
  private readonly tickets = inject(KitchenTickets);
  private readonly delivery = inject(TicketDelivery);
  private readonly printing = inject(TicketPrinting);
  private readonly tables = inject(TableService);
  private readonly storage = inject(TokenStorageService);
  private readonly dialogs = inject(Dialogs);

  private isAsking = false;

  /**
   * One question at a time, about all that are due. `isPaying` names the tables whose payment may still come. By itself it comes
   * between two tables only: whoever has one open reads a notice there, and may want to be asked.
   */
  async ask(isPaying: (deskId: string) => boolean, { isWanted = false } = {}): Promise<void> {
    if (this.isAsking) return;
    this.isAsking = true;
    this.tickets.dropYesterdays();
    // The till may be locked, or a table opened, while the checks are read.
    const mayAsk = () => !!this.storage.getPersonnel() && (isWanted || !this.tables.getSelectedTable());
    const isDue = ({ id, desk_id }: KitchenTicket) =>
      !isPaying(desk_id) && (isWanted || !this.delivery.isResting(id));
    try {
      const known = mayAsk() ? (await this.readAnew(isDue)).filter(isDue) : [];
      if (known.length && mayAsk()) await this.askAbout(known);
    } finally {
      this.isAsking = false;
    }
  }

  /** Dishes that have changed tables alone get tickets of their own meanwhile. A table that can't be read keeps no other waiting. */
  private async readAnew(isDue: (ticket: KitchenTicket) => boolean): Promise<KitchenTicket[]> {
    const read = new Map<string, KitchenTicket | null>();
    const left = () => this.tickets.waiting().filter((ticket) => isDue(ticket) && !read.has(ticket.id));
    for (let due = left(); due.length; due = left()) {
      const now = await Promise.all(due.map(({ id }) => this.delivery.readAnew(id)));
      due.forEach(({ id }, i) => read.set(id, now[i]));
    }
    return [...read.values()].filter((ticket) => ticket !== null);
  }

  private async askAbout(due: readonly KitchenTicket[]): Promise<void> {
    const left = new Set(due.map(({ id }) => id));
    const tables = [...Map.groupBy(due, ({ desk_id }) => desk_id).values()].map((some) => this.table(some));
    tables.sort((a, b) => a.since - b.since);
    const decide = ({ tickets }: WaitingTable, shallStart: boolean) => {
      for (const id of tickets) left.delete(id);
      this.tickets.decide(tickets, shallStart);
    };
    await this.dialogs.open(WaitingTablesComponent, { tables, decide });
    // The window may have gone with the screen below it, and nobody has read it.
    this.delivery.rest([...left]);
  }

  private table(tickets: readonly KitchenTicket[]): WaitingTable {
    const [{ desk_id: id, desk_name: name }] = tickets;
    return {
      id,
      name,
      dishes: dishNames(tickets.flatMap(({ items }) => items)),
      since: Math.min(...tickets.map(({ left }) => left)),
      tickets: tickets.map((ticket) => ticket.id),
      ...this.printing.troubleWith(tickets.flatMap(({ failed = [] }) => failed)),
    };
  }
}
