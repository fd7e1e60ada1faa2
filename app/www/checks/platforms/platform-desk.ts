import { ServerRecord, amountOf, isSet, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { PAYMENT_METHODS } from '../payment-methods';
import type { DeskOrder } from './desk-order';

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

/** The guest has paid the platform, which pays the business later. */
export function isDeskPaidOnline(desk: ServerRecord): boolean {
  const order = orderOn(desk);
  if (order) return order.isPaidOnline;
  const word =
    textOf(within(desk, 'trendyol', 'payment')?.['paymentType']) ||
    textOf(within(desk, 'deliveryhero', 'payment')?.['status']);
  if (word) return word !== 'PAY_WITH_ON_DELIVERY' && word.toLowerCase() !== 'pending';
  const method = getOnlineOrderPaymentMethodIndex(desk);
  return method !== null && !!PAYMENT_METHODS[method]?.online;
}

/** How the guest has paid or wants to pay, as the platform says; null when it does not. */
export const getOnlineOrderPaymentMethodIndex = (desk: ServerRecord): number | null =>
  orderOn(desk)?.methodIndex ?? ofPlatformOrder(desk, 'payment_method_index');

/** What the platform has taken off its order by itself; null when it does not say. */
export function platformOwnDiscount(desk: ServerRecord): number | null {
  const order = orderOn(desk);
  // Some platforms tell it on the table only.
  return order?.discount || (ofPlatformOrder(desk, 'discount') ?? order?.discount ?? null);
}

/** What the courier collects beside the check; null where the platform tells nothing of the order. */
export const collectedBesideCheck = (desk: ServerRecord): number | null => orderOn(desk)?.besideCheck ?? null;

/** What the table of a Reztoran order tells of its money. */
export function reztoranAmount(desk: ServerRecord, field: 'online_odenen' | 'kapida_alinacak'): number {
  if (!isSet(desk['is_reztoran'])) return 0;
  const [ofDesk, ofCheck] = [within(desk, 'reztoran_odeme'), within(desk, 'adisyon', 'reztoran_odeme')];
  return amountOf(ofDesk?.[field]) || amountOf(ofCheck?.[field]);
}

/** What the guest has paid online of an order whose rest is collected at the door, where only its table tells of it. */
export const paidBeforeDoorOn = (desk: ServerRecord): number =>
  reztoranAmount(desk, 'kapida_alinacak') && reztoranAmount(desk, 'online_odenen');

/** The platform's own courier brings the food, and takes the money where any is left to take. */
export function isPlatformCourierDesk(desk: ServerRecord): boolean {
  const order = orderOn(desk);
  if (order) return order.isPlatformCourier;
  const word = (value: unknown) => textOf(value).toUpperCase();
  return (
    word(within(desk, 'trendyol')?.['deliveryType']) === 'GO' ||
    word(within(desk, 'deliveryhero', 'delivery')?.['riderPickupTime']) !== '' ||
    word(within(desk, 'migrosyemek')?.['deliveryProvider']) === 'MIGROS'
  );
}

/** The platform sold the line, so only the platform can change it. */
export const isLockedPlatformItem = (desk: ServerRecord, line: ServerRecord): boolean =>
  isPlatformOrderDesk(desk) && isPlatformProduct(line);

export const isPlatformProduct = (line: ServerRecord): boolean =>
  PLATFORMS.some((platform) => isSet(line[`${platform}_product`]));

function ofPlatformOrder(desk: ServerRecord, field: string): number | null {
  const values = PLATFORMS.map((platform) => {
    const order =
      within(desk, platform) ??
      within(desk, `${platform}_order`) ??
      within(desk, 'notification', platform) ??
      within(desk, 'adisyon', platform);
    return numberOf(order?.[field]);
  });
  return values.find((value) => value !== null) ?? null;
}

const within = (record: ServerRecord, ...path: string[]): ServerRecord | null =>
  path.reduce<ServerRecord | null>((inner, field) => recordOf(inner?.[field]), record);
