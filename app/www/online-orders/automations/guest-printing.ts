import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { listOf, recordOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { receiptPrinter } from '../../core/settings/receipt-printers';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { Toasts } from '../../core/toasts/toasts';
import { ReceiptPrinterService, canPrintHere } from '../../devices/printing';
import { PrintableOrderItem } from '../../sending/printable-item';
import { TicketPrinting } from '../../sending/ticket-printing';
import { CheckJob, GuestOrderJob, readGuestBill, readOrderJob, readWaiterCheck } from './guest-paper';
import { TillClaims } from './till-claims';

/** The till that took an order on may have gone to sleep over it, or have no printer that works. */
const LOOK_AGAIN_MS = 10_000;
const PERIOD_MS = 60_000;
const CLAIM_WAIT_MS = 5000;
const FAILURE_MS = 60_000;

/** Prints what guests and waiters send by phone: each order and each bill on one till, whichever is first. */
@Injectable({ providedIn: 'root' })
export class GuestPrinting implements SessionStore {
  private readonly calls = inject(ServerCalls);
  private readonly claims = inject(TillClaims);
  private readonly printing = inject(TicketPrinting);
  private readonly printer = inject(ReceiptPrinterService);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** The checks for waiters, which nobody claims: an event may come twice. */
  private readonly printed = new Set<string>();
  private readonly period = new RepeatedTask(PERIOD_MS, () => this.printPending());
  private again?: ReturnType<typeof setTimeout>;

  sessionStarted(): void {
    this.period.start();
    this.lookAgain();
  }

  connected(): void {
    void this.printPending();
  }

  sessionEnded(): void {
    this.period.stop();
    clearTimeout(this.again);
    this.again = undefined;
    this.printed.clear();
  }

  /** Answers whether its tickets were printed here. */
  async orderArrived(value: unknown): Promise<boolean> {
    const job = readOrderJob(value);
    if (!job?.items.length || !canPrintHere() || this.settings.isReceiptPrintDisabled()) return false;
    const items = job.items.map((item) => ({ ...item, printer: this.printersOf(item) }));
    if (!items.some(({ printer }) => printer)) return false;
    this.lookAgain();
    return this.once(job.id, () => this.printTickets({ ...job, items }));
  }

  /** A waiter asks for it: every till that hears of it and has the printer for checks prints it. */
  async printCheck(value: unknown): Promise<void> {
    const job = readWaiterCheck(value);
    if (!job || this.printed.has(job.id) || !this.printer.isInReach()) return;
    if (job.id) this.printed.add(job.id);
    await this.printer.print(this.printer.check(job.paper)).catch((error: unknown) => {
      console.error('Tablino adisyon print failed:', error);
    });
  }

  /** A guest asks for it. */
  async printBill(value: unknown): Promise<void> {
    const job = readGuestBill(value);
    if (job && this.printer.isInReach()) await this.once(job.id, () => this.printBillCopies(job));
  }

  /** What nobody has printed yet. */
  private async printPending(): Promise<void> {
    if (!canPrintHere() || !this.storage.getRest()?._id) return;
    const query = { rest_id: this.calls.restId() };
    const jobs = await this.calls
      .get(
        environment.qr_menu_pending_prints_url,
        query,
        (data) => listOf(recordOf(data)?.['orders']),
        silently,
      )
      .catch(() => []); // The next look may fare better.
    for (const job of jobs) await this.orderArrived(job);
  }

  private lookAgain(): void {
    this.again ??= setTimeout(() => {
      this.again = undefined;
      void this.printPending();
    }, LOOK_AGAIN_MS);
  }

  /** A ticket too many is better than a guest without food: only another till's claim keeps this one from printing. */
  private async once(id: string, print: () => Promise<boolean>): Promise<boolean> {
    if (!id) return print();
    const claim = { notificationId: id, platform: 'qr' } as const;
    return this.claims.run(claim, 'print', print, { unanswered: 'work', waitMs: CLAIM_WAIT_MS });
  }

  /** Where none of the kitchen's printers works, another till may try. */
  private async printTickets(job: GuestOrderJob, only?: readonly string[]): Promise<boolean> {
    const printers = only ?? this.printing.printersOf(job.items);
    let failed: readonly string[] = [];
    const hasNone = () => failed.length === printers.length;
    const retry = () =>
      void (hasNone() ? this.once(job.id, () => this.printTickets(job)) : this.printTickets(job, failed));
    failed = await this.printing.print('order', job.items, job.head, {
      ...{ only, retry, order: job.id },
      job: only || !job.id ? undefined : `order ${job.id}`,
    });
    return !hasNone();
  }

  private async printBillCopies(job: CheckJob): Promise<boolean> {
    const paper = this.printer.check({
      ...job.paper,
      checkNoSize: this.settings.getBillCheckNoSize(),
      itemsBig: this.settings.shouldPrintAdisyonItemsBig(),
    });
    try {
      await this.printer.print(paper, this.printer.billCopies);
    } catch (error) {
      console.error('QR bill print failed:', error);
      const text = this.translations.text('ORDERS_V2.ALERTS.TICKETS_FAILED', { printers: 'ADISYON' });
      const label = this.translations.text('ORDERS_V2.ALERTS.PRINT_AGAIN');
      const onClick = () => void this.once(job.id, () => this.printBillCopies(job));
      this.toasts.error(text, { action: { label, onClick }, duration: FAILURE_MS });
      return false;
    }
    const { qr_menu_bill_printed_url: url } = environment;
    const body = { notification_id: job.id };
    await this.calls.post(url, body, () => undefined, silently).catch(() => undefined); // The guest has it.
    return true;
  }

  /** Those that the line names, as far as the business has them; else whichever gets everything else. */
  private printersOf({ printer }: PrintableOrderItem): string {
    const isThere = (name: string) => name !== '' && !!this.settings.getPrinterIpByName(name);
    const atTill = receiptPrinter(this.settings.getOrderReceiptPrinters())?.name ?? '';
    const other = [this.settings.getFallbackPrinterName(), atTill].find(isThere) ?? '';
    const wanted = printer.split(',').map((name) => name.trim());
    return [...new Set(wanted.map((name) => (isThere(name) ? name : other)))].filter(Boolean).join(',');
  }
}
