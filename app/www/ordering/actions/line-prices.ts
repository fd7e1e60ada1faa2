/*
 * Changes what a line costs: it asks for a price or a reason in a window, carries the change out
 * and logs what was done on the server. A line that is still new is changed in the basket alone,
 * while a sent one goes through LineChanges, which can tell from the line itself whether a change
 * has happened. Prices are shown and typed with VAT, even where the check keeps them without. Both
 * ways of changing a price note the line in the basket's priceChangedItems, which canChange reads.
 * A new price for the menu can go along with that of the line, or alone for a line on the house.
 */
import { Injectable, inject } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { countOf, isItemIkram } from '../../checks/line-flags';
import { LineRecord } from '../../checks/line-record';
import { isPricedAt, priceWithVat } from '../../checks/line-totals';
import { getItemExtras } from '../../checks/options/option-prices';
import { EventsApiService } from '../../core/events/events-api.service';
import { MenuService } from '../../core/menus/menu.service';
import { PermissionService } from '../../core/permissions/permission.service';
import { recordId } from '../../core/records/record-id';
import { amountOf, isSet, numberOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { NoAnswer, ServerCalls, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { approvalItems } from '../../discounts/approval-draft';
import { ManagerApproval } from '../../discounts/manager-approval';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { LineAdding } from '../lines/line-adding';
import { LineChanges } from './line-changes';
import { LineLog } from './line-log';
import { LineOptions } from './line-options';
import { PriceSaveModalComponent, PriceSaveResult } from './price-save-modal.component';
import { ReasonModalComponent } from './reason-modal.component';

/** What a line costs its guest: another price, or none. */
@Injectable({ providedIn: 'root' })
export class LinePrices {
  private readonly changes = inject(LineChanges);
  private readonly options = inject(LineOptions);
  private readonly log = inject(LineLog);
  private readonly basket = inject(BasketService);
  private readonly tables = inject(TableService);
  private readonly adding = inject(LineAdding);
  private readonly menus = inject(MenuService);
  private readonly calls = inject(ServerCalls);
  private readonly events = inject(EventsApiService);
  private readonly storage = inject(TokenStorageService);
  private readonly settings = inject(RestSettingsService);
  private readonly permissions = inject(PermissionService);
  private readonly approval = inject(ManagerApproval);
  private readonly dialogs = inject(Dialogs);
  private readonly toasts = inject(OrderToasts);

  /** On the house a line costs nothing; only what its product costs on the menu can change. */
  canChange(line: BasketItem): boolean {
    const { settings, basket } = this;
    if (!settings.getAllowPriceChange()) return false;
    if (isItemIkram(line)) return settings.getSaveBasketPricePermanent() && !!line._id;
    // Where a price may change only once, a line is barred as soon as its unique_id is in the set;
    // it gets there only after a change has gone through.
    return !settings.getPriceChangeOnce() || !basket.priceChangedItems.has(line.unique_id);
  }

  /**
   * True only once the server has taken it. If that call throws, nothing is logged.
   */
  async treat(desk: Desk, line: BasketItem): Promise<boolean> {
    const ikram_note = await this.askToTreat(line);
    if (!ikram_note) return false;
    await this.changes.onServer(desk, line, {
      method: 'POST',
      path: '/ikram',
      body: {
        ikram_note,
        permissions: { urun_ikram: this.permissions.can('urun_ikram') },
        user: { name: this.storage.getStaffName() },
      },
      // Tells from the line as it stands whether the treat went through, also when the answer to
      // it was lost.
      hasHappened: (now) => !!now && isItemIkram(now),
    });
    this.logTreat(desk, line, ikram_note);
    return true;
  }

  /** Why the line is on the house; null when the person or the manager changes their mind. */
  async askToTreat(line: BasketItem): Promise<string | null> {
    const reason = await this.dialogs.open(ReasonModalComponent, { kind: 'ikram', line });
    const items = approvalItems([line]);
    // Without a reason the manager is not asked at all, and an empty one counts as none.
    return reason && (await this.approval.ask({ type: 'ikram', items, reason })) ? reason : null;
  }

  logTreat(desk: Desk, line: LineRecord, ikram_note: string): void {
    // The original price goes into the log where the line has one, otherwise its present price.
    const old_price = numberOf(line['price_orj']) ?? amountOf(line['price']);
    const change = { old_price, new_price: 0, ikram_note };
    const count = countOf(line);
    // The order of the spreads matters: prices and count given here replace those that lineOf
    // brings.
    const item = { ...this.log.lineOf(line, desk), ...change, count };
    this.log.track('desk.ikram_item', desk, [item], { ...change, item, item_name: line['name'], count });
  }

  /**
   * True only for a change made on the server. False covers a closed window, but also a change
   * that succeeded in the basket or on the menu.
   */
  async change(desk: Desk, line: BasketItem): Promise<boolean> {
    const isTreat = isItemIkram(line);
    // Brings the prices to their value with VAT before they are shown: a line kept at 600 on an
    // exempt check with 10 % VAT appears as 660.
    const product = this.options.withChoices(desk, line);
    const chosen = await this.dialogs.open(PriceSaveModalComponent, {
      name: line.name,
      currentPrice: amountOf(product['price']),
      originalPrice: isTreat ? null : this.priceBefore(line),
      extras: getItemExtras(product),
      menuPrice: amountOf(product['_price']),
      allowPermanent: this.settings.getSaveBasketPricePermanent(),
      canSavePermanent: !product['alternate'] && !!line._id,
      menuOnly: isTreat,
    });
    if (!chosen) return false;
    // Below this line there are only new lines and those on the house. The latter skip the price
    // of the line, even when they were sent long ago, and go on to the menu.
    if (!isTreat && !line.new) return this.changeOnServer(desk, line, chosen);
    const { price, menuPrice } = chosen;
    // Asked only when a new line gets dearer, and before anything is changed, so a refusal leaves
    // the basket as it was.
    if (!isTreat && price > line.price && !(await this.adding.mayCostMore())) return false;
    if (!isTreat) {
      // A price that was noted earlier is kept through further changes: 590 typed down to 500 and
      // then to 450 still has 590 as its old price.
      const old_price = numberOf(line['old_price']) ?? line.price;
      this.changes.here(line, { price, old_price, changed_price: true });
      this.basket.priceChangedItems.add(line.unique_id);
    }
    // Null means the menu stays as it is; 0 would be saved. If saving throws, the line already has
    // its new price, but no success is reported.
    if (menuPrice !== null) await this.saveMenuPrice(line, menuPrice);
    this.toasts.success('ORDERS_V2.ALERTS.ACTION_SUCCESS');
    return false;
  }

  /** What a line is sold for: the guests of an exempt check pay it less its VAT. */
  priceNow(line: BasketItem): number {
    const desk = this.tables.selectedTable();
    // Without a selected table there is no check to go by, and the price is returned as kept.
    return desk ? priceWithVat(line, desk.adisyon) : line.price;
  }

  /** The price that was changed here or on another till; null for none. */
  priceBefore(line: BasketItem): number | null {
    const before = numberOf(line['old_price']);
    // A line changed back to its old price counts as unchanged. The comparison uses the price with
    // VAT, so that the VAT taken off on an exempt check does not look like a change.
    return isSet(line['changed_price']) && !isItemIkram(line) && before !== this.priceNow(line)
      ? before
      : null;
  }

  private async changeOnServer(
    desk: Desk,
    line: BasketItem,
    { price, menuPrice }: PriceSaveResult,
  ): Promise<boolean> {
    const { items } = await this.changes.onServer(desk, line, {
      method: 'PATCH',
      path: '/price',
      body: {
        price,
        ...this.actor(),
        save_permanent: menuPrice !== null || undefined,
        menu_price: menuPrice ?? undefined,
      },
      // The check is needed here: on an exempt one the line holds less than was asked for, such as
      // 600 for a typed 660.
      hasHappened: (now, check) => !!now && isPricedAt(now, price, check),
    });
    // Reached only when the server has the new price, so a failed attempt does not use up the one
    // change a line may be allowed.
    this.basket.priceChangedItems.add(line.unique_id);
    // The menu price went along in the same request, so only the menu held here has to follow;
    // saveMenuPrice is not needed.
    if (menuPrice !== null) this.menus.setPrice(recordId(line), menuPrice);
    const change = { old_price: priceWithVat(line, desk.adisyon), new_price: price };
    const item = { ...this.log.lineOf(line, desk), ...change };
    // When the answer brings no lines, the log gets those of the desk's check.
    const lines = items.length ? items : desk.adisyon.items;
    this.log.track('desk.set_item_price', desk, lines, { ...change, item, item_name: line.name });
    return true;
  }

  /** The next guests pay it too. */
  private async saveMenuPrice(line: BasketItem, price: number): Promise<void> {
    const url = `${environment.menu_items_url}/${encodeURIComponent(recordId(line))}/price`;
    const body = { rest_id: this.calls.restId(), price, ...this.actor() };
    // A failure is kept as a value instead of being thrown, because a missing answer does not yet
    // mean that the price was not saved.
    const failure = await this.calls.patch(url, body, () => null, silently).catch((error: unknown) => error);
    // A refusal by the server ends it here; only a missing answer goes on to be looked into.
    if (failure && !(failure instanceof NoAnswer)) throw failure;
    if (!failure) this.menus.setPrice(recordId(line), price);
    // Started in both cases, but waited for only after a missing answer. Its own failure becomes
    // null, which then counts as not saved.
    const reading = this.menus.fetchMenus(silently).catch(() => null);
    // Without an answer the menu tells.
    const isSaved = async () =>
      (await reading) && numberOf(this.menus.findMenuProductById(recordId(line))?.['price']) === price;
    // The missing answer is reported only if the menu read afresh does not show the new price.
    if (failure && !(await isSaved())) throw failure;
  }

  /**
   * Goes into both price requests, that of the line and that of the menu, so they name the same
   * person and permission.
   */
  private actor() {
    return {
      permissions: { siparis_price_change: this.permissions.can('siparis_price_change') },
      user: this.events.resolveUserName(),
    };
  }
}
