import { formatAppNumber } from '../../../core/formats/app-number';

/** An amount for the guest. The sign stands behind it in every language. */
export const formatPrice = (value: number | null | undefined, currencySymbol: string): string =>
  `${priceFigures(value)} ${currencySymbol}`;

export const priceFigures = (value: number | null | undefined): string =>
  formatAppNumber(value, '1.2-2') || formatAppNumber(0, '1.2-2');
