/*
 * Reads the listed stores of the business from its settings and builds what the server is told
 * about their orders. Each step forward has its own address and also a status word, so the two
 * must agree. The base class sends these bodies, and asks for orders and branches with the
 * `rest_id` and `remote_id` of each context.
 */
import { Injectable } from '@angular/core';
import { readMigrosYemekOrder, readMigrosYemekRest } from '../../../checks/platforms/migrosyemek-order';
import { CancelReason, OnlineOrder, PlatformRestaurant } from '../../../checks/platforms/online-order';
import { PlatformContext, platformOrderIn, textIn } from '../../../checks/platforms/order-record';
import { ServerRecord } from '../../../core/records/server-record';
import { environment } from '../../../core/requests/environment';
import { OrderAdvance, PlatformAdapter, asNumber } from './platform-adapter';

/**
 * Needs a word for every `OrderAdvance`, since `advanceBody` looks the step up here without a
 * fallback.
 */
const STATUS_WORDS = { accept: 'Approved', prepare: 'Prepared', dispatch: 'Delivery', complete: 'Completed' };

@Injectable({ providedIn: 'root' })
export class MigrosYemekAdapter extends PlatformAdapter {
  readonly platform = 'migrosyemek';

  protected readonly urls = {
    orders: environment.migrosyemek_get_orders_url,
    accept: environment.migrosyemek_accept_order_url,
    prepare: environment.migrosyemek_order_prepare_url,
    dispatch: environment.migrosyemek_order_shipped_url,
    complete: environment.migrosyemek_order_delivered_url,
    reject: environment.migrosyemek_order_rejected_url,
    openDesk: environment.migrosyemek_open_desk_url,
    rests: environment.migrosyemek_get_rests_url,
    reasons: environment.migrosyemek_cancel_options_url,
    setRestStatus: environment.migrosyemek_set_rest_status_url,
  };

  /** Older settings spell the platform's name in two words. */
  override isOn(): boolean {
    // Only a real `true` counts under the older key; the text 'true' does not.
    return super.isOn() || this.settings()['migros_yemek'] === true;
  }

  contexts(): readonly PlatformContext[] {
    const settings = this.settings();
    // The older key is read only when the newer one is null or undefined. An empty list under the
    // newer key still wins and gives no stores.
    const stores = settings['migrosyemek_rests'] ?? settings['migros_yemek_rests'];
    return this.branchesIn(stores, (entry) => ({
      remoteId: textIn(entry, 'store_id', 'remote_id', 'id'),
    })).filter(({ remoteId }) => remoteId);
  }

  protected readonly readOrder = readMigrosYemekOrder;
  protected override readonly readRest = readMigrosYemekRest;

  protected override readReason(record: ServerRecord): CancelReason {
    const text = textIn(record, 'text', 'name', 'description');
    return { id: textIn(record, 'id', 'cancelReasonId'), text };
  }

  protected advanceBody(order: OnlineOrder, step: OrderAdvance): object {
    return { ...reference(order), status: STATUS_WORDS[step] };
  }

  protected rejectBody(order: OnlineOrder, { id }: CancelReason): object {
    // Rejecting is no `OrderAdvance`, so its word stands here and not in `STATUS_WORDS`.
    return { ...reference(order), status: 'Rejected', reason_id: asNumber(id) };
  }

  protected deskBody({ raw }: OnlineOrder): object {
    return { migrosyemek_order: platformOrderIn(raw, 'migrosyemek') };
  }

  protected override restBody({ raw }: PlatformRestaurant): object {
    // `setRestStatus` spreads this over its own body, beside `remote_id` and the wanted state.
    return { warehouseId: raw['warehouseId'] };
  }
}

const reference = ({ notificationId, ref }: OnlineOrder): object => ({
  notification_id: notificationId,
  order_id: ref.orderId,
  remote_id: ref.remoteId,
});
