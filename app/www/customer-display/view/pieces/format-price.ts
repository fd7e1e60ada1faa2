import { formatAppCurrency } from '../../../core/formats/app-number';

/** An amount for the guest; one that nobody knows is 0. */
export const formatPrice = (value: number | null | undefined, currencySymbol: string): string =>
  formatAppCurrency(value ?? 0, currencySymbol);
