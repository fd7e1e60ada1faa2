/*
 * Hands what the server announces about guests and waiters to the stores that act on it. Each
 * handler imports its store only when its event comes, gets it from the injector and passes the
 * payload on, so importing this table loads none of them. Payloads arrive unchecked, which is why
 * ids are read through the record helpers.
 */
import { Injector } from '@angular/core';
import { ServerEventTable } from '../../core/channels/server-events';
import { numberOf, recordOf, textOf } from '../../core/records/server-record';

/** What guests do at their tables, and waiters with the waiter app. */
export const guestEvents: ServerEventTable = {
  qr_request: async (request, injector) => (await loadRequests(injector)).receive(request),
  qr_payment_received: async (notice, injector) => (await loadRequests(injector)).paymentReceived(notice),
  qr_request_read: async (notice, injector) => {
    const id = textOf(recordOf(notice)?.['notification_id']);
    (await loadRequests(injector)).removeLocal(id);
    (await loadFeed(injector)).markLocal([id]);
  },
  online_order_read: async (notice, injector) => {
    const ids = recordOf(notice)?.['notification_ids'];
    if (Array.isArray(ids)) (await loadFeed(injector)).markLocal(ids.map(textOf));
  },
  // Printing and the reload of the list are started without waiting for their end, so neither
  // holds up the feed, which hears of the order last.
  qr_order_print: async (job, injector) => {
    const { GuestPrinting } = await import('../automations/guest-printing');
    void injector.get(GuestPrinting).orderArrived(job);
    void (await loadOrders(injector)).load();
    (await loadFeed(injector)).orderArrived(textOf(recordOf(job)?.['notification_id']));
  },
  tablino_print_adisyon: async (job, injector) => {
    const { GuestBills } = await import('../automations/guest-bills');
    await injector.get(GuestBills).printCheck(job);
  },
  qr_bill_print: async (job, injector) => {
    const { GuestBills } = await import('../automations/guest-bills');
    await injector.get(GuestBills).printBill(job);
  },
};

/** A desk that was closed takes along what its guests had asked for and ordered. */
export async function guestsDeskChanged(notice: unknown, injector: Injector): Promise<void> {
  const { DeskStatus, deskIdOf } = await import('../../checks/desk');
  const status = numberOf(recordOf(notice)?.['status']);
  // A notice without a status goes on as if the desk were free; only a known other status ends
  // here. `GuestOrders` reads the table itself before it drops an order.
  if (status !== null && status !== DeskStatus.free) return;
  const deskId = deskIdOf(notice);
  (await loadRequests(injector)).deskChanged(deskId);
  void (await loadOrders(injector)).deskChanged(deskId);
}

const loadRequests = async (injector: Injector) =>
  injector.get((await import('./guest-requests')).GuestRequests);

const loadOrders = async (injector: Injector) => injector.get((await import('./guest-orders')).GuestOrders);

const loadFeed = async (injector: Injector) =>
  injector.get((await import('../inbox/notification-feed')).NotificationFeed);
