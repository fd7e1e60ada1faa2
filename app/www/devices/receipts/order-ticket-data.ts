import { TextSize } from '../../core/settings/setting-choices';
import { Printable } from '../escpos/lines';

/** What a kitchen or bar printer gets when lines are sent, fired, held, changed or cancelled. */
export interface OrderTicketPrintData {
  /** The business's name. */
  title?: Printable;
  /** What happened, such as "IPTAL"; a ticket of new lines has none. */
  statusTitle?: Printable;
  /** The number of the check. */
  adisyonNo?: Printable;
  orderNo?: Printable;
  deskName?: Printable;
  userName?: Printable;
  kuver?: Printable;
  note?: Printable;
  /** The time of printing when absent. */
  date?: Date | null;
  items?: readonly OrderTicketItem[] | null;
  checkNoSize?: TextSize;
  deskPosition?: 'left' | 'right';
  noPosition?: 'left' | 'right';
  deskSize?: TextSize;
  hideAdisyonNo?: boolean;
  itemSize?: 'normal' | 'buyuk';
  scheduledAt?: Printable;
  footerNote?: Printable;
  /** Leaves room above the ticket, for printers whose cover hides the first lines. */
  topMargin?: boolean;
  codePage?: number;
  /** For the caller's own messages; not printed. */
  printerName?: string;
}

export interface OrderTicketItem {
  name?: Printable;
  qty?: number | null;
  /**
   * "MARS", "BEKLET" and "DEGISIKLIK" stand as a banner above the line, "ONDEN" moves it to the lines that are
   * served first, anything else is printed as an option.
   */
  modifiers?: readonly Printable[] | null;
  detailLines?: readonly Printable[] | null;
  note?: Printable;
  /** A divider between courses or guests: only its name is printed. */
  cizgi?: boolean;
  /** Not printed: complimentary lines carry the modifier "IKRAM". */
  ikram?: boolean;
}
