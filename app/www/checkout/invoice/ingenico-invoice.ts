/** The invoice that an Ingenico device names on the slip that it prints instead of a receipt. It is issued elsewhere. */
export interface IngenicoInvoice {
  source: IngenicoInvoiceSource;
  /** May be ''. */
  no: string;
  /** yyyy-mm-dd */
  date: string;
  /** It stands in for the waybill too. */
  irsaliye: boolean;
  name?: string;
  /** A person's. */
  tckNo?: string;
  /** A company's. */
  vkNo?: string;
}

/** Paper, e-Fatura, e-Arşiv. */
export type IngenicoInvoiceSource = 0 | 1 | 2;
