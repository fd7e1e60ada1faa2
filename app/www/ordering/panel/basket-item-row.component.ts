/*
 * Turns one basket line into what its template needs: picture, badges, note and total are computed
 * values that follow the item input. Deleting and opening are only emitted to the parent. A gift
 * is the exception, as the row takes it out of the basket itself. After the first render the front
 * of the row is made to swipe aside, by the width of what lies behind it.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { DisplayBasketItem } from '../../checks/display-basket';
import {
  getMergedUniqueIds,
  isGift,
  isItemBekle,
  isItemIkram,
  isItemMars,
  isItemOnden,
  isItemPayed,
} from '../../checks/line-flags';
import { GIFT_PRICE, getItemLineTotal } from '../../checks/line-totals';
import { readableNotesOf } from '../../checks/readable-note';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { getProductImageUrl } from '../../core/menus/product-image';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { swipeAside } from '../../shell/gestures/swipe-aside';
import { ImageLazyLoadDirective } from '../../shell/images/image-lazy-load.directive';
import { AddToBasketButtonComponent } from './add-to-basket-button.component';

/** One line of the basket: what it is, what is said about it, how many of it and for how much. */
@Component({
  selector: 'app-basket-item-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AddToBasketButtonComponent,
    AppCurrencyPipe,
    AppNumberPipe,
    ImageLazyLoadDirective,
    LineIconComponent,
    TranslatePipe,
  ],
  templateUrl: './basket-item-row.component.html',
  styleUrl: './basket-item-row.component.css',
  host: { 'data-row': '', '[class.new]': 'item().new', '[class.paid]': 'item().is_paid' },
})
export class BasketItemRowComponent {
  private readonly basket = inject(BasketService);
  private readonly menus = inject(MenuService);
  private readonly settings = inject(RestSettingsService);
  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly item = input.required<DisplayBasketItem<BasketItem>>();
  /** A guest is paying for it with the own phone right now. */
  readonly isPaying = input(false);
  readonly canDelete = input(false);
  readonly remove = output<void>();
  /** Somebody wants to do something with the line. */
  readonly opened = output<HTMLElement>();

  private readonly front = viewChild.required<ElementRef<HTMLElement>>('front');
  private readonly behind = viewChild<ElementRef<HTMLElement>>('behind');

  protected readonly imageUrl = computed(() => getProductImageUrl(this.item()['imageURL']));
  /**
   * The setting that hides pictures wins over everything. Otherwise a line with its own image has
   * a picture, and one without gets the place for it only if the menu has pictures and
   * placeholders are not switched off.
   */
  protected readonly hasPicture = computed(
    () =>
      !this.settings.shouldHideOrderScreenProductImages() &&
      (!!this.imageUrl() ||
        (this.menus.hasPictures() && !this.settings.shouldHidePlaceholderForProductsWithoutImage())),
  );
  protected readonly isGift = computed(() => isGift(this.item()));
  /** Its sugar or a larger portion may cost something. */
  protected readonly isFree = computed(() => this.isGift() && this.item().price <= GIFT_PRICE);
  /**
   * An unsent line stops being countable once it is under way, even though it is still new.
   */
  protected readonly canCount = computed(() => this.item().new && !this.item().is_under_way);
  protected readonly total = computed(() => getItemLineTotal(this.item()));

  /** What is said about the line in a word each. */
  protected readonly badges = computed(() => {
    const item = this.item();
    // The order here is the order of the resulting texts, and several can apply at once. Both
    // signs of payment share one entry, so a line with both gets that badge once.
    const badges: [boolean | undefined, string][] = [
      [getMergedUniqueIds(item).length > 1, 'ORDERS_V2.BADGES.MERGED'],
      [isItemOnden(item), 'ORDERS_V2.BADGES.ONDEN'],
      [isItemIkram(item), 'ORDERS_V2.BADGES.IKRAM'],
      [this.isGift(), 'ORDERS_V2.BADGES.PUNCH_GIFT'],
      [isItemMars(item), 'ORDERS_V2.BADGES.MARS'],
      [isItemBekle(item), 'ORDERS_V2.BADGES.BEKLE'],
      [isItemPayed(item) || item.is_paid, 'NOTIFICATIONS.PAID_ONLINE'],
      [this.isPaying(), 'ORDERS_V2.BADGES.PAYING_ONLINE'],
    ];
    return badges.filter(([applies]) => applies).map(([, text]) => text);
  });

  protected readonly note = computed(() => readableNotesOf(this.item()));

  constructor() {
    // Waits for the first render because the front element does not exist yet in the constructor.
    // The width is passed as a function, so it is read when asked for: a part behind that appears
    // later counts with its real width, and a missing one gives 0.
    afterNextRender(() =>
      swipeAside(this.front().nativeElement, () => this.behind()?.nativeElement.offsetWidth ?? 0),
    );
  }

  /** Whoever may take back nothing else may still take back a gift. */
  protected removeGift(): void {
    // Works on the basket directly instead of emitting remove, so canDelete has no say here.
    this.basket.removeFromBasket(this.item().cart_item_id);
  }
}
