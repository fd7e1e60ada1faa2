/*
 * Decides whether the discount window may open, tells it what things cost, and carries out what is
 * chosen there. A `DiscountSubject` describes what the discount is for: the whole check, the lines
 * added to a platform's order, or some portions. The window calls `costWith` for its figures and
 * `apply` or `remove` for the change, and it closes when these answer true. For a check the change
 * goes through `CheckDiscount`; for portions it is only returned to the caller. Both ways of
 * giving pass `isApproved` first.
 */
import { Injectable, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { DiscountWindow } from '../../basket/discount-window';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import {
  DiscountIntent,
  DiscountState,
  NO_DISCOUNT,
  discountGivenHere,
  discountState,
  getCalculatedDiscountAmount,
} from '../../checks/discount';
import { LineRecord } from '../../checks/line-record';
import { PartialPayableUnit } from '../../checks/payable-units';
import { roundMoney } from '../../core/formats/round-money';
import { PermissionService } from '../../core/permissions/permission.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { approvalItems } from '../approval-draft';
import { ManagerApproval } from '../manager-approval';
import { DiscountModalComponent } from './discount-modal.component';
import { DiscountSubject, DiscountedCost } from './discount-subject';
import { ReztoranService } from './reztoran.service';

/** From what a person types into the discount window to the discount in force. */
@Injectable({ providedIn: 'root' })
export class DiscountEntry {
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly discount = inject(CheckDiscount);
  private readonly approval = inject(ManagerApproval);
  private readonly reztoran = inject(ReztoranService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(RestSettingsService);
  private readonly dialogs = inject(Dialogs);
  private readonly window = inject(DiscountWindow);
  private readonly toasts = inject(OrderToasts);

  /** A discount on the whole check of the open desk, or its exemption from VAT. */
  async openDiscountModal(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (!desk) return;
    if (!this.permissions.can('iskonto')) return this.toasts.error('COMMON.NO_PERMISSION');
    // On a platform's order only the lines added here can be discounted. Null means there are
    // none, and the person is told so.
    const subject = desk.adisyon.delivery_platform ? this.addedLines(desk) : this.wholeCheck(desk);
    if (!subject) return this.toasts.warning('ORDERS_V2.ONLINE_CLOSE.NO_DISCOUNT');
    if (this.discount.hasKampoDiscount()) return this.toasts.warning('ORDERS_PAVO.KAMPO_YENI.ISKONTO_KAPALI');
    // Ends without a message from this method. The check comes last, after the refusals that have
    // a toast of their own.
    if (!this.discount.mayChangeDiscount()) return;
    const inputs = {
      subject,
      apply: (wanted: DiscountIntent) => this.applyToCheck(wanted),
      remove: (what: 'all' | 'exemption') =>
        what === 'all' ? this.discount.clearAllDiscounts() : this.discount.clearTevkifatDiplomatikDiscount(),
    };
    await this.window.during(desk._id, () => this.dialogs.open(DiscountModalComponent, inputs));
  }

  /**
   * A discount on some portions alone, which goes with their payment and is taken off what they cost without it. Gives the
   * one that counts from now on: null for none, and `before` when the person has changed nothing.
   */
  async openPartialDiscountModal(
    deskName: string,
    units: readonly PartialPayableUnit[],
    before: DiscountIntent | null,
  ): Promise<DiscountIntent | null> {
    // Each unit brings its own amount, and the sum is rounded once: a single portion of 118 makes
    // a subtotal of 118.
    const subtotal = roundMoney(units.reduce((sum, { amount }) => sum + amount, 0));
    // Closing the window without a choice leaves this as it is, so the caller gets the same object
    // back and can tell that nothing has changed.
    let chosen = before;
    await this.dialogs.open(DiscountModalComponent, {
      subject: {
        deskName,
        discount: before ? discountState(before) : NO_DISCOUNT,
        exemption: null,
        canExempt: false,
        costWith: (discount) => costOf(subtotal, discount),
        redeem: null,
      },
      apply: async (wanted) => {
        const isApproved = await this.isApproved(
          wanted,
          units.map(({ item }) => ({ ...item, count: 1 })),
        );
        if (isApproved) chosen = wanted;
        return isApproved;
      },
      remove: async () => {
        // Null replaces `before` here, which sets a removal apart from a window that was merely
        // closed.
        chosen = null;
        return true;
      },
    });
    return chosen;
  }

  private wholeCheck(desk: Desk): DiscountSubject {
    const { discount } = this;
    return {
      deskName: desk.name || '-',
      discount: discount.state(),
      exemption: discount.activeDiplomatikTevkifat(),
      canExempt: true,
      costWith: (state, exemption) => {
        // The subtotal comes from the check without discount and exemption, so it stays the same
        // while somebody types.
        const plain = discount.totalsWith(NO_DISCOUNT, null);
        const { netTotal, diplomatikDiscount, remainingTotal } = discount.totalsWith(state, exemption);
        const subtotal = roundMoney(plain.netTotal + plain.discountOnCheck);
        return {
          subtotal,
          exempted: diplomatikDiscount,
          discount: roundMoney(subtotal - diplomatikDiscount - netTotal),
          total: netTotal,
          left: remainingTotal,
        };
      },
      redeem: this.settings.isReztoranEnabled()
        ? (level, code) => this.reztoran.applyDeskLoyalty(desk, level, code)
        : null,
    };
  }

  /** What a platform has sold keeps its price. */
  private addedLines(desk: Desk): DiscountSubject | null {
    const { discount } = this;
    const { delivery_platform: platform } = desk.adisyon;
    // Narrows the platform for the call below and turns away orders to which nothing was added.
    if (!platform || !discount.platformDiscountScope()) return null;
    // The state of the check also covers what the platform gave. The window must start from the
    // part given here, or from none if that is 0.
    const value = discountGivenHere(discount.state(), platform);
    return {
      deskName: desk.name || '-',
      discount: value ? { ...discount.state(), value, fixedTotal: null } : NO_DISCOUNT,
      exemption: null,
      canExempt: false,
      // The scope is read at each call, so the figures follow lines that are added or removed
      // meanwhile. Without a scope the cost is 0.
      costWith: (state) => costOf(discount.platformDiscountScope()?.added ?? 0, state),
      redeem: null,
    };
  }

  private async applyToCheck(wanted: DiscountIntent): Promise<boolean> {
    const { discount } = this;
    // A manager may take a while to answer, and the person may open another table in that time.
    // The visit is remembered because `applyDiscountIntent` is not told which desk is meant.
    const visit = this.tables.visit();
    if (!(await this.isApproved(wanted, this.basket.basketItems(), true))) return false;
    // After a change of table the approved discount is dropped, since it would otherwise land on a
    // check it was not approved for.
    if (visit !== this.tables.visit()) return false;
    const scope = discount.platformDiscountScope();
    // The window shows what will be: what is missing there goes.
    if (!scope) return discount.applyDiscountIntent(wanted, { isAll: true });
    // The check holds one discount for both parts, so the platform's share must be added back.
    // With 10 from the platform and 50 percent of an added 118, the amount is 10 + 59 = 69.
    const amount = roundMoney(scope.platform + wanted.amount);
    const { category, reason } = wanted;
    // The sum is sent as an amount even if a percentage was typed, because that percentage applies
    // to the added lines and not to the whole check.
    return discount.applyDiscountIntent({ category, type: 'amount', value: amount, amount, reason });
  }

  private isApproved(
    discount: DiscountIntent,
    lines: readonly LineRecord[],
    isWholeCheck = false,
  ): Promise<boolean> {
    // Nobody shall ask a manager in vain.
    if (!this.discount.mayGiveDiscount(discount)) return Promise.resolve(false);
    const items = approvalItems(lines);
    return this.approval.ask({
      type: 'iskonto',
      items,
      isWholeCheck,
      reason: discount.reason ?? '',
      discount,
    });
  }
}

/** Of something that costs `subtotal`. */
function costOf(subtotal: number, state: DiscountState): DiscountedCost {
  // 50 percent of 118 gives a discount of 59 and a total of 59. Both are rounded, so that discount
  // and total add up to the subtotal again.
  const discount = roundMoney(getCalculatedDiscountAmount(state, subtotal));
  const total = roundMoney(subtotal - discount);
  return { subtotal, exempted: 0, discount, total, left: total };
}
