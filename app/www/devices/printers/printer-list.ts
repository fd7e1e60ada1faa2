import { cablePrefix } from '../../../page-bridge/desktop-api';
import { ReceiptPrinter } from '../../core/settings/receipt-printers';

/** A printer on a USB cable, which only the computers that have it installed can reach. */
export function isCablePrinterIp(address: string): boolean {
  return address.startsWith(cablePrefix);
}

export function nextCableIp(printers: readonly ReceiptPrinter[]): string {
  let number = 1;
  while (number < 254 && printers.some(({ ip }) => ip === cablePrefix + number)) number++;
  return cablePrefix + number;
}

export function isIpv4(address: string): boolean {
  return /^\d{1,3}(\.\d{1,3}){3}$/.test(address) && address.split('.').every((part) => Number(part) <= 255);
}

/**
 * The list with another printer in the place of one, or without it. The entry is found by what it says, not by
 * its place: other devices change the list meanwhile. Nothing when it is gone.
 */
export function changePrinter(
  printers: readonly ReceiptPrinter[],
  old: ReceiptPrinter,
  changed: ReceiptPrinter | null,
): ReceiptPrinter[] | null {
  const at = printers.findIndex(({ name, ip }) => name === old.name && ip === old.ip);
  return at < 0 ? null : printers.toSpliced(at, 1, ...(changed ? [changed] : []));
}
