import { Injectable, inject, signal } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { CheckTotals } from '../../basket/check-totals';
import { OrderToasts } from '../../basket/order-toasts';
import { AdisyonItem, isActive } from '../../checks/adisyon-item';
import { Desk } from '../../checks/desk';
import { resolveComplexItemBasePrice } from '../../checks/options/option-prices';
import { isPlatformCourierDesk } from '../../checks/platforms/desk-order-money';
import { isLockedPlatformItem, isPlatformOrderDesk } from '../../checks/platforms/platform-desk';
import { Checkout } from '../../checkout/checkout';
import { LineRecord } from '../../checks/line-record';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { MenuProduct } from '../../core/menus/menu';
import { PermissionService } from '../../core/permissions/permission.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { TableService, ofVisit } from '../../tables/desks/table.service';
import { hasComplexOptions } from '../options/complex-item';
import { ComplexItemModalComponent } from '../options/complex-item-modal.component';
import { BasketView } from '../panel/basket-view';
import { flyToBasket } from './fly-to-basket';
import { NextSale } from './next-sale';
import { toStructuredBasketProduct } from './structured-product';

/** Turns what is tapped into lines of the open desk, and takes lines back. */
@Injectable({ providedIn: 'root' })
export class LineAdding {
  private readonly tables = inject(TableService);
  private readonly checkout = inject(Checkout);
  private readonly nextSale = inject(NextSale);
  private readonly basket = inject(BasketService);
  private readonly view = inject(BasketView);
  private readonly discount = inject(CheckDiscount);
  private readonly totals = inject(CheckTotals);
  private readonly changes = inject(DeskChangesService);
  private readonly settings = inject(RestSettingsService);
  private readonly permissions = inject(PermissionService);
  private readonly toasts = inject(OrderToasts);
  private readonly dialogs = inject(Dialogs);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  private readonly fixedDiscountWarningAcknowledged = ofVisit(false);
  private isConfiguring = false;
  private readonly merging = signal(false);
  readonly isMerging = this.merging.asReadonly();

  /**
   * The line stands before the next frame, unless something has to be asked. `card` is what was tapped. Answers whether
   * somebody will be asked to pay the product.
   */
  async addToBasket(product: MenuProduct, card?: HTMLElement): Promise<boolean> {
    const desk = this.tables.getSelectedTable();
    if (!desk || this.blockAddOnPlatformCourierDesk(desk)) return false;
    if (this.isBeingPaid()) return this.queueForNextSale(product, card);
    if (this.isFixedDiscountWarningDue() && !(await this.checkFixedDiscountWarning())) return false;
    const line = hasComplexOptions(product) ? await this.configure(product) : product;
    if (!line) return false;
    // Whoever was choosing options or answering may have been overtaken by a payment.
    if (this.isBeingPaid()) return this.refuseDuringPayment();
    this.basket.addToBasket(line);
    // After the frame that shows the line: nothing may keep it waiting.
    if (card) requestAnimationFrame(() => setTimeout(() => flyToBasket(card)));
    return true;
  }

  /** Whether the order takes additions, and the person knows what one does to its discount. */
  async mayAdd(desk: Desk): Promise<boolean> {
    return !this.blockAddOnPlatformCourierDesk(desk) && this.mayCostMore();
  }

  /** The same for what was not sent yet and costs more from now on: more of it, an extra or a higher price. */
  async mayCostMore(): Promise<boolean> {
    return !this.isFixedDiscountWarningDue() || this.checkFixedDiscountWarning();
  }

  /** Divides courses or guests; it carries what the check comes to above it. */
  drawLineInBasket(): void {
    const last = this.basket.basketItems().at(-1);
    // The second tap of a double tap may come before the button is off.
    if (!last || this.view.isLastBasketItemLine()) return;
    if (this.checkout.isPaying()) return this.toasts.warning('ORDERS_V2.ALERTS.ADD_DURING_PAYMENT');
    this.basket.addToBasket({
      _id: `line-${Date.now()}`,
      name: '-'.repeat(15),
      cizgi: true,
      printer: last['printer'] ?? '',
      ara_toplam: this.totals.basketTotal(),
      nitem: this.basket.basketItems().length + 10,
      note: '',
      imageURL: '',
      is_mother_item: false,
    });
  }

  /** Takes back a line that was not sent yet. */
  async requestRemoveFromBasket(line: BasketItem): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (!desk) return;
    if (!this.permissions.can('urun_silme')) return this.toasts.error('COMMON.NO_PERMISSION');
    if (isLockedPlatformItem(desk, line))
      return this.toasts.warning('ORDERS_V2.ONLINE_CLOSE.PLATFORM_ITEM_LOCKED');
    if (this.basket.removeFromBasket(line.cart_item_id)) await this.discount.clearIfBasketEmpty();
  }

  /** Shows like lines of the check as one, on every till and on paper; or each by itself again. */
  async mergeProduct(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (!desk || this.merging()) return;
    if (this.checkout.isPaying()) return this.toasts.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
    if (this.view.pendingOrderItemCount())
      return this.toasts.warning('ORDERS_V2.ALERTS.COMPLETE_ORDER_BEFORE_MERGE_SPLIT');
    const merged = !desk.adisyon.merged;
    this.merging.set(true);
    try {
      // Without an answer it may have happened all the same: the desk tells.
      const isDone = await this.changes[merged ? 'mergeProducts' : 'splitProducts'](desk._id).then(
        () => true,
        () => false,
      );
      const now = await this.tables.getTable(desk._id, { ownToast: true }).catch(() => null);
      if (now && this.tables.getSelectedTable()?._id === desk._id) this.keepNotes(desk, now);
      if (now ? now.adisyon.merged !== merged : !isDone)
        this.toasts.error('ORDERS_V2.ALERTS.MERGE_SPLIT_FAILED');
      else if (!now) this.toasts.warning('ORDERS_V2.ALERTS.TABLE_REFRESH_FAILED');
      else this.toasts.success(merged ? 'ORDERS_V2.ALERTS.ITEMS_MERGED' : 'ORDERS_V2.ALERTS.ITEMS_SPLIT');
    } finally {
      this.merging.set(false);
    }
  }

  /** Nothing joins a check that is being paid. In a market the next customer has begun already. */
  private queueForNextSale(product: MenuProduct, card?: HTMLElement): boolean {
    if (!this.nextSale.hasBegun() || hasComplexOptions(product)) return this.refuseDuringPayment();
    this.nextSale.add(product);
    if (card) requestAnimationFrame(() => setTimeout(() => flyToBasket(card, '[data-next-sale-target]')));
    return true;
  }

  private refuseDuringPayment(): false {
    this.toasts.warning('ORDERS_V2.ALERTS.ADD_DURING_PAYMENT');
    return false;
  }

  private isBeingPaid(): boolean {
    return this.checkout.isPaying() || this.nextSale.hasBegun();
  }

  /** Merging and splitting may cost lines their notes, and a waiter reads them here. */
  private keepNotes(before: Desk, now: Desk): void {
    const notes = new Map(before.adisyon.items.map((item) => [item.unique_id, item['note']]));
    const hasLost = (item: AdisyonItem) => !item['note'] && !!item.unique_id && !!notes.get(item.unique_id);
    if (!now.adisyon.items.some(hasLost)) return;
    const items = now.adisyon.items.map((item) =>
      hasLost(item) ? { ...item, note: notes.get(item.unique_id) } : item,
    );
    this.tables.patchSelectedTableAdisyon({ items });
  }

  private async configure(product: MenuProduct): Promise<LineRecord | null> {
    // On a busy till the second tap of a double tap may come before the window does.
    if (this.isConfiguring) return null;
    this.isConfiguring = true;
    const visit = this.tables.visit();
    const offered = { ...product, _price: resolveComplexItemBasePrice(product), note: '' };
    const configured = await this.dialogs
      .open(ComplexItemModalComponent, { mode: 'add', product: offered })
      .finally(() => (this.isConfiguring = false));
    return configured && visit === this.tables.visit() ? toStructuredBasketProduct(configured) : null;
  }

  /** Whoever delivers for a platform knows only what was ordered there. */
  private blockAddOnPlatformCourierDesk(desk: Desk): boolean {
    if (!isPlatformOrderDesk(desk)) return false;
    const reason = !this.settings.canAddItemsToOnlineOrder()
      ? 'NO_ADD_SETTING'
      : isPlatformCourierDesk(desk) && 'NO_ADD_PLATFORM_COURIER';
    if (reason) this.toasts.warning(`ORDERS_V2.ONLINE_CLOSE.${reason}`);
    return !!reason;
  }

  /** Lines that wait to be sent count too: a shop pays them with all others. */
  private isFixedDiscountWarningDue(): boolean {
    const isSurprising = !!this.discount.state().fixedTotal || this.discount.hasKampoDiscount();
    return (
      isSurprising && !this.fixedDiscountWarningAcknowledged() && this.basket.basketItems().some(isActive)
    );
  }

  /** The guests would pay no more for what is added now, or no less than its full price. */
  private async checkFixedDiscountWarning(): Promise<boolean> {
    const text = (key: string) => this.translations.text(`ORDERS_V2.CREATE_PAGE_HC.${key}`);
    const { value, fixedTotal } = this.discount.state();
    const amount = this.currency.format(fixedTotal ?? value);
    const isMealRight = this.discount.hasKampoDiscount();
    const words = isMealRight
      ? [
          text('KAMPO_DISCOUNT_TEXT_1'),
          amount,
          text('KAMPO_DISCOUNT_TEXT_2'),
          amount,
          text('KAMPO_DISCOUNT_TEXT_3'),
        ]
      : [text('FIXED_TOTAL_APPLIED'), text('FIXED_TOTAL_TEXT_1'), amount, text('FIXED_TOTAL_TEXT_2')];
    const yes = await this.confirm.ask({
      title: text(isMealRight ? 'KAMPO_DISCOUNT_TITLE' : 'FIXED_TOTAL_TITLE'),
      text: [...words, text('CONTINUE_QUESTION')].join(' '),
      confirm: text('YES_ADD'),
    });
    if (yes) this.fixedDiscountWarningAcknowledged.set(true);
    return yes;
  }
}
