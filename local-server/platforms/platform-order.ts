import { deskOf, freeDesk, type Business } from '../business.ts';
import { cents } from '../checks.ts';
import { newId } from '../ids.ts';
import { addLines } from '../open-check.ts';
import { linesOf, servedOf, type Ordered } from '../ordered-lines.ts';
import type { Desk, Fields, Line } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { takeDiscounts } from '../routes/discounts.ts';
import { orderRecord } from './order-records.ts';
import { connectedBranch, platforms, type Platform } from './platforms.ts';

/** An order as the hungry city placed it; each platform tells it in its own words. */
export interface PlatformOrder {
  /** The server's. */
  readonly id: string;
  readonly platform: Platform;
  /** The platform's. */
  readonly number: string;
  /** Of the branch on the platform. */
  readonly remoteId: string;
  readonly guest: string;
  readonly phone: string;
  readonly note: string;
  readonly lines: Line[];
  readonly total: number;
  /** What the business bears of it. */
  readonly discount: number;
  readonly deliveryFee: number;
  /** What the platform says is left for the door, where it says that. */
  readonly toCollect: unknown;
  /** There is nothing to collect. */
  readonly isPaid: boolean;
  readonly method: number;
  readonly isPlatformCourier: boolean;
  readonly createdAt: string;
  readonly expiresAt: string;
  /** When a pre-order is wanted. */
  readonly scheduledAt: string;
  /** -1 cancelled, 0 waits, 1 accepted, 2 on the way, 3 delivered. */
  status: number;
  isReady: boolean;
  acceptedAt: string;
  deskId: string;
  cancelReason: string;
  isRead: boolean;
}

const guests = ['Zeynep Kaya', 'Emre Şahin', 'Ayşe Demir', 'Can Öztürk', 'Selin Arslan', 'Mert Doğan'];
const menus: Ordered[][] = [
  [
    [2, 'Adana Kebap'],
    [2, 'Ayran'],
  ],
  [
    [1, 'Kaşarlı Pide'],
    [1, 'Mercimek Çorbası', { note: 'Limon lütfen' }],
  ],
  [
    [3, 'Lahmacun', { answers: ['Acılı'] }],
    [1, 'Kola'],
    [1, 'Künefe'],
  ],
];

/**
 * Somebody orders. Everything has a value unless `wishes` says otherwise: `order`, `guest`, `note`, `discount`,
 * `deliveryFee`, `method` for a payment at the door, `toCollect` when a part was paid online, `courier` "platform",
 * `scheduledAt`, `expiresInSeconds`, `branch`.
 */
export function placeOrder(business: Business, platform: Platform, wishes: Fields): PlatformOrder {
  const place = business.platformOrders.length;
  const ordered = (wishes['order'] as Ordered[]) ?? servedOf(menus[place % menus.length]!, business.menus);
  const lines = ordered
    .flatMap((one) => linesOf(one, business.menus, newId()))
    .map((line) => ({
      ...line,
      // Reztoran's dishes look like all others.
      ...(platform !== 'reztoran' && { [`${platform}_product`]: true }),
      total_price: cents(line.price * line.count),
    }));
  const total = cents(lines.reduce((sum, line) => sum + line.total_price, 0));
  const [discount, deliveryFee] = ['discount', 'deliveryFee'].map((wish) => Number(wishes[wish]) || 0) as [
    number,
    number,
  ];
  const isPaid = wishes['method'] === undefined;
  const expiresIn = Number(wishes['expiresInSeconds'] ?? 600) * 1000;
  const order: PlatformOrder = {
    id: newId(),
    platform,
    number: String(730_519 + place),
    remoteId: String(wishes['branch'] ?? connectedBranch(business, platform)),
    guest: String(wishes['guest'] ?? guests[place % guests.length]),
    phone: '5321112233',
    note: String(wishes['note'] ?? ''),
    lines,
    total,
    discount,
    deliveryFee,
    toCollect: 'toCollect' in wishes ? wishes['toCollect'] : isPaid ? 0 : total - discount + deliveryFee,
    isPaid,
    method: Number(wishes['method'] ?? platforms[platform].ownPayment),
    isPlatformCourier: wishes['courier'] === 'platform',
    createdAt: String(wishes['createdAt'] ?? new Date().toISOString()),
    expiresAt: new Date(Date.now() + expiresIn).toISOString(),
    scheduledAt: String(wishes['scheduledAt'] ?? ''),
    status: 0,
    isReady: false,
    acceptedAt: '',
    deskId: '',
    cancelReason: '',
    isRead: false,
  };
  business.platformOrders.push(order);
  return order;
}

/** What staff, or the platform itself, can do with an order. */
export type Step = 'accept' | 'prepare' | 'dispatch' | 'complete' | 'reject';

export function takeStep(order: PlatformOrder, step: Step, reason = ''): void {
  const { status, isReady } = order;
  const may = {
    accept: status === 0,
    prepare: status === 1 && !isReady && platforms[order.platform].hasReadyStep,
    dispatch: status === 1,
    complete: status === 1 || status === 2,
    reject: status >= 0 && status < 3,
  };
  if (!may[step]) throw new Refusal('Sipariş bu işlem için uygun durumda değil.');
  if (step === 'prepare') order.isReady = true;
  else order.status = { accept: 1, dispatch: 2, complete: 3, reject: -1 }[step];
  if (step === 'accept') order.acceptedAt = new Date().toISOString();
  if (step === 'reject') order.cancelReason = reason;
}

/** Finished orders stay in the lists for a while; pre-orders until then after they are wanted. */
const LISTED_MS = 12 * 60 * 60_000;

export function isListed({ createdAt, acceptedAt, scheduledAt }: PlatformOrder): boolean {
  const since = Date.parse(acceptedAt || createdAt);
  return Date.now() - Math.max(since, Date.parse(scheduledAt) || since) < LISTED_MS;
}

export function platformOrderOf(business: Business, id: unknown): PlatformOrder {
  const order = business.platformOrders.find((one) => one.id === id);
  if (!order) throw new Refusal('Sipariş bulunamadı.');
  return order;
}

/** The table that holds the order; the first to ask for it has it made. */
export function deskOfOrder(business: Business, order: PlatformOrder): Desk {
  if (order.deskId) return deskOf(business, order.deskId);
  const room = business.saloons.find(({ type }) => type === order.platform) ?? business.saloons[0]!;
  const { label } = platforms[order.platform];
  const desk = freeDesk(newId(), `${label} ${order.number}`, business.rest._id, room._id);
  const record = orderRecord(order, business.rest._id);
  Object.assign(desk, {
    temp: true,
    online_platform: order.platform,
    notification_id: order.id,
    [order.platform]: {
      ...(record[order.platform] as Fields),
      payment_method_index: order.method,
      discount: order.discount,
    },
    ...(order.platform === 'reztoran' && {
      is_reztoran: true,
      reztoran_odeme: {
        online_odenen: cents(order.total - Number(order.toCollect)),
        kapida_alinacak: order.toCollect,
      },
    }),
  });
  room.desks.push(desk);
  addLines(business, desk, structuredClone(order.lines), { name: order.platform });
  const { discount, platform: why } = order;
  // Reservations come from a platform too, and their guests order here.
  if (why !== 'reztoran') desk.adisyon!.platform_discount = discount;
  if (discount) takeDiscounts(desk.adisyon!, { discount: { type: 'amount', amount: discount, why } });
  order.deskId = desk._id;
  return desk;
}
