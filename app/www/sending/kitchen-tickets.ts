import { Injectable, computed, inject } from '@angular/core';
import { BasketService } from '../basket/basket.service';
import { OrderToasts } from '../basket/order-toasts';
import { idsOnCheck } from '../basket/saved-lines';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { LineRecord } from '../checks/line-record';
import { Duties } from '../core/duties/duties';
import { EventsApiService } from '../core/events/events-api.service';
import { newId } from '../core/records/new-id';
import { followWrite } from '../core/requests/follow-write';
import { isTimeKnown, serverNow } from '../core/session/server-clock';
import { TableService } from '../tables/desks/table.service';
import { changedItems, without } from './checked-items';
import { CookedOrders } from './cooked-orders';
import { GatheredNotes } from './gathered-notes';
import { ChangeNews, KitchenTicket, idsOf, kindOf, orderedAt, readTicket } from './kitchen-ticket';
import { LineWhereabouts } from './line-whereabouts';
import { PrintableOrderItem, collectPrintableOrderItems, dishNames } from './printable-item';
import { Onward, TicketDelivery } from './ticket-delivery';
import { TicketPrinting } from './ticket-printing';
import { TicketEvent, after, isDishWaiting, isNewDish, isToMake, isUnanswered } from './ticket-state';
import { whatStillHolds } from './what-still-holds';

/** After a start nobody knows whether the kitchen still wants what is older. */
const PRINTS_BY_ITSELF_MS = 10 * 60_000;
const DAY_MS = 86_400_000;

/**
 * What the kitchen and the bar are told. Lines on their way to a printer stand on the device until it has taken them, so
 * that neither a reload nor a lost answer leaves a guest without a meal, and none is cooked twice. `ticket-state.ts` draws how
 * a ticket lives; here is what is done in each of its stages.
 */
@Injectable({ providedIn: 'root' })
export class KitchenTickets {
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly events = inject(EventsApiService);
  private readonly printing = inject(TicketPrinting);
  private readonly toasts = inject(OrderToasts);
  private readonly delivery = inject(TicketDelivery);
  private readonly whereabouts = inject(LineWhereabouts);
  private readonly cooked = inject(CookedOrders);

  private readonly duties = inject(Duties).of('ticket', readTicket);
  private readonly all = this.duties.own;
  private readonly notes = new GatheredNotes(this.duties, (id) => void this.delivery.print(id));

  /** What people were told has never arrived. */
  readonly lost = computed(() => this.all().filter(({ stage }) => stage === 'lost'));

  hasLost(uniqueIds: readonly string[]): boolean {
    return this.lost().some(({ items }) => items.some(({ unique_id }) => uniqueIds.includes(unique_id)));
  }

  /** Those whose dishes wait for the money or, after a failed print, for a person. */
  readonly waiting = computed(() => this.all().filter((ticket) => isDishWaiting(ticket)));

  /** How many dishes wait, by the desk that has ordered them. */
  waitingByDesk(): ReadonlyMap<string, number> {
    const counts = new Map<string, number>();
    for (const { desk_id, items } of this.waitingToday())
      counts.set(desk_id, (counts.get(desk_id) ?? 0) + dishesIn(items));
    return counts;
  }

  /** How many wait on the check that stands on a desk now, wherever its guests have ordered. */
  waitingOn(desk: Desk): number {
    const isThere = this.standingOn(desk);
    return this.waitingToday().reduce(
      (count, { word, items }) => count + dishesIn(whatStillHolds(word, items.filter(isThere), desk.adisyon)),
      0,
    );
  }

  /** Writes lines down before they leave for the server. The id names them from then on. */
  writeDown(desk: Desk, lines: readonly LineRecord[], { untilPaid = false } = {}): string {
    const items = collectPrintableOrderItems(lines);
    // They are sent once more.
    this.takeOff(this.lost(), items);
    return this.keep(desk, items, { word: 'cook', then: untilPaid ? 'wait for money' : 'print' });
  }

  /**
   * The server has the lines: they print, or wait for the money. `desk` is the newest that is known of it. Where only a look has
   * shown them, `isLate`, somebody may have voided them since.
   */
  async arrived(id: string, desk: Desk | null, { isLate = false } = {}): Promise<void> {
    const ticket = this.find(id);
    if (!ticket || !isUnanswered(ticket)) return;
    this.change(id, {
      check: checkIdentity(desk) ?? ticket.check,
      ...orderedAt(ticket.items, desk?.adisyon.items),
    });
    await this.goOn(id, 'arrived', { desk: isLate ? null : desk });
  }

  /** The server has not taken these: nobody cooks them. */
  leaveOut(id: string, uniqueIds: readonly string[]): void {
    const ticket = this.find(id);
    if (!ticket || !uniqueIds.length) return;
    this.takeOff(
      [ticket],
      ticket.items.filter(({ unique_id }) => uniqueIds.includes(unique_id)),
    );
  }

  /** The lines never reached the server, as far as anybody knows: a check may show them yet. */
  giveUp(id: string): void {
    const ticket = this.find(id);
    if (ticket) this.change(id, after(ticket, 'missing'));
  }

  /** Nobody needs the lines any more. */
  drop(id: string): void {
    this.delivery.drop(id);
  }

  /** Tomorrow no kitchen wants to know. */
  dropYesterdays(): void {
    for (const ticket of this.all())
      if (isOfYesterday(ticket) && (isDishWaiting(ticket) || ticket.stage === 'lost')) this.drop(ticket.id);
  }

  /**
   * The money is there: prints what waits on the check of a desk as it is by now, less what was deleted. `check` names one that
   * has left the desk since, which may be gone as well.
   */
  async release(desk: Desk | null, check = checkIdentity(desk)): Promise<void> {
    await Promise.all(
      this.takeWaiting(this.belongingTo(desk, check)).map(({ id, word, items }) => {
        if (desk) this.change(id, { items: whatStillHolds(word, items, desk.adisyon) });
        return this.delivery.print(id, { desk });
      }),
    );
  }

  /** Somebody at a desk has decided about what waits on its check. */
  decideOn(desk: Desk, shallStart: boolean): void {
    this.decide(
      this.takeWaiting(this.standingOn(desk)).map(({ id }) => id),
      shallStart,
    );
  }

  /** Somebody has decided about these. */
  decide(ids: readonly string[], shallStart: boolean): void {
    for (const id of ids)
      if (shallStart) void this.delivery.tryAgain(id);
      else this.drop(id);
  }

  /** Names the other tables whose dishes wait, by their ids. */
  waitingBeside(desk: Desk): ReadonlyMap<string, string> {
    const isHere = this.standingOn(desk);
    const others = this.waitingToday().filter(
      ({ desk_id, items }) => desk_id !== desk._id && !items.some(isHere),
    );
    return new Map(others.map(({ desk_id, desk_name }) => [desk_id, desk_name]));
  }

  /** Guests have changed tables: what waits of their lines goes with them. */
  moved(to: Desk, uniqueIds: readonly string[]): void {
    this.cooked.takeBack(uniqueIds);
    const there = { desk_id: to._id, desk_name: to.name, check: checkIdentity(to) };
    for (const { id } of this.takeWaiting(({ unique_id }) => uniqueIds.includes(unique_id)))
      this.change(id, there);
  }

  /**
   * Writes down what the kitchen shall hear of lines that it has, before the server is asked to change them. The id names it
   * from then on.
   */
  writeDownChange(desk: Desk, items: readonly PrintableOrderItem[], news: ChangeNews): string {
    return this.keep(desk, items, news);
  }

  /** Somebody has the window of a line open: what is written there makes one ticket. '' closes it. */
  noteLine(uniqueId: string): void {
    this.notes.open(uniqueId);
  }

  /** The server has made the change. `desk` is null when nobody has it at hand; `lines` are those of its check in the answer. */
  async changed(
    id: string,
    desk: Desk | null,
    items: readonly PrintableOrderItem[],
    lines: readonly LineRecord[] = [],
  ): Promise<void> {
    const ticket = this.find(id);
    if (ticket?.stage !== 'asked') return;
    this.change(id, orderedAt(items, [...lines, ...(desk?.adisyon.items ?? [])]));
    const { word } = ticket;
    let unsure: string[] = [];
    if (isToMake(word)) {
      const isDishKnown = word === 'serve' && !this.isNewToKitchen(items);
      this.change(id, { items, word: word === 'again' ? 'cook' : word, isDishKnown });
    } else {
      // An older word that comes out right now is no longer to be added to this one.
      if (word !== 'cancel') await this.delivery.over(idsOf(items));
      // Where the session has ended meanwhile, the next one finds out.
      if (!this.find(id)) return;
      const heard = this.withOlderNews(ticket, this.heardOf(items));
      const printers = this.printersThatKnow(heard);
      unsure = printers.unsure;
      this.change(id, { items: heard, printers: [...printers.sure, ...unsure] });
    }
    // What was fired before its guests have paid is not cooked once more when they do.
    if (word === 'serve' || word === 'cancel') this.takeBack(items);
    if (word === 'change' || word === 'note') this.correct(items);
    if (this.find(id)?.items.length) await this.goOn(id, 'arrived', { desk, unsure });
    else this.drop(id);
  }

  /** They seem to be of yesterday, as far as this device's clock can tell. */
  seemOld(ids: readonly string[]): boolean {
    return this.all().some((ticket) => ids.includes(ticket.id) && ageOf(ticket) >= DAY_MS);
  }

  /** These were left behind by windows that are gone. Gives the orders of which nobody knows whether they arrived. */
  inherited(ids: readonly string[], signal: AbortSignal): KitchenTicket[] {
    for (const id of ids) {
      const ticket = this.find(id);
      if (!ticket || isOfYesterday(ticket)) this.drop(id);
      else void this.goOn(id, ageOf(ticket) >= PRINTS_BY_ITSELF_MS ? 'left long ago' : 'left behind');
    }
    const unanswered = ids
      .map((id) => this.find(id))
      .filter((ticket) => ticket?.stage === 'asked') as KitchenTicket[];
    for (const ticket of unanswered) if (ticket.word !== 'cook') void this.settleChange(ticket, signal);
    return unanswered.filter(({ word }) => word === 'cook');
  }

  /** Something has happened to a ticket: does what its next stage is about. */
  private async goOn(id: string, event: TicketEvent, onward: Onward = {}): Promise<void> {
    const before = this.find(id);
    const ticket = before && this.change(id, after(before, event));
    const isStillUnpaid = ticket?.stage === 'unpaid' && before?.stage === 'unpaid';
    if (!ticket || isUnanswered(ticket) || isStillUnpaid) return;
    if (!this.delivery.isPrinted(ticket)) this.drop(id);
    else if (ticket.stage === 'printing') await this.delivery.print(id, onward);
    else if (ticket.stage === 'gathering') this.notes.add(ticket);
    else if (ticket.stage === 'unprinted') await this.delivery.tellUnprinted(id);
  }

  /** The page ended before the server's answer: the check tells whether the change was made. */
  private async settleChange(ticket: KitchenTicket, signal: AbortSignal): Promise<void> {
    const { id } = ticket;
    let made: readonly PrintableOrderItem[] = [];
    const search = this.whereabouts.search(ticket, ({ adisyon }) => {
      made = changedItems(ticket, adisyon.items);
      return made.length > 0;
    });
    const { is } = await followWrite(null, search.look, { age: ageOf(ticket), signal }).fate;
    // The next session finds out.
    if (signal.aborted) return;
    if (is === 'done') await this.changed(id, null, made.length ? made : ticket.items);
    else if (is === 'missing' && search.isUnclear) this.askKitchen(id);
    else if (is === 'missing') this.drop(id);
  }

  /** Nobody can say whether the dishes were voided before their check was gone. */
  askKitchen(id: string): void {
    const ticket = this.find(id);
    this.drop(id);
    if (!ticket) return;
    const words = { desk: ticket.desk_name, items: dishNames(ticket.items) };
    const stays = { duration: Infinity, closeButton: true };
    this.toasts.always.warning('ORDERS_V2.ALERTS.VOID_UNKNOWN', words, stays);
  }

  /** What a kitchen may know: the rest waits for the money, or the check has shown it before the server's answer came. */
  private heardOf(items: readonly PrintableOrderItem[]): PrintableOrderItem[] {
    const unheard = this.toMake().filter((ticket) => ticket.stage === 'unpaid' || isUnanswered(ticket));
    return without(
      items,
      unheard.flatMap((ticket) => ticket.items),
    );
  }

  /** Some kitchen still waits for the ticket on which one of them was ordered. */
  private isNewToKitchen(items: readonly PrintableOrderItem[]): boolean {
    const ids = idsOf(items);
    return this.toMake().some(
      (ticket) => isNewDish(ticket) && ticket.items.some(({ unique_id }) => ids.includes(unique_id)),
    );
  }

  /** One that has not printed the order yet gets it as it is by now, and hears of no change. */
  private printersThatKnow(items: readonly PrintableOrderItem[]): { sure: string[]; unsure: string[] } {
    const isWaiting = (name: string, item: PrintableOrderItem) =>
      this.toMake().some(
        (ticket) =>
          // To be fired or held back, a dish is mostly known already: better a word too many than one too few.
          ticket.word !== 'serve' &&
          ticket.items.some(({ unique_id }) => unique_id === item.unique_id) &&
          (ticket.printers?.includes(name) ?? true),
      );
    const all = this.printing.printersOf(items);
    const linesAt = (name: string) => this.printing.linesFor([name], items);
    const sure = all.filter((name) => !linesAt(name).every((item) => isWaiting(name, item)));
    const isComing = (name: string) => !sure.includes(name) && this.delivery.isAt(name, idsOf(linesAt(name)));
    return { sure, unsure: all.filter(isComing) };
  }

  /** Nobody has to cook or to decide about these any more. */
  private takeBack(items: readonly PrintableOrderItem[]): void {
    const changes = this.all().filter((ticket) => kindOf(ticket) === 'change' && !isUnanswered(ticket));
    this.takeOff([...this.toMake(), ...changes], items);
  }

  private takeOff(tickets: readonly KitchenTicket[], items: readonly PrintableOrderItem[]): void {
    for (const ticket of tickets) {
      const left = without(ticket.items, items);
      if (!left.length) this.drop(ticket.id);
      else if (left.length < ticket.items.length) this.change(ticket.id, { items: left });
    }
  }

  /** An older change that has not printed yet would come out after this one, and be the kitchen's last word. */
  private withOlderNews({ word }: KitchenTicket, items: PrintableOrderItem[]): PrintableOrderItem[] {
    if (word === 'cancel') return items;
    const isOlder = ({ stage }: KitchenTicket) =>
      stage === 'unprinted' || (word === 'change' && stage === 'gathering');
    const older = this.all().filter((ticket) => kindOf(ticket) === 'change' && isOlder(ticket));
    return items.map((item) => {
      const detailLines = [...(item.detailLines ?? [])];
      for (const { id, items: before } of older) {
        const [same] = before.filter(({ unique_id }) => unique_id === item.unique_id);
        if (!same) continue;
        const isOld = (line: string) => !detailLines.some((now) => kindIn(now) === kindIn(line));
        detailLines.push(...(same.detailLines ?? []).filter(isOld));
        this.drop(id);
      }
      return { ...item, detailLines };
    });
  }

  /** What still waits is cooked as it is now. The check alone can't tell a wish that was taken back from one that it lost. */
  private correct(items: readonly PrintableOrderItem[]): void {
    const notes = new Map(items.map(({ unique_id, note }) => [unique_id, note]));
    const now = (item: PrintableOrderItem) => ({ ...item, note: notes.get(item.unique_id) ?? item.note });
    for (const waiting of this.toMake())
      if (waiting.items.some(({ unique_id }) => notes.has(unique_id)))
        this.change(waiting.id, { items: waiting.items.map(now) });
  }

  private keep(
    desk: Desk,
    items: readonly PrintableOrderItem[],
    more: Pick<KitchenTicket, 'word'> & Partial<KitchenTicket>,
  ): string {
    const id = newId();
    this.duties.keep({
      id,
      desk_id: desk._id,
      desk_name: desk.name,
      check: checkIdentity(desk),
      user: this.events.resolveUserName(),
      left: serverNow(),
      stage: 'asked',
      then: 'print',
      items,
      printers: null,
      ...more,
    });
    return id;
  }

  private change(id: string, patch: Partial<KitchenTicket>): KitchenTicket | undefined {
    return this.duties.change(id, patch);
  }

  private find(id: string): KitchenTicket | undefined {
    return this.duties.find(id);
  }

  /** What the kitchen shall make and has not heard of yet. A change counts once the server has made it. */
  private toMake(): KitchenTicket[] {
    return this.all().filter(
      (ticket) => isToMake(ticket.word) && (ticket.word === 'cook' || !isUnanswered(ticket)),
    );
  }

  private waitingToday(): KitchenTicket[] {
    return this.waiting().filter((ticket) => !isOfYesterday(ticket));
  }

  /** Of the dishes that wait those that are wanted, in tickets of their own. */
  private takeWaiting(
    isWanted: (item: PrintableOrderItem, ticket: KitchenTicket) => boolean,
  ): KitchenTicket[] {
    return this.waitingToday().flatMap((ticket) => {
      const items = ticket.items.filter((item) => isWanted(item, ticket));
      if (!items.length || items.length === ticket.items.length) return items.length ? [ticket] : [];
      const taken = { ...ticket, id: newId(), items };
      this.duties.keep(taken);
      this.change(ticket.id, { items: without(ticket.items, items) });
      return [taken];
    });
  }

  /** Whether lines belong to a check. One that its desk does not have any more is known by its number. */
  private belongingTo(desk: Desk | null, check: CheckIdentity | null) {
    if (desk && sameCheck(checkIdentity(desk), check)) return this.standingOn(desk);
    return (_: PrintableOrderItem, ticket: KitchenTicket) =>
      ticket.check ? sameCheck(ticket.check, check) : ticket.desk_id === desk?._id;
  }

  /** Whether lines stand on the check of a desk. The open one may have been sent some since it was read. */
  private standingOn(desk: Desk): (item: PrintableOrderItem) => boolean {
    const open = this.tables.getSelectedTable();
    const isOpen = open?._id === desk._id && sameCheck(checkIdentity(open), checkIdentity(desk));
    const sent = isOpen ? this.basket.basketItems().filter((line) => !line.new) : [];
    const ids = new Set([...idsOnCheck(desk.adisyon), ...sent.map(({ unique_id }) => unique_id)]);
    return ({ unique_id }) => ids.has(unique_id);
  }
}

/** While nobody knows what time it is, none is given up. */
const isOfYesterday = (ticket: KitchenTicket): boolean => isTimeKnown() && ageOf(ticket) >= DAY_MS;

/** What was written down by a wrong clock is as old as its lines on the server. */
const ageOf = ({ left, ordered_at = 0 }: KitchenTicket): number => serverNow() - Math.max(left, ordered_at);

const dishesIn = (items: readonly PrintableOrderItem[]): number => items.filter(({ cizgi }) => !cizgi).length;

/** "ILAVE" of "ILAVE: Pilav". */
const kindIn = (detailLine: string): string => detailLine.split(':')[0];
