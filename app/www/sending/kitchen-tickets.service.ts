import { Injectable, computed, inject, signal } from '@angular/core';
import { AdisyonItem } from '../checks/adisyon-item';
import { Desk } from '../checks/desk';
import { isDemoId } from '../core/demo/demo-mode';
import { EventsApiService } from '../core/events/events-api.service';
import { newId } from '../core/records/new-id';
import { ServerRecord } from '../core/records/server-record';
import { silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { thisWindow } from '../core/session/window-life';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { canPrintHere } from '../devices/printing';
import { TableService } from '../tables/desks/table.service';
import { PrintableOrderItem, collectPrintableOrderItems, mapOrderItemForPrint } from './printable-item';
import { TicketHead, TicketPrinting } from './ticket-printing.service';
import { UnheardOrder, forgetOrder, isStored, keepOrder, takeOverOrders } from './ticket-store';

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
    const lines = new Map(desk.adisyon.items.map((item) => [item.unique_id, item]));
    await Promise.all(
      this.heldOf(desk._id).map(({ id, items }) => {
        this.change(id, { items: items.flatMap((item) => asItIsNow(item, lines.get(item.unique_id))) });
        return this.print(id, desk);
      }),
    );
  }

  /** Somebody has decided that the kitchen does not need what the desk holds. */
  dropHeld(deskId: string): void {
    for (const { id } of this.heldOf(deskId)) this.drop(id);
  }

  /** The name of a desk that holds lines, also when it is gone. */
  heldFor(deskId: string): string {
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

  /** Tells the kitchen about lines that the server has: fired, held back, or ordered once more. */
  async printOrderTickets(desk: Desk, lines: readonly ServerRecord[], statusTitle = ''): Promise<void> {
    const items = collectPrintableOrderItems(lines);
    // What was fired before its guests have paid is not cooked once more when they do.
    if (statusTitle) this.takeBack(desk, items);
    if (items.length)
      await this.print(this.keep(desk, items, { waits: 'printer', status_title: statusTitle }), desk);
  }

  async printCancelTickets(desk: Desk, lines: readonly ServerRecord[], reason = ''): Promise<void> {
    const items = collectPrintableOrderItems(lines);
    const heard = this.heardOf(desk, items);
    this.takeBack(desk, items);
    if (isDemoId(desk._id) || this.settings.shouldSkipCancelPrint()) return;
    await this.report('cancel', heard, { ...this.headOf(desk), note: reason.trim() });
  }

  /** The items say in their `detailLines` what they are now. */
  async printChangeTickets(desk: Desk, items: readonly PrintableOrderItem[]): Promise<void> {
    if (isDemoId(desk._id)) return;
    await this.report('change', this.heardOf(desk, items), this.headOf(desk));
  }

  /** Looks after what windows have left behind that are gone. Gives the orders of which nobody knows whether they arrived. */
  async takeOver(): Promise<UnheardOrder[]> {
    const isKnown = (id: string) => !!this.find(id);
    const taken = await takeOverOrders(this.storage.getRestId(), isKnown);
    // Two of these may have run one after the other.
    const left = taken.filter((order) => !isKnown(order.id) && isStored(order));
    this.orders.update((orders) => [...orders, ...left]);
    for (const { id, waits } of left) if (waits === 'printer') void this.print(id, null);
    return left.filter(({ waits }) => waits === 'server');
  }

  /** The next session may be another business's. What stands on the device waits for this one. */
  forgetSession(): void {
    this.orders.set([]);
  }

  /** What a kitchen may know: the rest waits for the money. */
  private heardOf(desk: Desk, items: readonly PrintableOrderItem[]): PrintableOrderItem[] {
    const waiting = this.heldOf(desk._id).filter(({ waits }) => waits === 'money');
    return without(
      items,
      waiting.flatMap((order) => order.items),
    );
  }

  /** Nobody has to decide about these any more. */
  private takeBack(desk: Desk, items: readonly PrintableOrderItem[]): void {
    for (const held of this.heldOf(desk._id)) {
      const left = without(held.items, items);
      if (!left.length) this.drop(held.id);
      else if (left.length < held.items.length) this.change(held.id, { items: left });
    }
  }

  /** Tells of lines that the kitchen has. Whoever reads that a printer failed can have it try again. */
  private async report(
    kind: 'cancel' | 'change',
    items: readonly PrintableOrderItem[],
    head: TicketHead,
    left?: readonly string[],
  ): Promise<void> {
    let failed: readonly string[] = [];
    const again = () => void this.report(kind, items, head, failed);
    failed = await this.printing.print(kind, items, head, {
      only: this.printing.printersOf(items, left),
      retry: canPrintHere() ? again : undefined,
    });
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
    this.change(id, { check_number });
    const head = {
      // By the time that a printer works again other guests may sit there.
      desk: adisyonNumber === check_number ? desk : null,
      adisyonNo: check_number || undefined,
      deskName: order.desk_name,
      user: order.user,
      statusTitle: order.status_title || undefined,
    };
    await this.printing.print('order', order.items, head, {
      only: printers,
      done: (printer) =>
        this.change(id, { printers: (printers = printers.filter((name) => name !== printer)) }),
      retry: canPrintHere() ? () => void this.print(id, null) : undefined,
    });
    this.atPrinters.delete(id);
    // Where no printer can be reached at all, nobody has anything to decide.
    if (printers.length && canPrintHere()) this.change(id, { waits: 'person' });
    else this.drop(id);
  }

  /** Some kitchen gets a ticket of them: nobody is asked about the others. */
  private isPrinted({ desk_id, items }: UnheardOrder): boolean {
    const isOff = isDemoId(desk_id) || this.settings.isReceiptPrintDisabled();
    return !isOff && this.printing.printersOf(items).length > 0;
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
    const order = this.find(id);
    if (order) keepOrder(order);
  }

  private find(id: string): UnheardOrder | undefined {
    return this.orders().find((order) => order.id === id);
  }

  private heldOf(deskId: string): UnheardOrder[] {
    return this.orders().filter((order) => order.desk_id === deskId && isHeld(order));
  }

  private headOf(desk: Desk): TicketHead {
    return { desk, deskName: desk.name, user: this.events.resolveUserName() };
  }
}

const isHeld = ({ waits }: UnheardOrder): boolean => waits === 'money' || waits === 'person';

const without = (
  items: readonly PrintableOrderItem[],
  gone: readonly PrintableOrderItem[],
): PrintableOrderItem[] =>
  items.filter((item) => !gone.some(({ unique_id }) => unique_id === item.unique_id));

/** Somebody may have written "no nuts" on the line, or deleted it, since it was sent. */
function asItIsNow(item: PrintableOrderItem, line: AdisyonItem | undefined): PrintableOrderItem[] {
  if (line?.canceled || line?.deleted) return [];
  const now = line && mapOrderItemForPrint(line);
  if (!now) return [item];
  const { mars, bekle, onden, ikram } = now;
  return [{ ...item, note: now.note || item.note, mars, bekle, onden, ikram }];
}
