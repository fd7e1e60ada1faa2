import { TextSize } from '../../core/settings/setting-choices';
import { Printable } from '../escpos/lines';
import type { DishWords } from './dish-words';

/** What a customer check shows. Everything may be missing; a check still comes out. */
export interface ReceiptPrintData {
  /** The business's name. */
  title?: Printable;
  deskName?: Printable;
  codePage?: number;
  checkNo?: Printable;
  orderNo?: Printable;
  checkNoSize?: TextSize;
  /** The number that the payment terminal's service gave the check. */
  tsmNo?: Printable;
  userName?: Printable;
  /** The time of printing when absent. */
  date?: Date | null;
  revenueCenterName?: Printable;
  kuver?: Printable;
  taxLabel?: Printable;
  taxTotal?: number | null;
  items?: readonly ReceiptLine[] | null;
  subtotal?: number | null;
  discount?: number | null;
  discountLines?: readonly ReceiptDiscountLine[] | null;
  total?: number | null;
  previousPayments?: number | null;
  /** The part of the previous payments that was paid online. */
  onlinePayments?: number | null;
  remaining?: number | null;
  paidItems?: readonly ReceiptLine[] | null;
  generalNote?: Printable;
  generalNoteTitle?: Printable;
  generalNotePosition?: 'top' | 'bottom';
  /** On unless switched off. */
  printItemNotes?: boolean;
  printItemNotesBold?: boolean;
  itemsBig?: boolean;
  onlineOrder?: ReceiptOnlineOrder | null;
}

export interface ReceiptLine {
  name?: Printable;
  qty?: number | null;
  unitPrice?: number | null;
  totalPrice?: number | null;
  /** A divider between courses or guests: only its name is printed. */
  cizgi?: boolean;
  /** Complimentary. */
  ikram?: boolean;
  choices?: DishWords['choices'];
  note?: Printable;
}

export interface ReceiptDiscountLine {
  label?: Printable;
  amount?: number | null;
}

/** What a check adds for an order from a delivery platform. */
export interface ReceiptOnlineOrder {
  platform?: Printable;
  orderCode?: Printable;
  customerName?: Printable;
  customerPhone?: Printable;
  expeditionType?: Printable;
  scheduledAt?: Printable;
  riderPickupTime?: Printable;
  addressLines?: readonly Printable[] | null;
  note?: Printable;
  paymentLabel?: Printable;
  isPaidOnline?: boolean;
  /** What is left for the door, with the delivery fee. */
  toCollect?: number | null;
}
