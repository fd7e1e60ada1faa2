/*
 * Reads Trendyol records into the till's own shapes: orders, restaurants, and the ids of the
 * pieces to reject. readTrendyolOrder first unwraps the platform's order and then reads from both
 * it and the outer record, since a value may stand in either. Items and discount are worked out
 * before the result is built, because the total and the VAT depend on them. Code, customer,
 * address and payment come from the receipt helpers. Restaurants go their own way through
 * readTrendyolRest, which picks today's opening hours.
 */
import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { utcTime } from '../../core/records/server-time';
import { atLeastNow } from '../../core/session/server-clock';
import {
  OnlineOrder,
  OnlineOrderChannel,
  OnlineOrderItem,
  OnlineOrderOption,
  OnlineOrderStatus,
  PlatformRestaurant,
} from './online-order';
import {
  PlatformContext,
  amountIn,
  linesIn,
  noteIn,
  serverFields,
  statusOfNumber,
  sumOfLines,
  textFrom,
  textIn,
  timeOf,
  vatOf,
} from './order-record';
import { PLATFORMS } from './platforms';
import {
  trendyolDeliveryType,
  trendyolGoAddressLines,
  trendyolGoCustomerName,
  trendyolGoCustomerPhone,
  trendyolGoOrderCode,
  trendyolGoPayment,
  unwrapTrendyolOrder,
} from './trendyol-receipt';

const { cancelled, pending, accepted, dispatched, completed } = OnlineOrderStatus;

/**
 * The keys are lower case because the status word is lower-cased before the lookup. A word that is
 * not listed leaves the decision to the number in `durum`.
 */
const STATUS_WORDS: Readonly<Record<string, OnlineOrderStatus>> = {
  cancelled,
  unsupplied: cancelled,
  returned: cancelled,
  delivered: completed,
  shipped: dispatched,
  picking: accepted,
  invoiced: accepted,
  created: pending,
};

/** Through which of the platform's apps guests order, by the name that the app gives itself. */
const CHANNELS: Readonly<Record<string, string>> = {
  trendyol: 'trendyol',
  trendyolgo: 'trendyolgo',
  galaxy: 'getir',
};

/**
 * The order follows Date.getDay, where 0 is Sunday and 6 is Saturday; hoursToday uses that number
 * as the index.
 */
const WEEKDAYS = ['SUNDAY', 'MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY'];

export function readTrendyolOrder(record: ServerRecord, context: PlatformContext): OnlineOrder {
  const order = unwrapTrendyolOrder(record);
  const word = textFrom(record['packageStatus'], order['packageStatus']).toLowerCase();
  // These items also feed the VAT, and the total when no positive amount is given.
  const items = linesIn(record, order['lines']).map(readItem);
  const discount = discountOf(order);
  // Held in a variable because the expected time is needed again as `scheduledAt`, which is filled
  // for pre-orders and stays empty otherwise.
  const fields = serverFields('trendyol', record, context);
  const isPreOrder = order['preOrder'] === true || order['isScheduled'] === true;
  // Picking and invoiced both map to the accepted status, but only invoiced also makes the order
  // ready. An explicit `hazir` of true does so whatever the word says.
  return {
    ...fields,
    code: trendyolGoOrderCode(record),
    restName: textFrom(order['storeName'], record['rest_name']) || context.restName,
    status: STATUS_WORDS[word] ?? statusOfNumber(record['durum'] ?? order['durum']),
    rawStatus: textFrom(record['_status'], order['packageStatus']),
    isReady:
      record['hazir'] === true ||
      order['hazir'] === true ||
      ['invoiced', 'shipped', 'delivered'].includes(word),
    createdAt:
      utcTime(record['utc__created_at']) ||
      textOf(record['_created_at']) ||
      timeOf(order['packageCreationDate'] ?? order['timestamp']),
    customer: {
      id: textOf(recordOf(order['customer'])?.['id']),
      name: trendyolGoCustomerName(record),
      phone: trendyolGoCustomerPhone(record),
    },
    channel: channelOf(record, order),
    items,
    note: noteIn(order),
    isPreOrder,
    scheduledAt: isPreOrder ? fields.expectedAt : '',
    addressLines: trendyolGoAddressLines(record),
    isPlatformCourier: trendyolDeliveryType(record) === 'GO',
    total: totalOf(record, order, items),
    discount,
    taxTotal: vatOf(record, items, discount),
    ref: {
      orderId: textIn(order, 'id', 'packageId'),
      token: '',
      chainId: textFrom(order['supplier_id'], record['supplier_id']) || context.chainId,
      remoteId:
        textFrom(record['storeId'], order['storeId'], record['remote_id'], order['remote_id']) ||
        context.remoteId,
    },
    payment: trendyolGoPayment(record),
  };
}

/** The platform wants to know every single piece that nobody will bring. */
export const trendyolRejectItemIds = (record: ServerRecord): string[] =>
  unitsOf(unwrapTrendyolOrder(record))
    .map((unit) => textIn(unit, 'packageItemId', 'id'))
    .filter(Boolean);

export function readTrendyolRest(record: ServerRecord, context: PlatformContext): PlatformRestaurant {
  // A restaurant without a state becomes UNKNOWN, and as only OPEN counts as open, it shows as not
  // open.
  const availabilityState = textIn(record, 'availabilityState', 'workingStatus').toUpperCase() || 'UNKNOWN';
  return {
    platform: 'trendyol',
    id: textIn(record, '_id', 'id', 'remote_id'),
    name: textIn(record, 'name', 'rest_name') || context.restName,
    remoteId: textIn(record, 'remote_id', 'id', '_id') || context.remoteId,
    chainId: context.chainId,
    platformRestaurantId: textIn(record, 'remote_id', 'id', '_id'),
    isOpen: availabilityState === 'OPEN',
    availabilityState,
    closingMinutes: null,
    workingHours: hoursToday(record['_workingHours'] ?? record['workingHours']),
    raw: record,
  };
}

/**
 * Only the key depends on the app: "Galaxy" gives the key "getir", still with Trendyol's label,
 * colour and ticket title. An app that is not listed gives no channel at all.
 */
function channelOf(record: ServerRecord, order: ServerRecord): OnlineOrderChannel | undefined {
  const user = recordOf(order['userInformation']) ?? recordOf(record['userInformation']);
  const key = CHANNELS[textFrom(user?.['appName'], order['appName']).toLowerCase()];
  const { label, brandColor, ticketTitle } = PLATFORMS.trendyol;
  return key ? { key, label, brandColor, ticketTitle } : undefined;
}

function readItem(line: ServerRecord, place: number): OnlineOrderItem {
  // The listed pieces come before the stated numbers: three entries in `items` give 3 even if
  // `quantity` says 1. With nothing to go by, the line counts as one piece.
  const count = listOf(line['items']).length || amountIn(line, 'count') || amountIn(line, 'quantity') || 1;
  const price = amountIn(line, 'price', 'unitSellingPrice', 'unitPrice');
  // A stated line total is used only when it is above 0; otherwise it is count times price, so 2
  // pieces at 45.50 give 91.
  const lineTotal = amountIn(line, 'total_price', 'totalPrice', 'paidPrice');
  return {
    id: textIn(line, 'id', 'unique_id', 'productId') || String(place),
    name: textOf(line['name']) || textOf(line['productName']) || '-',
    count,
    price,
    lineTotal: lineTotal > 0 ? lineTotal : roundMoney(count * price),
    printer: textOf(line['printer']),
    note: textIn(line, 'note', 'customerNote'),
    options: [
      ...namedIn(line['modifierProducts'], ''),
      ...namedIn(line['removedIngredients'], 'Çıkar: '),
      ...namedIn(line['extraIngredients'], 'Ekstra: '),
    ],
  };
}

/**
 * Entries without a name are dropped. A count of zero or less becomes 1, and a negative price
 * becomes 0.
 */
const namedIn = (list: unknown, before: string): OnlineOrderOption[] =>
  listOf(list)
    .map((value) => recordOf(value) ?? {})
    .filter((one) => textOf(one['name']))
    .map((one) => ({
      name: before + textOf(one['name']),
      count: Math.max(0, amountIn(one, 'quantity', 'count')) || 1,
      price: Math.max(0, amountIn(one, 'price')),
    }));

function totalOf(record: ServerRecord, order: ServerRecord, items: readonly OnlineOrderItem[]): number {
  const amounts = [recordOf(record['adisyon'])?.['total_price'], order['totalPrice'], order['basketPrice']];
  // The order of the list is the order of preference, and the first amount above 0 wins. With 0 on
  // the check, no `totalPrice` and a `basketPrice` of 180, the total is 180; the lines are added
  // up only when all four fail.
  const known = [...amounts, order['totalNet']].map((amount) => numberOf(amount) ?? 0);
  return known.find((amount) => amount > 0) ?? sumOfLines(items);
}

/** What the business bears: told for each piece, or for the whole order. */
function discountOf(order: ServerRecord): number {
  const coupon = recordOf(order['coupon']);
  const promotions = (of: ServerRecord) => listOf(of['promotions']).map((one) => recordOf(one) ?? {});
  // Each piece contributes the seller's share of its coupon and of each of its promotions.
  const ofUnits = unitsOf(order).flatMap((unit) => [
    sellerShare(recordOf(unit['coupon'])),
    ...promotions(unit).map(sellerShare),
  ]);
  // On the order itself a promotion's `totalSellerAmount` is preferred, and its seller share is
  // used when that is no number.
  const ofOrder = [
    coupon ? amountIn(coupon, 'totalSellerAmount') : 0,
    ...promotions(order).map((one) => numberOf(one['totalSellerAmount']) ?? sellerShare(one)),
  ];
  const sum = (amounts: number[]) => roundMoney(amounts.reduce((all, amount) => all + amount, 0));
  // The two sums are alternatives and must not be added, or the same discount could count twice:
  // pieces with 5 and 5 beside an order amount of 10 give 10, not 20. A negative order sum ends as
  // 0.
  return sum(ofUnits) > 0 ? sum(ofUnits) : Math.max(0, sum(ofOrder));
}

const sellerShare = (from: ServerRecord | null): number =>
  numberOf(recordOf(from?.['amount'])?.['seller']) ?? 0;

/**
 * Flattens the lines into single pieces, for both the discount and the rejection. An entry that is
 * no record becomes an empty one, which adds 0 to the discount and no id to the rejection.
 */
const unitsOf = (order: ServerRecord): ServerRecord[] =>
  listOf(order['lines'])
    .flatMap((line) => listOf(recordOf(line)?.['items']))
    .map((unit) => recordOf(unit) ?? {});

function hoursToday(hours: unknown): PlatformRestaurant['workingHours'] {
  // getDay answers in the time zone of the device, so the day changes at local midnight.
  const today = WEEKDAYS[new Date(atLeastNow()).getDay()];
  // A list is narrowed to today's entries, while a single record is taken as it is, without
  // looking at its day.
  const days = Array.isArray(hours)
    ? hours.filter((day) => textOf(recordOf(day)?.['dayOfWeek']).toUpperCase() === today)
    : [hours];
  // Periods lacking a start or an end are left out, and the earliest start wins: 18:00–23:00 and
  // 10:00–14:00 give the latter. Starts are compared as text, which follows the clock when hours
  // have two digits. No period left gives null.
  return (
    days
      .map((day) => recordOf(day) ?? {})
      .map((day) => ({
        start: textIn(day, 'start_time', 'openingTime'),
        end: textIn(day, 'end_time', 'closingTime'),
      }))
      .filter(({ start, end }) => start && end)
      .sort((a, b) => a.start.localeCompare(b.start))[0] ?? null
  );
}
