import { Injectable, computed, effect, inject, linkedSignal } from '@angular/core';
import { CheckIdentity, checkIdentity } from '../checks/check-identity';
import { Adisyon } from '../checks/adisyon';
import { LineRecord } from '../checks/line-record';
import { getItemLineTotal } from '../checks/line-totals';
import { OPEN_BASKET_LINES } from '../core/menus/open-basket-lines';
import { Changes, amountOf } from '../core/records/server-record';
import { TokenStorageService } from '../core/session/token-storage.service';
import { serverNow } from '../core/session/server-clock';
import { TableService, ofVisit } from '../tables/desks/table.service';
import { LiveDesks } from '../tables/saloons/live-desks';
import { BasketItem, SAVED, newBasketItem } from './basket-item';
import { linesAfterReading } from './saved-lines';

/** For which check a product was tapped; null where there was none yet. */
export interface Tapped {
  check: CheckIdentity | null;
  /** By the server's clock. */
  at: number;
}

interface Reading {
  visit: number;
  check: Adisyon | null;
  asked: number;
}

/**
 * The lines of the open desk: those of its check, which only the server changes, and after them those that it does not
 * have yet. The basket follows the desk by itself; nobody fills or empties it.
 */
@Injectable({ providedIn: 'root' })
export class BasketService {
  private readonly storage = inject(TokenStorageService);
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);

  private readonly items = linkedSignal<Reading, readonly BasketItem[]>({
    source: () => ({
      visit: this.tables.visit(),
      check: this.tables.selectedTable()?.adisyon ?? null,
      asked: this.tables.linesAsked(),
    }),
    computation: ({ visit, check, asked }, before) =>
      linesAfterReading(check, asked, before?.source.visit === visit ? before.value : []),
  });

  /** For which check each product was tapped, by `unique_id`. */
  private readonly tapped = ofVisit<ReadonlyMap<string, Tapped>>(new Map());

  readonly basketItems = this.items.asReadonly();
  /** The lines that the check does not have yet, in the order in which they were added. */
  readonly unsentItems = computed(() => this.items().filter((item) => item.new));
  /** The lines whose price was changed on this till, by `unique_id`; some businesses allow one change only. */
  readonly priceChangedItems = new Set<string>();

  /** Without discounts: what a table costs, `CheckTotals` tells. */
  readonly calculateTotalAmount = computed(() =>
    this.items()
      .filter((item) => !item.canceled && !item.deleted && !item.is_paid)
      .reduce((total, item) => total + getItemLineTotal(item), 0),
  );

  constructor() {
    const openLines = inject(OPEN_BASKET_LINES);
    effect(() => openLines.set(this.unsentItems().length));
  }

  addToBasket(product: LineRecord, quantity = 1): BasketItem {
    const item = newBasketItem(product, quantity, this.storage.getStaffName());
    const tapped = { check: checkIdentity(this.tables.getSelectedTable()), at: serverNow() };
    this.tapped.update((all) => new Map(all).set(item.unique_id, tapped));
    this.items.update((items) => [...items, item]);
    return item;
  }

  /** For which check the first line was tapped that is not sent. */
  firstTapped(): Tapped | undefined {
    const [first] = this.unsentItems();
    return first && this.tapped().get(first.unique_id);
  }

  /** The lines that came with it go too. False for a line that is not there, or not this till's to remove. */
  removeFromBasket(cartItemId: string): boolean {
    const gone = this.findOwn(cartItemId);
    if (!gone) return false;
    this.items.update((items) =>
      items.filter((item) => item !== gone && (!item.new || item.parent !== gone.unique_id)),
    );
    return true;
  }

  /** A count of 0 or less removes the line. False for a line that is not there, or not this till's to change. */
  updateQuantity(cartItemId: string, count: number): boolean {
    if (count <= 0) return this.removeFromBasket(cartItemId);
    return this.patchItem(cartItemId, { count: amountOf(count) || 1 });
  }

  /** Changes a line that was not sent yet; its ids and flags stay unless they are given. */
  patchItem(cartItemId: string, patch: Changes<BasketItem>): boolean {
    const line = this.findOwn(cartItemId);
    if (line) this.replace([line.unique_id], (item) => ({ ...item, ...patch }));
    return !!line;
  }

  /** Lines on their way, or of which nobody knows whether they arrived, can't be changed or removed. */
  setUnderWay(uniqueIds: readonly string[], isUnderWay: boolean): void {
    this.replace(uniqueIds, (item) => (item.new ? { ...item, is_under_way: isUnderWay } : item));
  }

  /** The server has said yes: the lines stay until a reading that was asked for from now on shows them. */
  markItemsAsPersisted(uniqueIds: readonly string[]): void {
    const sent_at = this.live.ask();
    const saved = { ...SAVED, is_under_way: false, sent_at };
    this.replace(uniqueIds, (item) => (item.new ? { ...item, ...saved } : item));
  }

  private findOwn(cartItemId: string): BasketItem | undefined {
    return this.items().find((item) => item.cart_item_id === cartItemId && item.new && !item.is_under_way);
  }

  private replace(uniqueIds: readonly string[], change: (item: BasketItem) => BasketItem): void {
    const ids = new Set(uniqueIds);
    this.items.update((items) => items.map((item) => (ids.has(item.unique_id) ? change(item) : item)));
  }
}
