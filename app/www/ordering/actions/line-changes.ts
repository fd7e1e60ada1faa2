import { Injectable, inject } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { Adisyon } from '../../checks/adisyon';
import { AdisyonItem } from '../../checks/adisyon-item';
import { checkIdentity } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { getItemKeyCandidates, getMergedUniqueIds } from '../../checks/line-flags';
import { LineRecord } from '../../checks/line-record';
import { Changes, listOf, recordOf, recordsOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { followWrite } from '../../core/requests/follow-write';
import { isNoInWords } from '../../core/requests/real-no';
import { Refusal, ServerCalls, silently } from '../../core/requests/server-calls';
import { SessionOver } from '../../core/requests/server-failures';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { LineWhereabouts } from '../../sending/line-whereabouts';
import { PrintableOrderItem, collectPrintableOrderItems } from '../../sending/printable-item';
import { ChangeNews } from '../../sending/kitchen-ticket';
import { TableService } from '../../tables/desks/table.service';
import { ActionFailure, AlreadyTold } from './item-actions';

/** What the server says to a change of a line; both are empty when only a look has shown that it happened. */
export interface LineAnswer {
  /** The line as it is now. */
  item: LineRecord;
  /** All lines of the check. */
  items: readonly unknown[];
}

export interface LineChange {
  method: 'PATCH' | 'POST' | 'DELETE';
  /** The line's own address, unless it is another one. */
  url?: string;
  /** Behind the line's own address, such as "/note". */
  path?: string;
  body: object;
  /** Tells by the check whether it has happened; `line` is missing when the check does not have it any more. */
  hasHappened(line: AdisyonItem | undefined, check: Adisyon): boolean;
  /** What the kitchen hears of it. */
  ticket?: ChangeNews & { items(answer: LineAnswer): readonly PrintableOrderItem[] };
}

const NO_WORDS: LineAnswer = { item: {}, items: [] };

/** Changes single lines: here as long as they were not sent, else on the server. */
@Injectable({ providedIn: 'root' })
export class LineChanges {
  private readonly calls = inject(ServerCalls);
  private readonly tables = inject(TableService);
  private readonly storage = inject(TokenStorageService);
  private readonly basket = inject(BasketService);
  private readonly tickets = inject(KitchenTickets);
  private readonly whereabouts = inject(LineWhereabouts);
  private readonly toasts = inject(OrderToasts);

  here(line: BasketItem, patch: Changes<BasketItem>): void {
    // It may have left with an order meanwhile.
    if (!this.basket.patchItem(line.cart_item_id, patch))
      throw new ActionFailure('ORDERS_V2.ALERTS.ACTION_FAILED');
  }

  /** Another till may have changed the line while somebody was choosing or writing here. */
  asItIsNow(line: BasketItem): BasketItem {
    const items = this.tables.getSelectedTable()?.adisyon.items ?? [];
    const now = items.find(({ unique_id }) => unique_id === line.unique_id);
    const { cart_item_id, alreadyset } = line;
    // Older lines have no id: the first of them is another dish.
    return line.new || !line.unique_id || !now ? line : { ...line, ...now, cart_item_id, alreadyset };
  }

  /** Ends when it is known what became of the change. Fails with a `Refusal`, or with an `ActionFailure`. */
  onServer(desk: Desk, line: LineRecord, change: LineChange): Promise<LineAnswer> {
    return this.byKeys(desk, line, (key) => this.send(desk, line, key, change));
  }

  /** Asks by each key that the server may know the line by, until it does. */
  async byKeys<T>(desk: Desk, line: LineRecord, request: (key: string) => Promise<T>): Promise<T> {
    let refusal: Error = new ActionFailure('ORDERS_V2.ALERTS.ITEM_KEY_NOT_FOUND');
    for await (const key of this.keysOf(desk, line))
      try {
        return await request(key);
      } catch (error) {
        if (!isNoItem(error)) throw error;
        refusal = error;
      }
    throw refusal;
  }

  private async *keysOf(desk: Desk, line: LineRecord): AsyncGenerator<string> {
    const ids = [...new Set([textOf(line['unique_id']), ...getMergedUniqueIds(line)])].filter(Boolean);
    yield* ids;
    // Its place or its product may be another guest's by now: they count only while the check has the line.
    const now = ids.length ? await this.tables.getTable(desk._id, silently).catch(() => null) : null;
    const isLine = (item: AdisyonItem) => ids.includes(item.unique_id) && isThere(item);
    const found = ids.length ? now?.adisyon.items.find(isLine) : line;
    yield* found ? getItemKeyCandidates(found).filter((key) => !ids.includes(key)) : [];
  }

  async send(
    desk: Desk,
    line: LineRecord,
    key: string,
    { method, url = lineAddress(desk, key), path = '', body, hasHappened, ticket }: LineChange,
  ): Promise<LineAnswer> {
    const { session } = this.storage;
    const over = new AbortController();
    let isRefused = false;
    const about = {
      desk_id: desk._id,
      check: checkIdentity(desk),
      word: ticket?.word,
      items: ticket?.items(NO_WORDS) ?? collectPrintableOrderItems([line]),
    };
    const search = this.whereabouts.search(about, ({ adisyon }) => {
      const isLine = (item: AdisyonItem) => item.unique_id === line['unique_id'] && isThere(item);
      return hasHappened(adisyon.items.find(isLine), adisyon);
    });
    const look = async (): Promise<boolean> => {
      if (this.storage.isOver(session)) over.abort();
      // What stands on the check after a no is somebody else's doing.
      return !isRefused && !over.signal.aborted && search.look();
    };
    const ticketId = ticket && this.holdTicket(desk, ticket);
    const write = this.request(method, url + path, body).catch((error: unknown) => {
      isRefused = isNoInWords(error);
      throw error;
    });
    const { fate, firstWord } = followWrite(write, look, { signal: over.signal });
    if (!(await firstWord))
      this.toasts.info('ORDERS_V2.ALERTS.ACTION_IN_DOUBT', { item: textOf(line['name']) });
    const end = await fate;
    // The next session finds out.
    const isOver =
      this.storage.isOver(session) || (end.is === 'refused' && end.refusal instanceof SessionOver);
    if (end.is === 'dropped' || (end.is !== 'done' && isOver)) throw new SessionOver();
    if (ticketId && end.is === 'missing' && search.isUnclear) {
      this.tickets.askKitchen(ticketId);
      throw new AlreadyTold();
    }
    if (ticketId && end.is !== 'done') this.tickets.drop(ticketId);
    if (end.is === 'refused') throw end.refusal;
    if (end.is === 'missing') throw new ActionFailure('ORDERS_V2.ALERTS.ACTION_NOT_ARRIVED');
    const answer = end.answer ?? NO_WORDS;
    if (ticketId) void this.tickets.changed(ticketId, desk, ticket.items(answer), linesIn(answer));
    return answer;
  }

  private holdTicket(desk: Desk, { items, ...news }: NonNullable<LineChange['ticket']>): string {
    return this.tickets.writeDownChange(desk, items(NO_WORDS), news);
  }

  private request(method: LineChange['method'], url: string, body: object): Promise<LineAnswer> {
    if (method === 'POST') return this.calls.post(url, body, readAnswer, silently);
    return this.calls[method === 'PATCH' ? 'patch' : 'delete'](url, body, readAnswer, silently);
  }
}

export const lineAddress = (desk: Desk, key: string): string =>
  `${environment.order_desks_url}/${encodeURIComponent(desk._id)}/items/${encodeURIComponent(key)}`;

const linesIn = ({ item, items }: LineAnswer): LineRecord[] => [item, ...recordsOf(items)];

const isThere = ({ canceled, deleted }: AdisyonItem): boolean => !canceled && !deleted;

function isNoItem(error: unknown): error is Refusal {
  if (!isNoInWords(error)) return false;
  const words = `${error.reason} ${error.message}`.toUpperCase();
  return ['NO_ITEM', 'NOT_FOUND', 'BULUNAMADI', '404'].some((word) => words.includes(word));
}

const readAnswer = (data: unknown): LineAnswer => ({
  item: recordOf(recordOf(data)?.['item']) ?? {},
  items: listOf(recordOf(data)?.['items']),
});
