/*
 * A row that mirrors the buyer held by ArmedInvoice and opens its modal when tapped. It keeps no
 * state and waits for no result: whatever the modal changes has to reach the buyer signal, and the
 * label follows from there.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArmedInvoice } from '../invoice/armed-invoice';

/** Whether and for whom the next payment on a terminal is invoiced; a tap changes it. */
@Component({
  selector: 'app-invoice-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <button type="button" (click)="invoice.openInvoiceModal()">
      <app-line-icon name="receipt" />
      @let buyer = invoice.buyer();
      @if (buyer === null) {
        {{ 'ORDERS_V2.PAYMENT_MODAL.INVOICE_ADD' | translate }}
      } @else {
        <span class="armed">
          <small>{{ 'ORDERS_V2.PAYMENT_MODAL.INVOICE_ON' | translate }}</small>
          <span>{{ buyer }}</span>
        </span>
      }
      <app-line-icon class="ms-auto size-5" name="forward" />
    </button>
  `,
  styleUrl: './summary-row.css',
  styles: `
    app-line-icon {
      flex-shrink: 0;
    }

    .armed {
      display: grid;
      min-width: 0;
      line-height: 1.25;

      > * {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
    }

    small {
      font-size: 0.8125rem;
      font-weight: 400;
    }
  `,
})
export class InvoiceRowComponent {
  /**
   * The template tests the buyer for null alone, so an empty text would still count as armed and
   * show the second label with nothing beneath it. Keep null as the sign for no invoice.
   */
  protected readonly invoice = inject(ArmedInvoice);
}
