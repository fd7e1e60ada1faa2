/** What other features need to print: build the bytes, and hand them to `PrintingService`. */
export { transliterateTurkishChars, toReceiptAscii } from './escpos/ascii';
export { formatReceiptMoney, setReceiptCurrency } from './escpos/amounts';
export { buildCashDrawerKickBytes, concatBytes } from './escpos/commands';
export { DEFAULT_RECEIPT_LABELS } from './escpos/default-labels';
export {
  ESC_POS_TURKISH_CODE_PAGE,
  buildEscPosCodePageCommand,
  encodeEscPosText,
  uint8ArrayToBase64,
} from './escpos/encoding';
export {
  isReceiptTurkish,
  formatReceiptTime,
  receiptDateLocale,
  receiptText,
  setReceiptLanguage,
} from './escpos/labels';
export { Printout } from './escpos/printout';
export { EscPosPrinter, canPrintHere } from './printers/esc-pos-printer';
export { ReceiptPrinterService } from './printers/receipt-printer.service';
export { PrintingService } from './printers/printing.service';
export type { PrintResult } from './printers/printing.service';
export { dishWords } from './receipts/dish-words';
export { buildOrderTicketBytes } from './receipts/order-ticket';
export type { OrderTicketItem } from './receipts/order-ticket-item';
export { buildReceiptBytes } from './receipts/receipt';
export type { ReceiptLine, ReceiptOnlineOrder, ReceiptPrintData } from './receipts/receipt-data';
