/*
 * Shows how much of an open receipt is still to be covered, reading everything from the shared
 * ResumeDraft and keeping no amounts of its own. The figure falls as shares are added there. The
 * list of shares is drawn only while there is a share and something is still left. As a sheet it
 * drops the hint.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LayoutService } from '../../shell/layout/layout.service';
import { PaymentSharesComponent } from '../payment-modal/payment-shares.component';
import { ResumeDraft } from './resume-draft';

/** What the device still wants, and what was chosen for it: beside the work, or above it on a phone. */
@Component({
  selector: 'app-resume-summary',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, PaymentSharesComponent, TranslatePipe],
  template: `
    <div class="owed">
      <h2>{{ draft.request().deskName || '-' }}</h2>
      <p class="label">{{ label() | translate }}</p>
      @let amount = (draft.left() | appCurrency) ?? '';
      <p class="figures sum" aria-live="polite" [style.--digits]="amount.length">{{ amount }}</p>
      <p>
        {{ 'ORDERS_V2.INGENICO.RESUME_PAID' | translate: { amount: draft.request().paid | appCurrency } }}
      </p>
      @if (!isSheet()) {
        <p class="label hint">{{ 'ORDERS_V2.INGENICO.RESUME_HINT' | translate }}</p>
      }
    </div>
    @if (draft.shares().length && !draft.isComplete()) {
      <app-payment-shares />
    }
  `,
  styleUrl: '../payment-modal/payment-summary.component.css',
  styles: `
    .hint {
      margin-top: 1.5rem;
    }
  `,
  host: { '[class.sheet]': 'isSheet()', '[class.band]': '!isSheet()' },
})
export class ResumeSummaryComponent {
  /**
   * ResumeDraft is not provided in root, so a component above must provide the instance that the
   * payment steps change too.
   */
  protected readonly draft = inject(ResumeDraft);
  protected readonly isSheet = inject(LayoutService).isSheet;

  /**
   * Before the first share the figure is the device's own remainder; afterwards the chosen shares
   * are already taken off, hence the other wording.
   */
  protected readonly label = computed(() =>
    this.draft.shares().length
      ? 'ORDERS_V2.PAYMENT_MODAL.SUMMARY_REMAINING'
      : 'ORDERS_V2.INGENICO.RESUME_REMAINING',
  );
}
