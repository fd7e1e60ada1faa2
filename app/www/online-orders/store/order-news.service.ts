/*
 * Turns two kinds of server notice about platform orders into a refreshed order list, a warning
 * toast and, where the notice asks for it, a run of the desk cancellation. Both entry points do
 * nothing for a platform that is not active. After a cancellation the toast comes first and the
 * list is refreshed next; the table comes last.
 */
import { Injectable, inject } from '@angular/core';
import { OnlineOrderStatus } from '../../checks/platforms/online-order';
import { OrderPlatform } from '../../checks/platforms/platforms';
import { Translations } from '../../core/languages/translations';
import { isSet, recordOf, textOf } from '../../core/records/server-record';
import { Toasts } from '../../core/toasts/toasts';
import { DeskCancel } from './desk-cancel.service';
import { OnlineOrdersService } from './online-orders.service';

/** Somebody may have to tell the kitchen. */
const CANCELLED_MS = 10_000;

/** What the server tells of the platforms' orders. */
@Injectable({ providedIn: 'root' })
export class OrderNews {
  private readonly orders = inject(OnlineOrdersService);
  private readonly deskCancel = inject(DeskCancel);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  changed(platform: OrderPlatform): void {
    if (this.orders.isPlatformActive(platform)) this.orders.refresh(platform);
  }

  /** The platform or its guest has cancelled an order. */
  async cancelled(platform: OrderPlatform, value: unknown): Promise<void> {
    if (!this.orders.isPlatformActive(platform)) return;
    // A value that yields no record becomes an empty one, so reading its fields cannot throw.
    const notice = recordOf(value) ?? {};
    const [notificationId, code, reason] = ['notification_id', 'code', 'reason'].map((name) =>
      textOf(notice[name]),
    );
    // Looked up before the refresh below, so the status is the one this till held when the notice
    // came.
    const known = this.orders.orders().find((order) => order.notificationId === notificationId);
    // Whoever has rejected it here knows.
    if (known?.status !== OnlineOrderStatus.cancelled) {
      const key = `NOTIFICATIONS.GLOBAL_SOCKET.ORDER_CANCELLED${code ? '_CODE' : ''}`;
      const description = reason || undefined;
      this.toasts.warning(this.translations.text(key, { code }), { description, duration: CANCELLED_MS });
    }
    this.orders.refresh(platform);
    if (!notificationId || !isSet(notice['needs_inventory_choice'])) return;
    // The first refresh ran before the table was dealt with, so a successful run needs another.
    if (await this.deskCancel.run({ notificationId, platform }, reason!)) this.orders.refresh(platform);
  }
}
