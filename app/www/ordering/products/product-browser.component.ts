import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterRenderEffect,
  computed,
  effect,
  inject,
  linkedSignal,
  viewChild,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { Checkout } from '../../checkout/checkout';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { TranslatePipe } from '../../core/languages/translations';
import { Menu, MenuCategory, MenuProduct } from '../../core/menus/menu';
import { MenuService } from '../../core/menus/menu.service';
import { getProductImageUrl } from '../../core/menus/product-image';
import { haptic } from '../../core/native/haptic';
import { PermissionService } from '../../core/permissions/permission.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { KeyboardStateService } from '../../shell/layout/keyboard-state.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { NoAnswerComponent } from '../../shell/widgets/no-answer.component';
import { Dialogs } from '../../shell/window/dialogs';
import { hearLostScans, scannedCode } from '../../shell/window/scanned-codes';
import { topWindow } from '../../shell/window/window-stack';
import { LineAdding } from '../lines/line-adding';
import { MenuProductCardComponent } from './menu-product-card.component';
import { ProductDescModalComponent } from './product-desc-modal.component';
import { MissedScans } from './missed-scans';
import { ProductSearch } from './product-search';

const MIN_SEARCH_LENGTH = 2;
/** Whoever types by hand ends a search earlier. */
const BARCODE = /^\d{8,}$/;
const FIRST_CARDS = 20;
/** As many as a slow till draws between two frames of scrolling. */
const MORE_CARDS = 12;

/**
 * Everything that the business sells: menus, their categories, the products, and a search through all of them. A tap
 * orders a product. What belongs above the search stands in the tag as `head`, what belongs before it as `start`.
 */
@Component({
  selector: 'app-product-browser',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ArrowKeysDirective,
    CloseButtonComponent,
    EmptyStateComponent,
    LineIconComponent,
    MenuProductCardComponent,
    NoAnswerComponent,
    RouterLink,
    TranslatePipe,
  ],
  templateUrl: './product-browser.component.html',
  styleUrl: './product-browser.component.css',
})
export class ProductBrowserComponent {
  protected readonly menuService = inject(MenuService);
  private readonly productSearch = inject(ProductSearch);
  private readonly settings = inject(RestSettingsService);
  private readonly dialogs = inject(Dialogs);
  private readonly missed = inject(MissedScans);
  private readonly keyboard = inject(KeyboardStateService);
  protected readonly adding = inject(LineAdding);

  /** A new business has none yet. */
  protected readonly mayAddProducts = inject(PermissionService).can$('menu_duzenle');

  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  private readonly searchField = viewChild.required<ElementRef<HTMLInputElement>>('searchField');
  private readonly categories = viewChild<ElementRef<HTMLElement>>('categories');
  private readonly more = viewChild<ElementRef<HTMLElement>>('more');

  protected readonly menus = this.menuService.menus;
  /** After a reload of the menus the same ones are open, with their new products and prices. */
  protected readonly selectedMenu = linkedSignal<readonly Menu[], Menu | undefined>({
    source: this.menus,
    computation: (menus, before) => sameOrFirst(menus, before?.value),
  });
  protected readonly selectedSubCategory = linkedSignal<Menu | undefined, MenuCategory | undefined>({
    source: this.selectedMenu,
    computation: (menu, before) => sameOrFirst(menu?.sub_categories ?? [], before?.value),
  });

  /** Whoever is next in the queue finds all products again. */
  protected readonly searchTerm = linkedSignal<boolean, string>({
    source: inject(Checkout).isPaying,
    computation: (isPaying, before) => (isPaying ? '' : (before?.value ?? '')),
  });
  protected readonly hasActiveProductSearch = computed(
    () => foldTurkish(this.searchTerm()).length >= MIN_SEARCH_LENGTH,
  );
  protected readonly displayedProducts = computed<readonly MenuProduct[]>(() =>
    this.hasActiveProductSearch()
      ? this.productSearch.find(this.searchTerm())
      : (this.selectedSubCategory()?.products ?? []),
  );

  /** What the grid shows; it begins anew at its top when this changes. */
  private readonly place = computed(() =>
    this.hasActiveProductSearch()
      ? `search ${foldTurkish(this.searchTerm())}`
      : `${this.selectedMenu()?._id} ${this.selectedSubCategory()?._id}`,
  );
  private readonly visibleCount = linkedSignal({ source: this.place, computation: () => FIRST_CARDS });
  protected readonly visibleProducts = computed(() => this.displayedProducts().slice(0, this.visibleCount()));
  protected readonly hasMoreVisibleProducts = computed(
    () => this.displayedProducts().length > this.visibleCount(),
  );

  protected readonly hideProductImages = computed(() => this.settings.shouldHideOrderScreenProductImages());
  /** Where no product has a picture, the space is better used for more products. */
  protected readonly hidePlaceholder = computed(
    () =>
      this.settings.shouldHidePlaceholderForProductsWithoutImage() ||
      !this.displayedProducts().some((product) => product['imageURL']),
  );
  protected readonly imageOf = (product: MenuProduct): string => getProductImageUrl(product['imageURL']);

  constructor() {
    let shown = this.place();
    // Before the new products are drawn: after it, the browser would lay them out for this alone.
    effect(() => {
      if (this.place() !== shown) this.scroller().nativeElement.scrollTop = 0;
    });
    afterRenderEffect(() => {
      if (this.place() === shown) return;
      shown = this.place();
      const open = this.categories()?.nativeElement.querySelector('[aria-selected=true]');
      open?.scrollIntoView({ inline: 'center', block: 'nearest' });
    });
    afterRenderEffect((onCleanup) => {
      this.visibleProducts(); // After each growth the end may still be near.
      const more = this.more()?.nativeElement;
      if (!more || !('IntersectionObserver' in globalThis)) return;
      const observer = new IntersectionObserver(
        ([{ isIntersecting }]) => isIntersecting && this.loadMoreVisibleProducts(),
        { root: this.scroller().nativeElement, rootMargin: '0px 0px 320px' },
      );
      observer.observe(more);
      onCleanup(() => observer.disconnect());
    });
    const typed = (event: KeyboardEvent) => this.searchByTyping(event);
    document.addEventListener('keydown', typed);
    const endHearing = hearLostScans((code) => this.missed.add(code));
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener('keydown', typed);
      endHearing();
    });
  }

  protected reload(): void {
    this.menuService.fetchMenus().catch(() => undefined); // The person was told.
  }

  protected clearSearch(): void {
    this.searchTerm.set('');
    this.searchField().nativeElement.focus();
  }

  protected loadMoreVisibleProducts(): void {
    this.visibleCount.update((count) => count + MORE_CARDS);
  }

  protected async describe(product: MenuProduct, card: HTMLElement): Promise<void> {
    haptic('hold');
    const isWanted = await this.dialogs.open(ProductDescModalComponent, {
      product,
      imageUrl: this.hideProductImages() ? '' : this.imageOf(product),
    });
    if (isWanted) await this.adding.addToBasket(product, card);
  }

  /** Enter orders what stands first, and the next search begins: a scanner, too, ends with Enter. */
  protected addFirst(event: Event): void {
    event.preventDefault();
    const field = this.searchField().nativeElement;
    // A word that was begun, or a window that came up, may have left its letters beside the code.
    const code = [scannedCode(event), this.searchTerm().trim()].find((text) => BARCODE.test(text));
    if (!code && this.keyboard.open()) return field.blur();
    const [found] = this.hasActiveProductSearch() ? this.displayedProducts() : [];
    const first = code ? this.productSearch.withCode(code) : found;
    void this.add(first, code ?? this.searchTerm().trim());
    field.select(); // The next word takes its place, also after a code that no product has.
  }

  private async add(product: MenuProduct | undefined, term: string): Promise<void> {
    const isAdded = !!product && (await this.adding.addToBasket(product, this.cards()[0]));
    if (isAdded) this.missed.madeUpFor(term);
    else if (/\d/.test(term)) this.missed.add(term);
  }

  protected focusFirstCard(event: Event): void {
    event.preventDefault();
    this.cards()[0]?.focus();
  }

  /**
   * Whoever just types means the search. Space presses buttons, and plus and minus count the last line. The way up from
   * the first cards leads to the search as well.
   */
  private searchByTyping(event: KeyboardEvent): void {
    const { key, ctrlKey, metaKey, altKey, defaultPrevented } = event;
    const target = event.target as HTMLElement;
    const isTyping = target.closest('input, textarea, select, [contenteditable]');
    if (defaultPrevented || ctrlKey || metaKey || altKey || isTyping || topWindow()) return;
    const isWayUp = key === 'ArrowUp' && this.cards().includes(target);
    if (isWayUp) event.preventDefault();
    if (!isWayUp && (key.length > 1 || ' +-'.includes(key))) return;
    this.searchField().nativeElement.focus();
    this.searchField().nativeElement.select();
  }

  private cards(): HTMLElement[] {
    return [...this.scroller().nativeElement.querySelectorAll<HTMLElement>('app-menu-product-card > button')];
  }
}

const sameOrFirst = <T extends { _id: string }>(all: readonly T[], before: T | undefined): T | undefined =>
  all.find(({ _id }) => _id === before?._id) ?? all.at(0);
