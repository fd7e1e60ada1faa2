/** The day of a receipt as a device writes it, YYMMDD, for people; any other text stays as it is. */
export function formatReceiptDate(text: string): string {
  return text.replace(/^(\d\d)(\d\d)(\d\d)$/, '$3.$2.20$1');
}

/** The same for its time: HHMM, often with seconds. */
export function formatReceiptTime(text: string): string {
  return text.replace(/^(\d\d)(\d\d)\d{0,2}$/, '$1:$2');
}
