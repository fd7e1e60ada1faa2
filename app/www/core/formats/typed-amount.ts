import { numberOf } from '../records/server-record';

/**
 * An amount as people write it, with a comma or a point before the cents; null for what is no amount. No price has three
 * decimals: "12.500" is what a Turkish hand means by twelve thousand five hundred.
 */
export function typedAmount(typed: string): number | null {
  const text = typed.replace(/\s/g, '');
  const plain = IN_THOUSANDS.test(text) ? text.replace(/[.,](?=\d{3})/g, '') : text;
  return numberOf(plain.replace(',', '.'));
}

const IN_THOUSANDS = /^-?[1-9]\d{0,2}([.,]\d{3})+([.,]\d{1,2})?$/;
