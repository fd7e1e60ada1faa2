import { Injectable, inject } from '@angular/core';
import { DiscountApiService } from '../../basket/discount-api.service';
import { Adisyon } from '../../checks/adisyon';
import { orderedAfterDiscount } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { savedDiscount } from '../../checks/discount';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { roundMoney } from '../../core/formats/round-money';
import { Translations } from '../../core/languages/translations';
import { recordOf, textOf } from '../../core/records/server-record';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskActionsService } from '../../tables/desks/desk-actions.service';
import { TableService } from '../../tables/desks/table.service';

/**
 * An amount off keeps a check at its new total. Whoever adds something at a till is told so; what guests order by phone
 * costs them nothing, and nobody notices.
 */
@Injectable({ providedIn: 'root' })
export class OrdersAfterDiscount {
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);
  private readonly tables = inject(TableService);
  private readonly deskActions = inject(DeskActionsService);
  private readonly discounts = inject(DiscountApiService);
  /** What somebody has agreed to, by desk. */
  private readonly agreed = new Map<string, string>();

  /** Something has to be asked before the desk's money or bill. */
  isDue(desk: Desk): boolean {
    return orderedAfterDiscount(desk.adisyon) > 0 && this.agreed.get(desk._id) !== sumsOf(desk);
  }

  /** After a no the table opens, so that somebody can see to it. */
  async mayGoOn(desk: Desk): Promise<boolean> {
    if (!this.isDue(desk)) return true;
    const words = {
      desk: desk.name,
      ordered: this.currency.format(orderedAfterDiscount(desk.adisyon)),
      total: this.currency.format(savedDiscount(desk.adisyon).fixedTotal ?? 0),
    };
    const text = (key: string) => this.translations.text(`ORDERS_V2.ORDERED_SINCE.${key}`, words);
    const isAgreed = await this.confirm.ask({
      title: text('TITLE'),
      text: text('TEXT'),
      confirm: text('GO_ON'),
      cancel: text('CHECK'),
    });
    if (isAgreed) this.agreed.set(desk._id, sumsOf(desk));
    else if (this.tables.getSelectedTable()?._id !== desk._id) void this.deskActions.open(desk);
    return isAgreed;
  }

  /**
   * What came later belongs to the discount from now on: whoever takes the money at another till is not asked once more,
   * unless this fails. `desk` is as it was read right before.
   */
  async tellOtherTills(desk: Desk): Promise<void> {
    const { adisyon } = desk;
    if (!orderedAfterDiscount(adisyon)) return;
    await this.keep(desk, { amount: wholeDiscount(adisyon), total: savedDiscount(adisyon).fixedTotal ?? 0 });
  }

  /** The lines for which it was given are paid, though they stand on the table still. */
  async end(desk: Desk): Promise<void> {
    await this.discounts.clearDiscount(desk);
  }

  /** The discount takes `amount` off, and the check comes to `total`. False when the server has not taken it. */
  async keep(desk: Desk, { amount, total }: { amount: number; total: number }): Promise<boolean> {
    const { adisyon } = desk;
    const { reason, given } = savedDiscount(adisyon);
    const staff = textOf(recordOf(adisyon.discount?.['user'])?.['name']);
    const failure = await this.discounts.applyDiscount(
      desk,
      { category: 'normal', type: 'amount', value: amount, amount, reason, fixedTotal: total, given },
      { staff, total },
    );
    return !failure;
  }
}

/** The check, and the discount that it comes to with what was ordered later. */
const sumsOf = ({ adisyon }: Desk): string => [adisyon['number'], wholeDiscount(adisyon)].join();

const wholeDiscount = (check: Adisyon): number =>
  roundMoney(savedDiscount(check).value + orderedAfterDiscount(check));
