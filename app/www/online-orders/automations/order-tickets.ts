import { Injectable, effect, inject, untracked } from '@angular/core';
import { Desk } from '../../checks/desk';
import { OnlineOrder, OnlineOrderStatus, ageCountsFrom } from '../../checks/platforms/online-order';
import { PlatformInfo } from '../../checks/platforms/platforms';
import { AutoReceipts } from '../../checkout/pavo/auto-receipts';
import { Translations } from '../../core/languages/translations';
import { pauseFor } from '../../core/requests/pause-for';
import { silently } from '../../core/requests/server-calls';
import { textOf } from '../../core/records/server-record';
import { SessionStore } from '../../core/session/session-stores';
import { atLeastNow } from '../../core/session/server-clock';
import { receiptPrinter } from '../../core/settings/receipt-printers';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { ReceiptPrinterService, canPrintHere } from '../../devices/printing';
import { CookedOrders } from '../../sending/cooked-orders';
import { PrintableOrderItem } from '../../sending/printable-item';
import { TicketPrinting } from '../../sending/ticket-printing';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { TableService } from '../../tables/desks/table.service';
import { OnlineOrdersService } from '../store/online-orders.service';
import { OrderNews } from '../store/order-news';
import {
  branchPrinter,
  guestReceipt,
  receiptWithTable,
  ticketHead,
  ticketItems,
  withoutVoided,
} from './order-paper';
import { Cancellations } from './cancellations';
import { PlatformSwitches } from './platform-switches';
import { TillClaims } from './till-claims';
import { NOBODY_PRINTS_MS, UnprintedOrders } from './unprinted-orders';

/**
 * The till that has accepted an order prints first. When it does not, another one does; the later looks are for a till that
 * fell asleep with the claim in its hand, which the server takes from it after a while, and for questions without an answer.
 */
const OTHERS_LOOK_MS = [10_000, 60_000, 180_000];
/** Shorter than the others wait: a till that gets no answer prints by itself. */
const CLAIM_WAIT_MS = 5_000;
/** Somebody stands at the printer. */
const PAYMENTS_WAIT_MS = 3_000;
/** The same for a platform that says nothing: better a ticket too many than a guest without food. */
const NEWS_WAIT_MS = 4_000;
/** The kitchen waits for its ticket. */
const TABLE_WAIT_MS = 4_000;
/** Nobody cooks an order again that was accepted before. */
const OLDEST_MS = 60 * 60_000;
/** By then whoever has cancelled an order, or has heard of it, has seen to its table. */
const UNHEARD_MS = 60_000;
/** Between the questions for the table of an order. */
const PAUSES_MS = [0, 3_000, 10_000, 30_000];
/** Long enough for somebody to come back to the till. */
const FAILURE_MS = 60_000;

/** A busy evening has many orders at once, and somebody works at this till meanwhile. */
const AT_ONCE = 3;

/** How far this till has followed an order. */
type Followed = 'new' | 'accepting here' | 'accepted' | 'over';

/**
 * Sees to it that every accepted order has a table, and that one till prints it: for the kitchen, and for the guest when
 * nobody stood by. It follows the orders themselves, so whoever accepts or cancels one has nothing more to do.
 */
@Injectable({ providedIn: 'root' })
export class OrderTickets implements SessionStore {
  private readonly orders = inject(OnlineOrdersService);
  private readonly news = inject(OrderNews);
  private readonly claims = inject(TillClaims);
  private readonly unprinted = inject(UnprintedOrders);
  private readonly cancellations = inject(Cancellations);
  private readonly cooked = inject(CookedOrders);
  private readonly receipts = inject(AutoReceipts);
  private readonly printing = inject(TicketPrinting);
  private readonly printer = inject(ReceiptPrinterService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly tables = inject(TableService);
  private readonly settings = inject(RestSettingsService);
  private readonly switches = inject(PlatformSwitches);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly followed = new Map<string, Followed>();
  private readonly timers = new Set<ReturnType<typeof setTimeout>>();
  private readonly turns = Array.from({ length: AT_ONCE }, () => Promise.resolve());

  constructor() {
    effect(() => {
      const news = this.orders
        .orders()
        .map((order) => ({ order, isBusy: this.orders.isPending(order.notificationId) }));
      untracked(() => {
        for (const { order, isBusy } of news) this.follow(order, isBusy);
      });
    });
  }

  /** Nobody has told this till what happened meanwhile. */
  connected(): void {
    this.cancellations.connected();
    for (const order of this.orders.orders()) this.inTurn(() => this.takeUpLeft(order));
  }

  sessionEnded(): void {
    this.timers.forEach(clearTimeout);
    this.timers.clear();
    this.followed.clear();
    this.cancellations.sessionEnded();
  }

  /** The guest's receipt, with what its table has changed. Answers whether it went to the printer. */
  async printReceipt(order: OnlineOrder, table: Desk | null = null): Promise<boolean> {
    if (!this.printer.isThere() || !order.items.length || this.settings.isReceiptPrintDisabled())
      return false;
    try {
      const receipt = guestReceipt(order, this.isOn(order, 'showPlatformOnReceipt'));
      const payments =
        table && (await this.deskChanges.getDeskPayments(table._id, PAYMENTS_WAIT_MS).catch(() => null));
      await this.printer.print(
        this.printer.check(table ? receiptWithTable(receipt, table, payments) : receipt),
      );
      return true;
    } catch (error) {
      console.warn('[online] receipt not printed', error);
      return false;
    }
  }

  private follow(order: OnlineOrder, isBusy: boolean): void {
    const { notificationId: id, status } = order;
    const before = this.followed.get(id);
    if (!isBusy) this.cooked.follow(order);
    if (status === OnlineOrderStatus.pending) this.followed.set(id, 'new');
    // The step may still fail.
    else if (isBusy) {
      if (before === 'new') this.followed.set(id, 'accepting here');
    } else if (status === OnlineOrderStatus.cancelled) {
      this.followed.set(id, 'over');
      if (before !== 'over') this.unprinted.forget(id);
      // This till may have printed it before its page was loaded anew.
      if (before === 'accepted' || (before !== 'over' && this.cooked.find(id)))
        this.cancellations.tell(order, this.isOn(order, 'print') ? this.itemsOf(order) : []);
      if (before !== 'over') this.later(UNHEARD_MS, async () => this.clearTable(order));
    } else if (before !== 'accepted' && before !== 'over') {
      this.followed.set(id, 'accepted');
      if (before === 'accepting here') void this.takeUp(order, true);
      else
        for (const wait of OTHERS_LOOK_MS) this.later(wait, () => this.takeUpLeft(order, before === 'new'));
    }
  }

  private later(waitMs: number, task: () => Promise<void>): void {
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      this.inTurn(task);
    }, waitMs);
    this.timers.add(timer);
  }

  private inTurn(task: () => Promise<void>): void {
    this.turns.push(this.turns.shift()!.then(task).catch(logFailure));
  }

  /** The notice may have reached no till, and the table may have been opened after it. */
  private clearTable({ notificationId }: OnlineOrder): void {
    const order = this.orders.find(notificationId);
    // No printer waits until its table can be read.
    if (order?.deskId && order.status === OnlineOrderStatus.cancelled) void this.news.leftOnTable(order);
  }

  /**
   * Another till has accepted the order, and may have gone to sleep over it, or have no printer. Who accepts a new one there
   * may call it on its way at once: the kitchen still has to hear of it.
   */
  private async takeUpLeft({ notificationId }: OnlineOrder, isNew = false): Promise<void> {
    const order = this.orders.find(notificationId);
    if (!order || this.orders.isPending(notificationId)) return;
    const { accepted } = OnlineOrderStatus;
    const isDue = order.status === accepted || (isNew && order.status > accepted);
    if (isDue && atLeastNow() - ageCountsFrom(order) < OLDEST_MS) await this.takeUp(order, false);
  }

  private async takeUp(order: OnlineOrder, isAcceptedHere: boolean): Promise<void> {
    const desk = this.deskOf(order);
    // What another till has accepted may have been cancelled while this one slept.
    const print = async () => (isAcceptedHere || (await this.stands(order))) && this.print(order);
    const isOurs = !this.hasPaper(order)
      ? isAcceptedHere
      : canPrintHere() &&
        (await this.claims.run(
          order,
          'print',
          print,
          isAcceptedHere ? { unanswered: 'work', waitMs: CLAIM_WAIT_MS } : {},
        ));
    // It reads "In the kitchen" on every screen.
    if (isAcceptedHere && this.isOn(order, 'print') && this.unprinted.isForOthers()) {
      const { orderNo, deskName } = ticketHead(order);
      this.unprinted.leaveToOthers(order, { name: orderNo || deskName, items: order.items });
    }
    const deskId = await desk;
    if (!deskId || !this.receipts.wants(order)) return;
    const issue = () => this.claims.run(order, 'fiscal_receipt', () => this.receipts.issue(order, deskId));
    if (isOurs) await issue();
    else if (isAcceptedHere && !canPrintHere())
      this.later(NOBODY_PRINTS_MS, async () => {
        const now = this.orders.find(order.notificationId);
        if (now && now.status !== OnlineOrderStatus.cancelled) await issue();
      });
  }

  /** Whether anybody still wants the food, as the platform says now. */
  private async stands(order: OnlineOrder): Promise<boolean> {
    const { notificationId: id } = order;
    const now = await Promise.race([this.orders.askAbout(order), pauseFor(NEWS_WAIT_MS)]);
    if (this.followed.get(id) === 'over') return false;
    // Not every platform answers, or goes on listing what is over.
    return now ? now.status !== OnlineOrderStatus.cancelled : !(await this.news.tellsCancelled(id));
  }

  /** However often it is asked, the server opens one desk for an order. */
  private async deskOf({ notificationId }: OnlineOrder): Promise<string | null> {
    for (const pause of PAUSES_MS) {
      if (pause) await pauseFor(pause);
      const order = this.orders.find(notificationId);
      const deskId = order && (order.deskId || (await this.orders.openDesk(order)));
      if (!order || deskId) return deskId ?? null;
    }
    return null;
  }

  private hasPaper(order: OnlineOrder): boolean {
    const isWanted = this.isOn(order, 'print') || this.isOn(order, 'autoAccept');
    return isWanted && order.items.length > 0 && !this.settings.isReceiptPrintDisabled();
  }

  /** The kitchen first. Where none of its printers works, another till may try. */
  private async print(order: OnlineOrder): Promise<boolean> {
    // Its cancellation has printed while the server was asked who prints.
    if (this.followed.get(order.notificationId) === 'over') return false;
    if (this.isOn(order, 'print') && !(await this.printTickets(order))) return false;
    if (this.isOn(order, 'autoAccept')) await this.printFirstReceipt(order);
    return true;
  }

  private async printTickets(order: OnlineOrder, left?: readonly string[]): Promise<boolean> {
    const { notificationId: id } = order;
    const ordered = this.itemsOf(order);
    const items = withoutVoided(ordered, order, await this.tableOf(order));
    // Its cancellation has printed meanwhile.
    if (this.followed.get(id) === 'over') return false;
    const all = this.printing.printersOf(ordered);
    const wanted = this.printing.printersOf(items);
    // One that broke down may have been replaced meanwhile: better twice than never.
    const printers = (left?.every((name) => all.includes(name)) ? left : all).filter((name) =>
      wanted.includes(name),
    );
    if (!printers.length) {
      this.unprinted.forget(id);
      return true;
    }
    let failed: readonly string[] = [];
    const hasNone = () => failed.length === printers.length;
    const retry = async () => {
      if (!(await this.stands(order))) this.sayCancelled(order);
      // Where some printer has it, no other till tries.
      else await (hasNone() && !left ? this.takeUp(order, true) : this.printTickets(order, failed));
    };
    this.cooked.add(this.orders.find(id) ?? order, items);
    failed = await this.printing.print('order', items, ticketHead(order), {
      only: printers,
      retry: () => void retry(),
      order: id,
      // What a person asks for comes out, also where it has before.
      job: left ? undefined : `order ${id}`,
    });
    // Its notice may have come after the cancellation.
    if (this.followed.get(id) === 'over') this.unprinted.forget(id);
    else if (hasNone() && !left) void this.unprinted.failed(order);
    return !hasNone();
  }

  /** Some platforms leave it to the till to void a dish. */
  private async tableOf({ notificationId: id, deskId: known }: OnlineOrder): Promise<Desk | null> {
    const deskId = this.orders.find(id)?.deskId || known;
    const options = { ...silently, waitMs: TABLE_WAIT_MS };
    const desk = deskId ? await this.tables.getTable(deskId, options).catch(() => null) : null;
    // By now others may sit there.
    return (textOf(desk?.notification_id) || id) === id ? desk : null;
  }

  private sayCancelled({ code }: OnlineOrder): void {
    this.toasts.warning(this.translations.text('NOTIFICATIONS.GLOBAL_SOCKET.ORDER_CANCELLED_CODE', { code }));
  }

  private async printFirstReceipt(order: OnlineOrder): Promise<void> {
    if (await this.printReceipt(order)) return;
    const text = this.translations.text('ORDERS_V2.ALERTS.TICKETS_FAILED', { printers: 'ADISYON' });
    const label = this.translations.text('ORDERS_V2.ALERTS.PRINT_AGAIN');
    const action = { label, onClick: () => void this.printFirstReceipt(order) };
    this.toasts.error(text, { action, duration: FAILURE_MS });
  }

  /** Where a line names no printer that works, the branch's kitchen gets it, or whoever gets everything else. */
  private itemsOf(order: OnlineOrder): PrintableOrderItem[] {
    const isThere = (printer: string) => printer !== '' && !!this.settings.getPrinterIpByName(printer);
    const branch = branchPrinter(order, this.switches.settings());
    const atTill = receiptPrinter(this.settings.getOrderReceiptPrinters())?.name ?? '';
    const others = [this.settings.getFallbackPrinterName(), branch, atTill];
    const first = this.isOn(order, 'forcePrinter') ? [branch] : [];
    const sold = this.orders.linesAsSold(order);
    return ticketItems(order, sold, (wanted) => [...first, wanted, ...others].find(isThere) ?? '');
  }

  private isOn({ platform }: OnlineOrder, name: keyof PlatformInfo['settings']): boolean {
    return this.switches.isOn(platform, name);
  }
}

const logFailure = (error: unknown): void => console.error('[online] order not taken up', error);
