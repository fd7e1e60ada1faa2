import { toReceiptAscii } from './ascii';
import { DEFAULT_RECEIPT_LABELS, ReceiptLabel } from './default-labels';

let labels: Record<ReceiptLabel, string> = { ...DEFAULT_RECEIPT_LABELS };
let dateLocale = 'tr-TR';

/** Prints in another language from now on; labels that are missing or blank stay Turkish. */
export function setReceiptLanguage(texts?: Readonly<Record<string, unknown>> | null, locale = 'tr-TR'): void {
  labels = { ...DEFAULT_RECEIPT_LABELS };
  for (const key of Object.keys(labels) as ReceiptLabel[]) {
    const text = texts?.[key];
    if (typeof text === 'string' && text.trim()) labels[key] = toReceiptAscii(text);
  }
  dateLocale = locale || 'tr-TR';
}

/** A label in the language of the receipts, with its `{{placeholders}}` filled. */
export function receiptText(key: ReceiptLabel, params: Record<string, string | number> = {}): string {
  return labels[key].replace(/\{\{(\w+)\}\}/g, (whole, name) =>
    Object.hasOwn(params, name) ? String(params[name]) : whole,
  );
}

/** Whether paper takes the words of the server's records as they are. */
export function isReceiptTurkish(): boolean {
  return dateLocale.startsWith('tr');
}

export function receiptDateLocale(): string {
  return dateLocale;
}

/** The moment as the checks and tickets print it; without a readable one, now. */
export function formatReceiptTime(time?: Date | null): string {
  const shown = time && !Number.isNaN(time.getTime()) ? time : new Date();
  return shown.toLocaleString(dateLocale, { hourCycle: 'h23' });
}

/** The time of day alone. */
export const formatReceiptClock = (time: number): string =>
  new Date(time).toLocaleTimeString(dateLocale, { hourCycle: 'h23' });
