import { inOneRow, isItemBekle, isItemMars, isItemOnden } from '../../checks/line-flags';
import { beginsWithChoice } from '../../checks/options/note-labels';
import { vatWithin } from '../../checks/platforms/order-record';
import { billWords } from '../../checkout/bills/desk-bill';
import { roundMoney } from '../../core/formats/round-money';
import {
  ServerRecord,
  amountOf,
  isSet,
  numberOf,
  recordOf,
  recordsOf,
  textOf,
} from '../../core/records/server-record';
import { ReceiptPrintData, receiptText } from '../../devices/printing';
import { PrintableOrderItem, kitchenLine } from '../../sending/printable-item';
import { TicketHead } from '../../sending/ticket-printing';

/** An order that a guest or a waiter has sent by phone, for the kitchen. */
export interface GuestOrderJob {
  /** '' where the server gives none: then nobody can claim it. */
  readonly id: string;
  readonly items: readonly PrintableOrderItem[];
  readonly head: TicketHead;
  /** For later: it says nothing that it was ordered long ago. */
  readonly isPreOrder: boolean;
}

export function readOrderJob(value: unknown): GuestOrderJob | null {
  const record = recordOf(value);
  if (!record) return null;
  const isWaiters = record['order_source'] === 'tablino';
  const items = new Map<string, PrintableOrderItem>();
  for (const item of recordsOf(record['items']).map(readGuestLine))
    if (item && !items.has(item.unique_id)) items.set(item.unique_id, item);
  return {
    id: textOf(record['notification_id']),
    items: [...items.values()],
    isPreOrder: isSet(record['pre_order']),
    head: {
      desk: null,
      deskName: textOf(record['desk_name']),
      user: '',
      statusTitle: receiptText(isWaiters ? 'WAITER_ORDER' : 'QR_ORDER'),
      orderNo: isWaiters ? '' : textOf(record['order_no']),
      scheduledAt: record['pre_order'] === true ? textOf(record['pre_order_label']) : '',
    },
  };
}

/** A waiter's phone, or a guest's, asks for the check of a table. */
export interface CheckJob {
  readonly id: string;
  /** The table and its check; '' where the phone does not say. */
  readonly deskName: string;
  readonly number: string;
  /** What only the phone knows. */
  readonly words: Pick<ReceiptPrintData, 'userName' | 'generalNote' | 'generalNoteTitle'>;
  readonly paper: ReceiptPrintData;
}

/** Null when nothing stands on it. What is on the house is part of the sum, and comes off as a discount. */
export function readWaiterCheck(value: unknown): CheckJob | null {
  const record = recordOf(value);
  const lines = checkLines(record, (line, total) => numberOf(line['total_price']) ?? total);
  if (!record || !lines.length) return null;
  const total = amountOf(record['total_price']) || null;
  const about = { deskName: textOf(record['desk_name']), number: textOf(record['tablino_number']) };
  const words = { userName: textOf(record['user']) };
  return {
    id: textOf(record['notification_id']),
    ...about,
    words,
    paper: { ...sums(total, lines, lines), ...headOf(about), ...words },
  };
}

/** Null when there is nothing to pay. */
export function readGuestBill(value: unknown): CheckJob | null {
  const record = recordOf(value);
  const lines = checkLines(record, (_, total) => total);
  const id = textOf(record?.['notification_id']);
  if (!record || !id || !lines.some(({ cizgi }) => !cizgi)) return null;
  const paid = lines.filter(({ ikram }) => !ikram);
  const about = { deskName: textOf(record['desk_name']), number: textOf(record['check_no']) };
  const words = {
    userName: undefined,
    generalNote: inOneRow(textOf(record['plan_note'])),
    generalNoteTitle: receiptText('QR_BILL_REQUEST'),
  };
  // Nothing is left to pay of what was paid by phone.
  const sum = sums(numberOf(record['total_price']), lines, paid);
  const kuver = amountOf(record['kuver']);
  return { id, ...about, words, paper: { ...sum, ...headOf(about), kuver, ...words } };
}

const headOf = ({ deskName, number }: Pick<CheckJob, 'deskName' | 'number'>) => ({
  deskName: deskName || 'MASA',
  checkNo: number,
});

const EACH_CHOICE = /(?=Porsiyon:|Eklenecekler:|Ozellikler:|Cikarilacaklar:|Degisecekler:)/;

/** Phones write a line's choices and the guest's own words into one field. */
export function readGuestLine(line: ServerRecord): PrintableOrderItem | null {
  const _id = textOf(line['_id']);
  const name = textOf(line['name']);
  if (!_id || !name) return null;
  const [choices = '', ...words] = textOf(line['note']).split('|');
  return kitchenLine({
    _id,
    unique_id: textOf(line['unique_id']) || textOf(line['id']) || _id,
    name,
    urun_alias: textOf(line['urun_alias']),
    count: amountOf(line['count']) || 1,
    // The bar says that these are nobody's choices, whatever they begin with.
    note: `| ${words.join('|').trim() || textOf(line['customer_note'])}`,
    printer: textOf(line['printer']),
    detailLines: (beginsWithChoice(choices) ? choices.split(EACH_CHOICE) : [choices])
      .map((choice) => choice.trim())
      .filter(Boolean),
    mars: isItemMars(line),
    bekle: isItemBekle(line),
    onden: isItemOnden(line),
    ikram: isSet(line['ikram']),
  });
}

interface CheckLine extends ReturnType<typeof billWords> {
  name: string;
  qty: number;
  unitPrice: number;
  totalPrice: number;
  cizgi: boolean;
  ikram: boolean;
  /** In percent, where the server says it. */
  kdv: number;
}

function checkLines(
  check: ServerRecord | null,
  totalOf: (line: ServerRecord, total: number) => number,
): CheckLine[] {
  return recordsOf(check?.['items'])
    .filter((line) => !isSet(line['canceled']) && !isSet(line['deleted']))
    .map((line) => {
      const qty = amountOf(line['count']) || 1;
      const unitPrice = numberOf(line['price']) ?? 0;
      return {
        ...billWords(line),
        name: textOf(line['name']) || receiptText('ITEM_FALLBACK'),
        qty,
        unitPrice,
        totalPrice: totalOf(line, roundMoney(unitPrice * qty)),
        cizgi: line['cizgi'] === true,
        ikram: isSet(line['ikram']),
        kdv: amountOf(line['kdv']),
      };
    });
}

/** The server knows what is to be paid; whatever the lines have more is the discount. */
function sums(owed: number | null, items: readonly CheckLine[], counted: readonly CheckLine[]) {
  const subtotal = roundMoney(
    counted.filter(({ cizgi }) => !cizgi).reduce((sum, { totalPrice }) => sum + totalPrice, 0),
  );
  const total = Math.max(0, owed ?? subtotal);
  const discount = Math.max(0, roundMoney(subtotal - total));
  return { items, subtotal, total, discount, taxTotal: vatOf(items, total) };
}

/** Within what is to be paid. */
function vatOf(items: readonly CheckLine[], total: number): number {
  const owed = items.filter(({ cizgi, ikram }) => !cizgi && !ikram);
  const sum = owed.reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  const vat = owed.reduce((sum, { totalPrice, kdv }) => sum + vatWithin(totalPrice, kdv), 0);
  return sum > 0 ? roundMoney(vat * Math.min(1, total / sum)) : 0;
}
