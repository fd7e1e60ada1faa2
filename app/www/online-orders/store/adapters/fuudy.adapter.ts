/*
 * Turns the business's settings into at most one branch on the platform, and orders into the
 * bodies that the base class sends. The base picks the address, calls `advanceBody`, `rejectBody`
 * or `deskBody` and puts or posts the result. With no `prepare` address, `canPrepare` is false and
 * `advance` refuses that step before a body is built.
 */
import { Injectable } from '@angular/core';
import { readFuudyOrder, readFuudyRest } from '../../../checks/platforms/fuudy-order';
import { CancelReason, OnlineOrder } from '../../../checks/platforms/online-order';
import { PlatformContext, platformOrderIn, textIn } from '../../../checks/platforms/order-record';
import { ServerRecord, listOf, recordOf, textOf } from '../../../core/records/server-record';
import { environment } from '../../../core/requests/environment';
import { OrderAdvance, PlatformAdapter, asNumber } from './platform-adapter';
import { preparationMinutes } from '../../../checks/platforms/preparation-minutes';

/** A business has one account there, and its orders are never "ready": they leave. */
@Injectable({ providedIn: 'root' })
export class FuudyAdapter extends PlatformAdapter {
  readonly platform = 'fuudy';

  protected readonly urls = {
    orders: environment.fuudy_get_orders_url,
    accept: environment.fuudy_accept_order_url,
    dispatch: environment.fuudy_order_ontheway_url,
    complete: environment.fuudy_order_complete_url,
    reject: environment.fuudy_order_rejected_url,
    openDesk: environment.fuudy_open_desk_url,
    rests: environment.fuudy_get_rests_url,
    reasons: environment.fuudy_cancel_options_url,
    setRestStatus: environment.fuudy_set_rest_status_url,
  };

  contexts(): readonly PlatformContext[] {
    const accounts = listOf(this.settings()['fuudy_rests']).map((value) => recordOf(value) ?? {});
    // Both keys must be filled. With a first entry that has one key and a second that has both,
    // the second is taken; if none has both, the first stands in, and an empty list gives no
    // branch.
    const isWhole = (one: ServerRecord) => textOf(one['app_secret_key']) && textOf(one['rest_secret_key']);
    const account = accounts.find(isWhole) ?? accounts[0];
    return this.branchesIn(account ? [account] : [], (entry) => ({
      remoteId: textIn(entry, 'remote_id', 'id'),
    }));
  }

  /**
   * Leaves out the `remote_id` that the base would send: the restaurant alone names the account.
   */
  protected override query({ restId }: PlatformContext): Record<string, string> {
    return { rest_id: restId };
  }

  protected readonly readOrder = readFuudyOrder;
  protected override readonly readRest = readFuudyRest;

  protected override readReason(record: ServerRecord): CancelReason {
    return { id: textIn(record, 'id', 'reason_id'), text: textIn(record, 'text', 'name', 'reason') };
  }

  protected advanceBody(order: OnlineOrder, step: OrderAdvance): object {
    const minutes = preparationMinutes(this.settings()['fuudy_hazirlanma_dakika']);
    // Spreading `false` adds nothing, so dispatch and complete carry the two ids alone.
    return { ...reference(order), ...(step === 'accept' && { preparing_time: minutes }) };
  }

  protected rejectBody(order: OnlineOrder, { id }: CancelReason): object {
    // '12' goes out as 12, while an id that is no number stays text.
    return { ...reference(order), reason_id: asNumber(id) };
  }

  protected deskBody({ raw }: OnlineOrder): object {
    return { fuudy_order: platformOrderIn(raw, 'fuudy') };
  }
}

const reference = ({ notificationId, ref }: OnlineOrder): object => ({
  notification_id: notificationId,
  order_id: ref.orderId,
});
