import { Injectable, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { PaymentsRecord } from '../../checks/payments-record';
import { BillPrinting } from '../../checkout/bills/bill-printing';
import { adisyonNumbers } from '../../core/events/desk-event';
import { textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { silently } from '../../core/requests/server-calls';
import { ReceiptPrintData } from '../../devices/printing';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { holdsLines } from '../../tables/desks/desk-farewell';
import { TableService } from '../../tables/desks/table.service';
import { CheckJob } from './guest-paper';

/** Somebody waits for the bill. */
const WAIT_MS = 4_000;

interface Owed {
  readonly desk: Desk;
  readonly payments: Promise<PaymentsRecord | null>;
}

/**
 * Phones send what a table has ordered, and not all that was paid: whoever trusts such a bill pays twice. So it says what the
 * table owes right now, as the till's own bill does.
 */
@Injectable({ providedIn: 'root' })
export class GuestBills {
  private readonly tables = inject(TableService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly bills = inject(BillPrinting);

  /** As the phone has sent it, where nobody can say for sure whose check it is. */
  async paperOf(job: CheckJob): Promise<ReceiptPrintData> {
    const tooLong = pauseFor(WAIT_MS).then(() => null);
    const owed = await Promise.race([this.find(job).catch(() => null), tooLong]);
    if (!owed) return job.paper;
    const payments = await Promise.race([owed.payments, tooLong]);
    return { ...this.bills.paperOf(owed.desk, payments), ...job.words };
  }

  /** Rooms may have tables of the same name. */
  private async find({ deskName, number }: CheckJob): Promise<Owed | null> {
    if (!deskName || !number) return null;
    const named = (await this.tables.everyDesk()).filter(({ name }) => name.trim() === deskName);
    const all = await Promise.all(named.map(({ _id }) => this.read(_id)));
    const fitting = all.filter(
      (owed) => !!owed && holdsLines(owed.desk) && numbersOf(owed.desk).includes(number),
    );
    return fitting.length === 1 ? fitting[0] : null;
  }

  /** The payments first: what is paid meanwhile, the table knows. */
  private async read(deskId: string): Promise<Owed | null> {
    const payments = this.deskChanges.getDeskPayments(deskId, WAIT_MS).catch(() => null);
    const desk = await this.tables.getTable(deskId, silently);
    return desk && { desk, payments };
  }
}

/** The waiter app has numbers of its own. */
const numbersOf = (desk: Desk): string[] =>
  [adisyonNumbers(desk).adisyonNumber, desk.adisyon['tablino_number']].map(textOf);
