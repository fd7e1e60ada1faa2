import type { Business } from './business.ts';
import { newId } from './ids.ts';
import { isOf } from './receipts.ts';
import type { Check, Desk, Fields, Line } from './records.ts';

/** What the kitchen makes for one check of a direct sale. The sale itself is somewhere else. */
export interface PrepOrder {
  _id: string;
  desk: Pick<Desk, '_id' | 'name' | 'room_id'>;
  check: Check;
  lines: Line[];
  createdAt: number;
  readyAt?: number;
  readyBy?: unknown;
  removed?: boolean;
}

const LOOKBACK_HOURS = 2;

export interface BoardSettings {
  isOn: boolean;
  isDirectSale: boolean;
  autoClearMin: number;
  saloonIds: string[];
}

export function boardSettings({ rest: { settings } }: Business): BoardSettings {
  const config = (settings['order_screen'] ?? {}) as Fields;
  const isOn = [true, 1, '1'].includes(settings['siparis_ekrani'] as never);
  return {
    isOn,
    isDirectSale: isOn && config['dogrudan_satis'] === true,
    autoClearMin: Number(config['auto_clear_min']) || 3,
    saloonIds: (config['saloon_ids'] ?? []) as string[],
  };
}

/** One entry a check: what is ordered after the first part was ready is made next, under the same number. */
export function queueOrder(business: Business, desk: Desk, check: Check, lines: Line[]): void {
  // What a platform has sold leaves with a courier: nobody waits for it here.
  if (!boardSettings(business).isDirectSale || desk['online_platform']) return;
  const dishes = lines.filter((line) => !line.cizgi);
  const known = business.prepOrders.find((order) => order.check === check);
  if (known && !known.readyAt && !known.removed) {
    known.lines.push(...dishes);
    return;
  }
  const order = known ?? {
    _id: newId(),
    desk: { _id: desk._id, name: desk.name, room_id: desk.room_id },
    check,
  };
  if (known) business.prepOrders.splice(business.prepOrders.indexOf(known), 1);
  business.prepOrders.push({
    ...order,
    lines: dishes,
    createdAt: Date.now(),
    readyAt: undefined,
    removed: false,
  });
}

/**
 * The orders that the kitchen sees, oldest first. The boards show only those of their rooms, where any are chosen, and no
 * longer those that were ready for long enough.
 */
export function listOrders(business: Business, forKitchen: boolean): PrepOrder[] {
  const oldest = Date.now() - LOOKBACK_HOURS * 60 * 60_000;
  business.prepOrders = business.prepOrders.filter(({ createdAt }) => createdAt > oldest);
  const orders = business.prepOrders.filter((order) => !order.removed && linesOf(order).length > 0);
  if (forKitchen) return orders;
  const { saloonIds } = boardSettings(business);
  return orders.filter(
    (order) =>
      clearsIn(business, order) !== 0 && (!saloonIds.length || saloonIds.includes(order.desk.room_id)),
  );
}

export function recordOfOrder(business: Business, order: PrepOrder): Fields {
  const { desk, check, readyAt } = order;
  return {
    _id: order._id,
    desk_id: desk._id,
    desk_name: desk.name,
    saloon_id: desk.room_id,
    saloon_name: business.saloons.find(({ _id }) => _id === desk.room_id)?.name,
    label: labelOf(check),
    adisyon_number: check.number,
    items: linesOf(order).map(({ name, count, price, note, unique_id, _id }) => ({
      name,
      count,
      price,
      note,
      iid: unique_id,
      id: _id,
    })),
    total_price: check.total_price,
    ready: readyAt !== undefined,
    paid: business.receipts.some((receipt) => receipt.kind === 'all' && isOf(check)(receipt)),
    created_at: new Date(order.createdAt).toISOString(),
    hazir_at: readyAt && new Date(readyAt).toISOString(),
    hazir_by: order.readyBy,
    ready_age_seconds: secondsSince(readyAt),
    auto_clear_in_seconds: clearsIn(business, order),
  };
}

export const listAnswer = (business: Business, orders: PrepOrder[]): Fields => {
  const { autoClearMin, isDirectSale } = boardSettings(business);
  return {
    orders: orders.map((order) => recordOfOrder(business, order)),
    auto_clear_min: autoClearMin,
    dogrudan_satis: isDirectSale,
    lookback_hours: LOOKBACK_HOURS,
  };
};

/** What guests look for. */
export const labelOf = (check: Check): string => String(check['order_code'] ?? check.number);

export const secondsSince = (moment?: number): number | null =>
  moment === undefined ? null : Math.floor((Date.now() - moment) / 1000);

/** Seconds until a ready order leaves the board. */
function clearsIn(business: Business, { readyAt }: PrepOrder): number | null {
  if (readyAt === undefined) return null;
  return Math.max(0, boardSettings(business).autoClearMin * 60 - secondsSince(readyAt)!);
}

const linesOf = ({ lines }: PrepOrder): Line[] => lines.filter((line) => !line.canceled && !line['deleted']);
