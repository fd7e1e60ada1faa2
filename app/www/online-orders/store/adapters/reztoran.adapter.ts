/*
 * Serves a platform with a single account per restaurant, recognised by an email in the settings
 * or by its switch. The address alone tells the server which step an order takes, as the body is
 * the same for each. Without addresses for branches and reasons, the base reads no branches,
 * refuses to change their status and gets an empty list of reasons, so `BranchReading` falls back
 * to `usualReasons`.
 */
import { Injectable } from '@angular/core';
import { CancelReason, OnlineOrder } from '../../../checks/platforms/online-order';
import { PlatformContext } from '../../../checks/platforms/order-record';
import { readReztoranOrder } from '../../../checks/platforms/reztoran-order';
import { textOf } from '../../../core/records/server-record';
import { environment } from '../../../core/requests/environment';
import { PlatformAdapter } from './platform-adapter';

/** Its branches open and close at the platform alone, which takes any reason for a cancelled order. */
@Injectable({ providedIn: 'root' })
export class ReztoranAdapter extends PlatformAdapter {
  readonly platform = 'reztoran';

  protected readonly urls = {
    orders: environment.reztoran_orders_url,
    accept: environment.reztoran_accept_order_url,
    prepare: environment.reztoran_prepare_order_url,
    dispatch: environment.reztoran_handover_order_url,
    complete: environment.reztoran_deliver_order_url,
    reject: environment.reztoran_reject_order_url,
    openDesk: environment.reztoran_open_desk_url,
  };

  /**
   * `rejectBody` sends the text and not the id, so rewording an entry changes what the server is
   * told.
   */
  override readonly usualReasons: readonly CancelReason[] = [
    { id: 'stok', text: 'Ürün tükendi' },
    { id: 'yogunluk', text: 'Yoğunluk nedeniyle hazırlanamıyor' },
    { id: 'kapali', text: 'Restoran kapalı' },
    { id: 'adres', text: 'Adres teslimat alanı dışında' },
    { id: 'diger', text: 'Restoran tarafından iptal edildi' },
  ];

  override isOn(): boolean {
    // Compared as lower-case text, so 'True' and 'TRUE' switch it on too.
    return textOf(this.settings()['reztoran_entegrasyon']).toLowerCase() === 'true';
  }

  contexts(): readonly PlatformContext[] {
    // May stay empty while the switch is on: the branch is still listed, and `query` does not need
    // it. With an email and the switch off it is listed as well, so that orders still open there
    // can be followed.
    const remoteId = textOf(this.settings()['reztoran_email']);
    const restId = this.storage.getRestId();
    // Whoever has never sold there has no account.
    if (!restId || !(remoteId || this.isOn())) return [];
    return [{ restId, remoteId, chainId: '', restName: textOf(this.storage.getRest()?.name) }];
  }

  protected override query({ restId }: PlatformContext): Record<string, string> {
    return { rest_id: restId };
  }

  protected readonly readOrder = readReztoranOrder;

  protected advanceBody(order: OnlineOrder): object {
    return this.reference(order);
  }

  protected rejectBody(order: OnlineOrder, { text }: CancelReason): object {
    return { ...this.reference(order), reason: text };
  }

  protected deskBody(): object {
    const user = this.storage.getUser();
    // `||` passes over an empty name too, so the desk is given the name, else the email, else the
    // fixed word.
    return { user: { name: textOf(user?.['name']) || user?.email || 'Reztoran' } };
  }

  private reference({ restId, notificationId, ref }: OnlineOrder): object {
    // The order's own restaurant goes first; the one in storage serves only when the order names
    // none.
    const rest_id = restId || this.storage.getRestId();
    return { rest_id, notification_id: notificationId, order_id: ref.orderId };
  }
}
