import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import { checkInLog } from '../../checks/check-log';
import { Desk, DeskStatus } from '../../checks/desk';
import { listOf, recordOf } from '../../core/records/server-record';
import { readTime } from '../../core/records/server-time';
import { environment } from '../../core/requests/environment';
import { pauseFor } from '../../core/requests/pause-for';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { AuthRefreshService } from '../../core/session/auth-refresh.service';
import { atLeastNow, isTimeKnown, serverNow } from '../../core/session/server-clock';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { printerNamesIn, receiptPrinter } from '../../core/settings/receipt-printers';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { canPrintHere } from '../../devices/printing';
import { CheckLogs } from '../../sending/check-logs';
import { idsOf, orderedAt } from '../../sending/kitchen-ticket';
import { PrintableOrderItem } from '../../sending/printable-item';
import { LineWhereabouts, Whereabouts } from '../../sending/line-whereabouts';
import { showsAny } from '../../sending/line-moves';
import { OutsideOrders } from '../../sending/outside-orders';
import { TicketHead, TicketPrinting } from '../../sending/ticket-printing';
import { whatStillHolds } from '../../sending/what-still-holds';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { TableService } from '../../tables/desks/table.service';
import { NotificationFeed } from '../inbox/notification-feed';
import { GuestOrder } from '../store/guest-order';
import { joined } from '../store/guest-request';
import { GuestOrderJob, readGuestLine, readOrderJob } from './guest-paper';
import { ClaimedOrder, TillClaims } from './till-claims';
import { NOBODY_PRINTS_MS, UnprintedOrders, WANTED_MS } from './unprinted-orders';

/** The till that took an order on may have gone to sleep over it, or have no printer that works. */
const LOOK_AGAIN_MS = 10_000;
const PERIOD_MS = 60_000;
const CLAIM_WAIT_MS = 5000;
/** So long a ticket waits for what its table says now. */
const NEWS_WAIT_MS = 4_000;
/** By then guests have gone whose dishes stand on no table. */
const GONE_MS = 3 * 60 * 60_000;

interface Arrival {
  readonly at: number;
  /** Only this device's first look tells. */
  readonly isGuess: boolean;
  /** Where it was ordered. */
  readonly deskId?: string;
}

interface OrderNow extends Pick<GuestOrderJob, 'items' | 'head'> {
  /** Where it stands, if that can be read. */
  readonly table?: Desk;
  /** Of dishes that have changed tables alone, by their ids. */
  readonly elsewhere?: ReadonlyMap<string, TicketHead>;
}

/** Prints what guests and waiters order by phone: each order on one till, whichever is first. */
@Injectable({ providedIn: 'root' })
export class GuestPrinting implements SessionStore {
  private readonly calls = inject(ServerCalls);
  private readonly claims = inject(TillClaims);
  private readonly logs = inject(CheckLogs);
  private readonly locks = inject(DeskLockService);
  private readonly unprinted = inject(UnprintedOrders);
  private readonly outside = inject(OutsideOrders);
  private readonly feed = inject(NotificationFeed);
  private readonly tables = inject(TableService);
  private readonly whereabouts = inject(LineWhereabouts);
  private readonly printing = inject(TicketPrinting);
  private readonly settings = inject(RestSettingsService);
  private readonly renewal = inject(AuthRefreshService);
  private readonly storage = inject(TokenStorageService);

  /** On which the orders stood that did not print, by their names. */
  private readonly checks = new Map<string, CheckIdentity>();
  /** Of the orders that waited for a printer. */
  private readonly arrivals = new Map<string, Arrival>();
  /** The orders about which people decide, or of which nothing is left to cook. */
  private readonly settled = new Set<string>();
  /** Those that were looked for on all tables. */
  private readonly lookedFor = new Set<string>();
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
    this.arrivals.clear();
    this.settled.clear();
    this.lookedFor.clear();
    this.outside.clear();
    this.checks.clear();
  }

  /** Answers whether its tickets were printed here. One that `hasWaited` may be so old that people have to decide. */
  async orderArrived(value: unknown, hasWaited = false): Promise<boolean> {
    const job = readOrderJob(value);
    if (!job?.items.length || !canPrintHere() || this.settings.isReceiptPrintDisabled()) return false;
    const items = job.items.map((item) => ({ ...item, printer: this.printersOf(item) }));
    if (!items.some(({ printer }) => printer)) return false;
    if (!hasWaited) this.arrivals.set(job.id, { at: atLeastNow(), isGuess: false });
    else if (!job.isPreOrder && (await this.isOld(job.id))) {
      await this.askPeople({ ...job, items });
      return false;
    }
    this.lookAgain();
    return this.once(job.id, () => this.printTickets({ ...job, items }));
  }

  /** Somebody has opened an order on a device without printers, and may take it for one that the kitchen knows. */
  async opened({ id: notificationId, desk, code, createdAt }: GuestOrder): Promise<void> {
    if (!this.unprinted.isForOthers()) return;
    const { session } = this.storage;
    const age = Math.max(0, atLeastNow() - Date.parse(createdAt)) || 0;
    await pauseFor(Math.max(0, NOBODY_PRINTS_MS - age));
    if (session !== this.storage.session) return;
    const jobs = (await this.pending()) ?? [];
    const job = jobs.map(readOrderJob).find((one) => one?.id === notificationId);
    if (job && session === this.storage.session)
      await this.leaveToOthers(job, NOBODY_PRINTS_MS, (deskName) => joined(deskName || desk, code));
  }

  private async printPending(): Promise<void> {
    const isForOthers = this.unprinted.isForOthers();
    if (!(canPrintHere() || isForOthers) || !this.storage.getRest()?._id) return;
    const { session } = this.storage;
    const jobs = await this.pending();
    if (!jobs || session !== this.storage.session) return;
    const listed = new Set(jobs.map((job) => readOrderJob(job)?.id));
    for (const id of this.settled) if (!listed.has(id)) this.forgetSettled(id);
    void this.unprinted.waiting(listed);
    for (const job of jobs) await (isForOthers ? this.passOn(job) : this.orderArrived(job, true));
  }

  /** The tills that print may all be asleep. */
  private async passOn(value: unknown): Promise<void> {
    const job = readOrderJob(value);
    if (!job?.id || this.settled.has(job.id) || this.unprinted.isTold({ notificationId: job.id })) return;
    const age = atLeastNow() - (await this.arrivalOf(job.id)).at;
    if (age < NOBODY_PRINTS_MS || age > WANTED_MS) return;
    await this.leaveToOthers(job, age, (deskName) => joined(deskName, job.head.orderNo ?? ''));
  }

  private async leaveToOthers(
    job: GuestOrderJob,
    age: number,
    nameAt: (deskName: string) => string,
  ): Promise<void> {
    const { session } = this.storage;
    // A dish that was voided since is not what the kitchen shall be told.
    const { items, head } = await this.asItIsNow(job);
    if (session !== this.storage.session) return;
    if (!items.length) return void this.settled.add(job.id);
    const about = { name: nameAt(head.deskName ?? ''), items };
    this.unprinted.leaveToOthers(orderOf(job), about, Date.now() - age);
  }

  /** By now its guests have asked for their food, or have gone without it. */
  private async askPeople(job: GuestOrderJob): Promise<void> {
    const { session } = this.storage;
    const isGone = await this.isGone(job);
    if (session !== this.storage.session) return;
    if (!isGone && this.settled.has(job.id)) return;
    this.settled.add(job.id);
    if (isGone) return void (await this.once(job.id, () => Promise.resolve(true)));
    const { items, head } = await this.asItIsNow(job);
    if (session !== this.storage.session || !items.length) return;
    const about = { name: joined(head.deskName ?? '', head.orderNo ?? ''), items };
    this.unprinted.ask(orderOf(job), about, () => void this.once(job.id, () => this.printTickets(job)));
  }

  /** Whether it is known that nobody waits for it any more. One look has to do: new orders wait meanwhile. */
  private async isGone({ id, items }: GuestOrderJob): Promise<boolean> {
    const { at } = await this.arrivalOf(id);
    if (atLeastNow() - at < GONE_MS || this.lookedFor.has(id)) return false;
    this.lookedFor.add(id);
    // This device's clock may be hours ahead, and guests may have paid for what they still wait for.
    await this.renewal.learnTime().catch(() => undefined);
    if (!isTimeKnown() || serverNow() - at < GONE_MS) return false;
    const search = this.whereabouts.onTables(idsOf(items)).catch(() => undefined);
    const table = await Promise.race([search, pauseFor(NEWS_WAIT_MS)]);
    return table === null;
  }

  private forgetSettled(id: string): void {
    this.settled.delete(id);
    this.unprinted.isAnswered(id);
  }

  private async isOld(id: string): Promise<boolean> {
    const { at, isGuess } = await this.arrivalOf(id);
    return !!id && !isGuess && atLeastNow() - at > WANTED_MS;
  }

  private async arrivalOf(id: string): Promise<Arrival> {
    const known = this.arrivals.get(id);
    if (known) return known;
    const entry = id ? await Promise.race([this.feed.find(id), pauseFor(NEWS_WAIT_MS)]) : null;
    const at = entry ? readTime(entry.createdAt) : NaN;
    const isGuess = Number.isNaN(at);
    const arrival = { at: isGuess ? atLeastNow() : at, isGuess, deskId: entry?.deskId };
    this.arrivals.set(id, arrival);
    return arrival;
  }

  /** What nobody has printed yet; null when nobody answers. */
  private pending(): Promise<readonly unknown[] | null> {
    const query = { rest_id: this.calls.restId() };
    return this.calls
      .get<readonly unknown[]>(
        environment.qr_menu_pending_prints_url,
        query,
        (data) => listOf(recordOf(data)?.['orders']),
        silently,
      )
      .catch(() => null); // The next look may fare better.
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
    return this.claims.run(orderOf({ id }), 'print', print, { unanswered: 'work', waitMs: CLAIM_WAIT_MS });
  }

  /** Where none of the kitchen's printers works, another till may try. */
  private async printTickets(job: GuestOrderJob, only?: readonly string[]): Promise<boolean> {
    const { id, items: sent } = job;
    const turns = new Map(
      (only ?? this.printing.printersOf(sent)).map((name) => [name, this.outside.begin(name, sent)]),
    );
    const { items, head, table, elsewhere } = await this.asItIsNow(job);
    if (table?.status === DeskStatus.printed && !only) this.locks.orderedSincePrinted(table, idsOf(sent));
    const hasLines = (name: string) => this.printing.linesFor([name], items).length > 0;
    const printers = (only ?? this.printing.printersOf(items)).filter(hasLines);
    let failed: readonly string[] = [];
    const hasNone = () => failed.length > 0 && failed.length === printers.length && !only;
    const retry = () =>
      hasNone() ? this.once(id, () => this.printTickets(job)) : this.printTickets(job, failed);
    try {
      failed = await this.printing.print('order', items, head, {
        ...{ only: printers, order: id, elsewhere },
        retry: () => void retry(),
        done: (printer) => turns.get(printer)?.end([]),
        job: only || !id ? undefined : `order ${id}`,
      });
    } finally {
      for (const turn of turns.values()) turn.end([]);
    }
    this.outside.ended(id, sent, failed, retry);
    if (!failed.length) this.checks.delete(id);
    if (hasNone()) void this.unprinted.failed(orderOf(job));
    return !hasNone();
  }

  /** A waiter may have voided a dish since, or written "no nuts" on it, and its guests sit elsewhere. What can't be read prints as it was sent. */
  private async asItIsNow({ id, items, head }: Omit<GuestOrderJob, 'isPreOrder'>): Promise<OrderNow> {
    const table = await Promise.race([this.tableOf(id, items).catch(() => null), pauseFor(NEWS_WAIT_MS)]);
    if (typeof table === 'function') return { items: items.filter((item) => table(item) !== 'voided'), head };
    if (!table || !showsAny(table, idsOf(items))) return { items, head };
    const isHere = ({ unique_id }: PrintableOrderItem) => showsAny(table, [unique_id]);
    const here = items.filter(isHere);
    const now = whatStillHolds('cook', here, table.adisyon, readGuestLine);
    const { ordered_at } = orderedAt(here, table.adisyon.items);
    const about = { ...head, deskName: table.name, orderedAt: ordered_at };
    if (here.length === items.length) return { items: now, head: about, table };
    const gone = items.filter((item) => !isHere(item));
    const others = await this.asItIsNow({ id, items: gone, head: about });
    const elsewhere = new Map(
      others.items.map(({ unique_id }) => [unique_id, others.elsewhere?.get(unique_id) ?? others.head]),
    );
    return { items: [...now, ...others.items], head: about, table, elsewhere };
  }

  /** Where the order stands now. Only of a check that was seen before anybody can say what became of it. */
  private async tableOf(
    id: string,
    items: readonly PrintableOrderItem[],
  ): Promise<Desk | Whereabouts | null> {
    const entry = () => this.feed.items().find((item) => item.id === id);
    if (id && !entry()) await this.feed.reload();
    const deskId = entry()?.deskId ?? this.arrivals.get(id)?.deskId;
    const desk = deskId ? await this.tables.getTable(deskId, silently) : null;
    // Its guests may have left the table before this till woke up.
    if (deskId && !this.checks.has(id) && !(desk && showsAny(desk, idsOf(items)))) {
      const left = checkInLog(await this.logs.logAt(deskId), idsOf(items));
      if (left) this.checks.set(id, left);
    }
    const check = this.checks.get(id);
    const isThere = !!desk && showsAny(desk, idsOf(items));
    const at = check && desk && sameCheck(checkIdentity(desk), check) ? desk : null;
    if (check && !isThere) return this.whereabouts.of(check, items, { at, longestMs: NEWS_WAIT_MS });
    const seen = isThere && checkIdentity(desk);
    if (seen) this.checks.set(id, seen);
    return desk;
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

const orderOf = ({ id }: Pick<GuestOrderJob, 'id'>): ClaimedOrder => ({ notificationId: id, platform: 'qr' });
