/*
 * Reads Migros Yemek orders and restaurants from server records into the shapes shared with the
 * other platforms. The platform's own amounts are in kuruş and pass through `lira`, while lines
 * marked with `migrosyemek_product` are taken to be in lira already. Discount, tax and total build
 * on one another, so the dishes and the two order prices are read before the result is put
 * together. Status and readiness both compare words spelled by `asWord`, and nothing is kept
 * between calls.
 */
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
import {
  OnlineOrder,
  OnlineOrderItem,
  OnlineOrderOption,
  OnlineOrderStatus,
  PlatformRestaurant,
} from './online-order';
import {
  PlatformContext,
  amountIn,
  linesIn,
  methodIndexOf,
  noteIn,
  platformOrderIn,
  serverFields,
  statusOfNumber,
  sumOfLines,
  textFrom,
  textIn,
  vatOf,
} from './order-record';

const { cancelled, pending, accepted, dispatched, completed } = OnlineOrderStatus;

/**
 * Keys are spelled as `asWord` leaves them: small letters, with underscores for spaces and
 * hyphens. A word that is not here leaves the decision to the server's number.
 */
const STATUS_WORDS: Readonly<Record<string, OnlineOrderStatus>> = {
  rejected: cancelled,
  cancelled,
  canceled: cancelled,
  completed,
  delivered: completed,
  delivery: dispatched,
  in_delivery: dispatched,
  on_delivery: dispatched,
  approved: accepted,
  verified: accepted,
  prepared: accepted,
  preparing: accepted,
  new: pending,
  pending,
  waiting: pending,
};
/**
 * "preparing" is absent on purpose of meaning: the food is not ready yet, though the order's
 * status is the same as for "prepared".
 */
const READY_WORDS = ['prepared', 'delivery', 'in_delivery', 'completed', 'delivered'];

/**
 * Compared with the whole label, not a part of it, so an entry needs the full wording in small
 * letters. The last one is a payment at the door that still counts as paid online.
 */
const PAID_ONLINE = [
  'online ödeme',
  'moneypay ile öde',
  'online kredi / banka kartı',
  'garanti pay',
  'bkm express',
  'kapıda ödeme - multinet karekod',
];

export function readMigrosYemekOrder(record: ServerRecord, context: PlatformContext): OnlineOrder {
  const order = platformOrderIn(record, 'migrosyemek');
  const customer = recordOf(order['customer']) ?? {};
  const orderId = textFrom(order['id'], order['order_id'], record['id']);
  const items = linesIn(record, order['products']).map(readItem);
  const total = lira(order['totalPrice']);
  const discounted = lira(order['restaurantDiscountedPrice']);
  // Both prices must be positive, or a missing discounted price would make the whole order look
  // like a discount. With 25000 and 21000 kuruş the discount is 250 - 210 = 40, and the order's
  // total stays 250.
  const discount = total > 0 && discounted > 0 ? Math.max(0, roundMoney(total - discounted)) : 0;
  const label = textFrom(order['paymentTypeDescription'], record['paymentTypeDescription']);
  // Only makes the order ready, together with the two `hazir` flags; `statusOf` reads the status
  // separately.
  const readyWord = asWord(textFrom(record['status'], order['status'], record['_status']));
  return {
    ...serverFields('migrosyemek', record, context),
    code: textFrom(order['code'], record['code']) || orderId,
    restName: textFrom(order['storeName'], record['rest_name']) || context.restName,
    status: statusOf(record, order),
    rawStatus: textFrom(record['_status'], order['status']),
    isReady: record['hazir'] === true || order['hazir'] === true || READY_WORDS.includes(readyWord),
    createdAt:
      utcTime(record['utc__created_at']) ||
      textOf(record['_created_at']) ||
      textIn(order, 'orderDate', 'checkoutDate', 'createdAt'),
    customer: {
      id: textFrom(order['userId'], customer['id']),
      name: nameOf(textFrom(order['customerFullName'], customer['name'])),
      phone: phoneOf(textFrom(order['phoneNumber'], customer['phone'], customer['gsm'])),
    },
    items,
    note: noteIn(order),
    addressLines: [textOf(order['address']), textOf(order['addressDirection'])].filter(Boolean),
    isPlatformCourier:
      textFrom(record['deliveryProvider'], order['deliveryProvider']).toUpperCase() === 'MIGROS',
    total: total > 0 ? total : sumOfLines(items),
    discount,
    taxTotal: vatOf(record, items, discount),
    ref: {
      orderId,
      token: '',
      chainId: context.chainId,
      remoteId:
        textFrom(record['storeId'], order['storeId'], record['remote_id'], order['remote_id']) ||
        context.remoteId,
    },
    payment: {
      label,
      methodIndex: methodIndexOf(record, order),
      isPaidOnline: PAID_ONLINE.some((words) =>
        [label.toLowerCase(), label.toLocaleLowerCase('tr')].includes(words),
      ),
    },
  };
}

export function readMigrosYemekRest(record: ServerRecord, context: PlatformContext): PlatformRestaurant {
  const state = textOf(record['availabilityState']).toUpperCase();
  // A state decides alone when present. Without one, either flag will do, but only as a real
  // `true`.
  const isOpen = state ? state === 'OPEN' : record['active'] === true || record['status'] === true;
  // Two records and two sets of names are possible for the hours; the empty record at the end
  // leads to null hours, as does a single missing time.
  const hours = recordOf(record['_workingHours']) ?? recordOf(record['workingHours']) ?? {};
  const start = textIn(hours, 'start_time', 'openingTime');
  const end = textIn(hours, 'end_time', 'closingTime');
  return {
    platform: 'migrosyemek',
    id: textIn(record, '_id', 'id', 'store_id'),
    name: textIn(record, 'rest_name', 'name') || context.restName,
    remoteId: textIn(record, 'remote_id', 'store_id', 'id', '_id') || context.remoteId,
    chainId: context.chainId,
    platformRestaurantId: textIn(record, 'remote_id', 'store_id', 'id', '_id'),
    isOpen,
    availabilityState: state || (isOpen ? 'OPEN' : 'UNKNOWN'),
    closingMinutes: null,
    workingHours: start && end ? { start, end } : null,
    raw: record,
  };
}

function statusOf(record: ServerRecord, order: ServerRecord): OnlineOrderStatus {
  // The flag outweighs every word and number, so a cancelled order that still says "approved"
  // stays cancelled.
  if (order['isCancelled'] === true || record['isCancelled'] === true) return cancelled;
  const word = textFrom(record['status'], order['status'], record['_status'], order['_status']);
  // A known word wins over `durum`, which is read only for words missing from the table.
  return STATUS_WORDS[asWord(word)] ?? statusOfNumber(record['durum'] ?? order['durum']);
}

/**
 * "In Delivery" and "in-delivery" both become "in_delivery"; a run of several spaces or hyphens
 * gives one underscore.
 */
const asWord = (text: string): string => text.toLowerCase().replace(/[\s-]+/g, '_');

/**
 * Missing names may arrive as the words themselves, "null null" being two of them joined. Only a
 * whole match is replaced.
 */
const nameOf = (name: string): string =>
  ['', 'null', 'null null', 'undefined'].includes(name.toLowerCase()) ? 'İsimsiz Müşteri' : name;

/**
 * Adds the leading zero unless the number starts with 0 or +. An empty phone stays empty, because
 * the pattern needs a first character.
 */
const phoneOf = (phone: string): string => (/^[^0+]/.test(phone) ? `0${phone}` : phone);

/** The platform counts in kuruş. */
const lira = (value: unknown): number => roundMoney((numberOf(value) ?? 0) / 100);

function readItem(line: ServerRecord, place: number): OnlineOrderItem {
  // Asks whether the field is there, not what it holds: even a null marks the line.
  const isChecked = 'migrosyemek_product' in line;
  // At least 1, which also keeps the division below from dividing by zero.
  const count = Math.max(1, amountIn(line, 'amount', 'quantity', 'count'));
  const options = isChecked ? [] : listOf(line['options']).flatMap(readOption);
  const ofLine = firstPresent(line, 'price', 'totalPrice', 'primaryDiscountedPrice', 'primaryPrice');
  // Summed before nameless options are dropped from the result, so their prices still count.
  const extra = options.reduce((sum, option) => sum + option.price, 0);
  const price = roundMoney(isChecked ? amountIn(line, 'price') : lira(ofLine) / count + extra);
  return {
    id: textIn(line, 'id', 'unique_id', 'productId') || String(place),
    name: textOf(line['name']) || textOf(line['productName']) || '-',
    count,
    price,
    lineTotal: roundMoney(price * count),
    printer: textOf(line['printer']),
    note: textIn(line, 'note', 'customerNote'),
    options: options.filter(({ name }) => name),
  };
}

/** A choice, then those within it. Its price is part of the unit's, however often it was chosen. */
function readOption(value: unknown): OnlineOrderOption[] {
  const option = recordOf(value) ?? {};
  // A missing quantity means chosen once, while 0 or less means taken out: the name gets "Çıkar: "
  // before it and the count becomes 1.
  const quantity = numberOf(option['quantity']) ?? 1;
  const chosen = textIn(option, 'itemNames', 'name');
  const header = textOf(option['headerName']);
  const name = chosen && header ? `${header}: ${chosen}` : chosen;
  // A discounted price of 0 counts as not given, and the primary price is used.
  const price = lira(option['primaryDiscountedPrice']) || lira(option['primaryPrice']);
  // Calls itself for the options within, to any depth, and puts them after their parent in one
  // flat list.
  return [
    {
      name: name && quantity <= 0 ? `Çıkar: ${name}` : name,
      count: Math.max(1, quantity),
      price: Math.max(0, price),
    },
    ...listOf(option['subOptions']).flatMap(readOption),
  ];
}
