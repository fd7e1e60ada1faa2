import { Injectable, inject } from '@angular/core';
import { idsOnCheck } from '../basket/saved-lines';
import { LineRecord } from '../checks/line-record';
import { amountOf, recordOf, recordsOf, textOf } from '../core/records/server-record';
import { silently } from '../core/requests/server-calls';
import { oneWindowAtATime } from '../core/session/one-window-at-a-time';
import { keepOnDevice, readJsonFromDevice } from '../core/storage/device-storage';
import { TableService } from '../tables/desks/table.service';
import { KitchenTickets } from './kitchen-tickets';

/** By desk: the lines whose kitchen tickets wait for a payment, and since when, as earlier versions have kept them. */
const KEY = 'kavro_deferred_payment_tickets';
const DAY_MS = 86_400_000;

/** A till that was brought up to date during service still owes its kitchen these tickets. */
@Injectable({ providedIn: 'root' })
export class EarlierTickets {
  private readonly tables = inject(TableService);
  private readonly tickets = inject(KitchenTickets);

  async takeOver(signal: AbortSignal): Promise<void> {
    if (!entries().length) return;
    await oneWindowAtATime('earlier-tickets', async () => {
      for (const [deskId, entry] of entries()) {
        const isOver = Date.now() - amountOf(recordOf(entry)?.['at']) >= DAY_MS;
        if (isOver || (await this.takeOne(deskId, recordsOf(recordOf(entry)?.['items']), signal)))
          forget(deskId);
      }
    });
  }

  /** False when the desk is another business's, or nobody answers: then a later start asks again. */
  private async takeOne(deskId: string, lines: readonly LineRecord[], signal: AbortSignal): Promise<boolean> {
    const desk = await this.tables.getTable(deskId, silently).catch(() => null);
    if (!desk || signal.aborted) return false;
    const known = new Set(idsOnCheck(desk.adisyon));
    const own = lines.filter((line) => known.has(textOf(line['unique_id'])));
    // Other guests sit there by now.
    if (own.length) void this.tickets.arrived(this.tickets.writeDown(desk, own, { untilPaid: true }), desk);
    return true;
  }
}

const entries = (): [string, unknown][] => Object.entries(recordOf(readJsonFromDevice(KEY)) ?? {});

function forget(deskId: string): void {
  const left = entries().filter(([id]) => id !== deskId);
  keepOnDevice(KEY, left.length ? JSON.stringify(Object.fromEntries(left)) : null);
}
