/*
 * Serves a line that was ordered: it tells the kitchen to go ahead or to wait, marks the line
 * here, or orders the same dish again. What goes to the server runs through
 * `LineChanges.onServer`, which is handed the request, a check on whether the change has already
 * happened, and the ticket to print. `fire` and `hold` differ in nothing but path and marks and
 * share `tellKitchen`; `reorder` builds its own request, and logs once the answer is there.
 */
import { Injectable, inject } from '@angular/core';
import { BasketItem, newBasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { AdisyonItem } from '../../checks/adisyon-item';
import { Desk } from '../../checks/desk';
import { countOf, isItemBekle, isItemIkram, isItemMars, isItemOnden } from '../../checks/line-flags';
import { isPlatformOrderDesk } from '../../checks/platforms/platform-desk';
import { environment } from '../../core/requests/environment';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { mapToDeskItem } from '../../sending/order-requests';
import { collectPrintableOrderItems } from '../../sending/printable-item';
import { LineAdding } from '../lines/line-adding';
import { LineAnswer, LineChanges } from './line-changes';
import { LineLog } from './line-log';
import { LinePrices } from './line-prices';

/** When the kitchen serves a line, and whether it serves another one. */
@Injectable({ providedIn: 'root' })
export class LineServing {
  private readonly basket = inject(BasketService);
  private readonly changes = inject(LineChanges);
  private readonly adding = inject(LineAdding);
  private readonly prices = inject(LinePrices);
  private readonly log = inject(LineLog);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(OrderToasts);

  /**
   * Both marks are named although one changes: firing a line also ends its wait, and `hold` does
   * the reverse.
   */
  fire(desk: Desk, line: BasketItem): Promise<boolean> {
    return this.tellKitchen(desk, line, '/mars', { mars: true, bekle: false });
  }

  hold(desk: Desk, line: BasketItem): Promise<boolean> {
    return this.tellKitchen(desk, line, '/bekle', { mars: false, bekle: true });
  }

  /**
   * Goes through `here` instead of `onServer`, and answers false where the others answer true
   * after the server's reply.
   */
  async toggleFirst(line: BasketItem): Promise<boolean> {
    this.changes.here(line, { onden: !isItemOnden(line) });
    this.toasts.success('ORDERS_V2.ALERTS.SELECTION_SAVED_LOCAL');
    return false;
  }

  /** The same again, as a line of its own. */
  async reorder(desk: Desk, line: BasketItem): Promise<boolean> {
    // Asked first, so that nobody gives a reason for a treat that may not be added anyway.
    if (!(await this.adding.mayAdd(desk))) return false;
    const ikram_note = isItemIkram(line) ? await this.prices.askToTreat(line) : '';
    // Null alone ends it: the empty text of a line that is no treat has to go on.
    if (ikram_note === null) return false;
    // What was just sent may have come after the desk was read.
    const known = [...this.basket.basketItems(), ...desk.adisyon.items].map((item) => item.unique_id);
    // Where the answer got lost, the check names the new line: under the id of the first one it would go with that.
    let seen: AdisyonItem | undefined;
    // Later parts win: the old line, its marks taken off, the line found by the check, then the
    // item of the answer. It reads `seen` when called, so it must not run before the answer is
    // there.
    const again = ({ item }: LineAnswer) => ({ ...line, mars: false, bekle: false, ...seen, ...item });
    const user = { name: this.storage.getStaffName() };
    // A platform's desk gets a newly built item; any other desk lets the server copy the line, and
    // an empty note is sent as undefined.
    const answer = await this.changes.onServer(desk, line, {
      method: 'POST',
      ...(isPlatformOrderDesk(desk)
        ? {
            url: environment.order_items_url,
            body: { desk_id: desk._id, user, items: [this.soldHere(line, ikram_note)] },
          }
        : { path: '/reorder', body: { user, ikram_note: ikram_note || undefined } }),
      // The same `_id` is the same product; an id that was not known before makes it the new line.
      // The check also keeps that line for `again`.
      hasHappened: (_, { items }) => {
        seen = items.find((item) => item._id === line._id && !known.includes(item.unique_id));
        return !!seen;
      },
      ticket: { word: 'again', known, items: (answer) => collectPrintableOrderItems([again(answer)]) },
    });
    // Comes after the await, so a failed request logs neither the line nor the treat.
    this.log.track('desk.add_item', desk, [again(answer)], { item_count: 1 });
    if (ikram_note) this.prices.logTreat(desk, again(answer), ikram_note);
    return true;
  }

  /** A copy would bear the mark of the platform, which is paid for nothing that was ordered here. */
  private soldHere(line: BasketItem, ikram_note: string) {
    // Undefined on purpose: spread after the line, these keys overwrite what it carries.
    const ofOrder = { parent: undefined, is_meal_item: undefined, online_paid: undefined };
    const dish = { ...this.changes.asItIsNow(line), ...ofOrder, ikram_note, mars: false, bekle: false };
    return mapToDeskItem(newBasketItem(dish, countOf(dish), this.storage.getStaffName()));
  }

  private async tellKitchen(
    desk: Desk,
    line: BasketItem,
    path: string,
    marks: { mars: boolean; bekle: boolean },
  ): Promise<boolean> {
    await this.changes.onServer(desk, line, {
      method: 'POST',
      path,
      body: marks,
      // Both marks have to agree: after `fire` a line that is marked `mars` but still `bekle` does
      // not count, nor does one that is gone.
      hasHappened: (now) => !!now && isItemMars(now) === marks.mars && isItemBekle(now) === marks.bekle,
      ticket: {
        word: 'serve',
        // The ticket shows the new marks, laid over the line as it was handed in.
        items: () => collectPrintableOrderItems([{ ...line, ...marks }]),
      },
    });
    return true;
  }
}
