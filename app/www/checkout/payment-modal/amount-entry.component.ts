/*
 * Shows the next payment's amount as it is typed, with buttons for all that is left and for half
 * of it. It holds no amount of its own: keys and buttons go to the draft, and the draft's signals
 * come back as the text and the excess. With 50.05 left and 60 typed, the label gives way to a
 * warning of 9.95; nothing here stops the entry.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { roundMoney } from '../../core/formats/round-money';
import { TranslatePipe } from '../../core/languages/translations';
import { groupThousands } from '../../shell/keypad/keypad-text';
import { NumKeypadComponent } from '../../shell/keypad/num-keypad.component';
import { TypedUnitComponent } from '../../shell/keypad/typed-unit.component';
import { AmountDraft } from './amount-draft';

/** Any amount, as the guests say it. */
@Component({
  selector: 'app-amount-entry',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, NumKeypadComponent, TranslatePipe, TypedUnitComponent],
  template: `
    <p class="row" [class.over]="over()">
      <span>
        @if (over(); as over) {
          {{ 'ORDERS_V2.PAYMENT_MODAL.TOO_MUCH' | translate }}
          <span class="figures">{{ over | appCurrency }}</span>
        } @else {
          {{ 'ORDERS_V2.PAYMENT_MODAL.THIS_PAYMENT' | translate }}
        }
      </span>
      <output class="figures" [style.--digits]="typed().length + 1">
        <app-typed-unit>{{ typed() }}</app-typed-unit>
      </output>
    </p>
    <div class="quick">
      <button type="button" class="btn btn-large" (click)="draft.enterAmount(draft.left())">
        {{ 'ORDERS_V2.PAYMENT_MODAL.QUICK_REST' | translate }}
      </button>
      <button type="button" class="btn btn-large" (click)="draft.enterAmount(draft.left() / 2)">
        {{ 'ORDERS_V2.PAYMENT_MODAL.QUICK_HALF' | translate }}
      </button>
    </div>
    <app-num-keypad [typed]="draft.typed" (key)="draft.typeAmount($event)" />
  `,
  styleUrl: './amount-entry.component.css',
})
export class AmountEntryComponent {
  /**
   * Asked for by the abstract class, so this entry works in whichever window provides an
   * AmountDraft, and fails to start where none is provided.
   */
  protected readonly draft = inject(AmountDraft);

  /**
   * An empty text shows as 0, so the digit count given to the styles is at least 2.
   */
  protected readonly typed = computed(() => groupThousands(this.draft.amountText()) || '0');
  /** By how much it is more than what is left to pay. */
  protected readonly over = computed(() => Math.max(0, roundMoney(this.draft.amount() - this.draft.left())));
}
