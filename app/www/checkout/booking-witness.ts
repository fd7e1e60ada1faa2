import { Injectable, inject } from '@angular/core';
import { isActive } from '../checks/adisyon-item';
import { Desk } from '../checks/desk';
import { PaymentEntry } from '../checks/payments-record';
import { isOnlineOrderDesk } from '../checks/platforms/platform-desk';
import { DeskEvent } from '../core/events/desk-event';
import { EventsApiService } from '../core/events/events-api.service';
import { recordOf } from '../core/records/server-record';
import { pauseFor } from '../core/requests/pause-for';
import { silently } from '../core/requests/server-calls';
import { DeskChangesService } from '../tables/desks/desk-changes.service';
import { TableService } from '../tables/desks/table.service';

/** Whoever closes a table writes it into the log a moment later. */
const LOG_DELAY_MS = 1_500;

/** Finds out whether a payment was booked whose answer never came. */
export interface BookingWitness {
  /** Whether it is over: booked, or impossible by now. Fails when nobody answers. */
  look(): Promise<boolean>;
  /** Who has ended the check instead; '' when this payment did. */
  endedBy(): string;
}

/** What takes the whole check off a table, as the log of who did what names it. */
export const endsCheck = ({ action, data }: DeskEvent): boolean =>
  ['desk.pay_all', 'desk.pay_cari'].includes(action) ||
  (action === 'desk.move' && recordOf(data)?.['all'] !== false);

@Injectable({ providedIn: 'root' })
export class BookingWitnesses {
  private readonly tables = inject(TableService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly events = inject(EventsApiService);

  /** For a payment of the whole check. `desk` is as it was right before. */
  ofWhole(desk: Desk): BookingWitness {
    let endedBy = '';
    const look = async () => {
      if (await this.isStillOpen(desk)) return false;
      endedBy = await this.whoEnded(desk._id, this.numberOf(desk));
      return true;
    };
    return { look, endedBy: () => endedBy };
  }

  /** For a payment of some lines; `before` are the ids of those that the check had until then. The last lines end it. */
  ofPart(desk: Desk, before: readonly string[], total: number, itemCount: number): BookingWitness {
    const known = new Set(before);
    const isThis = ({ id, total: paid, items }: PaymentEntry) =>
      !known.has(id) && Math.abs(paid - total) < 0.005 && items.length === itemCount;
    const whole = this.ofWhole(desk);
    const look = async () => {
      const record = await this.deskChanges.getDeskPayments(desk._id);
      return !!record?.payments.some(isThis) || whole.look();
    };
    return { look, endedBy: whole.endedBy };
  }

  private async isStillOpen(desk: Desk): Promise<boolean> {
    const now = await this.tables.getTable(desk._id, silently);
    // Only a desk that was made for one check goes with it. Of any other a no says nothing about the money.
    if (!now && !desk.temp && !isOnlineOrderDesk(desk)) throw new Error('The server does not show the desk');
    const isSameCheck = !!now && this.numberOf(now) === this.numberOf(desk);
    return isSameCheck && now.adisyon.items.some(isActive);
  }

  /** Who has taken a check off the desk, if anybody says so; '' for a payment that only the server knows of. */
  async whoEnded(deskId: string, number: number | undefined): Promise<string> {
    if (!number) return '';
    await pauseFor(LOG_DELAY_MS);
    const { items } = await this.events.fetchByAdisyon(number);
    const last = items.find(endsCheck);
    // The guests may have come here with their check before.
    const hasCome = recordOf(recordOf(last?.data)?.['target'])?.['_id'] === deskId;
    return (!hasCome && last?.user) || '';
  }

  /** Whether the log names a device's sale among what was paid at the desk. By then other guests may sit there. */
  async knowsSale(deskId: string, orderNo: string): Promise<boolean> {
    const { items } = await this.events.fetchByDesk(deskId, { limit: 100 });
    return items.some(({ data }) => recordOf(data)?.['order_no'] === orderNo);
  }

  private numberOf(desk: Desk): number | undefined {
    return this.events.resolveAdisyonNumbers(desk).adisyonNumber;
  }
}
