import { textOf } from '../records/server-record';

export interface ReceiptPrinter {
  name: string;
  ip: string;
}

/** The printers of the setting `order_receipt_printers`, which several generations of devices have written. */
export function readReceiptPrinters(stored: unknown): ReceiptPrinter[] {
  if (!Array.isArray(stored)) return [];
  return stored
    .map((printer: Record<string, unknown> | null) => ({
      name: textOf(printer?.['name'] ?? printer?.['printer_name']),
      ip: textOf(printer?.['ip'] ?? printer?.['printer_ip'] ?? printer?.['host']),
    }))
    .filter(({ name, ip }) => name && ip);
}

/** The printer at the till: the one that its name says, else the first. */
export function receiptPrinter(printers: readonly ReceiptPrinter[]): ReceiptPrinter | null {
  const isForReceipts = ({ name }: ReceiptPrinter) => /adisyon|receipt/.test(comparable(name));
  return printers.find(isForReceipts) ?? printers[0] ?? null;
}

/** Printers are named by people, in capitals on one screen and without on the next. */
export function isSamePrinterName(one: string, other: string): boolean {
  return comparable(one) === comparable(other);
}

/** The printer of that name, else the first whose name and the wanted one contain each other. */
export function printerByName(printers: readonly ReceiptPrinter[], name: string): ReceiptPrinter | null {
  const wanted = comparable(name);
  if (!wanted) return null;
  const isSame = (printer: ReceiptPrinter) => isSamePrinterName(printer.name, name);
  const isAlike = (printer: ReceiptPrinter) => {
    const known = comparable(printer.name);
    return known.includes(wanted) || wanted.includes(known);
  };
  return printers.find(isSame) ?? printers.find(isAlike) ?? null;
}

/**
 * The names in a text such as "Mutfak, Bar". A printer may have a comma in its own: "Bar, üst kat" is one, where the business
 * has it, and else two.
 */
export function printerNamesIn(text: string, printers: readonly ReceiptPrinter[]): string[] {
  const parts = partsOf(text);
  const names: string[] = [];
  while (parts.length) {
    const asOne = (count: number) => parts.slice(0, count).join(', ');
    const isWhole = (count: number) =>
      printers.some(({ name }) => isSamePrinterName(partsOf(name).join(', '), asOne(count)));
    let count = parts.length;
    while (count > 1 && !isWhole(count)) count--;
    names.push(asOne(count));
    parts.splice(0, count);
  }
  return names;
}

const partsOf = (text: string): string[] =>
  text
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);

/** "ADİSYON", "adisyon" and the "ADISYON" of a keyboard without Turkish letters are one name. */
const comparable = (name: string): string => name.trim().toLocaleLowerCase('tr-TR').replaceAll('ı', 'i');
