/*
 * Works out what the summary shows of the payment draft: the heading, the sum beside it and
 * whether a discount may be offered. All of it is computed from the draft's current choice, so a
 * change of choice or a new share brings these values up to date together. The component keeps no
 * state of its own and only adds the open desk and the discount rules to what the draft knows.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { CheckDiscount } from '../../basket/check-discount';
import { PaymentsTaken } from '../../basket/payments-taken';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { customerName } from '../../customer-book/customer';
import { HeroPatternComponent } from '../../shell/drawings/hero-pattern.component';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineIconName } from '../../shell/drawings/line-icons';
import { LayoutService } from '../../shell/layout/layout.service';
import { TableService } from '../../tables/desks/table.service';
import { ArmedInvoice } from '../invoice/armed-invoice';
import { ExtraDiscountComponent } from './extra-discount.component';
import { InvoiceRowComponent } from './invoice-row.component';
import { PaymentDraft } from './payment-draft';
import { PaymentSharesComponent } from './payment-shares.component';
import { SHARED, What } from './primary-button';

/**
 * The `Record` type demands an icon for each choice, so a new entry in `WHATS` does not compile
 * until it has one here.
 */
const ICONS: Record<What, LineIconName> = {
  all: 'check',
  split: 'users',
  items: 'dining',
  amount: 'keypad',
  cari: 'ledger',
};

/** What is owed, and the choice of what is paid: a panel beside the steps, or above the first one on a phone. */
@Component({
  selector: 'app-payment-summary',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    ExtraDiscountComponent,
    HeroPatternComponent,
    InvoiceRowComponent,
    LineIconComponent,
    PaymentSharesComponent,
    TranslatePipe,
  ],
  templateUrl: './payment-summary.component.html',
  styleUrl: './payment-summary.component.css',
  host: { '[class.sheet]': 'isSheet()', '[class.band]': '!isSheet()' },
})
export class PaymentSummaryComponent {
  /**
   * Injected as the full draft and not as `AmountDraft`, since the chosen units are needed too. It
   * is the instance the payment window provides.
   */
  protected readonly draft = inject(PaymentDraft);
  protected readonly isSheet = inject(LayoutService).isSheet;
  protected readonly payments = inject(PaymentsTaken);
  protected readonly invoice = inject(ArmedInvoice);
  private readonly tables = inject(TableService);
  private readonly discount = inject(CheckDiscount);
  /**
   * A template reaches only members of its class, so the constant and the imported function are
   * handed on as fields.
   */
  protected readonly icons = ICONS;
  protected readonly customerName = customerName;

  /**
   * Gives a translation key and no text. `all`, `split` and `amount` share the heading for what
   * remains.
   */
  protected readonly label = computed(() => {
    const what = this.draft.what();
    if (what === 'items') return 'ORDERS_V2.PAYMENT_MODAL.SUMMARY_SELECTED';
    return `ORDERS_V2.PAYMENT_MODAL.${what === 'cari' ? 'SUMMARY_CARI' : 'SUMMARY_REMAINING'}`;
  });
  /** The server takes it off a price that may have the VAT which diplomats don't pay. What a platform has sold keeps its price. */
  protected readonly canDiscount = computed(() => {
    // With no desk open this is false, and the other conditions decide.
    const isPlatforms = !!this.tables.selectedTable()?.adisyon.delivery_platform;
    const mayGive = this.discount.canGive() && !this.discount.activeDiplomatikTevkifat();
    // A discount belongs to chosen portions, so there is nothing to take it off before one is
    // chosen.
    const hasUnits = this.draft.what() === 'items' && this.draft.chosenUnits().length > 0;
    return mayGive && hasUnits && !isPlatforms;
  });
  protected readonly isShared = computed(() => SHARED.includes(this.draft.what()));
  /**
   * Has to fit the heading above it. For items it is the price of the chosen portions after their
   * discount: one of two at 50, less 20, shows 30. While several payments are collected it is what
   * they leave open, and for the whole check or a customer's account all that is owed.
   */
  protected readonly sum = computed(() => {
    if (this.draft.what() === 'items') return this.draft.amount();
    return this.isShared() ? this.draft.left() : this.draft.owed();
  });
}
