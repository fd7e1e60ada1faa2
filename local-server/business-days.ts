import type { Business } from './business.ts';
import { newId } from './ids.ts';
import type { Fields } from './records.ts';

/**
 * Begins with the first money after an "End Day" and lasts until the next one, also past midnight. Its date is that on
 * which it began.
 */
export interface BusinessDay {
  _id: string;
  date: string;
  closed_at?: string;
  closed_by?: string;
  /** The cash handed over while it was open. */
  handover?: Fields;
  /** What had come in and gone out until then: the next handover is about what came after. */
  handedOver?: { nakit: number; gider_total: number };
}

/** Money that was paid out of the till. */
export interface Expense extends Fields {
  _id: string;
  day_id: string;
  fiyat: number;
  created_at: string;
}

export function openDay({ days }: Business): BusinessDay {
  const last = days.at(-1);
  if (last && !last.closed_at) return last;
  const day = { _id: newId(), date: dateOf(new Date()) };
  days.push(day);
  return day;
}

/** The date in the business's country, such as "2026-03-31", wherever this server runs. */
export const dateOf = (time: Date): string =>
  time.toLocaleDateString('sv-SE', { timeZone: 'Europe/Istanbul' });
