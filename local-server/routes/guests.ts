import type { BusinessCall, Routes } from '../calls.ts';
import { feedItem } from '../platforms/order-records.ts';
import type { Fields } from '../records.ts';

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
    const end = skip + (Number(query['limit']) || 40);
    const requests = business.guestRequests.map((request): Fields => ({
      ...request,
      id: request['notification_id'],
      read: request['read'] ?? false,
    }));
    const items = [...requests, ...business.platformOrders.map(feedItem)].sort((a, b) =>
      String(b['created_at']).localeCompare(String(a['created_at'])),
    );
    return { items: items.slice(skip, end), has_more: items.length > end };
  },

  'POST /online-orders/read': ({ business, body, announce }) => {
    const ids = Array.isArray(body['notification_ids']) ? body['notification_ids'] : [];
    markRead(business.guestRequests, ids, body['user_name']);
    for (const order of business.platformOrders) if (ids.includes(order.id)) order.isRead = true;
    announce('online_order_read', { notification_ids: ids });
    return {};
  },
};

function markRead(requests: Fields[], ids: unknown[], by: unknown): void {
  for (const request of requests)
    if (ids.includes(request['notification_id']))
      Object.assign(request, { read: true, read_by: by, read_at: new Date().toISOString() });
}
