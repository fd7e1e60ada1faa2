import { roundMoney } from '../../core/formats/round-money';
import {
  ServerRecord,
  firstPresent,
  listOf,
  numberOf,
  recordOf,
  textOf,
} from '../../core/records/server-record';
import { utcTime } from '../../core/records/server-time';
import { OnlineOrder, OnlineOrderItem, OnlineOrderStatus } from './online-order';
import type { OrderPlatform } from './platforms';

/** A branch of the business on a platform, as its settings name it. */
export interface PlatformContext {
  readonly restId: string;
  readonly remoteId: string;
  /** '' where the platform has no chains. */
  readonly chainId: string;
  readonly restName: string;
}

/** In percent, where the server's check does not say it. */
const VAT = 10;

/** What the server itself writes on an order, whatever the platform, and what few platforms tell. */
export function serverFields(platform: OrderPlatform, record: ServerRecord, context: PlatformContext) {
  const order = platformOrderIn(record, platform);
  return {
    platform,
    notificationId: textIn(record, 'notification_id', '_id'),
    restId: textIn(record, 'rest_id', 'rest') || context.restId,
    acceptedAt: utcTime(record['utc_onay_at']) || textOf(record['onay_at']),
    expiresAt: '',
    isPreOrder: false,
    scheduledAt: '',
    expectedAt:
      timeOf(recordOf(order['delivery'])?.['expectedDeliveryTime']) || timeOf(order['scheduledDate']),
    restNote: '',
    discount: 0,
    deliveryFee: 0,
    deskId: textOf(record['desk_id']),
    cancelReason: textIn(record, 'online_canceled_because', 'cancelReason'),
    isRead: record['okundu'] === true,
    raw: record,
  } satisfies Partial<OnlineOrder>;
}

/** The server may wrap the platform's own order in a field of that name. */
export const platformOrderIn = (record: ServerRecord, platform: OrderPlatform): ServerRecord =>
  recordOf(record[platform]) ?? record;

/** The lines of the server's check know their printers; until it has one, those of the platform serve. */
export function linesIn(record: ServerRecord, ofPlatform: unknown): readonly ServerRecord[] {
  const checked = listOf(recordOf(record['adisyon'])?.['items']);
  return (checked.length ? checked : listOf(ofPlatform)).map((line) => recordOf(line) ?? {});
}

/** The dishes with all that the guest chose: the lines of the server's check, which the order goes by, may say less. */
export function linesAsSold(
  { raw, items }: OnlineOrder,
  read: (record: ServerRecord, context: PlatformContext) => OnlineOrder,
): readonly OnlineOrderItem[] {
  const nowhere = { restId: '', remoteId: '', chainId: '', restName: '' };
  const sold = read({ ...raw, adisyon: null }, nowhere).items;
  return sold.length ? sold : items;
}

export const sumOfLines = (items: readonly OnlineOrderItem[]): number =>
  roundMoney(items.reduce((sum, { lineTotal }) => sum + lineTotal, 0));

export function methodIndexOf(record: ServerRecord, order: ServerRecord): number | null {
  return numberOf(present(record['payment_method_index'], order['payment_method_index']));
}

/** What the platform says is left for the door, be it nothing; null where it does not say. */
export function sumForDoor(value: unknown): number | null {
  const sum = numberOf(value);
  return sum === null ? null : Math.max(0, sum);
}

/** What the server's check says, else the usual share of what is paid. */
export function vatOf(record: ServerRecord, items: readonly OnlineOrderItem[], discount = 0): number {
  const check = recordOf(record['adisyon']);
  const known = check ? amountIn(check, 'total_kdv', 'god_kdv') : 0;
  return known > 0 ? roundMoney(known) : vatWithin(Math.max(0, sumOfLines(items) - discount), VAT);
}

export const vatWithin = (gross: number, percent: number): number =>
  roundMoney((gross * percent) / (100 + percent));

export const statusOfNumber = (value: unknown): OnlineOrderStatus =>
  Object.values(OnlineOrderStatus).find((status) => status === numberOf(value)) ?? OnlineOrderStatus.pending;

/** Some names come in several languages. */
export function nameOfLine(line: ServerRecord): string {
  const names = recordOf(line['name']);
  if (names) return textFrom(names['tr'], names['en'], Object.values(names)[0]);
  return textOf(line['name']) || textOf(line['productName']) || textOf(line['item_name']);
}

/** The guest's words. */
export const noteIn = (order: ServerRecord): string =>
  ['clientNote', 'customerNote', 'note'].map((name) => textOf(order[name])).find(Boolean) ?? '';

/** Some platforms count milliseconds. */
export function timeOf(value: unknown): string {
  const count = numberOf(value);
  if (count === null) return textOf(value);
  const time = new Date(count);
  return time.getTime() > 0 ? time.toISOString() : '';
}

/** Of the first value that there is. */
export const textFrom = (...values: unknown[]): string => textOf(present(...values));

/** Of the first of these fields that the record has. */
export const textIn = (record: ServerRecord, ...names: string[]): string =>
  textOf(firstPresent(record, ...names));

export const amountIn = (record: ServerRecord, ...names: string[]): number =>
  numberOf(firstPresent(record, ...names)) ?? 0;

export const joined = (separator: string, ...texts: string[]): string =>
  texts.filter(Boolean).join(separator);

/** Like "Kat 3"; nothing without a value. */
export const labelled = (label: string, value: string): string => value && `${label} ${value}`;

const present = (...values: unknown[]): unknown =>
  values.find((value) => value !== null && value !== undefined);
