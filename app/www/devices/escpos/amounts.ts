import { roundMoney } from '../../core/formats/round-money';

let currency = 'TL';

/** Takes the business's currency symbol. Amounts in other currencies print without one. */
export function setReceiptCurrency(symbol: string): void {
  currency = symbol === '₺' || symbol === 'TRY' ? 'TL' : ['$', '€', '£'].includes(symbol) ? symbol : '';
}

export function receiptCurrency(): string {
  return currency;
}

/** 12.50 TL, -3.00 €, but $12.50 and -$3.00. */
export function applyReceiptCurrency(amount: string): string {
  if (currency === '$' || currency === '£') return amount.replace(/^-?/, (minus) => minus + currency);
  return currency ? `${amount} ${currency}` : amount;
}

export function formatReceiptMoney(value: unknown): string {
  return applyReceiptCurrency(roundMoney(toNumberOrZero(value)).toFixed(2));
}

/** 2, 0.5, 1.25; nothing and less count as one. */
export function formatQuantity(value: unknown): string {
  const quantity = toNumberOrZero(value);
  // Added portions leave traces such as 0.30000000000000004.
  return quantity > 0 ? String(Number(quantity.toPrecision(12))) : '1';
}

export function toNumberOrZero(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}
