import { Injectable, inject } from '@angular/core';
import { OnlineOrder, ageCountsFrom } from '../../checks/platforms/online-order';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { Duty } from '../../core/duties/duty-shelf';
import { ServerRecord, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { atLeastNow } from '../../core/session/server-clock';
import { PrintableOrderItem, dishNames } from '../../sending/printable-item';
import { TicketHead, TicketPrinting } from '../../sending/ticket-printing';

/** What a kitchen may be cooking for nobody. */
interface CancelledTicket extends Duty {
  readonly items: readonly PrintableOrderItem[];
  readonly head: TicketHead;
  /** Its cancellation, or when it was wanted after that. */
  readonly since: number;
  /** Those that have not printed it yet; null for all. */
  readonly printers: readonly string[] | null;
}

/** By then the food is ready, or was never begun. */
const WANTED_MS = 60 * 60_000;

/**
 * Tells the kitchen of orders that were cancelled. What no printer takes stands on the device, and people read of it until it
 * is printed or somebody has gone and said so.
 */
@Injectable({ providedIn: 'root' })
export class CancelledTickets implements DutyHeir {
  private readonly duties = inject(Duties).of('cancelled', readTicket);
  private readonly printing = inject(TicketPrinting);

  print(order: OnlineOrder, items: readonly PrintableOrderItem[], head: TicketHead): Promise<void> {
    const { notificationId: id } = order;
    // Nobody begins with a pre-order long before it is wanted.
    const isWantedIn = Math.max(0, ageCountsFrom(order) - atLeastNow() || 0);
    this.duties.keep({ id, items, head, since: Date.now() + isWantedIn, printers: null });
    return this.printLeft(id);
  }

  inherited(ids: readonly string[]): void {
    for (const id of ids) {
      const age = Date.now() - (this.duties.find(id)?.since ?? 0);
      if (age > WANTED_MS) this.duties.end(id);
      else void this.printLeft(id);
    }
  }

  private async printLeft(id: string): Promise<void> {
    // Another window may have had the same, and printed it.
    const ticket = this.duties.take(id);
    if (!ticket) return;
    const { items, head } = ticket;
    const about = { desk: head.orderNo || head.deskName, items: dishNames(items) };
    const printers = await this.printing.print('cancel', items, head, {
      only: this.printing.printersOf(items, ticket.printers),
      order: id,
      job: `cancel ${id}`,
      retry: () => void this.printLeft(id),
      lasting: { id, about: ['ORDERS_V2.ALERTS.CANCEL_UNHEARD', about], closed: () => this.duties.end(id) },
    });
    if (printers.length) this.duties.change(id, { printers });
    else this.duties.end(id);
  }
}

function readTicket(stored: ServerRecord): CancelledTicket | null {
  const isWhole = listOf(stored['items']).length > 0 && recordOf(stored['head']) !== null;
  const about = { id: textOf(stored['id']), since: numberOf(stored['since']) ?? 0 };
  return isWhole ? ({ printers: null, ...stored, ...about } as unknown as CancelledTicket) : null;
}
