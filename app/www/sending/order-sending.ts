import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { BasketItem } from '../basket/basket-item';
import { BasketService } from '../basket/basket.service';
import { CheckDiscount } from '../basket/check-discount';
import { CheckTotals } from '../basket/check-totals';
import { OrderToasts } from '../basket/order-toasts';
import { OtherGuests } from '../basket/other-guests';
import { idsOnCheck } from '../basket/saved-lines';
import { Adisyon } from '../checks/adisyon';
import { checkIdentity } from '../checks/check-identity';
import { Totals } from '../checks/check-totals';
import { Desk, readDesk } from '../checks/desk';
import { getEffectiveDeskKuver } from '../checks/kuver-detail';
import { isGift } from '../checks/line-flags';
import { isOnlineOrderDesk } from '../checks/platforms/platform-desk';
import { isDemoId } from '../core/demo/demo-mode';
import { DutyHeir } from '../core/duties/duties';
import { EventsApiService } from '../core/events/events-api.service';
import { PermissionService } from '../core/permissions/permission.service';
import { ServerRecord } from '../core/records/server-record';
import { ApiErrorTranslatorService } from '../core/requests/api-error-translator.service';
import { environment } from '../core/requests/environment';
import { Fate, followWrite } from '../core/requests/follow-write';
import { LONG_WAIT_MS, Refusal, ServerCalls, silently } from '../core/requests/server-calls';
import { SessionOver } from '../core/requests/server-failures';
import { AuthRefreshService } from '../core/session/auth-refresh.service';
import { serverNow } from '../core/session/server-clock';
import { SessionStore } from '../core/session/session-stores';
import { TokenStorageService } from '../core/session/token-storage.service';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { DeskChangesService } from '../tables/desks/desk-changes.service';
import { ToastOptions } from '../core/toasts/toasts';
import { TableService } from '../tables/desks/table.service';
import { LiveDesks } from '../tables/saloons/live-desks';
import { EarlierTickets } from './earlier-tickets';
import { KitchenTickets } from './kitchen-tickets';
import { showsAny } from './line-moves';
import { buildOrderPayloadItem, mapToDeskItem } from './order-requests';
import { OrderSearch, OrderSearches } from './order-searches';
import { dishNames } from './printable-item';
import { TicketPrinting } from './ticket-printing';
import { KitchenTicket } from './kitchen-ticket';
import { whatStillHolds } from './what-still-holds';

/** Long enough to be read by whoever comes back to the till. */
const FOUND_MS = 60_000;

export type SendOutcome =
  /** The server has every line. */
  | 'sent'
  /** Something is left to do here, and the person knows what. */
  | 'kept'
  /** Nobody knows yet whether the lines arrived. They look after themselves. */
  | 'unknown';

/** What the server says to new lines. */
interface Answer {
  desk: Desk | null;
  reason: string;
}

type LostLine = Pick<BasketItem, 'name' | 'count' | 'cizgi'>;

interface Order {
  desk: Desk;
  lines: readonly BasketItem[];
  /** As the kitchen's tickets know it. */
  id: string;
  /** The check is opened with it. */
  isFirst: boolean;
  /** The lines as they travel. */
  items: readonly unknown[];
  /** Who ordered: somebody else may be at the till when the answer comes. */
  user: string;
  /** What it comes to, and what is taken off. */
  totals: Totals;
  discounts: ServerRecord;
  visit: number;
}

/** Brings new lines to the server and to the kitchen, one order at a time. */
@Injectable({ providedIn: 'root' })
export class OrderSending implements SessionStore, DutyHeir {
  private readonly calls = inject(ServerCalls);
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly basket = inject(BasketService);
  private readonly totals = inject(CheckTotals);
  private readonly discount = inject(CheckDiscount);
  private readonly tickets = inject(KitchenTickets);
  private readonly earlierTickets = inject(EarlierTickets);
  private readonly ticketPrinting = inject(TicketPrinting);
  private readonly searches = inject(OrderSearches);
  private readonly otherGuests = inject(OtherGuests);
  private readonly renewal = inject(AuthRefreshService);
  private readonly toasts = inject(OrderToasts);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly events = inject(EventsApiService);

  private turn: Promise<unknown> = Promise.resolve();
  private session = new AbortController();
  private readonly running = signal(0);
  private readonly doubts = signal<readonly string[]>([]);
  /** The desks whose last order had no answer, each with what has been seen of it since. */
  private readonly unanswered = new Map<string, Pick<OrderSearch, 'desk'>>();

  /** Somebody waits for the server's word. Products can be added meanwhile. */
  readonly isSending = computed(() => this.running() > 0);

  constructor() {
    // The server may write an order down after it was given up.
    effect(() => {
      for (const order of this.tickets.lost()) {
        const desk = this.shownDesk(order.desk_id);
        if (desk && showsAny(desk, idsOf(order.items))) untracked(() => void this.arrivedLate(order, desk));
      }
    });
  }

  /** Of some lines of the desk nobody knows yet whether they arrived: no money is taken for it. */
  isInDoubt(deskId: string): boolean {
    return this.doubts().includes(deskId);
  }

  /** The last order of the desk did not go through because the server can't be reached. */
  isOutOfReach(deskId: string): boolean {
    return this.unanswered.get(deskId)?.desk === null;
  }

  /**
   * Sends what is new on the open desk. A second call waits for the first, then sends what is left. With `untilPaid` the
   * kitchen starts when the money is there.
   */
  send({ _id }: Desk, { untilPaid = false } = {}): Promise<SendOutcome> {
    const sent = this.turn.then(() => this.sendNow(_id, untilPaid));
    this.turn = sent.catch(() => undefined);
    return sent;
  }

  sessionStarted(): void {
    void this.earlierTickets.takeOver(this.session.signal);
  }

  connected(): void {
    void this.earlierTickets.takeOver(this.session.signal);
  }

  /** Windows that are gone have left orders behind: of some nobody knows whether they arrived. */
  async inherited(ids: readonly string[]): Promise<void> {
    const { signal } = this.session;
    // Right after a start only a new token tells which are of yesterday. Without one people are asked.
    if (this.tickets.seemOld(ids)) await this.renewal.learnTime().catch(() => undefined);
    if (signal.aborted) return;
    for (const order of this.tickets.inherited(ids, signal)) void this.settleLeftOver(order);
  }

  sessionEnded(): void {
    this.session.abort();
    this.session = new AbortController();
    this.doubts.set([]);
    this.unanswered.clear();
    this.ticketPrinting.forgetFailures();
  }

  private async sendNow(deskId: string, untilPaid: boolean): Promise<SendOutcome> {
    if (this.isInDoubt(deskId)) {
      this.toasts.info('ORDERS_V2.ALERTS.ORDER_IN_DOUBT');
      return 'unknown';
    }
    this.unanswered.delete(deskId);
    const desk = this.tables.getSelectedTable();
    // New lines go with their visit: a desk that was left has none.
    if (desk?._id !== deskId) return 'sent';
    const lines = this.basket.unsentItems().filter(mapToDeskItem);
    if (!lines.length) return this.discount.needsSaving() ? this.saveDiscount(desk) : 'sent';
    if (isDemoId(deskId)) {
      this.toasts.info('THEME_EDITOR.DEMO_BLOCKED');
      return 'kept';
    }
    if (!this.permissions.can('siparis_girme')) return this.keep('COMMON.NO_PERMISSION');
    if (!this.storage.getRestId()) return this.keep('ORDER.REST_ID_NOT_FOUND');
    this.running.update((running) => running + 1);
    try {
      return await this.order(desk, lines, untilPaid);
    } finally {
      this.running.update((running) => running - 1);
    }
  }

  private async order(desk: Desk, wanted: readonly BasketItem[], untilPaid: boolean): Promise<SendOutcome> {
    const wantedIds = idsOf(wanted);
    const user = this.storage.getStaffName();
    // What is tapped from now on belongs to the next order.
    const asSent = { totals: this.totals.totals(), discounts: this.discounts(), visit: this.tables.visit() };
    this.basket.setUnderWay(wantedIds, true);
    const { signal } = this.session;
    const tappedAt = performance.now();
    // The session may end while the desk is read, and the basket with it.
    const early = this.tickets.hasLost(wantedIds)
      ? null
      : this.tickets.writeDown(desk, wanted, { untilPaid });
    const now = await this.asItIsNow(desk, wantedIds);
    if (now === 'session over' || signal.aborted) return 'unknown';
    if (early) this.tickets.drop(early);
    if (!now) {
      this.basket.setUnderWay(wantedIds, false);
      const isGone = now === null;
      if (!isGone) this.unanswered.set(desk._id, { desk: null });
      return this.keep(isGone ? 'api.error.table_not_found' : 'ORDERS_V2.ALERTS.ITEMS_SAVE_FAILED');
    }
    const known = new Set(idsOnCheck(now.adisyon));
    const lines = wanted.filter(({ unique_id }) => !known.has(unique_id));
    if (!lines.length) return this.saveDiscount(desk);
    if (asSent.visit === this.tables.visit() && this.otherGuests.areAt(now)) {
      this.basket.setUnderWay(wantedIds, false);
      // The discount that goes along is theirs, too.
      return (await this.otherGuests.haveOrdered(now)) ? this.sendNow(desk._id, untilPaid) : 'kept';
    }
    const ids = idsOf(lines);
    // The check of an order from outside exists already.
    const isFirst = !hasLines(now) && !isOnlineOrderDesk(now);
    const order: Order = {
      desk,
      lines,
      id: this.writeDown(now, lines, untilPaid),
      isFirst,
      items: lines.map((line) => (isFirst ? buildOrderPayloadItem(line, user) : mapToDeskItem(line))),
      user,
      ...asSent,
    };
    const waited = performance.now() - tappedAt;
    const write = isFirst ? this.create(order, now.adisyon) : this.append(order);
    if (!isFirst && this.tables.hasNewGuests()) this.sendCovers(desk);
    const search = this.searches.begin(desk._id, ids, checkIdentity(now));
    const { fate, firstWord } = followWrite(write, search.look, { waited, signal });
    const outcome = fate.then((end) => this.settle(order, end, search));
    if (await firstWord) return outcome;

    this.unanswered.set(desk._id, search);
    this.doubts.update((doubts) => [...doubts, desk._id]);
    void outcome.finally(() => this.endDoubt(desk._id));
    this.toasts.info('ORDERS_V2.ALERTS.ORDER_IN_DOUBT');
    return 'unknown';
  }

  private writeDown(desk: Desk, lines: readonly BasketItem[], untilPaid: boolean): string {
    const lost = this.tickets.lost().map((ticket) => ticket.id);
    const id = this.tickets.writeDown(desk, lines, { untilPaid });
    // They are sent once more, and people need not read any longer that they never arrived.
    const left = this.tickets.lost().map((ticket) => ticket.id);
    for (const one of lost) if (!left.includes(one)) this.toasts.dismiss(lostNotice(one));
    return id;
  }

  /** The desk to which lines go. Null when the server has no such desk, undefined when nobody answers. */
  private async asItIsNow(
    desk: Desk,
    ids: readonly string[],
  ): Promise<Desk | 'session over' | null | undefined> {
    // What was given up may have arrived, and a guest may have ordered by phone at a desk that was empty when it was opened.
    const isKnown = hasLines(desk) && !this.tickets.hasLost(ids);
    if (isKnown && !this.otherGuests.mayHaveCome()) return desk;
    return this.tables.getTable(desk._id, silently).catch((error: unknown) => {
      if (error instanceof SessionOver) return 'session over';
      return isKnown ? desk : undefined;
    });
  }

  /** The notes are those of the newest reading: guests may have written something by phone. */
  private create({ desk, items, user, totals, discounts }: Order, { note, notes }: Adisyon): Promise<Answer> {
    const { adisyon } = desk;
    const isCountedByKind = Object.values(adisyon.kuver_detay).some(Boolean);
    const body = {
      desk_id: desk._id,
      items,
      god_price: totals.basketTotal,
      total_price: totals.netTotal,
      god_kdv: totals.kdvTotal,
      total_kdv: totals.kdvTotal,
      note,
      notes,
      user: { name: user },
      rest_id: this.calls.restId(),
      kuver: getEffectiveDeskKuver(adisyon, this.settings.shouldAskKuver()),
      kuver_detay: isCountedByKind ? adisyon.kuver_detay : null,
      ...discounts,
    };
    return this.post(environment.create_order_url, body);
  }

  private append({ desk, items, user, discounts }: Order): Promise<Answer> {
    const body = {
      desk_id: desk._id,
      user: { name: user },
      moved: false,
      items,
      ...discounts,
    };
    return this.post(environment.order_items_url, body);
  }

  private post(url: string, body: object): Promise<Answer> {
    const options = { ...silently, waitMs: LONG_WAIT_MS };
    return this.calls.post(url, body, (data, { reason }) => ({ desk: readDesk(data), reason }), options);
  }

  private discounts(): ServerRecord {
    return {
      discount: this.discount.getPersistedDeskDiscountPayload() ?? undefined,
      diplomatik_discount: this.discount.getPersistedDiplomatikDiscountPayload() ?? undefined,
    };
  }

  /** The first order brings the covers along; a check that a guest has opened does not know them yet. */
  private sendCovers({ _id, adisyon }: Desk): void {
    this.deskChanges.patchDeskKuver(_id, adisyon.kuver, adisyon.kuver_detay).catch(() => undefined); // Told.
  }

  /** Draws the consequences, also long after the desk was left. */
  private async settle(order: Order, fate: Fate<Answer>, search: OrderSearch): Promise<SendOutcome> {
    const { desk, lines, id } = order;
    const ids = idsOf(lines);
    // The next session finds out.
    if (fate.is === 'dropped' || (fate.is === 'refused' && fate.refusal instanceof SessionOver))
      return 'unknown';
    if (fate.is === 'refused') {
      this.basket.setUnderWay(ids, false);
      this.tickets.drop(id);
      if (order.visit === this.tables.visit()) return this.keep(this.wordsOf(fate.refusal, order.isFirst));
      this.sayLost(desk.name, lines);
      return 'kept';
    }
    if (fate.is === 'missing') {
      const wasClosed = await search.wasClosed();
      this.basket.setUnderWay(ids, false);
      this.tickets.giveUp(id);
      if (order.visit === this.tables.visit() && !wasClosed)
        return this.keep('ORDERS_V2.ALERTS.ORDER_NOT_ARRIVED', { id: lostNotice(id) });
      this.sayLost(desk.name, lines, { wasClosed, id });
      return 'kept';
    }
    // The kitchen starts at once, whatever becomes of the discount and of the next reading.
    this.basket.markItemsAsPersisted(ids);
    const now = fate.answer ? fate.answer.desk : search.desk;
    this.tickets.leaveOut(id, giftsMissingIn(now, lines));
    void this.tickets.arrived(id, now ?? (order.isFirst ? null : desk), { isLate: !fate.answer });
    if (fate.answer?.reason === 'PRIZE_SKIPPED')
      this.toasts.warning('ORDERS_V2.LOYALTY.ALERTS.PRIZE_SKIPPED');
    // Elsewhere the tickets say it, once they are printed: until then no kitchen has the order.
    if (this.settings.isReceiptPrintDisabled() && !this.settings.isMarketEnabled())
      this.toasts.success('ORDER.CREATE_SUCCESS');
    this.track(fate.answer?.desk ?? search.desk ?? desk, order.items, order.user);
    if (order.isFirst && fate.answer?.desk) this.takeNumbers(fate.answer.desk);
    return this.saveDiscount(desk);
  }

  /** The log finds whoever leaves the table next under the number of the check that was just opened. */
  private takeNumbers({ _id, adisyon }: Desk): void {
    const { number, order_number } = adisyon;
    if (this.tables.getSelectedTable()?._id === _id)
      this.tables.patchSelectedTableAdisyon({ number, order_number });
  }

  private async saveDiscount(desk: Desk): Promise<SendOutcome> {
    // Of a desk that was left meanwhile the discount went out with the order.
    const isOpen = this.tables.getSelectedTable()?._id === desk._id;
    if (!isOpen || (await this.discount.persistAfterOrder(desk))) return 'sent';
    return this.keep('ORDERS_V2.ALERTS.DISCOUNT_SAVE_FAILED');
  }

  private async settleLeftOver(order: KitchenTicket): Promise<void> {
    const { id, desk_id, desk_name, items } = order;
    const ids = items.map((item) => item.unique_id);
    const search = this.searches.begin(desk_id, ids, order.check);
    const { signal } = this.session;
    const options = { age: serverNow() - order.left, signal };
    this.doubts.update((doubts) => [...doubts, desk_id]);
    const { is } = await followWrite(null, search.look, options).fate;
    this.endDoubt(desk_id);
    if (is === 'done' && search.desk) await this.arrivedLate(order, search.desk);
    else if (is === 'missing') {
      const wasClosed = await search.wasClosed();
      // Until people are told it is not given up: this page may end as well.
      if (signal.aborted) return;
      this.tickets.giveUp(id);
      this.sayLost(desk_name, items, { wasClosed, id });
    }
  }

  /** Nobody waits for the server's word any more, but the check shows the lines. */
  private async arrivedLate({ id, items, user, stage }: KitchenTicket, desk: Desk): Promise<void> {
    const ids = idsOf(items);
    if (stage === 'lost') this.takeBackLost(id, desk.name, whatStillHolds('cook', items, desk.adisyon));
    const arrived = desk.adisyon.items.filter(({ unique_id }) => ids.includes(unique_id));
    this.track(desk, arrived, user);
    await this.tickets.arrived(id, desk, { isLate: true });
  }

  /** As the screen shows it, the open one or one of its room. */
  private shownDesk(deskId: string): Desk | null {
    const open = this.tables.selectedTable();
    if (open?._id === deskId) return open;
    return (
      this.live
        .all()
        .find(({ _id }) => _id === deskId)
        ?.now() ?? null
    );
  }

  private endDoubt(deskId: string): void {
    this.doubts.update((doubts) => doubts.filter((id, i) => id !== deskId || i !== doubts.indexOf(deskId)));
  }

  private wordsOf(refusal: Refusal, isFirst: boolean): string {
    const { reason, message } = refusal;
    if (reason === 'PRIZE_NOT_AVAILABLE') return 'ORDERS_V2.LOYALTY.ALERTS.PRIZE_NOT_AVAILABLE';
    const otherwise = isFirst ? message || 'ORDER.CREATE_ERROR' : 'ORDERS_V2.ALERTS.ITEMS_SAVE_FAILED';
    return this.errors.resolveKey(refusal) ?? otherwise;
  }

  private keep(text: string, options?: ToastOptions): SendOutcome {
    this.toasts.error(text, undefined, options);
    return 'kept';
  }

  /** Somebody may be about to type it once more. */
  private takeBackLost(id: string, desk: string, lines: readonly LostLine[]): void {
    this.toasts.dismiss(lostNotice(id));
    // Whoever has voided them knows.
    if (!lines.length) return;
    const words = { desk, items: dishNames(lines) };
    const stays = { duration: FOUND_MS, closeButton: true };
    this.toasts.always.info('ORDERS_V2.ALERTS.ORDER_FOUND', words, stays);
  }

  /** Whoever ordered may be at another table by now. */
  private sayLost(
    desk: string,
    lines: readonly LostLine[],
    { wasClosed = false, id = '' }: { wasClosed?: boolean; id?: string } = {},
  ): void {
    const items = dishNames(lines);
    if (!items) return;
    const text = wasClosed ? 'ORDERS_V2.ALERTS.ORDER_UNKNOWN' : 'ORDERS_V2.ALERTS.ORDER_LOST';
    const stays = { duration: Infinity, closeButton: true };
    this.toasts.always.error(text, { desk, items }, { ...stays, ...(id && { id: lostNotice(id) }) });
  }

  /** `desk` is the newest that is known of it. */
  private track(desk: Desk, items: readonly unknown[], user: string): void {
    const { total_price, god_price, note, notes, kuver, kuver_detay } = desk.adisyon;
    const { adisyonNumber, adisyonOrderNumber } = this.events.resolveAdisyonNumbers(desk);
    const data = {
      items,
      item_count: items.length,
      moved: false,
      source_params: null,
      total_price,
      god_price,
      note,
      notes,
      kuver,
      kuver_detay,
      adisyon_number: adisyonNumber,
      adisyon_order_number: adisyonOrderNumber,
    };
    this.events.trackDesk('desk.add_item', desk, data, user);
  }
}

/** Names what people were told about an order that never arrived. */
const lostNotice = (ticketId: string): string => `lost ${ticketId}`;

const idsOf = (lines: readonly { unique_id: string }[]): string[] => lines.map(({ unique_id }) => unique_id);

/** The rest of the order stands on the check, but these gifts were not the guest's to take any more. */
function giftsMissingIn(desk: Desk | null, lines: readonly BasketItem[]): string[] {
  if (!desk || desk.adisyon.is_summary) return [];
  const taken = new Set(idsOnCheck(desk.adisyon));
  return idsOf(lines.filter(isGift)).filter((id) => !taken.has(id));
}

const hasLines = ({ adisyon }: Desk): boolean => adisyon.items.length + adisyon.merged_items.length > 0;
