import { Injectable, Signal, computed, inject } from '@angular/core';
import { Totals } from '../checks/check-totals';
import { discountBreakdown } from '../checks/discount';
import { collectedBesideCheck } from '../checks/platforms/platform-desk';
import { roundMoney } from '../core/formats/round-money';
import { Translations } from '../core/languages/translations';
import { amountOf, isSet, recordOf } from '../core/records/server-record';
import { TableService } from '../tables/desks/table.service';
import { CheckDiscount } from './check-discount.service';
import { PaymentsTaken } from './payments-taken.service';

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
  readonly reztoranOnlinePaid = computed(() =>
    this.platformPaidPart() ? 0 : this.reztoran('online_odenen'),
  );
  /** What the courier collects, where the total alone does not say it. */
  readonly collectedAtDoor = computed(() => {
    const desk = this.tables.selectedTable();
    const beside = desk ? collectedBesideCheck(desk) : 0;
    return beside ? roundMoney(this.remainingTotal() + beside) : this.reztoran('kapida_alinacak');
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

  private reztoran(field: string): number {
    const desk = this.tables.selectedTable();
    if (!desk || !isSet(desk['is_reztoran'])) return 0;
    const [ofDesk, ofCheck] = [desk, desk.adisyon].map((record) => recordOf(record['reztoran_odeme']));
    return amountOf(ofDesk?.[field]) || amountOf(ofCheck?.[field]);
  }
}
