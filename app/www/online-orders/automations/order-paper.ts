import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { inOneRow } from '../../checks/line-flags';
import { PaymentsRecord } from '../../checks/payments-record';
import {
  OnlineOrder,
  OnlineOrderItem,
  OnlineOrderOption,
  orderNetTotal,
  orderTax,
  sumsOf,
} from '../../checks/platforms/online-order';
import { soldLines } from '../../checks/platforms/order-table';
import { PLATFORMS } from '../../checks/platforms/platforms';
import { deskBill } from '../../checkout/bills/desk-bill';
import { ServerRecord, listOf, recordOf, textOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import { ReceiptPrintData, receiptDateLocale, receiptText } from '../../devices/printing';
import { PrintableOrderItem, kitchenLine } from '../../sending/printable-item';
import { TicketHead } from '../../sending/ticket-printing';

/**
 * The lines as kitchens read them; `printerOf` says where each one is printed. Those of the server know their printers, those
 * `sold` by the platform all that the guest chose: "no nuts" has to reach the kitchen, wherever it stands.
 */
export const ticketItems = (
  { items }: OnlineOrder,
  sold: readonly OnlineOrderItem[],
  printerOf: (wanted: string) => string,
): PrintableOrderItem[] =>
  items.map((item, i) => {
    const { id, name, count, printer } = item;
    const like = sold.filter((one) => one.name === name);
    const own = like.length === 1 ? like[0] : like.find((one) => one === sold[i]);
    const note = item.note || (own?.note ?? '');
    const options = item.options.length ? item.options : unsaid(own?.options ?? [], note);
    return kitchenLine({
      _id: id,
      unique_id: `${id} ${i}`,
      name,
      count,
      note,
      printer: printerOf(printer),
      detailLines: options.map(optionText),
    });
  });

/** What is still wanted of the dishes. A table that nobody can read says nothing against any. */
export function withoutVoided(
  dishes: readonly PrintableOrderItem[],
  { items }: OnlineOrder,
  table: Desk | null,
): PrintableOrderItem[] {
  const voided = new Map<string, number>();
  for (const { name, count, canceled, deleted } of table ? soldLines(table, items) : [])
    if (canceled || deleted) voided.set(name, (voided.get(name) ?? 0) + count);
  return dishes.flatMap((dish) => {
    const gone = Math.min(dish.count, voided.get(dish.name) ?? 0);
    voided.set(dish.name, (voided.get(dish.name) ?? 0) - gone);
    return gone < dish.count ? [{ ...dish, count: dish.count - gone }] : [];
  });
}

/** The server may have written the choices into the note. */
function unsaid(options: readonly OnlineOrderOption[], note: string): readonly OnlineOrderOption[] {
  const said = note.split(/[,:|()\n]/).map((word) => word.trim());
  return options.filter(({ name }) => !said.includes(name));
}

const optionText = ({ name, count }: OnlineOrderOption): string => (count > 1 ? `${count} x ${name}` : name);

export function ticketHead(order: OnlineOrder): TicketHead {
  const { platform, channel, code, note } = order;
  return {
    desk: null,
    deskName: customerOf(order),
    user: '',
    statusTitle: receiptText('PLATFORM_ORDER', {
      platform: channel?.ticketTitle || PLATFORMS[platform].ticketTitle,
    }),
    orderNo: code,
    scheduledAt: scheduledAt(order),
    generalNote: note,
  };
}

/** For a kitchen that may have begun. */
export const cancelHead = (order: OnlineOrder, reason: string): TicketHead => ({
  ...ticketHead(order),
  generalNote: undefined,
  note: reason,
  footerNote: receiptText('PLATFORM_CANCELLED', { platform: PLATFORMS[order.platform].label }),
});

/** What goes into the bag. */
export function guestReceipt(order: OnlineOrder, showPlatform: boolean): ReceiptPrintData {
  const { platform, channel, code, customer, items, total, discount, payment } = order;
  const { label } = PLATFORMS[platform];
  const created = new Date(order.createdAt);
  const toPay = orderNetTotal(order);
  const { paidBefore, toCollect } = sumsOf(order);
  return {
    deskName: customerOf(order),
    checkNo: code,
    date: isNaN(created.getTime()) ? null : created,
    revenueCenterName: label,
    taxTotal: orderTax(order),
    items: items.map(({ name, count, price, lineTotal }) => ({
      name,
      qty: count,
      unitPrice: price,
      totalPrice: lineTotal,
    })),
    subtotal: total,
    discount,
    total: toPay,
    // Whoever rings at the door must not ask for what the guest has paid already.
    previousPayments: paidBefore,
    onlinePayments: paidBefore,
    remaining: toPay - paidBefore,
    onlineOrder: {
      platform: showPlatform ? channel?.label || label : '',
      orderCode: code,
      customerName: customer.name,
      customerPhone: customer.phone,
      addressLines: order.addressLines,
      scheduledAt: scheduledAt(order),
      note: inOneRow(order.note),
      paymentLabel: payment.label,
      isPaidOnline: payment.isPaidOnline,
      toCollect,
    },
  };
}

/** The same with the lines and sums of the order's table: something was added to it here, or paid. */
export function receiptWithTable(
  receipt: ReceiptPrintData,
  table: Desk,
  payments: PaymentsRecord | null,
): ReceiptPrintData {
  const bill = deskBill(table, payments, { sameProductMerge: false, hasPaidItems: false });
  const { collectedAtDoor: toCollect } = checkTotals(table.adisyon);
  const { deskName, checkNo, date, revenueCenterName, onlineOrder } = receipt;
  const isPaidOnline = !toCollect;
  return {
    ...bill,
    deskName,
    checkNo,
    date,
    revenueCenterName,
    onlineOrder: { ...onlineOrder, isPaidOnline, toCollect },
  };
}

/** The printer that stands where the order's branch cooks; '' where nobody has named one. */
export function branchPrinter({ platform, ref }: OnlineOrder, settings: RestSettings): string {
  const { rests = '', restRemoteIdField } = PLATFORMS[platform];
  const entries = listOf(settings[rests]).map(recordOf);
  const isIt = (one: ServerRecord | null) =>
    !!ref.remoteId && textOf(one?.[restRemoteIdField] ?? one?.['remote_id']) === ref.remoteId;
  // Fuudy itself knows the branches: the business has entered one account, with one printer for all of them.
  const branch = platform === 'fuudy' ? entries[0] : entries.find(isIt);
  return textOf(branch?.['printer']);
}

const customerOf = ({ customer, platform }: OnlineOrder): string =>
  customer.name || PLATFORMS[platform].fallbackDeskName;

function scheduledAt({ isPreOrder, scheduledAt: at }: OnlineOrder): string {
  const time = new Date(at);
  if (!isPreOrder || isNaN(time.getTime())) return '';
  return time.toLocaleString(receiptDateLocale(), {
    dateStyle: 'short',
    timeStyle: 'short',
    hourCycle: 'h23',
  });
}
