/** Whose invoice a payment on a Pavo terminal becomes, as the server takes it. */
export interface InvoiceInfo {
  /** The full name of a person, or the title of a company. */
  unvan: string;
  vergi_dairesi: string;
  vergi_dairesi_kodu?: string;
  il: string;
  ilce: string;
  /** A company gets an e-Fatura, a person an e-Arşiv. */
  is_efatura_merchant: boolean;
  /** A person's. */
  tckNo?: string;
  /** A company's. */
  vkNo?: string;
}
