/*
 * Lets a person pick a menu, a category and products, and puts these into the basket without a
 * desk. The chosen menu follows the list of menus, and the chosen category follows the menu, so a
 * new choice or a fresh read passes down from one to the next. A product with choices goes through
 * the options window first, others are added directly. Lines, total and counts are all read from
 * `BasketService`, so nothing here has to be kept in step with it.
 */
import { NgComponentOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  Type,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { resolveComplexItemBasePrice } from '../../checks/options/option-prices';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { Menu, MenuCategory, MenuProduct } from '../../core/menus/menu';
import { MenuService } from '../../core/menus/menu.service';
import { getProductImageUrl } from '../../core/menus/product-image';
import { amountOf, listOf } from '../../core/records/server-record';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ImageLazyLoadDirective } from '../../shell/images/image-lazy-load.directive';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { Dialogs } from '../../shell/window/dialogs';
import { toStructuredBasketProduct } from '../lines/structured-product';
import { removableRecete } from '../options/complex-item';
import { ComplexItemModalComponent } from '../options/complex-item-modal.component';
import { AddToBasketButtonComponent } from '../panel/add-to-basket-button.component';
import { OlderPaymentComponent, PAYMENT_METHOD_KEYS } from './older-payment.component';

/**
 * The order screen of before, for whoever has kept its address. It fills a basket without a table; what it never did
 * itself is shown and can't be used.
 */
@Component({
  selector: 'app-order-create',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AddToBasketButtonComponent,
    AppCurrencyPipe,
    AppNumberPipe,
    EmptyStateComponent,
    ImageLazyLoadDirective,
    LineIconComponent,
    NgComponentOutlet,
    OlderPaymentComponent,
    TranslatePipe,
  ],
  templateUrl: './order-create.component.html',
  styleUrl: './order-create.component.css',
})
export class OrderCreateComponent {
  /** Shown beside the products where there is room. */
  readonly board = input<Type<unknown>>();
  /**
   * Measured once, when the component is made; a window that is resized later keeps the first
   * answer. 80rem are 1280 pixels at the usual font size of 16.
   */
  protected readonly hasRoom = matchMedia('(min-width: 80rem)').matches;

  private readonly basket = inject(BasketService);
  private readonly dialogs = inject(Dialogs);
  private readonly menuService = inject(MenuService);
  protected readonly menus = this.menuService.menus;
  protected readonly menuState = this.menuService.state;
  protected readonly basketItems = this.basket.basketItems;
  /**
   * The member itself is handed on, not its result, so the total isn't frozen at the time of
   * construction.
   */
  protected readonly totalAmount = this.basket.calculateTotalAmount;
  protected readonly methods = PAYMENT_METHOD_KEYS;

  /** A menu stays chosen when the menus are read again. */
  protected readonly selectedMenu = linkedSignal<readonly Menu[], Menu | null>({
    source: this.menus,
    // Compares ids because a fresh read may bring new objects for the same menus; the new object
    // is taken. A menu that is gone gives way to the first, and an empty list gives null.
    computation: (menus, before) => menus.find(({ _id }) => _id === before?.value?._id) ?? menus[0] ?? null,
  });
  protected readonly selectedSubCategory = linkedSignal<Menu | null, MenuCategory | null>({
    source: this.selectedMenu,
    // The same rule one level down: after a change of menu the old category usually isn't found,
    // and the first one of the new menu is chosen.
    computation: (menu, before) =>
      menu?.sub_categories.find(({ _id }) => _id === before?.value?._id) ?? menu?.sub_categories[0] ?? null,
  });
  /**
   * A product may stand in several lines with different options. Lines of 2 and 1 with the same
   * `_id` give 3.
   */
  protected readonly counts = computed(() => {
    const counts = new Map<string, number>();
    for (const { _id, count } of this.basketItems()) counts.set(_id, (counts.get(_id) ?? 0) + count);
    return counts;
  });
  protected readonly isPaying = signal(false);

  protected readonly priceOf = ({ price }: MenuProduct) => amountOf(price);
  protected readonly imageUrlOf = ({ imageURL }: MenuProduct) => getProductImageUrl(imageURL);

  /** Extras alone open nothing: they are ordered on the order screen. */
  protected hasOptions(product: MenuProduct): boolean {
    const { sorgus, alternates, alternate } = product;
    // A single removable ingredient is enough; a row counts as removable unless its `replaceable`
    // is exactly false.
    return !!(
      listOf(sorgus).length ||
      listOf(alternates).length ||
      alternate ||
      removableRecete(product).length
    );
  }

  protected async handleProductClick(product: MenuProduct): Promise<void> {
    // The menu's own record stays as it is: the next guest's pizza starts without this one's cheese.
    const offered = { ...structuredClone(product), _price: resolveComplexItemBasePrice(product), note: '' };
    // Closing the window without ordering gives nothing back, and the basket stays as it was.
    const configured = await this.dialogs.open(ComplexItemModalComponent, { mode: 'add', product: offered });
    if (configured) this.basket.addToBasket(toStructuredBasketProduct(configured));
  }

  protected add(product: MenuProduct): void {
    this.basket.addToBasket(product);
  }

  /** What was tapped last is taken back first. */
  protected takeBack({ _id }: MenuProduct): void {
    const line = this.basketItems().findLast((item) => item._id === _id);
    // Takes one from that line alone: of lines with 2 and 1, the later goes to 0 and the earlier
    // keeps its 2. A product that isn't in the basket changes nothing.
    if (line) this.basket.updateQuantity(line.cart_item_id, line.count - 1);
  }

  protected removeFromBasket({ cart_item_id }: BasketItem): void {
    // Goes by the line's own id, since `_id` may be shared by several lines of one product.
    this.basket.removeFromBasket(cart_item_id);
  }
}
