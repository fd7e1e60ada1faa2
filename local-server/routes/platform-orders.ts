import { freeDesk } from '../business.ts';
import type { Call, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import { addLines } from '../open-check.ts';
import { linesOf, type Ordered } from '../ordered-lines.ts';
import type { Fields } from '../records.ts';
import { takeDiscounts } from './discounts.ts';

const paidThere: Fields = {
  deliveryhero: 11,
  trendyol: 26,
  getir: 22,
  fuudy: 28,
  migrosyemek: 37,
  reztoran: 14,
};

export const platformOrders: Routes<Call> = {
  /**
   * Somebody orders at a delivery platform, and has paid there unless `method` says how she wants to pay at the door.
   * `discount` is what the platform takes off.
   */
  'POST /__local/platforms/order': ({ server, body }) => {
    const platform = String(body['platform'] ?? 'trendyol');
    const [business] = server.state.businesses;
    const [room] = business!.saloons;
    const number = business!.checkNumber + 1;
    const desk = freeDesk(newId(), `Paket ${number}`, business!.rest._id, room!._id);
    const discount = Number(body['discount']) || 0;
    const order = { payment_method_index: body['method'] ?? paidThere[platform], discount };
    Object.assign(desk, { temp: true, online_platform: platform, [platform]: order });
    room!.desks.push(desk);
    const ordered = (body['order'] ?? [[2, 'Adana Kebap']]) as Ordered[];
    const lines = ordered.flatMap((one) => linesOf(one, business!.menus, newId()));
    addLines(
      business!,
      desk,
      lines.map((line) => ({ ...line, [`${platform}_product`]: true })),
      { name: platform },
    );
    if (discount)
      takeDiscounts(desk.adisyon!, { discount: { type: 'amount', amount: discount, why: platform } });
    server.channel.emit('desk_update', { desk_id: desk._id, saloon_id: room!._id }, business!.rest._id);
    return desk;
  },
};
