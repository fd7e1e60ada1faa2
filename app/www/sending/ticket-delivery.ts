import { Injectable, inject } from '@angular/core';
import { checkIdentity, sameCheck } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { isDemoId } from '../core/demo/demo-mode';
import { Duties } from '../core/duties/duties';
import { silently } from '../core/requests/server-calls';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { canPrintHere, isReceiptTurkish, receiptText } from '../devices/printing';
import { TableService } from '../tables/desks/table.service';
import { CookedOrders } from './cooked-orders';
import { KitchenTicket, idsOf, kindOf, orderedAt, readTicket } from './kitchen-ticket';
import { LineWhereabouts } from './line-whereabouts';
import { showsAny } from './line-moves';
import { dishNames } from './printable-item';
import { PrinterTurn, PrinterTurns } from './printer-turns';
import { FAILURE_MS, PrintOptions, TicketHead, TicketPrinting } from './ticket-printing';
import { after, isNewDish } from './ticket-state';
import { whatStillHolds } from './what-still-holds';

/** What becomes of a ticket, beside its state. */
export interface Onward {
  /** The newest that is known of its desk; null lets the till look. */
  desk?: Desk | null;
  /** These printers know the dish only if what they are printing right now comes out. */
  unsure?: readonly string[];
}

/** Whoever puts a question aside is left alone for so long. */
const REST_MS = 120_000;

/** Brings tickets to their printers, as true as they are by then, and tells people what did not come out. */
@Injectable({ providedIn: 'root' })
export class TicketDelivery {
  private readonly tables = inject(TableService);
  private readonly settings = inject(RestSettingsService);
  private readonly printing = inject(TicketPrinting);
  private readonly whereabouts = inject(LineWhereabouts);
  private readonly cooked = inject(CookedOrders);

  private readonly duties = inject(Duties).of('ticket', readTicket);
  private readonly atPrinters = new Map<string, Promise<void>>();
  private readonly turns = new PrinterTurns();
  /** Until when nobody is asked again, by ticket. */
  private readonly resting = new Map<string, number>();

  /** Somebody stands at the till. Where the printer is still off, there is no use in being asked again at once. */
  async tryAgain(id: string): Promise<void> {
    // People read of a failure a moment before it is written down.
    await this.atPrinters.get(id);
    await this.print(id);
    if (this.duties.find(id)) this.rest([id]);
    else this.resting.delete(id);
  }

  print(id: string, onward: Onward = {}): Promise<void> {
    const ticket = this.duties.find(id);
    if (!ticket) return Promise.resolve();
    if (!this.isPrinted(ticket)) {
      this.drop(id);
      return Promise.resolve();
    }
    let end = this.atPrinters.get(id);
    if (!end) {
      end = this.printNow(ticket, onward);
      this.atPrinters.set(id, end);
    }
    return end;
  }

  private async printNow(ticket: KitchenTicket, onward: Onward): Promise<void> {
    const printers = this.printing.printersOf(ticket.items, ticket.printers);
    this.duties.change(ticket.id, { ...after(ticket, 'wanted'), printers });
    const turns = new Map(printers.map((name) => [name, this.turns.begin(name, idsOf(ticket.items))]));
    let failed: readonly string[] = printers;
    try {
      failed = await this.printAt(turns, ticket, onward);
    } finally {
      for (const turn of turns.values()) turn.end([]);
      this.atPrinters.delete(ticket.id);
      this.conclude(ticket, failed);
    }
  }

  private conclude({ id }: KitchenTicket, failed: readonly string[]): void {
    // Some may have been deleted while they were at their printer.
    const ticket = this.duties.lookUp(id);
    const items = this.printing.linesFor(failed, ticket?.items ?? []);
    if (!ticket || !items.length) this.drop(id);
    // Where no printer can be reached at all, nobody has anything to decide: people are told, and that stays in sight.
    else if (!canPrintHere()) this.duties.end(id);
    else {
      this.duties.change(id, { ...after(ticket, 'not printed'), items, failed });
      // Its notice has just asked the same.
      this.rest([id], FAILURE_MS);
    }
  }

  /** Gives the printers that still have to print it. */
  private async printAt(
    turns: ReadonlyMap<string, PrinterTurn>,
    before: KitchenTicket,
    { desk = null, unsure = [] }: Onward,
  ): Promise<string[]> {
    const { id } = before;
    const own = desk ? this.place(before, desk) : ((await this.lookAgain(before)) ?? null);
    // Another window may have it by now, or somebody has deleted its lines.
    const ticket = this.duties.lookUp(id) ?? { ...before, items: [] };
    const { items } = ticket;
    const wanted = this.printing.printersOf(items);
    let printers = [...turns.keys()].filter((name) => wanted.includes(name));
    const isKnown = async (name: string) => {
      const heard = await turns.get(name)?.before;
      return !unsure.includes(name) || !!heard?.size;
    };
    const kind = kindOf(ticket);
    if (kind === 'order' && own) this.cooked.addAt(own, items);
    if (kind === 'cancel') this.cooked.takeBack(idsOf(items));
    await this.printing.print(kind, items, headOf(ticket, own), {
      only: printers,
      job: id,
      isWanted: isKnown,
      done: (name, hasIt) => {
        turns.get(name)?.end(hasIt ? idsOf(items) : []);
        if (hasIt) this.duties.change(id, { printers: (printers = printers.filter((one) => one !== name)) });
      },
      ...this.wayOut(ticket),
    });
    return printers;
  }

  /**
   * Reads what the check says now, and takes off the ticket what no longer holds. Gives the desk that it names: what the kitchen
   * cooks goes where the guests sit by now; of a dish that it knows it hears by the table that it knows. Null when other guests
   * sit there, undefined when nobody answers.
   */
  private async lookAgain(ticket: KitchenTicket): Promise<Desk | null | undefined> {
    const { id, word, desk_id, check } = ticket;
    const ids = idsOf(ticket.items);
    const desk = await this.tables.getTable(desk_id, silently).catch(() => undefined);
    if (desk === undefined) return undefined;
    let there = desk;
    if (word !== 'cancel' && check && !(desk && showsAny(desk, ids))) {
      const at = desk && sameCheck(checkIdentity(desk), check) ? desk : null;
      const found = await this.whereabouts.of(check, ticket.items, { at });
      if (typeof found !== 'function') there = found;
      else {
        const items = this.duties.lookUp(id)?.items ?? [];
        this.duties.change(id, { items: items.filter((item) => found(item) !== 'voided') });
      }
    }
    if (there && word !== 'cancel' && check) this.partFrom(there, id);
    const items = this.duties.lookUp(id)?.items ?? [];
    if (there && isOn(there, ticket))
      this.duties.change(id, {
        items: whatStillHolds(word, items, there.adisyon),
        ...orderedAt(items, there.adisyon.items),
      });
    const named = word === 'cook' ? there : desk;
    return named && this.place(ticket, named);
  }

  /** Another till may have moved some of the dishes alone: from now on they have a ticket of their own, which finds their table. */
  private partFrom(desk: Desk, id: string): void {
    const ticket = this.duties.find(id);
    if (!ticket || !showsAny(desk, idsOf(ticket.items))) return;
    const printers = this.printing.printersOf(ticket.items, ticket.printers);
    const part = (isHere: boolean) => {
      const lines = ticket.items.filter(({ unique_id }) => showsAny(desk, [unique_id]) === isHere);
      // Some may have come out of all their printers.
      const items = this.printing.linesFor(printers, lines);
      const own = this.printing.printersOf(items);
      return { items, printers: printers.filter((name) => own.includes(name)) };
    };
    const [here, gone] = [part(true), part(false)];
    if (!gone.items.length) return;
    // Should the page end in between, the next one parts them again, and by this name they come out once.
    const other = [id, ...idsOf(gone.items)].join(' ');
    this.duties.keep({ ...ticket, ...gone, id: other });
    this.duties.change(id, here);
    void (ticket.stage === 'printing' ? this.print(other) : this.tellUnprinted(other));
  }

  /** By the time that a printer works again other guests may sit there: then it is null. */
  private place(ticket: KitchenTicket, desk: Desk): Desk | null {
    if (!isOn(desk, ticket)) return null;
    const check = checkIdentity(desk) ?? ticket.check;
    this.duties.change(ticket.id, { check, desk_id: desk._id, desk_name: desk.name });
    return desk;
  }

  /** Whoever stands at the till decides. Nobody is asked about a change: its notice stays instead, as long as it takes. */
  async tellUnprinted(id: string): Promise<void> {
    const before = this.duties.find(id);
    if (!before || isNewDish(before)) return;
    await this.lookAgain(before);
    const ticket = this.duties.find(id);
    if (!ticket?.items.length) return this.drop(id);
    const printers = this.printing.printersOf(ticket.items, ticket.printers);
    this.printing.tellFailed(printers, headOf(ticket, null), this.wayOut(ticket));
    if (!canPrintHere()) this.drop(id);
  }

  private wayOut(ticket: KitchenTicket): Pick<PrintOptions, 'retry' | 'lasting'> {
    // On a waiter's phone nobody can do anything about it: its notice goes by itself.
    if (!canPrintHere()) return {};
    const { id, desk_name: desk, items } = ticket;
    // Whoever puts it aside goes and tells the kitchen.
    const about = [`ORDERS_V2.ALERTS.${unheard(ticket)}`, { desk, items: dishNames(items) }] as const;
    return {
      retry: () => void this.tryAgain(id),
      lasting: isNewDish(ticket) ? undefined : { id, about, closed: () => this.drop(id) },
    };
  }

  /** Some kitchen gets a ticket of them: nobody is asked about the others. */
  isPrinted(ticket: KitchenTicket): boolean {
    const isOff = {
      order: () => this.settings.isReceiptPrintDisabled(),
      cancel: () => this.settings.shouldSkipCancelPrint(),
      change: () => false,
    };
    const { desk_id, items } = ticket;
    return !isDemoId(desk_id) && !isOff[kindOf(ticket)]() && this.printing.printersOf(items).length > 0;
  }

  /** Nobody is asked about these for a while. */
  rest(ids: readonly string[], restMs = REST_MS): void {
    for (const id of ids) this.resting.set(id, performance.now() + restMs);
  }

  isResting(id: string): boolean {
    return performance.now() < (this.resting.get(id) ?? 0);
  }

  /** Reads what the check of a waiting ticket says now; null where nothing is left of it, or nobody answers. */
  async readAnew(id: string): Promise<KitchenTicket | null> {
    const ticket = this.duties.find(id);
    if (!ticket || (await this.lookAgain(ticket)) === undefined) return null;
    const now = this.duties.find(id);
    if (now?.items.length) return now;
    this.drop(id);
    return null;
  }

  /** Nobody needs it any more. */
  drop(id: string): void {
    this.duties.end(id);
    this.printing.forgetFailure(id);
    this.resting.delete(id);
  }

  /** Whether one of these dishes is coming out of a printer. */
  isAt(printer: string, dishes: readonly string[]): boolean {
    return this.turns.isAt(printer, dishes);
  }

  /** Ends when none of them is at a printer any more. */
  over(dishes: readonly string[]): Promise<void> {
    return this.turns.over(dishes);
  }
}

function unheard({ word, items }: KitchenTicket) {
  if (word === 'cancel') return 'CANCEL_UNHEARD';
  if (word !== 'serve') return 'CHANGE_UNHEARD';
  return items.some(({ mars }) => mars) ? 'FIRE_UNHEARD' : 'HOLD_UNHEARD';
}

const headOf = (ticket: KitchenTicket, desk: Desk | null): TicketHead => ({
  desk,
  adisyonNo: ticket.check?.number,
  deskName: ticket.desk_name,
  user: ticket.user,
  statusTitle: titleOf(ticket),
  note: ticket.reason,
  // Turkish kitchens know their paper: for others "New order" would mean a second dish.
  ...(ticket.word === 'serve' && !isReceiptTurkish() && { footerNote: titleOf(ticket) }),
  orderedAt: ticket.word === 'cook' || ticket.word === 'cancel' ? ticket.ordered_at : undefined,
});

/** Somebody may have tapped the opposite since the ticket was written down. */
function titleOf({ word, items }: KitchenTicket): string | undefined {
  if (word !== 'serve') return undefined;
  return receiptText(items.some(({ mars }) => mars) ? 'STATUS_MARS' : 'MOD_BEKLET');
}

/** Its guests may have joined another check, and others may sit at their table. */
const isOn = (desk: Desk, { check, items }: KitchenTicket): boolean =>
  !check || sameCheck(checkIdentity(desk), check) || showsAny(desk, idsOf(items));
