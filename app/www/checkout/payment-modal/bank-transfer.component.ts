/*
 * Shows the bank code with the amount due and keeps the customer display showing the same for as
 * long as this component lives. The display service reports back whether the code is shown there;
 * then the image here shrinks and the text under the amount changes. Nothing here waits for the
 * money or confirms it.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, effect, inject } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { CustomerDisplayService } from '../../customer-display/customer-display.service';
import { PaymentDraft } from './payment-draft';

/** The business's code for bank transfers. Whether the money has come, only the person at the till can see. */
@Component({
  selector: 'app-bank-transfer',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, TranslatePipe],
  template: `
    <img
      [class.small]="isOnDisplay()"
      [src]="draft.bankQrUrl()"
      [alt]="'ORDERS_V2.PAYMENT_MODAL.TILE.BANK' | translate"
    />
    <div>
      <p class="text-muted">{{ 'ORDERS_V2.PAYMENT_MODAL.DUE' | translate }}</p>
      <p class="figures due">{{ draft.amount() | appCurrency }}</p>
      <p>
        {{ 'ORDERS_V2.PAYMENT_MODAL.' + (isOnDisplay() ? 'BANK_ON_DISPLAY' : 'BANK_SHOW') | translate }}
      </p>
      <p class="text-muted">{{ 'ORDERS_V2.PAYMENT_MODAL.BANK_CONFIRM_NOTE' | translate }}</p>
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      gap: 1.5rem 2rem;
    }

    /* Light in every theme: else no phone reads it. */
    img {
      width: min(20rem, 42vh, 100%);
      aspect-ratio: 1;
      padding: 1rem;
      border: var(--border) solid var(--color-line);
      border-radius: var(--radius-box);
      background: var(--color-logo-plate);
      object-fit: contain;
    }

    /* The guest has a larger one before her. */
    .small {
      width: 8.25rem;
      padding: 0.5rem;
    }

    div {
      display: grid;
      flex: 1 1 15rem;
      gap: 0.5rem;
    }

    .due {
      font-size: 2.5rem;
      font-weight: 700;
      line-height: 1.2;
    }
  `,
})
export class BankTransferComponent {
  protected readonly draft = inject(PaymentDraft);
  private readonly display = inject(CustomerDisplayService);
  /**
   * Handed on uncalled and read in the template, so that image size and text follow the display
   * while this is open.
   */
  protected readonly isOnDisplay = this.display.isBankQrShown;

  constructor() {
    // Code and amount are read inside the effect, so a changed amount reaches the guest without
    // this being opened again.
    effect(() => this.display.showBankQr(this.draft.bankQrUrl(), this.draft.amount()));
    // The end of the effect does not undo its last call. Without this the code would stay before
    // the guest after another method is picked or the window closes.
    inject(DestroyRef).onDestroy(() => this.display.hideBankQr());
  }
}
