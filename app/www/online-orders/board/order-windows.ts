/*
 * Opens the windows about an order, waits for the answer and hands it to OrderActions. The order
 * is looked up again after each wait, so an action gets its latest state and not the one the
 * window was opened with.
 */
import { Injectable, inject } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { Dialogs } from '../../shell/window/dialogs';
import { OrderActions } from '../order-actions';
import { OnlineOrdersService } from '../store/online-orders.service';
import { OrderDetailComponent } from './order-detail.component';
import { OtherPaymentComponent } from './other-payment.component';
import { RejectOrderComponent } from './reject-order.component';

/** The windows about an order, and what follows from them. */
@Injectable({ providedIn: 'root' })
export class OrderWindows {
  private readonly dialogs = inject(Dialogs);
  private readonly actions = inject(OrderActions);
  private readonly orders = inject(OnlineOrdersService);

  /** Where `canAct` is false, it can only be looked at. */
  async open(order: OnlineOrder, canAct = true): Promise<void> {
    // Resolves when the window is done. An answer that is none of the three wishes leads to
    // nothing, so closing the window changes nothing.
    const wish = await this.dialogs.open(OrderDetailComponent, { opened: order, canAct });
    const now = this.newest(order);
    if (wish === 'advance') await this.actions.advance(now);
    else if (wish === 'table') await this.actions.openTable(now);
    else if (wish === 'payment') await this.payOtherwise(now);
  }

  async reject(order: OnlineOrder): Promise<void> {
    const reason = await this.dialogs.open(RejectOrderComponent, { order });
    // Without a reason the order stays as it is.
    if (reason) await this.actions.reject(this.newest(order), reason);
  }

  private async payOtherwise(order: OnlineOrder): Promise<void> {
    const methodIndex = await this.dialogs.open(OtherPaymentComponent, { order });
    // Compared with null, because the first method has the index 0, which a plain truth check
    // would take for no choice.
    if (methodIndex !== null) await this.actions.deliver(this.newest(order), methodIndex);
  }

  /** It may have moved on while the window was open. */
  private newest(order: OnlineOrder): OnlineOrder {
    return this.orders.find(order.notificationId) ?? order;
  }
}
