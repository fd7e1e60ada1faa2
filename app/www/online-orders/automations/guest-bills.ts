import { Injectable, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { PaymentsRecord } from '../../checks/payments-record';
import { BillPrinting } from '../../checkout/bills/bill-printing';
import { adisyonNumbers } from '../../core/events/desk-event';
import { Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { ReceiptPrintData, ReceiptPrinterService } from '../../devices/printing';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { holdsLines } from '../../tables/desks/desk-farewell';
import { TableService } from '../../tables/desks/table.service';
import { CheckJob, readGuestBill, readWaiterCheck } from './guest-paper';
import { TillClaims } from './till-claims';

/** Somebody waits for the bill. */
const WAIT_MS = 4_000;
const CLAIM_WAIT_MS = 5_000;
const FAILURE_MS = 60_000;

interface Owed {
  readonly desk: Desk;
  readonly payments: Promise<PaymentsRecord | null>;
}

/**
 * Prints the bills that guests and waiters ask for by phone. Phones send what a table has ordered, and not all that was paid:
 * whoever trusts that pays twice. So each says what the table owes right now, as the till's own bill does.
 */
@Injectable({ providedIn: 'root' })
export class GuestBills {
  private readonly tables = inject(TableService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly bills = inject(BillPrinting);
  private readonly claims = inject(TillClaims);
  private readonly printer = inject(ReceiptPrinterService);
  private readonly settings = inject(RestSettingsService);
  private readonly calls = inject(ServerCalls);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** The checks for waiters, which nobody claims: an event may come twice. */
  private readonly printed = new Set<string>();

  /** A waiter asks for it: every till that hears of it and has the printer for checks prints it. */
  async printCheck(value: unknown): Promise<void> {
    const job = readWaiterCheck(value);
    if (!job || this.printed.has(job.id) || !this.printer.isInReach()) return;
    if (job.id) this.printed.add(job.id);
    const paper = this.printer.check(await this.paperOf(job));
    await this.printer.print(paper).catch((error: unknown) => {
      console.error('Tablino adisyon print failed:', error);
    });
  }

  /** A guest asks for it: one till prints it, whichever is first. */
  async printBill(value: unknown): Promise<void> {
    const job = readGuestBill(value);
    if (job && this.printer.isInReach()) await this.printOnce(job);
  }

  /** A bill too many is better than a guest who waits: only another till's claim keeps this one from printing. */
  private async printOnce(job: CheckJob): Promise<void> {
    const claim = { notificationId: job.id, platform: 'qr' } as const;
    const options = { unanswered: 'work', waitMs: CLAIM_WAIT_MS } as const;
    await this.claims.run(claim, 'print', () => this.printCopies(job), options);
  }

  private async printCopies(job: CheckJob): Promise<boolean> {
    const paper = this.printer.check({
      checkNoSize: this.settings.getBillCheckNoSize(),
      itemsBig: this.settings.shouldPrintAdisyonItemsBig(),
      ...(await this.paperOf(job)),
    });
    try {
      await this.printer.print(paper, this.printer.billCopies);
    } catch (error) {
      console.error('QR bill print failed:', error);
      const text = this.translations.text('ORDERS_V2.ALERTS.TICKETS_FAILED', { printers: 'ADISYON' });
      const label = this.translations.text('ORDERS_V2.ALERTS.PRINT_AGAIN');
      const action = { label, onClick: () => void this.printOnce(job) };
      this.toasts.error(text, { action, duration: FAILURE_MS });
      return false;
    }
    const { qr_menu_bill_printed_url: url } = environment;
    const body = { notification_id: job.id };
    await this.calls.post(url, body, () => undefined, silently).catch(() => undefined); // The guest has it.
    return true;
  }

  /** As the phone has sent it, where nobody can say for sure whose check it is. */
  private async paperOf(job: CheckJob): Promise<ReceiptPrintData> {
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
