import { Injectable, computed, inject } from '@angular/core';
import { BasketService } from '../basket/basket.service';
import { idsOnCheck } from '../basket/saved-lines';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { LineRecord } from '../checks/line-record';
import { isDemoId } from '../core/demo/demo-mode';
import { Duties } from '../core/duties/duties';
import { EventsApiService } from '../core/events/events-api.service';
import { newId } from '../core/records/new-id';
import { followWrite } from '../core/requests/follow-write';
import { aboutMoney, silently } from '../core/requests/server-calls';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { canPrintHere } from '../devices/printing';
import { TableService } from '../tables/desks/table.service';
import { changedItems, without } from './checked-items';
import { OrderSearches, showsAny } from './order-searches';
import { PrintableOrderItem, TicketKind, collectPrintableOrderItems, dishNames } from './printable-item';
import { PrintOptions, TicketHead, TicketPrinting } from './ticket-printing';
import { ChangeNews, UnheardOrder, readTicket } from './unheard-order';
import { whatStillHolds } from './what-still-holds';

/** After a start nobody knows whether the kitchen still wants what is older. */
const PRINTS_BY_ITSELF_MS = 10 * 60_000;
const DAY_MS = 86_400_000;
/** Whoever writes on a line for longer has its kitchen told in between. */
const NOTES_WAIT_MS = 10_000;

/**
 * What the kitchen and the bar are told. Lines on their way to a printer stand on the device until it has taken them, so
 * that neither a reload nor a lost answer leaves a guest without a meal, and none is cooked twice.
 */
@Injectable({ providedIn: 'root' })
export class KitchenTickets {
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly settings = inject(RestSettingsService);
  private readonly events = inject(EventsApiService);
  private readonly printing = inject(TicketPrinting);
  private readonly searches = inject(OrderSearches);

  private readonly duties = inject(Duties).of('ticket', readTicket);
  private readonly orders = this.duties.own;
  private readonly atPrinters = new Map<string, Promise<void>>();
  private openLine = '';

  /** What people were told has never arrived. */
  readonly givenUp = computed(() => this.orders().filter((order) => order.is_given_up));

  hasGivenUp(uniqueIds: readonly string[]): boolean {
    return this.givenUp().some(({ items }) => items.some(({ unique_id }) => uniqueIds.includes(unique_id)));
  }

  /** By the desk that has ordered them: how many lines wait for the money or, after a failed print, for a person. */
  heldLines(): ReadonlyMap<string, number> {
    this.dropYesterdays();
    const held = new Map<string, number>();
    for (const { desk_id, items } of this.held())
      held.set(desk_id, (held.get(desk_id) ?? 0) + dishesIn(items));
    return held;
  }

  /** The same of the check that stands on a desk now, wherever its guests have ordered. */
  heldOn(desk: Desk): number {
    const isThere = this.standingOn(desk);
    return this.held().reduce((count, { items }) => count + dishesIn(items.filter(isThere)), 0);
  }

  /** Writes lines down before they leave for the server. The id names them from then on. */
  hold(desk: Desk, lines: readonly LineRecord[], { untilPaid = false } = {}): string {
    const items = collectPrintableOrderItems(lines);
    // They are sent once more.
    this.takeOff(this.givenUp(), items);
    return this.keep(desk, items, { until_paid: untilPaid });
  }

  /** The server has the lines: they print, or wait for the money. `desk` is the newest that is known of it. */
  async arrived(id: string, desk: Desk | null): Promise<void> {
    const order = this.find(id);
    if (order?.waits !== 'server') return;
    this.change(id, { check: checkIdentity(desk) ?? order.check, is_given_up: false });
    if (order.until_paid && this.isPrinted(order)) this.change(id, { waits: 'money' });
    else if (order.is_late && this.isPrinted(order)) this.change(id, { waits: 'person' });
    else await this.print(id, desk);
  }

  /** The lines never reached the server, as far as anybody knows: a check may show them yet. */
  giveUp(id: string): void {
    this.change(id, { is_given_up: true });
  }

  /** Nobody needs the lines any more. */
  drop(id: string): void {
    this.duties.end(id);
    this.printing.forgetFailure(id);
  }

  /**
   * The money is there, or somebody wants the kitchen to start: prints what is held of the check of a desk as it is by now,
   * less what was deleted. `check` names one that has left the desk since, which may be gone as well.
   */
  async release(desk: Desk | null, check = checkIdentity(desk)): Promise<void> {
    await Promise.all(
      this.takeHeld(this.belongingTo(desk, check)).map(({ id, items }) => {
        if (desk) this.change(id, { items: whatStillHolds('cook', items, desk.adisyon) });
        return this.print(id, desk);
      }),
    );
  }

  /** Somebody has decided that the kitchen does not need what is held of the check of a desk. */
  dropHeld(desk: Desk): void {
    for (const { id } of this.takeHeld(this.standingOn(desk))) this.drop(id);
  }

  /** Somebody has decided about all that was ordered at a desk and is held, whoever sits there by now. */
  decide(deskId: string, shallStart: boolean): void {
    for (const { id, desk_id } of this.held())
      if (desk_id === deskId && shallStart) void this.print(id, null);
      else if (desk_id === deskId) this.drop(id);
  }

  /** What a desk that may be gone is waiting for, and since when. */
  heldAt(deskId: string): { name: string; dishes: string; since: number } {
    const held = this.held().filter(({ desk_id }) => desk_id === deskId);
    return {
      name: held[0]?.desk_name ?? '',
      dishes: dishNames(held.flatMap((order) => order.items)),
      since: Math.min(...held.map(({ left }) => left)),
    };
  }

  /** Guests have changed tables: what is held of their lines goes with them. */
  moved(to: Desk, uniqueIds: readonly string[]): void {
    const there = { desk_id: to._id, desk_name: to.name, check: checkIdentity(to) };
    for (const { id } of this.takeHeld(({ unique_id }) => uniqueIds.includes(unique_id)))
      this.change(id, there);
  }

  /**
   * Writes down what the kitchen shall hear of lines that it has, before the server is asked to change them. The id names it
   * from then on.
   */
  holdChange(desk: Desk, items: readonly PrintableOrderItem[], news: ChangeNews): string {
    return this.keep(desk, items, news);
  }

  /** Somebody has the window of a line open: what is written there makes one ticket. '' closes it. */
  noteLine(uniqueId: string): void {
    const before = this.openLine;
    this.openLine = uniqueId;
    if (before && before !== uniqueId) this.printNotes(before);
  }

  /** The server has made the change. `desk` is null when nobody has it at hand. */
  async changed(id: string, desk: Desk | null, items: readonly PrintableOrderItem[]): Promise<void> {
    const order = this.find(id);
    if (order?.waits !== 'server') return;
    const { change } = order;
    if (kindOf(order) === 'order') this.change(id, { items });
    else {
      // What is coming out of a printer right now is as the dish was before.
      await Promise.all(this.orders().map((ticket) => this.atPrinters.get(ticket.id)));
      // Where the session has ended meanwhile, the next one finds out.
      if (!this.find(id)) return;
      const heard = this.withOlderNews(order, this.heardOf(items));
      this.change(id, { items: heard, printers: this.printersThatKnow(heard) });
    }
    // What was fired before its guests have paid is not cooked once more when they do.
    if (change === 'serve' || change === 'cancel') this.takeBack(items);
    if (change === 'change') this.correct(items);
    if (!this.find(id)?.items.length) this.drop(id);
    else if (order.is_late) this.waitForPerson(id);
    else if (order.is_note) this.gather(id);
    else await this.print(id, desk);
  }

  /** The newest note of a line says all that was written on it before. */
  private gather(id: string): void {
    const [{ unique_id }] = this.find(id)?.items ?? [];
    const before = this.notesOn(unique_id).filter((note) => note.id !== id);
    const began = Math.min(Date.now(), ...before.map(({ left }) => left));
    for (const note of before) this.drop(note.id);
    this.change(id, { waits: 'printer', left: began });
    if (unique_id !== this.openLine) this.printNotes(unique_id);
    const left = Math.max(0, began + NOTES_WAIT_MS - Date.now());
    setTimeout(() => this.printNotes(unique_id, { isLate: true }), left);
  }

  /** One that the server has not answered yet will say more, but it may also refuse it. */
  private printNotes(uniqueId: string, { isLate = false } = {}): void {
    const isOnItsWay = ({ is_note, waits, items }: UnheardOrder) =>
      is_note && waits === 'server' && items[0].unique_id === uniqueId;
    if (isLate || !this.orders().some(isOnItsWay))
      for (const { id } of this.notesOn(uniqueId)) void this.print(id, null);
  }

  /** What was written on a line, and waits for more. */
  private notesOn(uniqueId: string): UnheardOrder[] {
    return this.orders().filter(
      ({ id, is_note, waits, items }) =>
        is_note && waits === 'printer' && items[0].unique_id === uniqueId && !this.atPrinters.has(id),
    );
  }

  /** These were left behind by windows that are gone. Gives the orders of which nobody knows whether they arrived. */
  inherited(ids: readonly string[], signal: AbortSignal): UnheardOrder[] {
    const left = ids.map((id) => this.find(id)).filter((order) => order !== undefined);
    for (const order of left) {
      const { id, waits } = order;
      const age = Date.now() - order.left;
      if (age >= DAY_MS) this.drop(id);
      else if (age >= PRINTS_BY_ITSELF_MS) this.change(id, { is_late: true });
      const isToPrint = waits === 'printer' && age < PRINTS_BY_ITSELF_MS;
      if (isToPrint) void this.print(id, null);
      else if (waits === 'printer' || waits === 'person') this.waitForPerson(id);
    }
    const unanswered = left
      .map(({ id }) => this.find(id))
      .filter((order) => order?.waits === 'server' && !order.is_given_up) as UnheardOrder[];
    for (const order of unanswered) if (order.change) void this.settleChange(order, signal);
    return unanswered.filter(({ change }) => !change);
  }

  /** The page ended before the server's answer: the check tells whether the change was made. */
  private async settleChange(order: UnheardOrder, signal: AbortSignal): Promise<void> {
    const { id, desk_id, check, left } = order;
    let items: readonly PrintableOrderItem[] = [];
    const look = async (): Promise<boolean> => {
      const desk = await this.tables.getTable(desk_id, aboutMoney);
      items = desk && sameCheck(checkIdentity(desk), check) ? changedItems(order, desk.adisyon.items) : [];
      return items.length > 0;
    };
    const { is } = await followWrite(null, look, { age: Date.now() - left, signal }).fate;
    if (is === 'done') await this.changed(id, null, items);
    else if (is === 'missing') this.drop(id);
  }

  /** What a kitchen may know: the rest waits for the money, or the check has shown it before the server's answer came. */
  private heardOf(items: readonly PrintableOrderItem[]): PrintableOrderItem[] {
    const waiting = this.tickets().filter(({ waits }) => waits === 'money' || waits === 'server');
    return without(
      items,
      waiting.flatMap((order) => order.items),
    );
  }

  /** One that has not printed the order yet gets it as it is by now, and hears of no change. */
  private printersThatKnow(items: readonly PrintableOrderItem[]): string[] {
    const isWaiting = (name: string, item: PrintableOrderItem) =>
      this.tickets().some(
        (order) =>
          // To be fired or held back, a dish is mostly known already: better a word too many than one too few.
          order.change !== 'serve' &&
          order.items.some(({ unique_id }) => unique_id === item.unique_id) &&
          (order.printers?.includes(name) ?? true),
      );
    return this.printing
      .printersOf(items)
      .filter((name) => !this.printing.linesFor([name], items).every((item) => isWaiting(name, item)));
  }

  /** Nobody has to cook or to decide about these any more. */
  private takeBack(items: readonly PrintableOrderItem[]): void {
    const changes = this.orders().filter((order) => kindOf(order) === 'change' && order.waits !== 'server');
    this.takeOff([...this.tickets(), ...changes], items);
  }

  private takeOff(orders: readonly UnheardOrder[], items: readonly PrintableOrderItem[]): void {
    for (const order of orders) {
      const left = without(order.items, items);
      if (!left.length) this.drop(order.id);
      else if (left.length < order.items.length) this.change(order.id, { items: left });
    }
  }

  /** An older change that has not printed yet would come out after this one, and be the kitchen's last word. */
  private withOlderNews(order: UnheardOrder, items: PrintableOrderItem[]): PrintableOrderItem[] {
    if (order.change !== 'change') return items;
    const waiting = order.is_note ? ['person'] : ['person', 'printer'];
    const older = this.orders().filter(({ change, waits }) => change === 'change' && waiting.includes(waits));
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

  /** What is still held is cooked as it is now. The check alone can't tell a wish that was taken back from one that it lost. */
  private correct(items: readonly PrintableOrderItem[]): void {
    const notes = new Map(items.map(({ unique_id, note }) => [unique_id, note]));
    const now = (item: PrintableOrderItem) => ({ ...item, note: notes.get(item.unique_id) ?? item.note });
    for (const held of this.tickets())
      if (held.items.some(({ unique_id }) => notes.has(unique_id)))
        this.change(held.id, { items: held.items.map(now) });
  }

  private print(id: string, known: Desk | null): Promise<void> {
    const order = this.find(id);
    if (!order) return Promise.resolve();
    if (!this.isPrinted(order)) {
      this.drop(id);
      return Promise.resolve();
    }
    let end = this.atPrinters.get(id);
    if (!end) {
      end = this.printNow(order, known).finally(() => this.atPrinters.delete(id));
      this.atPrinters.set(id, end);
    }
    return end;
  }

  private async printNow(order: UnheardOrder, known: Desk | null): Promise<void> {
    const { id } = order;
    let printers = this.printing.printersOf(order.items, order.printers);
    this.change(id, { waits: 'printer', printers });
    const kind = kindOf(order);
    const isOrder = kind === 'order' && order.change !== 'serve';
    const desk = known ?? (await this.deskOf(order, isOrder));
    // By the time that a printer works again other guests may sit there.
    const own = desk && isOn(desk, order) ? desk : null;
    const check = checkIdentity(own) ?? order.check;
    // Another window may have it by now, or somebody has deleted its lines.
    const waiting = this.duties.lookUp(id)?.items ?? [];
    const items = own && !known && isOrder ? whatStillHolds('cook', waiting, own.adisyon) : waiting;
    const wanted = this.printing.printersOf(items);
    printers = printers.filter((name) => wanted.includes(name));
    this.change(id, { check, items, ...(own && { desk_id: own._id, desk_name: own.name }) });
    await this.printing.print(kind, items, headOf({ ...order, check }, own), {
      only: printers,
      job: id,
      done: (printer) =>
        this.change(id, { printers: (printers = printers.filter((name) => name !== printer)) }),
      ...this.wayOut(order),
    });
    // Some may have been deleted while they were at their printer.
    const left = this.printing.linesFor(printers, this.duties.lookUp(id)?.items ?? []);
    // Where no printer can be reached at all, nobody has anything to decide.
    if (!left.length || !canPrintHere()) this.drop(id);
    else this.change(id, { waits: 'person', items: left });
  }

  /** What the kitchen cooks goes where the guests sit by now. Of a dish that it knows it hears by the table that it knows. */
  private async deskOf({ desk_id, check, items }: UnheardOrder, isOrder: boolean): Promise<Desk | null> {
    try {
      const desk = await this.tables.getTable(desk_id, silently);
      const isGone = isOrder && !!check && !(desk && showsAny(desk, idsOf(items)));
      return (isGone && (await this.searches.whereMoved(check, idsOf(items)))) || desk;
    } catch {
      return null;
    }
  }

  /** Whoever stands at the till decides. Nobody is asked about a change: its notice stays instead, as long as it takes. */
  private waitForPerson(id: string): void {
    const order = this.change(id, { waits: 'person' });
    if (!order || kindOf(order) === 'order') return;
    const printers = this.printing.printersOf(order.items, order.printers);
    this.printing.tellFailed(printers, headOf(order, null), this.wayOut(order));
    if (!canPrintHere()) this.drop(id);
  }

  private wayOut(order: UnheardOrder): Pick<PrintOptions, 'retry' | 'lasting'> {
    // On a waiter's phone nobody can do anything about it: its notice goes by itself.
    if (!canPrintHere()) return {};
    const { id, change, desk_name: desk } = order;
    // Whoever puts it aside goes and tells the kitchen.
    const what = change === 'cancel' ? 'CANCEL_UNHEARD' : 'CHANGE_UNHEARD';
    const about = [`ORDERS_V2.ALERTS.${what}`, { desk, items: dishNames(order.items) }] as const;
    return {
      retry: () => void this.print(id, null),
      lasting: kindOf(order) === 'order' ? undefined : { id, about, closed: () => this.drop(id) },
    };
  }

  /** Some kitchen gets a ticket of them: nobody is asked about the others. */
  private isPrinted(order: UnheardOrder): boolean {
    const isOff = {
      order: () => this.settings.isReceiptPrintDisabled(),
      cancel: () => this.settings.shouldSkipCancelPrint(),
      change: () => false,
    };
    const { desk_id, items } = order;
    return !isDemoId(desk_id) && !isOff[kindOf(order)]() && this.printing.printersOf(items).length > 0;
  }

  private keep(desk: Desk, items: readonly PrintableOrderItem[], more: Partial<UnheardOrder>): string {
    const id = newId();
    this.duties.keep({
      id,
      desk_id: desk._id,
      desk_name: desk.name,
      check: checkIdentity(desk),
      user: this.events.resolveUserName(),
      left: Date.now(),
      waits: 'server',
      until_paid: false,
      status_title: '',
      items,
      printers: null,
      ...more,
    });
    return id;
  }

  private change(id: string, patch: Partial<UnheardOrder>): UnheardOrder | undefined {
    return this.duties.change(id, patch);
  }

  private find(id: string): UnheardOrder | undefined {
    return this.duties.find(id);
  }

  /** What the kitchen shall cook and has not heard of yet. A change counts once the server has made it. */
  private tickets(): UnheardOrder[] {
    return this.orders().filter(
      (order) => kindOf(order) === 'order' && !(order.change && order.waits === 'server'),
    );
  }

  private held(): UnheardOrder[] {
    return this.orders().filter(
      (order) => isHeld(order) && kindOf(order) === 'order' && !isOfYesterday(order),
    );
  }

  private dropYesterdays(): void {
    for (const order of this.orders().filter(mayEnd)) if (isOfYesterday(order)) this.drop(order.id);
  }

  /** Of the lines that are held those that are wanted, in orders of their own. */
  private takeHeld(isWanted: (item: PrintableOrderItem, order: UnheardOrder) => boolean): UnheardOrder[] {
    return this.held().flatMap((order) => {
      const items = order.items.filter((item) => isWanted(item, order));
      if (!items.length || items.length === order.items.length) return items.length ? [order] : [];
      const taken = { ...order, id: newId(), items };
      this.duties.keep(taken);
      this.change(order.id, { items: without(order.items, items) });
      return [taken];
    });
  }

  /** Whether lines belong to a check. One that its desk does not have any more is known by its number. */
  private belongingTo(desk: Desk | null, check: CheckIdentity | null) {
    if (desk && sameCheck(checkIdentity(desk), check)) return this.standingOn(desk);
    return (_: PrintableOrderItem, order: UnheardOrder) =>
      order.check ? sameCheck(order.check, check) : order.desk_id === desk?._id;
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

const headOf = (order: UnheardOrder, desk: Desk | null): TicketHead => ({
  desk,
  adisyonNo: order.check?.number,
  deskName: order.desk_name,
  user: order.user,
  statusTitle: order.status_title || undefined,
  note: order.reason,
});

/** Its guests may have joined another check, and others may sit at their table. */
const isOn = (desk: Desk, { check, items }: UnheardOrder): boolean =>
  !check || sameCheck(checkIdentity(desk), check) || showsAny(desk, idsOf(items));

const idsOf = (items: readonly PrintableOrderItem[]): string[] => items.map(({ unique_id }) => unique_id);

const isHeld = ({ waits }: UnheardOrder): boolean => waits === 'money' || waits === 'person';

/** Tomorrow no kitchen wants to know. */
const isOfYesterday = ({ left }: UnheardOrder): boolean => left <= Date.now() - DAY_MS;

const mayEnd = (order: UnheardOrder): boolean => isHeld(order) || !!order.is_given_up;

const dishesIn = (items: readonly PrintableOrderItem[]): number => items.filter(({ cizgi }) => !cizgi).length;

const kindOf = ({ change }: UnheardOrder): TicketKind =>
  change === 'cancel' || change === 'change' ? change : 'order';

/** "ILAVE" of "ILAVE: Pilav". */
const kindIn = (detailLine: string): string => detailLine.split(':')[0];
