/*
 * Reads Fuudy's orders and restaurants from server records into the shapes shared with the other
 * platforms. `readFuudyOrder` finds the platform's order within the record, reads the dishes, and
 * then fills the result from both, falling back to sums over the dishes or to `context` where a
 * value is missing. Status and payment are told from words, so both are brought to a common
 * spelling before they are compared. No state is shared between calls.
 */
import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { utcTime } from '../../core/records/server-time';
import { OnlineOrder, OnlineOrderItem, OnlineOrderStatus, PlatformRestaurant } from './online-order';
import {
  PlatformContext,
  amountIn,
  joined,
  labelled,
  linesIn,
  methodIndexOf,
  noteIn,
  platformOrderIn,
  serverFields,
  sumOfLines,
  textFrom,
  textIn,
  vatOf,
} from './order-record';

const { cancelled, pending, accepted, dispatched, completed } = OnlineOrderStatus;

/** The platform's number for a cancelled order, whatever its word says. */
const CANCELLED_ID = 11;

/**
 * Keys must be in small letters without spaces, underscores or hyphens, because `statusOf` strips
 * these before it looks a word up. A key such as "on_delivery" would never be found.
 */
const STATUS_WORDS: Readonly<Record<string, OnlineOrderStatus>> = {
  cancelled,
  canceled: cancelled,
  rejected: cancelled,
  completed,
  delivered: completed,
  ontheway: dispatched,
  ondelivery: dispatched,
  accepted,
  approved: accepted,
  preparing: accepted,
};

export function readFuudyOrder(record: ServerRecord, context: PlatformContext): OnlineOrder {
  const order = platformOrderIn(record, 'fuudy');
  const customer = recordOf(order['customer']) ?? {};
  const address = recordOf(order['address']) ?? {};
  // Also serves as the order's code when neither record has one.
  const orderId = textFrom(order['id'], order['order_id'], record['id']);
  const items = linesIn(record, order['foods']).map(readItem);
  // Used only when positive; otherwise the total is the sum of the dishes.
  const total = amountIn(order, 'total_price', 'total', 'amount');
  // The wording is all there is to tell an online payment by: `isPaid` searches it, and an empty
  // label counts as not paid.
  const label = textFrom(order['payment_method'], record['payment_method']);
  return {
    ...serverFields('fuudy', record, context),
    code: textFrom(order['code'], record['code']) || orderId,
    restName: textFrom(order['restaurant_name'], record['rest_name']) || context.restName,
    status: statusOf(record, order),
    rawStatus: textFrom(record['_status'], order['status_text']),
    isReady: false,
    createdAt:
      utcTime(record['utc__created_at']) ||
      textOf(record['_created_at']) ||
      textIn(order, 'created_at', 'order_date'),
    customer: {
      id: textOf(customer['id']),
      name:
        textOf(customer['name']) ||
        joined(' ', textIn(customer, 'firstname', 'first_name'), textIn(customer, 'lastname', 'last_name')) ||
        'Fuudy',
      phone: textIn(customer, 'phone', 'gsm', 'mobile'),
    },
    items,
    note: noteIn(order),
    addressLines: [
      joined(
        ' / ',
        ...['neighborhood_name', 'district_name', 'city_name'].map((name) => textOf(address[name])),
      ),
      textOf(address['address']),
      joined(
        ', ',
        labelled('Bina', textOf(address['building_no'])),
        labelled('Daire', textOf(address['apartment_no'])),
      ),
      textOf(address['description']),
    ].filter(Boolean),
    isPlatformCourier: textFrom(order['courier_type'], record['courier_type']).toLowerCase() === 'fuudy',
    total: total > 0 ? roundMoney(total) : sumOfLines(items),
    taxTotal: vatOf(record, items),
    ref: {
      orderId,
      token: '',
      chainId: context.chainId,
      remoteId: textFrom(order['remote_id'], record['remote_id'], order['restaurant_id']) || context.remoteId,
    },
    payment: { label, methodIndex: methodIndexOf(record, order), isPaidOnline: isPaid(label) },
    cancelReason: textFrom(record['online_canceled_because'], order['status_text']),
  };
}

export function readFuudyRest(record: ServerRecord, context: PlatformContext): PlatformRestaurant {
  const state = textOf(record['availabilityState']).toUpperCase();
  // A state, where there is one, has the last word: "CLOSED" beats a `status` of "open". The
  // `status` is asked only when the state is empty.
  const isOpen = state ? state === 'OPEN' : ['true', 'open'].includes(textOf(record['status']).toLowerCase());
  const hours = recordOf(record['_workingHours']) ?? {};
  // Each time has two possible names. Both start and end must be found, or `workingHours` is null
  // as a whole.
  const [start, end] = [textIn(hours, 'start_time', 'open_time'), textIn(hours, 'end_time', 'close_time')];
  // `remoteId` falls back to the context, while `platformRestaurantId` reads the same fields and
  // may stay empty. With no state given, an open restaurant gets "OPEN" and any other "UNKNOWN",
  // not "CLOSED".
  return {
    platform: 'fuudy',
    id: textIn(record, '_id', 'id', 'remote_id'),
    name: textIn(record, 'rest_name', 'name') || context.restName,
    remoteId: textIn(record, 'remote_id', 'id', '_id') || context.remoteId,
    chainId: context.chainId,
    platformRestaurantId: textIn(record, 'remote_id', 'id', '_id'),
    isOpen,
    availabilityState: state || (isOpen ? 'OPEN' : 'UNKNOWN'),
    closingMinutes: null,
    workingHours: start && end ? { start, end } : null,
    raw: record,
  };
}

function statusOf(record: ServerRecord, order: ServerRecord): OnlineOrderStatus {
  // Tested before the word, since the number decides alone. The order's number is asked only when
  // the record's is null or missing.
  if (numberOf(record['status_id'] ?? order['status_id']) === CANCELLED_ID) return cancelled;
  // "On the way", "ON_THE_WAY" and "on-the-way" all become "ontheway".
  const word = textFrom(record['_status'], order['_status'])
    .toLowerCase()
    .replace(/[\s_-]/g, '');
  // An unknown or missing word leaves the order pending, so a new word of the platform has to be
  // added to `STATUS_WORDS` to have an effect.
  return STATUS_WORDS[word] ?? pending;
}

/** In capitals "online" has no Turkish small letters: "ONLINE ÖDEME" becomes "onlıne ödeme". */
const isPaid = (label: string): boolean =>
  label.toLowerCase().includes('online') ||
  ['online', 'kredi kartı ile ödendi'].some((words) => label.toLocaleLowerCase('tr').includes(words));

function readItem(line: ServerRecord, place: number): OnlineOrderItem {
  // Anything below 1 becomes 1, fractions included.
  const count = Math.max(1, amountIn(line, 'quantity', 'count', 'piece'));
  const price = amountIn(line, 'price');
  // The place in the list stands in for a missing id, counted from 0. The line total comes from
  // the line's price alone, 45.5 times 2 giving 91; the options keep their own prices beside it.
  // An option may be a plain text or a record with a name, and one without either is left out.
  return {
    id: textIn(line, 'id', 'unique_id', 'food_id') || String(place),
    name: textOf(line['name']) || '-',
    count,
    price: roundMoney(price),
    lineTotal: roundMoney(price * count),
    printer: textOf(line['printer']),
    note: textIn(line, 'note', 'desc'),
    options: [...listOf(line['options']), ...listOf(line['extras'])]
      .map((value) => ({ record: recordOf(value) ?? {}, text: textOf(value) }))
      .map(({ record, text }) => ({
        name: text || textIn(record, 'name', 'title'),
        count: Math.max(0, amountIn(record, 'quantity', 'count')) || 1,
        price: Math.max(0, amountIn(record, 'price')),
      }))
      .filter(({ name }) => name),
  };
}
