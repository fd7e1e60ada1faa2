/*
 * Shows one product with its picture, name, price and description in a window, and reports through
 * one of two outputs how the person left it. ProductBrowserComponent opens it through Dialogs,
 * waits for the answer and does the adding to the basket itself, so nothing is ordered in here.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { MenuProduct } from '../../core/menus/menu';
import { textOf } from '../../core/records/server-record';
import { ImageLazyLoadDirective } from '../../shell/images/image-lazy-load.directive';
import { WindowComponent } from '../../shell/window/window.component';

/** What a guest asks about a product. Answers yes when it is ordered from here. */
@Component({
  selector: 'app-product-desc-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, ImageLazyLoadDirective, TranslatePipe, WindowComponent],
  template: `
    <app-window width="28rem" [label]="product().name" (closed)="closed.emit()">
      @if (imageUrl()) {
        <img
          appImageLazyLoad
          class="bg-base-300 h-56 w-full shrink-0 object-cover"
          [src]="imageUrl()"
          alt=""
        />
      }
      <div class="flex min-h-0 flex-col gap-3 p-6">
        <div class="flex items-baseline justify-between gap-4">
          <h2 class="min-w-0 text-xl font-bold wrap-anywhere">{{ product().name }}</h2>
          <span class="figures text-xl font-bold">{{ product()['price'] | appCurrency }}</span>
        </div>
        <p class="max-h-[40vh] overflow-y-auto wrap-anywhere whitespace-pre-line">{{ description() }}</p>
        <div class="mt-3 grid grid-cols-[1fr_2fr] gap-2">
          <button type="button" class="btn btn-large px-2" (click)="closed.emit()">
            {{ 'COMMON.CLOSE' | translate }}
          </button>
          <button type="button" class="btn btn-primary btn-large" data-autofocus (click)="confirmed.emit()">
            {{ 'ORDERS_V2.MENU_PRODUCT_CARD.ADD_TO_BASKET' | translate }}
          </button>
        </div>
      </div>
    </app-window>
  `,
})
export class ProductDescModalComponent {
  readonly product = input.required<MenuProduct>();
  /**
   * Empty means no picture is drawn at all; the browser passes it so when product images are
   * hidden.
   */
  readonly imageUrl = input('');
  /**
   * Comes from the button marked for autofocus.
   */
  readonly confirmed = output<void>();
  /**
   * Emitted both by the close button and when the window itself reports that it was closed.
   */
  readonly closed = output<void>();

  /**
   * Line breaks in the text are kept by the template's pre-line, and a long text scrolls within
   * 40vh, so the buttons below stay in reach.
   */
  protected readonly description = computed(() => textOf(this.product()['desc']));
}
