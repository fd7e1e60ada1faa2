import { Injectable, inject } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { getMergedUniqueIds, isGift } from '../../checks/line-flags';
import { DisplayBasketItem } from '../../checks/display-basket';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineAdding } from '../lines/line-adding';

/** One more or one less of what was not sent yet. */
@Injectable({ providedIn: 'root' })
export class LineCounting {
  private readonly adding = inject(LineAdding);
  private readonly basket = inject(BasketService);
  private readonly settings = inject(RestSettingsService);

  async increaseCount(row: DisplayBasketItem<BasketItem>): Promise<void> {
    // Of a gift the guest has earned one.
    if (isGift(row) || !this.lineOf(row) || !(await this.adding.mayCostMore())) return;
    const line = this.lineOf(row);
    if (!line) return;
    this.basket.updateQuantity(line.cart_item_id, line.count + (line.count === 0.5 ? 0.5 : 1));
  }

  /** Below one, or half a one where the business sells halves, the line goes. Only the last unit of a row is halved. */
  decreaseCount(row: DisplayBasketItem<BasketItem>): void {
    const line = this.lineOf(row);
    if (!line) return;
    const step = row.count === 1 && this.settings.shouldHalveOnLastDecrease() ? 0.5 : 1;
    this.basket.updateQuantity(line.cart_item_id, line.count - step);
  }

  /** As somebody has typed it. */
  async setCount(row: DisplayBasketItem<BasketItem>, count: number): Promise<void> {
    if (count > row.count && !(await this.adding.mayCostMore())) return;
    this.basket.updateQuantity(row.cart_item_id, count);
  }

  /** Of several lines in one row the newest changes: what was tapped last is taken back first. */
  private lineOf(row: DisplayBasketItem<BasketItem>): BasketItem | undefined {
    const unique_ids = getMergedUniqueIds(row);
    return this.basket
      .unsentItems()
      .findLast((line) => line.cart_item_id === row.cart_item_id || unique_ids.includes(line.unique_id));
  }
}
