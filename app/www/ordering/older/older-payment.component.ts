/*
 * Shows the total of the basket and its lines in a window, beside a number pad, payment methods
 * and pay buttons that are all disabled. Figures come straight from `BasketService`, and the
 * component keeps no state of its own. Its one message to the outside is `closed`; whoever shows
 * the window has to take it away.
 */
import { ChangeDetectionStrategy, Component, inject, output } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/**
 * Translation keys, not texts: 'CASH' becomes 'PAYMENT_METHODS.CASH', and the template translates
 * it. The order here is the order of the buttons. The order screen beside this component uses the
 * same list, so a change shows in both.
 */
export const PAYMENT_METHOD_KEYS = [
  'CASH',
  'CREDIT',
  'MULTINET',
  'SODEXO',
  'METROPOL',
  'EDENRED',
  'SETCARD',
  'OTHER',
].map((name) => `PAYMENT_METHODS.${name}`);

/**
 * Fills a grid of three columns row by row, so the twelve entries make four rows, from 7 8 9 down
 * to 0 . C. The template tracks buttons by their text, so no entry may come twice.
 */
const KEYS = ['7', '8', '9', '4', '5', '6', '1', '2', '3', '0', '.', 'C'];

/** What the basket of the older order screen comes to. Money is taken at a table only. */
@Component({
  selector: 'app-older-payment',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    CloseButtonComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    <app-window width="56rem" [label]="'PAYMENT.GO_TO_PAY' | translate" (closed)="closed.emit()">
      <app-window-header [title]="'PAYMENT.TO_BE_PAID' | translate" [centered]="false" [divider]="false">
        <b class="figures text-2xl">{{ basket.calculateTotalAmount() | appCurrency }}</b>
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <div class="tablet:grid-cols-2 grid gap-6 overflow-y-auto p-4">
        <section>
          <h3 class="mb-2 font-semibold">{{ 'PAYMENT.PARTIAL_PAY' | translate }}</h3>
          @for (line of basket.basketItems(); track line.cart_item_id) {
            <p class="border-line flex min-h-14 items-center gap-2 border-t">
              <span class="min-w-0 flex-1 wrap-anywhere">{{ line.count | appNumber }}x {{ line.name }}</span>
              <button type="button" class="btn" disabled>{{ 'PAYMENT.PAY_ITEM' | translate }}</button>
            </p>
          }
        </section>
        <section class="flex flex-col gap-2">
          <div class="grid grid-cols-3 gap-2">
            @for (key of keys; track key) {
              <button type="button" class="btn btn-large" disabled>{{ key }}</button>
            }
          </div>
          <div class="my-2 grid grid-cols-2 gap-2">
            @for (method of methods; track method) {
              <button type="button" class="btn" disabled>{{ method | translate }}</button>
            }
          </div>
          <button type="button" class="btn btn-large" disabled>
            {{ 'PAYMENT.PAY_AND_CLOSE' | translate }}
          </button>
          <button type="button" class="btn btn-large" disabled>
            {{ 'PAYMENT.PAY_AND_SAVE' | translate }}
          </button>
        </section>
      </div>
    </app-window>
  `,
})
export class OlderPaymentComponent {
  protected readonly basket = inject(BasketService);
  /**
   * Templates reach members of the class, not constants of the module; hence this and the next
   * line.
   */
  protected readonly keys = KEYS;
  protected readonly methods = PAYMENT_METHOD_KEYS;

  /**
   * Sent by the window itself and by the close button in its header alike.
   */
  readonly closed = output<void>();
}
