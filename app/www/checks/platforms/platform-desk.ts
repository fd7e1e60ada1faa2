import { ServerRecord, amountOf, isSet, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { PAYMENT_METHODS } from '../payment-methods';
import type { DeskOrder } from './desk-order';
import type { OrderMoney } from './order-money';

/** Whose order a desk holds, in the order in which a desk's marks are believed. */
const PLATFORMS = ['deliveryhero', 'trendyol', 'getir', 'migrosyemek', 'fuudy', 'reztoran'] as const;
export type OnlinePlatform = (typeof PLATFORMS)[number];

/** Other names under which they stand in settings and on desks. */
const ALIASES: Readonly<Record<string, OnlinePlatform>> = {
  yemeksepeti: 'deliveryhero',
  trendyolyemek: 'trendyol',
  reztoranentegrasyon: 'reztoran',
};

/** The marks of a desk, and whose order each means. */
const MARKS: readonly (readonly [field: string, platform: OnlinePlatform])[] = [
  ...PLATFORMS.map((platform) => [`is_${platform}`, platform] as const),
  ['is_yemeksepeti', 'deliveryhero'],
];

const LABELS: Readonly<Record<OnlinePlatform, string>> = {
  deliveryhero: 'Yemeksepeti',
  trendyol: 'Uber Eats Trendyol Go',
  getir: 'Getir',
  migrosyemek: 'Migros Yemek',
  fuudy: 'Fuudy',
  reztoran: 'Reztoran',
};

export const deskPlatformLabel = (platform: OnlinePlatform): string => LABELS[platform];

export function platformKeyOf(name: unknown): OnlinePlatform | null {
  const key = textOf(name)
    .toLowerCase()
    .replace(/[\s_-]/g, '');
  return PLATFORMS.find((platform) => platform === key) ?? ALIASES[key] ?? null;
}

/** Ordered from outside, by a platform or by a guest's phone. */
export const isOnlineOrderDesk = (desk: ServerRecord): boolean =>
  ['notification_id', 'is_online', 'online_platform', ...MARKS.map(([field]) => field)].some((field) =>
    isSet(desk[field]),
  );

/** Under this name a desk has the order that its platform tells of, once the till knows it. */
export const DESK_ORDER = 'known_order';

const orderOn = (desk: ServerRecord): DeskOrder | null => (desk[DESK_ORDER] as DeskOrder | undefined) ?? null;

export const deskOnlinePlatform = (desk: ServerRecord): OnlinePlatform | null =>
  orderOn(desk)?.platform ??
  platformKeyOf(desk['online_platform']) ??
  MARKS.find(([field]) => isSet(desk[field]))?.[1] ??
  null;

/** Food that a platform has sold. Reservations come with a platform too, but their guests order here. */
export function isPlatformOrderDesk(desk: ServerRecord): boolean {
  const platform = deskOnlinePlatform(desk);
  return platform !== null && platform !== 'reztoran';
}

/** Whoever has ordered from a platform eats at home. */
export const isEatenElsewhere = (desk: ServerRecord): boolean => !!orderOn(desk) || isPlatformOrderDesk(desk);

/** What is known of the money for a platform's order on a desk; null for other desks. */
export const orderMoneyOn = (desk: ServerRecord): OrderMoney | null =>
  deskOnlinePlatform(desk) && (orderOn(desk) ?? moneyInRecord(desk));

/** The guest has paid the platform, which pays the business later. */
export const isDeskPaidOnline = (desk: ServerRecord): boolean => !!orderMoneyOn(desk)?.isPaidOnline;

/** The platform's own courier brings the food, and takes the money where any is left to take. */
export const isPlatformCourierDesk = (desk: ServerRecord): boolean => !!orderMoneyOn(desk)?.isPlatformCourier;

/** What the table's own record says, while the platform's orders can't be read. */
function moneyInRecord(desk: ServerRecord): OrderMoney {
  const [hero, trendyol, migros, fuudy] = (['deliveryhero', 'trendyol', 'migrosyemek', 'fuudy'] as const).map(
    (platform) => orderIn(desk, platform),
  );
  const price = within(hero, 'price');
  const reztoran = reztoranPayment(desk);
  const net = numberOf(price?.['totalNet']);
  const toCollect = numberOf(reztoran?.['kapida_alinacak'] ?? price?.['collectFromCustomer']);
  const word = (value: unknown) => textOf(value).toUpperCase();
  const how = word(within(trendyol, 'payment')?.['paymentType']) || word(within(hero, 'payment')?.['status']);
  const method = PAYMENT_METHODS[getOnlineOrderPaymentMethodIndex(desk) ?? -1];
  const isSaidPaid = how ? !['PAY_WITH_ON_DELIVERY', 'PENDING'].includes(how) : !!method?.online;
  return {
    // Somebody may have paid a part online.
    isPaidOnline: toCollect === null || how === 'PAID' ? isSaidPaid : toCollect <= 0,
    isPlatformCourier:
      word(trendyol?.['deliveryType']) === 'GO' ||
      word(within(hero, 'delivery')?.['riderPickupTime']) !== '' ||
      word(migros?.['deliveryProvider']) === 'MIGROS' ||
      word(fuudy?.['courier_type']) === 'FUUDY',
    total: reztoran
      ? reztoranOnlinePaid(desk) + amountOf(toCollect)
      : net && net - amountOf(price?.['discountAmountTotal']),
    toCollect,
    deliveryFee: amountOf(price?.['deliveryFee']),
  };
}

/** Reservations have no sums in it. */
function reztoranPayment(desk: ServerRecord): ServerRecord | null {
  const payments = [within(desk, 'reztoran_odeme'), within(desk, 'adisyon', 'reztoran_odeme')];
  const hasSum = (one: ServerRecord | null) =>
    amountOf(one?.['online_odenen']) > 0 || amountOf(one?.['kapida_alinacak']) > 0;
  return (isSet(desk['is_reztoran']) && payments.find(hasSum)) || null;
}

/** What a guest of Reztoran has paid there, as the table tells it. */
export const reztoranOnlinePaid = (desk: ServerRecord): number =>
  amountOf(reztoranPayment(desk)?.['online_odenen']);

/** How the guest has paid or wants to pay, as the platform says; null when it does not. */
export const getOnlineOrderPaymentMethodIndex = (desk: ServerRecord): number | null =>
  orderOn(desk)?.methodIndex ?? ofPlatformOrder(desk, 'payment_method_index');

/** What the platform has taken off its order by itself; null when it does not say. */
export function platformOwnDiscount(desk: ServerRecord): number | null {
  const order = orderOn(desk);
  // Some platforms tell it on the table only.
  return order?.discount || (ofPlatformOrder(desk, 'discount') ?? order?.discount ?? null);
}

/** The platform sold the line, so only the platform can change it. */
export const isLockedPlatformItem = (desk: ServerRecord, line: ServerRecord): boolean =>
  isPlatformOrderDesk(desk) && isPlatformProduct(line);

export const isPlatformProduct = (line: ServerRecord): boolean =>
  PLATFORMS.some((platform) => isSet(line[`${platform}_product`]));

function ofPlatformOrder(desk: ServerRecord, field: string): number | null {
  const values = PLATFORMS.map((platform) => numberOf(orderIn(desk, platform)?.[field]));
  return values.find((value) => value !== null) ?? null;
}

/** The platform's own order, wherever the server has put it. */
const orderIn = (desk: ServerRecord, platform: OnlinePlatform): ServerRecord | null =>
  within(desk, platform) ??
  within(desk, `${platform}_order`) ??
  within(desk, 'notification', platform) ??
  within(desk, 'adisyon', platform);

const within = (record: ServerRecord | null, ...path: string[]): ServerRecord | null =>
  path.reduce((inner, field) => recordOf(inner?.[field]), record);
