/*
 * Offers three ways to change the count of one basket line and hands each of them, with the line
 * itself, to the injected LineCounting. The number on screen comes from the product input, so a
 * change shows once the line passed in carries it. A line with a _merge_group_key shows its count
 * as plain text; typing a number is offered only for a line without one. The only state kept here
 * is whether the quantity window is open.
 */
import { ChangeDetectionStrategy, Component, inject, input, signal } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { DisplayBasketItem } from '../../checks/display-basket';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineCounting } from './line-counting';
import { QuantityModalComponent } from './quantity-modal.component';

/** How many of an unsent line are ordered, with a button for one less and one more; the count itself can be typed. */
@Component({
  selector: 'app-add-to-basket-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppNumberPipe, LineIconComponent, QuantityModalComponent, TranslatePipe],
  template: `
    <button
      type="button"
      class="step"
      data-counts
      [class.last]="product().count === 0.5"
      [attr.aria-label]="'KUVER.LESS' | translate: { what: product().name }"
      (click)="counting.decreaseCount(product())"
    >
      <app-line-icon name="minus" />
    </button>
    @if (product()._merge_group_key) {
      <span class="figures count">{{ product().count | appNumber }}</span>
    } @else {
      <button
        type="button"
        class="figures count"
        [title]="'BASKET.EDIT_QUANTITY' | translate"
        (click)="countModalOpen.set(true)"
      >
        {{ product().count | appNumber }}
      </button>
    }
    <button
      type="button"
      class="step"
      data-counts
      [attr.aria-label]="'KUVER.MORE' | translate: { what: product().name }"
      (click)="counting.increaseCount(product())"
    >
      <app-line-icon name="plus" />
    </button>

    @if (countModalOpen()) {
      <app-quantity-modal
        [productName]="product().name"
        [unitPrice]="product().price"
        [count]="product().count"
        (confirmed)="counting.setCount(product(), $event)"
        (closed)="countModalOpen.set(false)"
      />
    }
  `,
  styleUrl: './add-to-basket-button.component.css',
})
export class AddToBasketButtonComponent {
  protected readonly counting = inject(LineCounting);

  readonly product = input.required<DisplayBasketItem<BasketItem>>();
  /**
   * Set by a tap on the count and cleared only by the window's closed event; confirmed passes the
   * number on and leaves this alone. The window is built anew at each opening, so it starts from
   * the count of that moment.
   */
  protected readonly countModalOpen = signal(false);
}
