import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { listOf, recordOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { pauseFor } from '../../core/requests/pause-for';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { atLeastNow } from '../../core/session/server-clock';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { printerNamesIn, receiptPrinter } from '../../core/settings/receipt-printers';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { Toasts } from '../../core/toasts/toasts';
import { ReceiptPrinterService, canPrintHere } from '../../devices/printing';
import { idsOf, orderedAt } from '../../sending/kitchen-ticket';
import { PrintableOrderItem } from '../../sending/printable-item';
import { LineWhereabouts, Whereabouts } from '../../sending/line-whereabouts';
import { showsAny } from '../../sending/line-moves';
import { OutsideOrders } from '../../sending/outside-orders';
import { TicketPrinting } from '../../sending/ticket-printing';
import { whatStillHolds } from '../../sending/what-still-holds';
import { TableService } from '../../tables/desks/table.service';
import { NotificationFeed } from '../inbox/notification-feed';
import { GuestOrder } from '../store/guest-order';
import { joined } from '../store/guest-request';
import { GuestBills } from './guest-bills';
import {
  CheckJob,
  GuestOrderJob,
  readGuestBill,
  readGuestLine,
  readOrderJob,
  readWaiterCheck,
} from './guest-paper';
import { TillClaims } from './till-claims';
import { NOBODY_PRINTS_MS, UnprintedOrders } from './unprinted-orders';

/** The till that took an order on may have gone to sleep over it, or have no printer that works. */
const LOOK_AGAIN_MS = 10_000;
const PERIOD_MS = 60_000;
const CLAIM_WAIT_MS = 5000;
const FAILURE_MS = 60_000;
/** So long a ticket waits for what its table says now. */
const NEWS_WAIT_MS = 4_000;

/** Prints what guests and waiters send by phone: each order and each bill on one till, whichever is first. */
@Injectable({ providedIn: 'root' })
export class GuestPrinting implements SessionStore {
  private readonly calls = inject(ServerCalls);
  private readonly claims = inject(TillClaims);
  private readonly bills = inject(GuestBills);
  private readonly unprinted = inject(UnprintedOrders);
  private readonly outside = inject(OutsideOrders);
  private readonly feed = inject(NotificationFeed);
  private readonly tables = inject(TableService);
  private readonly whereabouts = inject(LineWhereabouts);
  private readonly printing = inject(TicketPrinting);
  private readonly printer = inject(ReceiptPrinterService);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** On which the orders stood that did not print, by their names. */
  private readonly checks = new Map<string, CheckIdentity>();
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
    this.outside.clear();
    this.checks.clear();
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
    const paper = this.printer.check(await this.bills.paperOf(job));
    await this.printer.print(paper).catch((error: unknown) => {
      console.error('Tablino adisyon print failed:', error);
    });
  }

  /** A guest asks for it. */
  async printBill(value: unknown): Promise<void> {
    const job = readGuestBill(value);
    if (job && this.printer.isInReach()) await this.once(job.id, () => this.printBillCopies(job));
  }

  /** Somebody has opened an order on a device without printers, and may take it for one that the kitchen knows. */
  async opened({ id: notificationId, desk, code, createdAt }: GuestOrder): Promise<void> {
    if (!this.unprinted.isForOthers()) return;
    const { session } = this.storage;
    const age = Math.max(0, atLeastNow() - Date.parse(createdAt)) || 0;
    await pauseFor(Math.max(0, NOBODY_PRINTS_MS - age));
    if (session !== this.storage.session) return;
    const jobs = await this.pending();
    const job = jobs.map(readOrderJob).find((one) => one?.id === notificationId);
    // A dish that was voided since is not what the kitchen shall be told.
    const now = job && (await this.asItIsNow(job));
    if (session !== this.storage.session || !now?.items.length) return;
    const order = { notificationId, platform: 'qr' } as const;
    const about = { name: joined(now.head.deskName || desk, code), items: now.items };
    this.unprinted.leaveToOthers(order, about, Date.now() - NOBODY_PRINTS_MS);
  }

  private async printPending(): Promise<void> {
    if (!canPrintHere() || !this.storage.getRest()?._id) return;
    for (const job of await this.pending()) await this.orderArrived(job);
  }

  /** What nobody has printed yet. */
  private pending(): Promise<readonly unknown[]> {
    const query = { rest_id: this.calls.restId() };
    return this.calls
      .get<readonly unknown[]>(
        environment.qr_menu_pending_prints_url,
        query,
        (data) => listOf(recordOf(data)?.['orders']),
        silently,
      )
      .catch(() => []); // The next look may fare better.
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
    const { id, items: sent } = job;
    const turns = new Map(
      (only ?? this.printing.printersOf(sent)).map((name) => [name, this.outside.begin(name, sent)]),
    );
    const { items, head } = await this.asItIsNow(job);
    const hasLines = (name: string) => this.printing.linesFor([name], items).length > 0;
    const printers = (only ?? this.printing.printersOf(items)).filter(hasLines);
    let failed: readonly string[] = [];
    const hasNone = () => failed.length > 0 && failed.length === printers.length && !only;
    const retry = () =>
      hasNone() ? this.once(id, () => this.printTickets(job)) : this.printTickets(job, failed);
    try {
      failed = await this.printing.print('order', items, head, {
        ...{ only: printers, order: id },
        retry: () => void retry(),
        done: (printer) => turns.get(printer)?.end([]),
        job: only || !id ? undefined : `order ${id}`,
      });
    } finally {
      for (const turn of turns.values()) turn.end([]);
    }
    this.outside.ended(id, sent, failed, retry);
    if (!failed.length) this.checks.delete(id);
    if (hasNone()) void this.unprinted.failed({ notificationId: id, platform: 'qr' });
    return !hasNone();
  }

  /** A waiter may have voided a dish since, or written "no nuts" on it, and its guests sit elsewhere. What can't be read prints as it was sent. */
  private async asItIsNow({ id, items, head }: GuestOrderJob): Promise<Omit<GuestOrderJob, 'id'>> {
    const table = await Promise.race([this.tableOf(id, items).catch(() => null), pauseFor(NEWS_WAIT_MS)]);
    if (typeof table === 'function') return { items: items.filter((item) => table(item) !== 'voided'), head };
    if (!table || !showsAny(table, idsOf(items))) return { items, head };
    const now = whatStillHolds('cook', items, table.adisyon, readGuestLine);
    const { ordered_at } = orderedAt(items, table.adisyon.items);
    return { items: now, head: { ...head, deskName: table.name, orderedAt: ordered_at } };
  }

  /** Where the order stands now. Only of a check that was seen before anybody can say what became of it. */
  private async tableOf(
    id: string,
    items: readonly PrintableOrderItem[],
  ): Promise<Desk | Whereabouts | null> {
    const entry = () => this.feed.items().find((item) => item.id === id);
    if (id && !entry()) await this.feed.reload();
    const deskId = entry()?.deskId;
    const desk = deskId ? await this.tables.getTable(deskId, silently) : null;
    const check = this.checks.get(id);
    const isThere = !!desk && showsAny(desk, idsOf(items));
    if (check && !isThere) return this.whereabouts.of(check, items, { longestMs: NEWS_WAIT_MS });
    const seen = isThere && checkIdentity(desk);
    if (seen) this.checks.set(id, seen);
    return desk;
  }

  private async printBillCopies(job: CheckJob): Promise<boolean> {
    const paper = this.printer.check({
      checkNoSize: this.settings.getBillCheckNoSize(),
      itemsBig: this.settings.shouldPrintAdisyonItemsBig(),
      ...(await this.bills.paperOf(job)),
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
    const wanted = printerNamesIn(printer, this.settings.getOrderReceiptPrinters());
    return [...new Set((wanted.length ? wanted : ['']).map((name) => (isThere(name) ? name : other)))]
      .filter(Boolean)
      .join(',');
  }
}
