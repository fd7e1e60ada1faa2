/*
 * Turns a loosely typed server record of a Yemeksepeti order or restaurant into the `OnlineOrder`
 * and `PlatformRestaurant` shapes that the readers for Fuudy and Migros return too. Many values
 * are looked for in several places, on the platform's own order and on the record around it, with
 * `context` as the last resort for the restaurant's name and ids. The dishes are read before the
 * total, which may have to be summed from them. Nothing is kept between calls, so `linesAsSold`
 * can read the same order again without its check.
 */
import { roundMoney } from '../../core/formats/round-money';
import {
  ServerRecord,
  firstPresent,
  isSet,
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
  joined,
  labelled,
  linesIn,
  methodIndexOf,
  nameOfLine,
  platformOrderIn,
  serverFields,
  statusOfNumber,
  sumForDoor,
  sumOfLines,
  textFrom,
  textIn,
  vatWithin,
} from './order-record';

const NAMELESS = 'Yemeksepeti';

/**
 * Must cope with a null `adisyon` and an empty context, since `linesAsSold` calls it that way to
 * get the dishes alone.
 */
export function readDeliveryHeroOrder(record: ServerRecord, context: PlatformContext): OnlineOrder {
  const order = platformOrderIn(record, 'deliveryhero');
  const inner = (name: string): ServerRecord => recordOf(order[name]) ?? {};
  // The names on the left must stay in the order of the strings on the right. A missing part
  // becomes an empty record, so the reads below find nothing in it instead of failing.
  const [customer, delivery, price, payment] = ['customer', 'delivery', 'price', 'payment'].map(inner);
  const comments = inner('comments');
  const code = textOf(order['code']);
  const items = linesIn(record, order['products']).map(readItem);
  const total = totalOf(record, order, items);
  // Only a real `true` counts, not the text "true". It decides whether the expected time is also
  // given as `scheduledAt`.
  const isPreOrder = order['preOrder'] === true;
  const expectedAt = textOf(delivery!['expectedDeliveryTime']);
  const discount = roundMoney(Math.max(0, amountIn(price!, 'discountAmountTotal')));
  // Not held at zero here, because the `vat > 0` test below sorts out missing and negative sums.
  // In their place the tax is worked out from the total less the discount and the platform's
  // percentage.
  const vat = amountIn(price!, 'vatTotal');
  // Exactly 0 left to collect marks the order as paid online, even when the payment's status is
  // not "paid". A null does not.
  const toCollect = sumForDoor(price!['collectFromCustomer']);
  // The server's common fields come first, so that a field of the same name below replaces them.
  return {
    ...serverFields('deliveryhero', record, context),
    code: code || textOf(record['_id']),
    restName: textFrom(order['rest_name'], record['rest_name']) || context.restName,
    status: statusOf(record, order),
    rawStatus: textFrom(record['_status'], order['_status']),
    isReady: record['hazir'] === true || order['hazir'] === true,
    createdAt:
      utcTime(record['utc_created_at']) ||
      textFrom(record['_created_at'], order['createdAt'], record['createdAt']),
    acceptedAt: utcTime(record['utc_onay_at']) || textFrom(record['onay_at'], order['onay_at']),
    expiresAt: textFrom(order['_expiryDate'], order['expiryDate'], record['expiryDate']),
    customer: {
      id: textIn(customer!, 'id', 'code'),
      name:
        joined(' ', textOf(customer!['firstName']), textOf(customer!['lastName'])) ||
        textOf(customer!['name']) ||
        textOf(record['desk']) ||
        code ||
        NAMELESS,
      phone: textIn(customer!, 'mobilePhone', 'phone'),
    },
    items,
    note: textFrom(comments['customerComment'], order['comment']),
    restNote: textOf(comments['vendorComment']),
    isPreOrder,
    scheduledAt: isPreOrder ? expectedAt : '',
    expectedAt,
    addressLines: addressOf(recordOf(delivery!['address']) ?? {}),
    isPlatformCourier: textOf(delivery!['riderPickupTime']) !== '',
    total,
    discount,
    taxTotal:
      vat > 0 ? roundMoney(vat) : vatWithin(total - discount, Math.max(0, amountIn(price!, 'vatPercent'))),
    deliveryFee: Math.max(0, amountIn(price!, 'deliveryFee')),
    ref: {
      orderId: textFrom(order['_id'], order['id'], record['_id']),
      token: textFrom(order['token'], record['token']),
      chainId: textFrom(order['chain_id'], record['chain_id']) || context.chainId,
      remoteId: textFrom(order['remote_id'], record['remote_id']) || context.remoteId,
    },
    payment: {
      label: textOf(payment!['remoteCode']) || textOf(payment!['type']),
      methodIndex: methodIndexOf(record, order),
      isPaidOnline: textOf(payment!['status']).toLowerCase() === 'paid' || toCollect === 0,
      toCollect,
    },
  };
}

export function readDeliveryHeroRest(record: ServerRecord, context: PlatformContext): PlatformRestaurant {
  // The fallback keeps the state from being empty, and "UNKNOWN" never reads as open by itself.
  const availabilityState = textOf(record['availabilityState']).toUpperCase() || 'UNKNOWN';
  const hours = recordOf(record['_workingHours']);
  // Either sign is enough for open: the state "OPEN" or a `status` of exactly `true`. Without an
  // hours record `workingHours` stays null, but a record with blank times still gives an object.
  return {
    platform: 'deliveryhero',
    id: textIn(record, '_id', 'id', 'platformVendorId'),
    name: textOf(record['rest_name']) || context.restName,
    remoteId: textOf(record['remote_id']) || context.remoteId,
    chainId: textOf(record['chain_id']) || context.chainId,
    platformRestaurantId: textIn(record, 'platformVendorId', 'platformRestaurantId', '_id', 'id'),
    isOpen: availabilityState === 'OPEN' || record['status'] === true,
    availabilityState,
    closingMinutes: numberOf(record['closingMinutes']),
    workingHours: hours && { start: textOf(hours['start_time']), end: textOf(hours['end_time']) },
    raw: record,
  };
}

/** The server notes when the food left and when the guest had it, whatever its number says. */
function statusOf(record: ServerRecord, order: ServerRecord): OnlineOrderStatus {
  const { cancelled, dispatched, completed } = OnlineOrderStatus;
  const status = statusOfNumber(record['durum']);
  const has = (time: string) => isSet(record[time]) || isSet(order[time]);
  // Comes before the time stamps, so an order cancelled on its way does not turn into a dispatched
  // or completed one.
  if (status === cancelled) return status;
  if (has('teslim_ettim_at')) return completed;
  // Relies on the numeric order of `OnlineOrderStatus`: a departure time can only raise a status,
  // so a completed order does not fall back to dispatched.
  return status < dispatched && has('yolda_at') ? dispatched : status;
}

function readItem(line: ServerRecord, place: number): OnlineOrderItem {
  // Zero, negative and missing counts become 1, while a fraction such as 0.5 stays as it is.
  const count = Math.max(0, amountIn(line, 'count', 'quantity', 'qty', 'amount', 'piece')) || 1;
  const price = amountIn(line, 'price', 'unitPrice', 'god_price');
  const lineTotal = amountIn(line, 'total_price', 'line_total', 'totalPrice', 'paidPrice');
  // A stated line total wins over the product: 2 at 50 with a total of 90 gives 90, and without
  // one 100.
  return {
    id: textIn(line, '_id', 'id', 'remoteCode') || `item-${place}`,
    name: nameOfLine(line) || '-',
    count,
    price,
    lineTotal: lineTotal > 0 ? lineTotal : count * price,
    printer: textOf(line['printer']),
    note: textIn(line, 'note', 'comment'),
    options: [
      ...variationOf(line),
      ...listOf(firstPresent(line, 'selectedToppings', 'options', 'extras')).flatMap(readOption),
    ],
  };
}

/** Such as the size of a dish. */
function variationOf(line: ServerRecord): OnlineOrderOption[] {
  const name = nameOfLine(recordOf(line['variation']) ?? {});
  // A variation named like the dish itself would only repeat it. The price is 0 because none is
  // read for it.
  return name && name !== nameOfLine(line) ? [{ name, count: 1, price: 0 }] : [];
}

/** A choice, and those that came with it. */
function readOption(value: unknown): OnlineOrderOption[] {
  const choice = recordOf(value) ?? {};
  const within = firstPresent(choice, 'children', 'items');
  // Goes one level down only: what lies within a child is not read. The children stand right after
  // their choice in one flat list.
  return [choice, ...listOf(within).map((one) => recordOf(one) ?? {})]
    .map((one) => ({
      name: nameOfLine(one),
      count: Math.max(0, amountIn(one, 'quantity', 'count')) || 1,
      price: Math.max(0, amountIn(one, 'price')),
    }))
    .filter(({ name }) => name !== '' && name !== '-');
}

function totalOf(record: ServerRecord, order: ServerRecord, items: readonly OnlineOrderItem[]): number {
  const price = recordOf(order['price']);
  // The order is the ranking. The check's own sum comes first, and the four after `sumOfLines`
  // matter only when the dishes add up to nothing.
  const amounts = [
    recordOf(record['adisyon'])?.['god_price'],
    price?.['totalNet'],
    order['checkAmount'],
    order['totalAmount'],
    sumOfLines(items),
    price?.['grandTotal'],
    price?.['collectFromCustomer'],
    order['grandTotal'],
    order['total_price'],
  ];
  // Zero, negative and unreadable amounts are passed over, so a check with 0 and a `checkAmount`
  // of 240 gives 240 when `totalNet` is missing. With no positive amount at all the total is 0.
  return amounts.map((amount) => numberOf(amount) ?? 0).find((amount) => amount > 0) ?? 0;
}

function addressOf(address: ServerRecord): string[] {
  const field = (name: string) => textOf(address[name]);
  // Floor, entrance and flat share one line, and a line that comes out empty is dropped.
  return [
    joined(' - ', field('company'), field('district')),
    joined(' / ', field('deliveryMainArea'), field('street')),
    joined(' - ', field('building'), field('number')),
    joined(
      ', ',
      labelled('Kat', field('floor')),
      labelled('Giriş', field('entrance')),
      labelled('Daire', field('flatNumber')),
    ),
    field('deliveryInstructions'),
  ].filter(Boolean);
}
