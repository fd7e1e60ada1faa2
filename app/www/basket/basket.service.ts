import { Injectable, computed, inject, signal } from '@angular/core';
import { OPEN_BASKET_LINES } from '../core/menus/open-basket-lines';
import { ServerRecord, amountOf } from '../core/records/server-record';
import { TokenStorageService } from '../core/session/token-storage.service';
import { AdisyonItem } from '../checks/adisyon-item';
import { BasketItem, basketLineKdv, basketLineTotal, newBasketItem, withCount } from './basket-item';
import { savedBasketItems } from './saved-lines';

/** The lines of the desk that is open on this till: those of its check, and those still to be sent. */
@Injectable({ providedIn: 'root' })
export class BasketService {
  private readonly storage = inject(TokenStorageService);
  private readonly openLines = inject(OPEN_BASKET_LINES);
  private readonly items = signal<readonly BasketItem[]>([]);
  private readonly counted = computed(() => this.items().filter((item) => !item.canceled && !item.deleted));
  private readonly unpaid = computed(() => this.counted().filter((item) => !item.is_paid));

  readonly basketItems = this.items.asReadonly();
  /** The lines whose price was changed on this till, by `unique_id`; some businesses allow one change only. */
  readonly priceChangedItems = new Set<string>();

  readonly calculateTotalAmount = computed(() => sum(this.unpaid(), basketLineTotal));
  readonly calculateTotalPaidPrice = computed(() =>
    sum(
      this.counted().filter((item) => item.is_paid),
      basketLineTotal,
    ),
  );
  readonly calculateTotalKdvAmount = computed(() => sum(this.unpaid(), basketLineKdv));

  getBasketItems(): readonly BasketItem[] {
    return this.items();
  }

  /** Takes the server's lines in place of all; what was not sent is gone. */
  setBasketItems(saved: readonly AdisyonItem[]): void {
    this.publish(savedBasketItems(saved, this.items()));
  }

  addToBasket(product: ServerRecord, quantity = 1): BasketItem {
    const item = newBasketItem(product, quantity, this.storage.getPersonnel()?.email ?? '');
    this.publish([...this.items(), item]);
    return item;
  }

  /** The lines that came with it go too. */
  removeFromBasket(cartItemId: string): void {
    const gone = this.find(cartItemId);
    if (!gone) return;
    this.publish(
      this.items().filter((item) => item !== gone && (!gone.unique_id || item.parent !== gone.unique_id)),
    );
  }

  /** A count of 0 or less removes the line. False when there is no such line any more. */
  updateQuantity(cartItemId: string, count: number): boolean {
    const isThere = !!this.find(cartItemId);
    if (count <= 0) this.removeFromBasket(cartItemId);
    else this.change(cartItemId, (item) => withCount(item, amountOf(count) || 1));
    return isThere;
  }

  /** For whoever edits a line in place; ids and flags stay unless they are given. */
  patchItem(cartItemId: string, patch: Partial<BasketItem>): void {
    this.change(cartItemId, (item) => ({ ...item, ...patch }));
  }

  clearBasket(): void {
    this.publish([]);
  }

  getDirtyNewItems(): BasketItem[] {
    return this.items().filter((item) => item.new);
  }

  getDirtyUpdatedItems(): BasketItem[] {
    return this.items().filter((item) => item.setupdate && !item.new);
  }

  markItemsAsPersisted(uniqueIds: readonly string[]): void {
    const saved = { new: false, is_new: false, setupdate: false, alreadyset: true, local_unique_id: false };
    this.publish(
      this.items().map((item) =>
        item.unique_id && uniqueIds.includes(item.unique_id) ? { ...item, ...saved } : item,
      ),
    );
  }

  private find(cartItemId: string): BasketItem | undefined {
    return this.items().find((item) => item.cart_item_id === cartItemId);
  }

  private change(cartItemId: string, change: (item: BasketItem) => BasketItem): void {
    this.publish(this.items().map((item) => (item.cart_item_id === cartItemId ? change(item) : item)));
  }

  private publish(items: readonly BasketItem[]): void {
    this.items.set(items);
    this.openLines.set(items.length);
  }
}

const sum = (items: readonly BasketItem[], amount: (item: BasketItem) => number): number =>
  items.reduce((total, item) => total + amount(item), 0);
