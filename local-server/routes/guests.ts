/*
 * Serves what guests send from their table: calls for staff, orders made by phone and the tickets
 * to print from them. The records stay in the business and are changed in place, so the lists
 * share one state. A guest order carries two separate marks: isRead is set by the feed, while
 * isSeen takes it off the notifications and turns its state in the feed from pending to preparing.
 * Printing depends on neither, but on claims.
 */
import type { Business, GuestOrder } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { claim, isClaimed, release, workOf } from '../claims.ts';
import { feedItem } from '../platforms/order-records.ts';
import type { Fields } from '../records.ts';

/**
 * Listing, claiming and releasing must name the same work, or a claimed order would still be
 * offered for printing.
 */
const QR_PRINT = 'qr print';

/** What guests ask from their table, and the feed of everything that arrived. */
export const guests: Routes<BusinessCall> = {
  'GET /tablino/qr_requests': ({ business }) => business.guestRequests.filter((request) => !request['read']),

  'POST /tablino/qr_requests/read': ({ business, body, announce }) => {
    markRead(business.guestRequests, [body['notification_id']], body['user_name']);
    announce('qr_request_read', { notification_id: body['notification_id'] });
    return {};
  },

  'GET /online-orders/notifications': ({ business, query }) => {
    const skip = Number(query['skip']) || 0;
    // A missing or zero limit becomes 40. With skip 40 and limit 20 the page runs from 40 up to,
    // but not including, 60.
    const end = skip + (Number(query['limit']) || 40);
    // These are copies, so the feed's extra id does not end up in the stored requests. That id is
    // what the read call sends back.
    const requests = business.guestRequests.map((request): Fields => ({
      ...request,
      id: request['notification_id'],
      read: request['read'] ?? false,
    }));
    const orders = [...business.platformOrders.map(feedItem), ...business.guestOrders.map(guestFeedItem)];
    // Times are compared as text, newest first, which follows real time only while all of them
    // share one sortable format such as ISO.
    const items = [...requests, ...orders].sort((a, b) =>
      String(b['created_at']).localeCompare(String(a['created_at'])),
    );
    // With end at 60, 61 items give has_more true and exactly 60 give false.
    return { items: items.slice(skip, end), has_more: items.length > end };
  },

  'POST /online-orders/read': ({ business, body, announce }) => {
    // Anything but a list marks nothing, yet the call still succeeds and is announced.
    const ids = Array.isArray(body['notification_ids']) ? body['notification_ids'] : [];
    // The ids may mix requests, platform orders and guest orders; each list picks out its own and
    // ignores the rest.
    markRead(business.guestRequests, ids, body['user_name']);
    for (const order of business.platformOrders) if (ids.includes(order.id)) order.isRead = true;
    for (const order of business.guestOrders) if (ids.includes(order.id)) order.isRead = true;
    announce('online_order_read', { notification_ids: ids });
    return {};
  },

  /** What guests and waiters have ordered by phone, and nobody has looked at yet; the newest first. */
  'GET /tablino/notifications': ({ business }) =>
    business.guestOrders
      .filter(({ isSeen }) => !isSeen)
      .map(notification)
      .toReversed(),

  'POST /tablino/notifications/mark_done': ({ business, body }) => {
    // An unknown id changes nothing and gets the same answer.
    const order = guestOrderOf(business, body['notification_id']);
    if (order) order.isSeen = true;
    return {};
  },

  'GET /qr_menu/pending_prints': ({ server, business }) => ({
    orders: business.guestOrders
      .filter(({ id }) => !isClaimed(server, business.claims.get(workOf(id, QR_PRINT))))
      .map(printJob),
  }),

  'POST /qr_menu/mark_printed': (call) => claim(call, QR_PRINT),
  'POST /qr_menu/release_printed': (call) => release(call, QR_PRINT),

  'POST /qr_menu/bill_printed': () => ({}),
};

/** What a till needs to print the tickets of an order. */
export const printJob = ({ id, items, desk, isWaiters, code }: GuestOrder): Fields => ({
  notification_id: id,
  items,
  desk_name: desk,
  order_source: isWaiters ? 'tablino' : 'qr_menu',
  order_no: code,
});

const guestOrderOf = (business: Business, id: unknown): GuestOrder | undefined =>
  business.guestOrders.find((order) => order.id === id);

function notification({
  id,
  isWaiters,
  deskId,
  desk,
  by,
  code,
  items,
  total,
  createdAt,
}: GuestOrder): Fields {
  // The same facts go under a different key depending on who ordered: tablino for waiters,
  // order_meta for guests.
  const about = { desk_id: deskId, desk_name: desk, user: { name: by } };
  return {
    _id: id,
    ...(isWaiters ? { type: 104, tablino: about } : { source: 'qr_menu', order_meta: about }),
    desk_id: deskId,
    desk,
    order_code: code,
    adisyon: { items, total_price: total, order_code: code },
    _created_at: createdAt,
    durum: 0,
  };
}

const guestFeedItem = (order: GuestOrder): Fields => ({
  id: order.id,
  kind: 'qr_order',
  platform: order.isWaiters ? 'tablino' : 'qr',
  code: order.code,
  desk: order.desk,
  desk_id: order.deskId,
  room: order.room,
  created_at: order.createdAt,
  amount: order.total,
  item_count: order.items.length,
  state: order.isSeen ? 'preparing' : 'pending',
  read: order.isRead,
});

/**
 * Reading a request again overwrites who read it and when. Ids must match in type too, as includes
 * does not convert them.
 */
function markRead(requests: Fields[], ids: unknown[], by: unknown): void {
  for (const request of requests)
    if (ids.includes(request['notification_id']))
      Object.assign(request, { read: true, read_by: by, read_at: new Date().toISOString() });
}
