/*
 * Lists the stores of the business with their supplier, and builds the bodies for moving,
 * rejecting and opening an order. Every change names the order by notification, order and store,
 * then adds a status word and whatever that step needs besides. Delivery type, rejected items and
 * the desk's order are all worked out from `order.raw`, so an order must keep its raw record until
 * it is finished.
 */
import { Injectable } from '@angular/core';
import { CancelReason, OnlineOrder } from '../../../checks/platforms/online-order';
import { PlatformContext, textIn } from '../../../checks/platforms/order-record';
import {
  readTrendyolOrder,
  readTrendyolRest,
  trendyolRejectItemIds,
} from '../../../checks/platforms/trendyol-order';
import { trendyolDeliveryType, unwrapTrendyolOrder } from '../../../checks/platforms/trendyol-receipt';
import { ServerRecord } from '../../../core/records/server-record';
import { environment } from '../../../core/requests/environment';
import { OrderAdvance, PlatformAdapter } from './platform-adapter';
import { preparationMinutes } from '../../../checks/platforms/preparation-minutes';

/**
 * Looked up by step in `advanceBody`: a new `OrderAdvance` needs its word here.
 */
const STATUS_WORDS = { accept: 'Picking', prepare: 'Invoiced', dispatch: 'Shipped', complete: 'Delivered' };

@Injectable({ providedIn: 'root' })
export class TrendyolAdapter extends PlatformAdapter {
  readonly platform = 'trendyol';

  protected readonly urls = {
    orders: environment.trendyol_get_orders_url,
    accept: environment.trendyol_accept_order_url,
    prepare: environment.trendyol_order_prepare_url,
    dispatch: environment.trendyol_order_shipped_url,
    complete: environment.trendyol_order_delivered_url,
    reject: environment.trendyol_order_rejected_url,
    openDesk: environment.trendyol_open_desk_url,
    rests: environment.trendyol_get_rests_url,
    reasons: environment.trendyol_cancel_options_url,
    setRestStatus: environment.trendyol_set_rest_status_url,
  };

  contexts(): readonly PlatformContext[] {
    return this.branchesIn(this.settings()['trendyol_rests'], (entry) => ({
      remoteId: textIn(entry, 'trendyol_rest_id', 'remote_id', 'store_id'),
      chainId: textIn(entry, 'trendyol_supplier_id', 'supplier_id'),
    })).filter(({ remoteId }) => remoteId);
  }

  protected readonly readOrder = readTrendyolOrder;
  protected override readonly readRest = readTrendyolRest;

  protected override readReason(record: ServerRecord): CancelReason {
    return { id: textIn(record, 'id', 'reasonId'), text: textIn(record, 'text', 'name', 'description') };
  }

  protected advanceBody(order: OnlineOrder, step: OrderAdvance): object {
    const minutes = preparationMinutes(this.settings()['trendyol_hazirlanma_dakika']);
    // The delivery type goes along only for these two steps; accept brings the preparation time
    // instead, and prepare neither.
    const hasLeft = step === 'dispatch' || step === 'complete';
    return {
      ...reference(order),
      status: STATUS_WORDS[step],
      ...(step === 'accept' && { preparation_time: minutes }),
      ...(hasLeft && { deliveryType: trendyolDeliveryType(order.raw) }),
    };
  }

  protected rejectBody(order: OnlineOrder, { id }: CancelReason): object {
    const item_id_list = trendyolRejectItemIds(order.raw);
    // '0' becomes the number 0 here, where `asNumber` would leave it as text. The item ids go
    // along because the reason by itself does not say which items are not supplied.
    return { ...reference(order), status: 'UnSupplied', reason_id: Number(id), item_id_list };
  }

  protected deskBody({ raw }: OnlineOrder): object {
    return { trendyol_order: unwrapTrendyolOrder(raw) };
  }
}

const reference = ({ notificationId, ref }: OnlineOrder): object => ({
  notification_id: notificationId,
  order_id: ref.orderId,
  remote_id: ref.remoteId,
});
