/*
 * Turns the order behind a delivery desk into the block that its receipt prints. Orders come in
 * two shapes: those that a reader brings into the common `OnlineOrder` form go through
 * `receiptOf`, while Delivery Hero's raw record is picked apart field by field. What the desk
 * holds itself goes before the order passed in as `known`. Missing fields become empty texts on
 * the way, so that a fallback can step in or the row can be left out.
 */
import { Desk } from '../../checks/desk';
import { inOneRow } from '../../checks/line-flags';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { readFuudyOrder } from '../../checks/platforms/fuudy-order';
import { readMigrosYemekOrder } from '../../checks/platforms/migrosyemek-order';
import { OnlineOrder } from '../../checks/platforms/online-order';
import {
  OnlinePlatform,
  deskOnlinePlatform,
  deskPlatformLabel,
  isOnlineOrderDesk,
  platformKeyOf,
} from '../../checks/platforms/platform-desk';
import { readTrendyolOrder } from '../../checks/platforms/trendyol-order';
import { ServerRecord, isSet, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { ReceiptOnlineOrder, formatReceiptTime, receiptText } from '../../devices/printing';

/** The platforms whose order a desk holds as they sent it. */
const readers = { trendyol: readTrendyolOrder, fuudy: readFuudyOrder, migrosyemek: readMigrosYemekOrder };
/**
 * The readers ask for a branch as well, but `receiptOf` takes none of these fields from the order.
 */
const branch = { restId: '', remoteId: '', chainId: '', restName: '' };

/**
 * What the check of a delivery order says for the rider and the guest. Nothing for other desks. `known` is the order as the
 * platform tells of it, for desks that hold none.
 */
export function receiptOnlineOrder(
  desk: Desk,
  showTrendyol: boolean,
  known: OnlineOrder | null,
): ReceiptOnlineOrder | undefined {
  if (!isOnlineOrderDesk(desk) && !isSet(desk['online'])) return undefined;
  const platform = deskOnlinePlatform(desk);
  // Makes the cast below sound: only keys of `readers` get past it. A desk without a record under
  // its platform's key goes on to the places further down.
  if (platform && platform in readers) {
    const own = platform as keyof typeof readers;
    const record = recordOf(desk[own]);
    if (record) return receiptOf(own, readers[own](record, branch), own !== 'trendyol' || showTrendyol);
  }
  // The first place that holds a record wins. Once one is found, `known` is no longer asked, even
  // if the record yields no block.
  const order =
    recordOf(desk['deliveryhero']) ??
    recordOf(desk['deliveryhero_order']) ??
    recordOf(recordOf(desk['notification'])?.['deliveryhero']) ??
    recordOf(desk.adisyon['deliveryhero']);
  if (order) return deliveryHeroReceipt(order, desk);
  return known ? receiptOf(known.platform, known, known.platform !== 'trendyol' || showTrendyol) : undefined;
}

function receiptOf(
  platform: OnlinePlatform,
  { code, customer, addressLines, note, payment }: OnlineOrder,
  showPlatform: boolean,
): ReceiptOnlineOrder {
  // Hiding the platform leaves out its name only; code, address and payment are still printed. The
  // platform's own payment label counts only where the index leads to none.
  return {
    platform: showPlatform ? deskPlatformLabel(platform) : undefined,
    orderCode: code,
    customerName: customer.name,
    customerPhone: customer.phone,
    addressLines,
    note: inOneRow(note),
    paymentLabel: labelOf(payment.methodIndex) || payment.label,
    isPaidOnline: payment.isPaidOnline,
  };
}

function deliveryHeroReceipt(order: ServerRecord, desk: Desk): ReceiptOnlineOrder | undefined {
  const customer = recordOf(order['customer']);
  const delivery = recordOf(order['delivery']);
  const payment = recordOf(order['payment']);
  const comments = recordOf(order['comments']);
  const name = [customer?.['firstName'], customer?.['lastName']].map(textOf).filter(Boolean).join(' ');
  // Holds nothing but texts and lists, because the check below goes by `length`. The paid flag is
  // a boolean and joins afterwards.
  const block = {
    platform: platformLabel(order, desk),
    orderCode: textOf(order['code']) || textOf(order['orderCode']) || textOf(order['remote_id']),
    customerName: name,
    customerPhone: textOf(customer?.['mobilePhone']) || textOf(customer?.['phone']),
    expeditionType: expeditionLabel(order),
    scheduledAt: isSet(order['preOrder']) ? printedTime(delivery?.['expectedDeliveryTime']) : '',
    riderPickupTime: printedTime(delivery?.['riderPickupTime']),
    addressLines: addressLines(recordOf(delivery?.['address'])),
    note: inOneRow(textOf(comments?.['customerComment']) || textOf(order['comment'])),
    paymentLabel:
      labelOf(numberOf(order['payment_method_index'])) ||
      textOf(payment?.['type']) ||
      textOf(payment?.['remoteCode']),
  };
  // An order with only `payment.status` set to 'paid' leaves every entry empty and gets no block;
  // a platform name alone is enough for one.
  const saysAnything = Object.values(block).some((value) => value.length > 0);
  const isPaidOnline = textOf(payment?.['status']).toLowerCase() === 'paid';
  return saysAnything ? { ...block, isPaidOnline } : undefined;
}

/**
 * An index that is null or not in the list gives '', so that callers can go on with `||`.
 */
const labelOf = (methodIndex: number | null): string =>
  methodIndex === null ? '' : (PAYMENT_METHODS[methodIndex]?.label ?? '');

function platformLabel(order: ServerRecord, desk: Desk): string {
  const named = recordOf(order['localInfo'])?.['platform'];
  const marked = isSet(desk['is_deliveryhero']) && 'deliveryhero';
  // A platform known from the desk goes before an unknown name in the order; that name is printed
  // as it stands only when none of the three is recognised.
  const known = [named, desk['online_platform'], marked].map(platformKeyOf).find((key) => key !== null);
  return known ? deskPlatformLabel(known) : textOf(named) || textOf(order['rest_name']);
}

/** Guests fetch some orders themselves; others go with the platform's rider, or with the business's own. */
function expeditionLabel(order: ServerRecord): string {
  const kind = textOf(order['expeditionType']).toLowerCase();
  if (kind === 'pickup') return receiptText('EXPEDITION_PICKUP');
  if (kind !== 'delivery') return '';
  // The pickup time alone tells the two kinds of delivery apart, and any text in it counts, even
  // one that is no date.
  const hasRider = textOf(recordOf(order['delivery'])?.['riderPickupTime']) !== '';
  return receiptText(hasRider ? 'EXPEDITION_VALET' : 'EXPEDITION_DELIVERY');
}

function printedTime(value: unknown): string {
  const date = new Date(textOf(value));
  // Text that is no date is printed as it came, and an empty one stays empty.
  return isNaN(date.getTime()) ? textOf(value) : formatReceiptTime(date);
}

function addressLines(address: ServerRecord | null): string[] {
  const field = (name: string) => textOf(address?.[name]);
  // Without a value the label goes too: floor 3 and flat 5 with no entrance make 'Kat 3, Daire 5'.
  const labelled = (label: string, name: string) => field(name) && `${label} ${field(name)}`;
  const join = (separator: string, ...texts: string[]) => texts.filter(Boolean).join(separator);
  // Empty rows are dropped, so a missing address gives an empty list, which counts as saying
  // nothing.
  return [
    join(' - ', field('company'), field('district')),
    join(' / ', field('deliveryMainArea'), field('street')),
    join(' - ', field('building'), field('number')),
    join(', ', labelled('Kat', 'floor'), labelled('Giris', 'entrance'), labelled('Daire', 'flatNumber')),
    field('deliveryInstructions'),
  ].filter(Boolean);
}
