import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../basket/order-toasts';
import { Desk } from '../checks/desk';
import { EventsApiService } from '../core/events/events-api.service';
import { MenuService } from '../core/menus/menu.service';
import { newId } from '../core/records/new-id';
import { textOf } from '../core/records/server-record';
import { environment } from '../core/requests/environment';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Toasts } from '../core/toasts/toasts';
import { TextParams, Translations } from '../core/languages/translations';
import { printerByName, printerNamesIn } from '../core/settings/receipt-printers';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { PrintingService, buildOrderTicketBytes, concatBytes, receiptText } from '../devices/printing';
import { OutsideOrders } from './outside-orders';
import { PrintableOrderItem, TicketKind, groupItemsByPrinter, ticketLines } from './printable-item';

/** Long enough for somebody to come back to the till: until then no kitchen knows of the order. */
export const FAILURE_MS = 60_000;
const MISSING = 'ORDERS_V2.ALERTS.PRINTERS_MISSING';
/** What the person can mend at once; of other reasons nobody needs to know more than which printer it is. */
const REASONS = { renamed: MISSING, not_chosen: 'ORDERS_V2.ALERTS.PRINTERS_NOT_CHOSEN' };
export const CHANGE_DONE = 'ORDERS_V2.ALERTS.ACTION_SUCCESS';

/** What a ticket says beside its lines. */
export interface TicketHead {
  /** The newest that is known of the desk; null when it can't be read, or has another check by now. */
  desk: Desk | null;
  /** The number of the check; without it, that of the desk. */
  adisyonNo?: number;
  deskName: string;
  user: string;
  /** What happened, such as "MARSLA"; a ticket of new lines has none. */
  statusTitle?: string;
  /** Why it was cancelled. */
  note?: string;
  /** What concerns the whole order. */
  generalNote?: string;
  /** By it the kitchen finds the ticket on which a dish was ordered. */
  orderedAt?: number;
  /** Of an order from outside, whose desk may not be open yet. */
  orderNo?: string;
  scheduledAt?: string;
  footerNote?: string;
}

export interface PrintOptions {
  /** The others are left out. */
  only?: readonly string[];
  /** Asked before each printer's turn: what it was never told of needs no ticket there. */
  isWanted?: (printer: string) => Promise<boolean>;
  /** Hears of each printer, and whether it needs nothing more. */
  done?: (printer: string, hasIt: boolean) => void;
  /** What the person can do about a failure. */
  retry?: () => void;
  /** Names the ticket: a printer that has it from an earlier page prints it no second time. */
  job?: string;
  /** A failure is told until it prints or somebody puts that aside: nothing else reminds anybody. */
  lasting?: { id: string; about: readonly [text: string, params: TextParams]; closed: () => void };
  /**
   * Names an order that came from outside. Nobody waits for its tickets: only what went wrong is told, and until somebody
   * has seen to it, since nothing else knows what the kitchen has not heard of.
   */
  order?: string;
  /** What is said of lines that have changed tables alone, by their ids: they get a paper of their own. */
  elsewhere?: ReadonlyMap<string, TicketHead>;
}

type Failure = Pick<PrintOptions, 'retry' | 'lasting' | 'job'> & { reason?: string; tickets?: string };

/** Prints tickets, one for each printer that the lines name, and tells the person how that went. */
@Injectable({ providedIn: 'root' })
export class TicketPrinting {
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly events = inject(EventsApiService);
  private readonly menus = inject(MenuService);
  private readonly printing = inject(PrintingService);
  private readonly toasts = inject(OrderToasts);
  private readonly plainToasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly outside = inject(OutsideOrders);

  /** The toasts about tickets of orders from outside that did not print. */
  private readonly failures = new Map<string, string>();

  /** How often some kitchen has not heard that a line was changed. */
  unheardChanges = 0;

  /** Gives the printers that failed. */
  async print(
    kind: TicketKind,
    items: readonly PrintableOrderItem[],
    head: TicketHead,
    { only, isWanted, done, retry, job, lasting, order, elsewhere }: PrintOptions = {},
  ): Promise<string[]> {
    const tickets = order && `${kind} ${order}`;
    const wanted = this.wantedOf(items, only);
    const isOrder = kind === 'order';
    // Where nobody prints, every change would tell that there is no printer.
    const mayMiss = isOrder || !this.settings.isReceiptPrintDisabled();
    // Side by side: a printer that is switched off keeps no other kitchen waiting.
    const results = await Promise.all(
      wanted.map(async ([printer, lines]) => {
        if (isWanted && !(await isWanted(printer))) {
          done?.(printer, true);
          return { printer, result: 'unneeded' };
        }
        const before = order === undefined && this.outside.printBefore(printer, lines);
        if (before) await before;
        const papers = Map.groupBy(lines, ({ unique_id }) => elsewhere?.get(unique_id) ?? head);
        // In one go: where the printer fails, no dish has come out that would be cooked once more.
        const bytes = concatBytes([...papers].map(([about, own]) => this.ticket(kind, own, printer, about)));
        // A printer that stands in for another one may have printed its own lines under that name before.
        const others = lines.filter((line) => {
          const isItself = this.namesIn(line.printer).includes(printer);
          return !isItself || this.standsInFor(line, printer).length > 0;
        });
        const name = job && [job, printer, ...others.map(({ unique_id }) => unique_id)].join(' ');
        const outcome = await this.printing.printQuietly(printer, bytes, name);
        const { result } = outcome;
        const isRenamed = result === 'no_printer' && mayMiss && this.isMissed(printer);
        done?.(printer, result !== 'failed' && !isRenamed);
        const isNotChosen = result === 'failed' && outcome.code === 'NOT_CHOSEN';
        return { printer, result: isRenamed ? 'renamed' : isNotChosen ? 'not_chosen' : result };
      }),
    );
    const printersWith = (...wanted: string[]) =>
      results.filter(({ result }) => wanted.includes(result)).map(({ printer }) => printer);
    const failed = printersWith('failed', 'renamed', 'not_chosen');
    const reason = Object.entries(REASONS)
      .map(([why, text]) => [text, printersWith(why)] as const)
      .filter(([, printers]) => printers.length > 0)
      .map(([text, printers]) => this.translations.text(text, named(printers)))
      .join(' · ');
    const missing = isOrder ? printersWith('no_printer') : [];
    // It takes the place of what the person was told, or is about to be: that all is well.
    if (!isOrder && failed.length) {
      this.unheardChanges++;
      this.toasts.dismiss(this.translations.text(CHANGE_DONE));
    }
    if (missing.length) this.toasts.always.warning(MISSING, named(missing));
    this.tellFailed(failed, head, { retry, reason, lasting, tickets, job });
    const tried = results.filter(({ result }) => result !== 'unneeded');
    const hasPrinted = tried.length > 0 && tried.every(({ result }) => result === 'printed');
    if (hasPrinted && kind !== 'change' && order === undefined)
      this.toasts.success('ORDERS_V2.ALERTS.TICKETS_PRINTED');
    return failed;
  }

  /**
   * The printers that the lines go to; '' is the business's own choice. Of those in `left`, one that broke down may have been
   * replaced meanwhile: its lines go where their products go now, or where the business has everything else printed.
   */
  printersOf(items: readonly PrintableOrderItem[], left?: readonly string[] | null): string[] {
    const printers = [...this.groupsOf(items).keys()];
    if (!left) return printers;
    const waiting = left.map((name) => this.atPrinter(name));
    const isReplaced = waiting.some((name) => !printers.includes(name));
    const named = new Set(items.flatMap(({ printer }) => this.printersIn(printer)));
    const isOther = (name: string) => name === this.fallbackPrinter() || !named.has(name);
    return printers.filter((name) => waiting.includes(name) || (isReplaced && isOther(name)));
  }

  /** Why these did not print, for people: some don't work, others are not in the settings. */
  troubleWith(printers: readonly string[]): { silent: string; missing: string } {
    const isMissing = (name: string) => name !== '' && !this.settings.getPrinterIpByName(name);
    const all = [...new Set(printers)];
    return {
      silent: named(all.filter((name) => !isMissing(name))).printers,
      missing: named(all.filter(isMissing)).printers,
    };
  }

  /** What of the lines goes to one of these printers. */
  linesFor(printers: readonly string[], items: readonly PrintableOrderItem[]): PrintableOrderItem[] {
    const wanted = this.wantedOf(items, printers).flatMap(([, lines]) => lines);
    return items.filter((item) => wanted.includes(item));
  }

  /** The next session may be another business's. */
  forgetFailures(): void {
    for (const id of this.failures.values()) this.plainToasts.dismiss(id);
    this.failures.clear();
  }

  forgetFailure(tickets: string): void {
    const toast = this.failures.get(tickets);
    this.failures.delete(tickets);
    if (toast) this.plainToasts.dismiss(toast);
  }

  private groupsOf(items: readonly PrintableOrderItem[]): Map<string, PrintableOrderItem[]> {
    return groupItemsByPrinter(items, this.fallbackPrinter(), (item) =>
      this.printersIn(this.printerOf(item)),
    );
  }

  /** The lines of each printer; one that stands in for a printer of `only` gets the lines of that one alone. */
  private wantedOf(items: readonly PrintableOrderItem[], only?: readonly string[]) {
    const groups = [...this.groupsOf(items)];
    if (!only) return groups;
    return groups
      .map(([printer, lines]): (typeof groups)[number] => {
        const isLeft = (line: PrintableOrderItem) =>
          only.includes(printer) || this.standsInFor(line, printer).some((name) => only.includes(name));
        return [printer, lines.filter(isLeft)];
      })
      .filter(([, lines]) => lines.length > 0);
  }

  /** The printers of a line that are gone, and whose tickets this one gets. */
  private standsInFor(line: PrintableOrderItem, printer: string): string[] {
    return this.namesIn(line.printer).filter((name) => name !== printer && this.atPrinter(name) === printer);
  }

  private fallbackPrinter(): string {
    return this.atPrinter(this.settings.getFallbackPrinterName());
  }

  /** One may stand in for another that is gone. */
  private printersIn(printer: string): string[] {
    return this.namesIn(printer).map((name) => this.atPrinter(name));
  }

  private namesIn(printer: string): string[] {
    return printerNamesIn(printer, this.settings.getOrderReceiptPrinters());
  }

  /** Its name in the list of the business; one that nobody there resembles keeps its own. */
  private atPrinter(name: string): string {
    return printerByName(this.settings.getOrderReceiptPrinters(), name)?.name ?? name;
  }

  /** A line that was ordered before its printer was renamed goes where its product goes by now. */
  private printerOf({ _id, printer }: PrintableOrderItem): string {
    const isKnown = this.namesIn(printer).every((name) => this.settings.getPrinterIpByName(name));
    return isKnown ? printer : textOf(this.menus.findMenuProductById(_id)?.['printer']) || printer;
  }

  /** A printer that was renamed or taken away is as dead as one that is switched off, unless the business has none at all. */
  private isMissed(printer: string): boolean {
    return printer !== '' && this.settings.getOrderReceiptPrinters().length > 0;
  }

  /** What is said of `tickets` that nobody waits for takes the place of what was said before. */
  tellFailed(
    printers: readonly string[],
    { orderNo, deskName }: TicketHead,
    { retry, reason, lasting, job, tickets = lasting?.id }: Failure,
  ): void {
    const name = tickets ?? job ?? '';
    this.forgetFailure(name);
    if (!printers.length) return;
    const text = this.translations.text('ORDERS_V2.ALERTS.TICKETS_FAILED', named(printers));
    const label = this.translations.text('ORDERS_V2.ALERTS.PRINT_AGAIN');
    const action = retry && { label, onClick: retry };
    const about = lasting ? [this.translations.text(...lasting.about)] : [orderNo, deskName];
    const description = [...about, reason].filter(Boolean).join(' · ');
    // A toast that is just leaving would take a new one of its name along.
    const id = newId();
    if (name) this.failures.set(name, id);
    if (!tickets) return this.plainToasts.error(text, { id, description, action, duration: FAILURE_MS });
    const stays = { duration: Infinity, closeButton: true, onDismiss: lasting?.closed };
    this.toasts.always.error(text, undefined, { id, description, action, ...stays });
  }

  private ticket(
    kind: TicketKind,
    items: readonly PrintableOrderItem[],
    printerName: string,
    { desk, deskName, user, statusTitle, adisyonNo, ...words }: TicketHead,
  ): Uint8Array {
    const { settings } = this;
    const isOrder = kind === 'order';
    const number = adisyonNo ?? this.events.resolveAdisyonNumbers(desk).adisyonNumber;
    return buildOrderTicketBytes({
      title: this.storage.getRest()?.name || 'KAVRO POS',
      ...(isOrder ? { statusTitle } : reportTexts[kind]()),
      orderNo: isOrder ? textOf(desk?.adisyon['order_code']) : undefined,
      ...words,
      adisyonNo: number,
      deskName: desk?.name || deskName || 'MASA',
      userName: user,
      kuver: desk?.adisyon.kuver ?? 0,
      items: ticketLines(items, kind, {
        aliasOf: (id) => textOf(this.menus.findMenuProductById(id)?.['urun_alias']),
        mergeSame: isOrder && settings.shouldMergeSameBasketProduct(),
      }),
      printerName,
      codePage: environment.escPosCodePage,
      // Orders from outside have no check yet: "No:-" would be the largest thing on their tickets.
      checkNoSize: isOrder && number ? settings.getCheckNoSize() : undefined,
      deskPosition: settings.getOrderTicketDeskPosition(),
      deskSize: settings.getOrderTicketDeskSize(),
      noPosition: settings.getOrderTicketNoPosition(),
      hideAdisyonNo: settings.shouldHideOrderTicketAdisyonNo(),
      itemSize: settings.getOrderTicketItemSize(),
      topMargin: settings.shouldPrintOrderTicketTopMargin(),
    });
  }
}

const named = (printers: readonly string[]) => ({
  printers: printers.map((name) => name || 'ADISYON').join(', '),
});

/** Tickets about lines that the kitchen knows say so at their top and at their end. */
const reportTexts = {
  cancel: () => ({
    statusTitle: receiptText('STATUS_CANCELLED'),
    footerNote: receiptText('TICKET_CANCELLED_ITEM'),
  }),
  change: () => ({
    statusTitle: receiptText('STATUS_CHANGED'),
    footerNote: receiptText('TICKET_ITEM_CHANGE'),
  }),
};
