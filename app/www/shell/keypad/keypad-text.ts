import { decimalMark, thousandsMark } from '../../core/formats/app-number';
import { roundMoney } from '../../core/formats/round-money';

/** What the keypad reports: a digit, the decimal mark of whatever language, or the deletion of the last character. */
export type KeypadKey = '0' | '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | ',' | 'back';

/**
 * The amount being typed after one more key. It is a text of digits with one decimal mark at most, as the person's
 * language has it; '' is no amount. A key that would make it too long changes nothing. `maxDigits` counts those on both sides
 * of the mark.
 */
export function editKeypadText(text: string, key: KeypadKey, maxDecimals = 2, maxDigits = 9): string {
  const edited = edit(text, key, maxDecimals);
  return edited.replace(/[.,]/, '').length > maxDigits ? text : edited;
}

function edit(text: string, key: KeypadKey, maxDecimals: number): string {
  if (key === 'back') return text.slice(0, -1);
  const [, decimals] = text.split(/[.,]/);
  if (key === ',') return maxDecimals > 0 && decimals === undefined ? `${text || '0'}${decimalMark()}` : text;
  if (decimals !== undefined && decimals.length >= maxDecimals) return text;
  return text === '0' ? key : text + key;
}

/** The typed amount; null for none. */
export function parseKeypadAmount(text: string): number | null {
  const amount = text ? Number(text.replace(',', '.')) : NaN;
  return Number.isFinite(amount) ? roundMoney(amount) : null;
}

/** An amount as if it had been typed. */
export function formatKeypadAmount(amount: number | string | null | undefined): string {
  const number = amount === null || amount === undefined || amount === '' ? NaN : Number(amount);
  return Number.isFinite(number) ? String(roundMoney(number)).replace('.', decimalMark()) : '';
}

/** Seven figures in a row are not read at a glance. */
export const groupThousands = (typed: string): string =>
  typed.replace(/\B(?=(\d{3})+(?:[.,]|$))/g, thousandsMark());
