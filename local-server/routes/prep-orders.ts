/*
 * Serves the kitchen screen from `business.prepOrders`: one call lists the orders, the others look
 * one up by the id in the path and mark it ready, take it off or show its bill. Marking and
 * removing change the shared order in place and then announce the room, so that screens know to
 * read the list again.
 */
import type { BusinessCall, Routes } from '../calls.ts';
import { listAnswer, listOrders, recordOfOrder, type PrepOrder } from '../prep-queue.ts';
import { Refusal } from '../refusal.ts';

/** The kitchen's queue of a direct sale. */
export const prepOrders: Routes<BusinessCall> = {
  'GET /order/prep_orders': ({ business, query }) => {
    // Without `saloon_ids` the lookup below yields undefined and `?? true` keeps the orders of all
    // rooms.
    const saloons = query['saloon_ids']?.split(',');
    const orders = listOrders(business, query['include_cleared'] === '1');
    return listAnswer(
      business,
      orders.filter(({ desk }) => saloons?.includes(desk.room_id) ?? true),
    );
  },

  'PATCH /order/prep_orders/:order/ready': (call) => {
    const { business, body } = call;
    const order = orderOf(call);
    // Only a real `true` counts; any other value takes the readiness back, time and name with it.
    const isReady = body['hazir'] === true;
    order.readyAt = isReady ? Date.now() : undefined;
    order.readyBy = isReady ? body['hazir_by'] : undefined;
    call.announce('order_screen_update', { saloon_id: order.desk.room_id });
    return { order: recordOfOrder(business, order) };
  },

  'PATCH /order/prep_orders/:order/remove': (call) => {
    const order = orderOf(call);
    // The order stays in the array and is merely flagged, so its id can still be found.
    order.removed = true;
    call.announce('order_screen_update', { saloon_id: order.desk.room_id });
    return {};
  },

  'GET /order/prep_orders/:order/bill': (call) => {
    const { desk, check } = orderOf(call);
    // The order's own check is written over the desk's `adisyon`, as the desk may hold another by
    // now.
    return { ...desk, adisyon: check, total_price: check.total_price };
  },
};

function orderOf({ business, path }: BusinessCall): PrepOrder {
  const order = business.prepOrders.find(({ _id }) => _id === path['order']);
  if (!order) throw new Refusal('order not found');
  return order;
}
