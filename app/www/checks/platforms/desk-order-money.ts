import { ServerRecord, amountOf, isSet, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { PAYMENT_METHODS } from '../payment-methods';
import type { OrderMoney } from './order-money';
import { ONLINE_PLATFORMS, OnlinePlatform, deskOnlinePlatform, orderOn } from './platform-desk';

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

function ofPlatformOrder(desk: ServerRecord, field: string): number | null {
  const values = ONLINE_PLATFORMS.map((platform) => numberOf(orderIn(desk, platform)?.[field]));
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
