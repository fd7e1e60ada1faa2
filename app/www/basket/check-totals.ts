import { Injectable, Signal, computed, inject } from '@angular/core';
import { Totals } from '../checks/check-totals';
import { discountBreakdown } from '../checks/discount';
import { reztoranOnlinePaid } from '../checks/platforms/desk-order-money';
import { roundMoney } from '../core/formats/round-money';
import { Translations } from '../core/languages/translations';
import { TableService } from '../tables/desks/table.service';
import { CheckDiscount } from './check-discount';
import { PaymentsTaken } from './payments-taken';

/** What the open desk costs and owes, unsent lines included. */
@Injectable({ providedIn: 'root' })
export class CheckTotals {
  private readonly tables = inject(TableService);
  private readonly translations = inject(Translations);
  private readonly payments = inject(PaymentsTaken);

  private readonly discount = inject(CheckDiscount);
  readonly totals = this.discount.totals;
  readonly payableUnits = this.discount.payableUnits;

  readonly basketTotal = this.amount('basketTotal');
  readonly discountAmount = this.amount('discountAmount');
  readonly totalDiplomatikDiscount = this.amount('diplomatikDiscount');
  readonly netTotal = this.amount('netTotal');
  readonly kdvTotal = this.amount('kdvTotal');
  readonly paidTotal = this.amount('paidTotal');
  readonly qrOnlinePaid = this.amount('qrOnlinePaid');
  readonly platformPaidPart = this.amount('platformPaidPart');
  readonly remainingTotal = this.amount('remainingTotal');
  readonly paidTooMuch = this.amount('paidTooMuch');

  /** What was paid on this check before, from every side. */
  readonly sessionPaidTotal = computed(() => {
    const record = this.payments.deskPayments();
    return record ? record.totals.paid_total : roundMoney(this.qrOnlinePaid() + this.paidTotal());
  });

  /** Who got the discount, and how much each. */
  readonly discountBreakdown = computed(() =>
    discountBreakdown(
      this.tables.selectedTable()?.adisyon.discount ?? null,
      this.translations.text('ORDERS_PAVO.KAMPO_YENI.PERSONEL'),
    ),
  );

  /** A reservation platform's guest may have paid there. That is shown, and changes no sum. */
  readonly reztoranOnlinePaid = computed(() => {
    const desk = this.tables.selectedTable();
    return !desk || this.platformPaidPart() ? 0 : reztoranOnlinePaid(desk);
  });
  /** What the courier collects, where the platform has named a sum or takes a fee. */
  readonly collectedAtDoor = computed(() => {
    const money = this.tables.selectedTable()?.adisyon.order_money;
    const isNamed = !!money && !money.isPaidOnline && (money.toCollect !== null || money.deliveryFee > 0);
    return isNamed ? this.totals().collectedAtDoor : 0;
  });

  /** The total alone does not say it all. */
  readonly summaryHasBreakdown = computed(
    () =>
      !!this.discount.activeDiplomatikTevkifat() ||
      [
        this.discountAmount,
        this.qrOnlinePaid,
        this.platformPaidPart,
        this.reztoranOnlinePaid,
        this.collectedAtDoor,
      ].some((amount) => amount() > 0),
  );

  private amount(name: keyof Totals): Signal<number> {
    return computed(() => this.totals()[name]);
  }
}
