/*
 * Prepares what one row of the receipts list shows: amount, state, duration, times, names and any
 * earlier price. Everything is computed from the `receipt` input, so it is worked out again only
 * when another receipt object comes in. A receipt changed in place would go unnoticed.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { isOwed } from '../../checks/payment-methods';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { formatAppDate } from '../../core/formats/app-date';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { durationOf } from '../day-range';
import { PaymentNamePipe } from '../payment-name.pipe';
import { isCancelled, receiptAmount, receiptState } from '../receipt-amount';
import { ReportReceipt } from '../report-receipt';
import { ReceiptBadgesComponent } from './receipt-badges.component';

/** One of thousands: it is drawn anew only when the check itself has changed. */
@Component({
  selector: 'app-receipt-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    LineIconComponent,
    NgTemplateOutlet,
    PaymentNamePipe,
    ReceiptBadgesComponent,
    RouterLink,
    TranslatePipe,
  ],
  templateUrl: './receipt-row.component.html',
  styleUrls: ['./payment-colours.css', './receipt-row.component.css'],
})
export class ReceiptRowComponent {
  readonly receipt = input.required<ReportReceipt>();
  /** Its place in the list, from 1. */
  readonly position = input.required<number>();
  readonly opened = output<void>();

  protected readonly amount = computed(() => receiptAmount(this.receipt()));
  /**
   * Templates reach only members of the class, so the imported function is passed on here.
   */
  protected readonly isOwed = isOwed;
  protected readonly state = computed(() => receiptState(this.receipt()));
  /**
   * The name on the right is the imported function, not this field, so nothing calls itself.
   */
  protected readonly isCancelled = computed(() => isCancelled(this.receipt()));
  protected readonly duration = computed(() =>
    durationOf(this.receipt().opened_at, this.receipt().closed_at),
  );
  /**
   * The price before a reduction, or null when there is nothing to compare: a `god_price` of 100
   * with a `total_price` of 90 gives 100, while two equal prices or a set `cari` give null.
   */
  protected readonly listPrice = computed(() => {
    const { cari, god_price, total_price } = this.receipt();
    return !cari && god_price !== null && god_price !== total_price ? god_price : null;
  });
  /**
   * Empty parts are dropped before joining, so a missing name or date leaves no stray space, and a
   * receipt without both gives an empty text.
   */
  protected readonly corrected = computed(() => {
    const { pays_updated_by, pays_updated_at } = this.receipt();
    return [pays_updated_by, formatAppDate(pays_updated_at)].filter(Boolean).join(' ');
  });
  protected readonly opening = computed(() =>
    timeAndName(this.receipt().opened_at, this.receipt().opened_by),
  );
  protected readonly closing = computed(() =>
    timeAndName(this.receipt().closed_at, this.receipt().closed_by),
  );
}

/**
 * A time that formats to nothing becomes a dash, and an empty name adds no brackets: `—` alone, or
 * `— (Elif)`.
 */
const timeAndName = (time: string, name: string): string =>
  (formatAppDate(time) || '—') + (name && ` (${name})`);
