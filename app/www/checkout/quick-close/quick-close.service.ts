import { Injectable, inject } from '@angular/core';
import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { OnlineOrderStatus } from '../../checks/platforms/online-order';
import { withKnownOrder } from '../../tables/desks/known-order';
import { PLATFORM_DESKS } from '../../tables/desks/platform-desks';
import { QuickClose, QuickClosePlan, QuickCloseResult } from '../../tables/desks/quick-close';
import { Checkout } from '../checkout';
import { OnlinePaymentOptionsService } from '../methods/online-payment-options.service';

/** Takes what a desk owes and frees it, with one tap on the tables' screen. */
@Injectable({ providedIn: 'root' })
export class QuickCloseService implements QuickClose {
  private readonly checkout = inject(Checkout);
  private readonly options = inject(OnlinePaymentOptionsService);
  private readonly platforms = inject(PLATFORM_DESKS);

  plan(tile: Desk): QuickClosePlan {
    const desk = withKnownOrder(tile, this.platforms);
    // Rooms may bring a check without its lines, which says no more than this.
    const { remaining_total: amount } = desk.adisyon;
    const closing = this.options.closingOf(desk, checkTotals(desk.adisyon).platformPaidPart);
    if (!closing)
      return {
        isOnline: false,
        isPaidOnline: false,
        platformLabel: '',
        primary: null,
        options: this.options.offlineCloseOptions(),
        amount,
      };
    const { isPaidOnline, platformLabel, primary } = closing;
    const options = closing.options.filter(({ index }) => index !== primary?.index);
    return { isOnline: true, isPaidOnline, platformLabel, primary, options, amount };
  }

  /** The sum is the one that the menu showed; the desk is read once more before any money counts. */
  async close(desk: Desk, methodIndex: number): Promise<QuickCloseResult> {
    const order = this.platforms.orderOf(desk);
    if (order && order.status !== OnlineOrderStatus.cancelled)
      return this.platforms.close(order, methodIndex);
    const { amount: sum } = this.plan(desk);
    const payment = { from: 'tile', pays: { [methodIndex]: sum }, sum, part: null, accountId: '' } as const;
    return { ok: await this.checkout.pay(desk, payment), message: '', isTold: true };
  }
}
