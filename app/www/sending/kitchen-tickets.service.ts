import { Injectable, computed, inject, signal } from '@angular/core';
import { AdisyonItem } from '../checks/adisyon-item';
import { Desk } from '../checks/desk';
import { isItemBekle, isItemMars, lineNoteOf } from '../checks/line-flags';
import { isDemoId } from '../core/demo/demo-mode';
import { EventsApiService } from '../core/events/events-api.service';
import { newId } from '../core/records/new-id';
import { ServerRecord } from '../core/records/server-record';
import { followWrite } from '../core/requests/follow-write';
import { silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { thisWindow } from '../core/session/window-life';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { canPrintHere } from '../devices/printing';
import { TableService } from '../tables/desks/table.service';
import {
  PrintableOrderItem,
  TicketKind,
  collectPrintableOrderItems,
  mapOrderItemForPrint,
} from './printable-item';
import { TicketPrinting } from './ticket-printing.service';
import {
  ChangeNews,
  UnheardOrder,
  forgetOrder,
  isStored,
  keepOrder,
  storedOrder,
  takeOverOrders,
} from './ticket-store';

/**
 * What the kitchen and the bar are told. Lines on their way to a printer stand on the device until it has taken them, so
 * that neither a reload nor a lost answer leaves a guest without a meal, and none is cooked twice.
 */
@Injectable({ providedIn: 'root' })
export class KitchenTickets {
  private readonly tables = inject(TableService);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly events = inject(EventsApiService);
  private readonly printing = inject(TicketPrinting);

  private readonly orders = signal<readonly UnheardOrder[]>([]);
  private readonly atPrinters = new Set<string>();

  /** By desk: how many lines wait for the money or, after a failed print, for a person. */
  readonly heldLines = computed(() => {
    const held = new Map<string, number>();
    for (const { desk_id, items } of this.orders().filter(isHeld))
      held.set(desk_id, (held.get(desk_id) ?? 0) + items.filter(({ cizgi }) => !cizgi).length);
    return held;
  });

  /** Writes lines down before they leave for the server. The id names them from then on. */
  hold(desk: Desk, lines: readonly ServerRecord[], { untilPaid = false } = {}): string {
    return this.keep(desk, collectPrintableOrderItems(lines), { until_paid: untilPaid });
  }

  /** The server has the lines: they print, or wait for the money. `desk` is the newest that is known of it. */
  async arrived(id: string, desk: Desk | null): Promise<void> {
    const order = this.find(id);
    if (order?.waits !== 'server') return;
    const { adisyonNumber: check_number = order.check_number } = this.events.resolveAdisyonNumbers(desk);
    this.change(id, { check_number });
    if (order.until_paid && this.isPrinted(order)) this.change(id, { waits: 'money' });
    else await this.print(id, desk);
  }

  /** The lines never reached the server, or nobody needs them any more. */
  drop(id: string): void {
    forgetOrder(id);
    this.orders.update((orders) => orders.filter((order) => order.id !== id));
  }

  /**
   * The money is there, or somebody wants the kitchen to start: prints what the desk holds as it is by now, less what was
   * deleted.
   */
  async release(desk: Desk): Promise<void> {
    await Promise.all(
      this.heldOf(desk._id).map(({ id, items }) => {
        this.change(id, { items: asTheyAreNow(items, desk) });
        return this.print(id, desk);
      }),
    );
  }

  /** Somebody has decided that the kitchen does not need what the desk holds. */
  dropHeld(deskId: string): void {
    for (const { id } of this.heldOf(deskId)) this.drop(id);
  }

  /** The name of a desk that holds lines, also when it is gone. */
  deskNameOfHeld(deskId: string): string {
    return this.heldOf(deskId)[0]?.desk_name ?? '';
  }

  /** Guests have changed tables: what is held of their lines goes with them. */
  moved(from: Desk, to: Desk, uniqueIds: readonly string[]): void {
    for (const { id, items, user, waits, printers } of this.heldOf(from._id)) {
      const went = items.filter((item) => uniqueIds.includes(item.unique_id));
      if (went.length) this.keep(to, went, { user, waits, printers });
      if (went.length === items.length) this.drop(id);
      else this.change(id, { items: items.filter((item) => !went.includes(item)) });
    }
  }

  /**
   * Writes down what the kitchen shall hear of lines that it has, before the server is asked to change them. The id names it
   * from then on.
   */
  holdChange(desk: Desk, items: readonly PrintableOrderItem[], news: ChangeNews): string {
    return this.keep(desk, items, news);
  }

  /** The server has made the change. `desk` is null when nobody has it at hand. */
  async changed(id: string, desk: Desk | null, items: readonly PrintableOrderItem[]): Promise<void> {
    const order = this.find(id);
    if (order?.waits !== 'server') return;
    const { desk_id, change } = order;
    this.change(id, { items: kindOf(order) === 'order' ? items : this.heardOf(desk_id, items) });
    // What was fired before its guests have paid is not cooked once more when they do.
    if (change === 'serve' || change === 'cancel') this.takeBack(desk_id, items);
    await this.print(id, desk);
  }

  /** Looks after what windows have left behind that are gone. Gives the orders of which nobody knows whether they arrived. */
  async takeOver(signal: AbortSignal): Promise<UnheardOrder[]> {
    const isKnown = (id: string) => !!this.find(id);
    const taken = await takeOverOrders(this.storage.getRestId(), isKnown);
    // It had to wait for its turn, and the next session does the same.
    if (signal.aborted) return [];
    // Two of these may have run one after the other.
    const left = taken.filter((order) => !isKnown(order.id) && isStored(order));
    this.orders.update((orders) => [...orders, ...left]);
    for (const { id, waits } of left) if (waits === 'printer') void this.print(id, null);
    const unanswered = left.filter(({ waits }) => waits === 'server');
    for (const order of unanswered) if (order.change) void this.settleChange(order, signal);
    return unanswered.filter(({ change }) => !change);
  }

  /** The next session may be another business's. What stands on the device waits for this one. */
  forgetSession(): void {
    this.orders.set([]);
    this.printing.forgetFailures();
  }

  /** The page ended before the server's answer: the check tells whether the change was made. */
  private async settleChange(order: UnheardOrder, signal: AbortSignal): Promise<void> {
    const { id, desk_id, check_number, left } = order;
    let items: readonly PrintableOrderItem[] = [];
    const look = async (): Promise<boolean> => {
      const desk = await this.tables.getTable(desk_id, silently);
      const { adisyonNumber = 0 } = this.events.resolveAdisyonNumbers(desk);
      items = desk && adisyonNumber === check_number ? changedItems(order, desk.adisyon.items) : [];
      return items.length > 0;
    };
    const { is } = await followWrite(null, look, { age: Date.now() - left, signal }).fate;
    if (is === 'done') await this.changed(id, null, items);
    else if (is === 'missing') this.drop(id);
  }

  /** What a kitchen may know: the rest waits for the money, or the check has shown it before the server's answer came. */
  private heardOf(deskId: string, items: readonly PrintableOrderItem[]): PrintableOrderItem[] {
    const waiting = this.ticketsOf(deskId).filter(({ waits }) => waits === 'money' || waits === 'server');
    return without(
      items,
      waiting.flatMap((order) => order.items),
    );
  }

  /** Nobody has to cook or to decide about these any more. */
  private takeBack(deskId: string, items: readonly PrintableOrderItem[]): void {
    for (const held of this.ticketsOf(deskId)) {
      const left = without(held.items, items);
      if (!left.length) this.drop(held.id);
      else if (left.length < held.items.length) this.change(held.id, { items: left });
    }
  }

  private async print(id: string, known: Desk | null): Promise<void> {
    const order = this.find(id);
    if (!order || this.atPrinters.has(id)) return;
    if (!this.isPrinted(order)) return this.drop(id);
    this.atPrinters.add(id);
    let printers = this.printing.printersOf(order.items, order.printers);
    this.change(id, { waits: 'printer', printers });
    const desk = known ?? (await this.tables.getTable(order.desk_id, silently).catch(() => null));
    const { adisyonNumber = 0 } = this.events.resolveAdisyonNumbers(desk);
    const check_number = order.check_number || adisyonNumber;
    // By the time that a printer works again other guests may sit there.
    const own = adisyonNumber === check_number ? desk : null;
    const kind = kindOf(order);
    const isOrder = kind === 'order' && order.change !== 'serve';
    const waiting = this.lookUp(id)?.items ?? [];
    const items = own && !known && isOrder ? asTheyAreNow(waiting, own) : waiting;
    const wanted = this.printing.printersOf(items);
    printers = printers.filter((name) => wanted.includes(name));
    this.change(id, { check_number, items });
    const head = {
      desk: own,
      adisyonNo: check_number || undefined,
      deskName: order.desk_name,
      user: order.user,
      statusTitle: order.status_title || undefined,
      note: order.reason,
    };
    await this.printing.print(kind, items, head, {
      only: printers,
      done: (printer) =>
        this.change(id, { printers: (printers = printers.filter((name) => name !== printer)) }),
      retry: canPrintHere() ? () => void this.print(id, null) : undefined,
    });
    this.atPrinters.delete(id);
    // Some may have been deleted while they were at their printer.
    const left = this.printing.linesFor(printers, this.lookUp(id)?.items ?? []);
    // Where no printer can be reached at all, nobody has anything to decide.
    if (!left.length || !canPrintHere()) this.drop(id);
    // The person can have it printed again as long as the page lives; tomorrow no kitchen wants to know.
    else if (kind !== 'order') forgetOrder(id);
    else this.change(id, { waits: 'person', items: left });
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
    const order: UnheardOrder = {
      id: newId(),
      window: thisWindow,
      rest: this.storage.getRestId(),
      desk_id: desk._id,
      desk_name: desk.name,
      check_number: this.events.resolveAdisyonNumbers(desk).adisyonNumber ?? 0,
      user: this.events.resolveUserName(),
      left: Date.now(),
      waits: 'server',
      until_paid: false,
      status_title: '',
      items,
      printers: null,
      ...more,
    };
    keepOrder(order);
    this.orders.update((orders) => [...orders, order]);
    return order.id;
  }

  private change(id: string, patch: Partial<UnheardOrder>): void {
    this.orders.update((orders) => orders.map((order) => (order.id === id ? { ...order, ...patch } : order)));
    const order = this.lookUp(id);
    if (order) keepOrder({ ...order, ...patch });
  }

  /** Also what a session has left on the device that ended while its tickets were printed. */
  private lookUp(id: string): UnheardOrder | null {
    return this.find(id) ?? storedOrder(id);
  }

  private find(id: string): UnheardOrder | undefined {
    return this.orders().find((order) => order.id === id);
  }

  /** What the kitchen shall cook and has not heard of yet. A change counts once the server has made it. */
  private ticketsOf(deskId: string): UnheardOrder[] {
    return this.orders().filter(
      (order) =>
        order.desk_id === deskId && kindOf(order) === 'order' && !(order.change && order.waits === 'server'),
    );
  }

  private heldOf(deskId: string): UnheardOrder[] {
    return this.orders().filter((order) => order.desk_id === deskId && isHeld(order));
  }
}

const isHeld = ({ waits }: UnheardOrder): boolean => waits === 'money' || waits === 'person';

const without = (
  items: readonly PrintableOrderItem[],
  gone: readonly PrintableOrderItem[],
): PrintableOrderItem[] =>
  items.filter((item) => !gone.some(({ unique_id }) => unique_id === item.unique_id));

const kindOf = ({ change }: UnheardOrder): TicketKind =>
  change === 'cancel' || change === 'change' ? change : 'order';

/** What the kitchen has to hear of, as far as the check shows that the change was made. */
function changedItems(
  { change, items, known = [] }: UnheardOrder,
  check: readonly AdisyonItem[],
): PrintableOrderItem[] {
  const there = check.filter(({ canceled, deleted }) => !canceled && !deleted);
  const [item] = items;
  const now = there.find(({ unique_id }) => unique_id === item.unique_id);
  if (change === 'cancel') return now ? [] : without(items, collectPrintableOrderItems(there));
  const isNew = ({ _id, unique_id }: AdisyonItem) => _id === item._id && !known.includes(unique_id);
  if (change === 'again') return collectPrintableOrderItems(there.filter(isNew)).slice(0, 1);
  const isMade = (line: AdisyonItem) =>
    change === 'serve'
      ? isItemMars(line) === item.mars && isItemBekle(line) === item.bekle
      : lineNoteOf(line) === item.note;
  return now && isMade(now) ? [...items] : [];
}

/** Somebody may have written "no nuts" on a line, or deleted it, since it was sent. */
function asTheyAreNow(items: readonly PrintableOrderItem[], { adisyon }: Desk): PrintableOrderItem[] {
  const lines = new Map(adisyon.items.map((item) => [item.unique_id, item]));
  return items.flatMap((item) => asItIsNow(item, lines.get(item.unique_id)));
}

function asItIsNow(item: PrintableOrderItem, line: AdisyonItem | undefined): PrintableOrderItem[] {
  if (line?.canceled || line?.deleted) return [];
  const now = line && mapOrderItemForPrint(line);
  if (!now) return [item];
  const { mars, bekle, onden, ikram } = now;
  return [{ ...item, note: now.note || item.note, mars, bekle, onden, ikram }];
}
