/*
 * Works out the change for a cash payment. Everything shown follows from two values, the draft's
 * amount and the text typed here; the draft is only read. An empty text means that the guest gives
 * the exact sum, so the amount due then stands as received and the change is 0. The quick buttons
 * replace the text, and the keypad edits it.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { roundMoney } from '../../core/formats/round-money';
import { TranslatePipe } from '../../core/languages/translations';
import {
  KeypadKey,
  editKeypadText,
  formatKeypadAmount,
  groupThousands,
  parseKeypadAmount,
} from '../../shell/keypad/keypad-text';
import { NumKeypadComponent } from '../../shell/keypad/num-keypad.component';
import { TypedUnitComponent } from '../../shell/keypad/typed-unit.component';
import { cashQuickAmounts } from './cash';
import { PaymentDraft } from './payment-draft';

/** What is owed, what the guest has given, and what goes back. It changes nothing about the payment. */
@Component({
  selector: 'app-cash-given',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, NumKeypadComponent, TranslatePipe, TypedUnitComponent],
  template: `
    <p class="row">
      <span>{{ 'ORDERS_V2.PAYMENT_MODAL.DUE' | translate }}</span>
      @let due = (draft.amount() | appCurrency) ?? '';
      <span class="figures" [style.--digits]="due.length">{{ due }}</span>
    </p>
    <p class="row given">
      <span>{{ 'ORDERS_V2.PAYMENT_MODAL.RECEIVED' | translate }}</span>
      @if (typed(); as typed) {
        <output class="figures" [style.--digits]="typed.length + 1">
          <app-typed-unit>{{ typed }}</app-typed-unit>
        </output>
      } @else {
        <output class="figures" [style.--digits]="due.length">{{ due }}</output>
      }
    </p>
    <div class="quick">
      <button type="button" [attr.aria-pressed]="!text()" (click)="text.set('')">
        {{ 'ORDERS_V2.PAYMENT_MODAL.EXACT' | translate }}
      </button>
      @for (amount of quickAmounts(); track amount) {
        <button type="button" class="figures" (click)="text.set(format(amount))">
          {{ amount | appCurrency: '1.0-0' }}
        </button>
      }
    </div>
    <p class="row back" [class.missing]="change() < 0" aria-live="polite">
      <span>
        {{ 'ORDERS_V2.PAYMENT_MODAL.' + (change() < 0 ? 'MISSING' : 'CHANGE') | translate }}
      </span>
      @let amount = (abs(change()) | appCurrency) ?? '';
      <span class="figures" [style.--digits]="amount.length">{{ amount }}</span>
    </p>
    <app-num-keypad [typed]="[text]" (key)="press($event)" />
  `,
  styleUrl: './cash-given.component.css',
})
export class CashGivenComponent {
  protected readonly draft = inject(PaymentDraft);
  /**
   * Quick amounts are written as keypad text, so that they can be parsed and edited further like
   * typed ones.
   */
  protected readonly format = formatKeypadAmount;
  protected readonly abs = Math.abs;

  protected readonly text = signal('');
  protected readonly typed = computed(() => groupThousands(this.text()));
  /**
   * The amounts come nearest first, so the cut drops the farthest. 73 offers 80, 100 and 200;
   * 12,301 would offer 12,310, 12,350 and 12,400 but keeps the first two. A sum such as 2,000 has
   * none, as no rounding takes it higher.
   */
  protected readonly quickAmounts = computed(() => {
    const due = this.draft.amount();
    // Long sums need the room of two.
    return cashQuickAmounts(due).slice(0, due < 10_000 ? 3 : 2);
  });
  /** Below 0 when the guest has to give more. */
  protected readonly change = computed(() => {
    const due = this.draft.amount();
    // For 73 due, 100 typed gives 27 and 50 typed gives -23, which the template shows as 23
    // missing. A text without an amount counts as the sum due and gives 0; a parsed 0 is kept as 0
    // and leaves all of it missing.
    return roundMoney((parseKeypadAmount(this.text()) ?? due) - due);
  });

  protected press(key: KeypadKey): void {
    this.text.update((text) => editKeypadText(text, key));
  }
}
