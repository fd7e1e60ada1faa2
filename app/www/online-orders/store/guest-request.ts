import { Translations } from '../../core/languages/translations';
import { amountOf, recordOf, textOf } from '../../core/records/server-record';

const KINDS = ['waiter', 'bill', 'payment'] as const;
/** The last one tells that a guest's online payment needs a look. */
export type GuestRequestKind = (typeof KINDS)[number];

/** What a guest asks for from the table, by phone. Texts are empty when nobody gave them. */
export interface GuestRequest {
  readonly id: string;
  readonly kind: GuestRequestKind;
  readonly deskId: string;
  readonly desk: string;
  readonly room: string;
  readonly createdAt: string;
  readonly guest: string;
  readonly note: string;
  readonly paymentMethod: string;
  /** How the guests share the bill. */
  readonly split: { readonly mode: string; readonly parts: number; readonly amount: number } | null;
}

/** Null for what this till can't show. */
export function readGuestRequest(value: unknown): GuestRequest | null {
  const record = recordOf(value);
  const id = textOf(record?.['notification_id']);
  const kind = KINDS.find((one) => one === record?.['kind']);
  if (!record || !id || !kind) return null;
  const split = recordOf(record['split']);
  const mode = textOf(split?.['mode']);
  return {
    id,
    kind,
    deskId: textOf(record['desk_id']),
    desk: textOf(record['desk']),
    room: textOf(record['room']),
    createdAt: textOf(record['created_at']),
    guest: textOf(record['user_name']),
    note: noteOf(record['note']),
    paymentMethod: textOf(record['payment_method']),
    split: mode ? { mode, parts: amountOf(split?.['parts']), amount: amountOf(split?.['amount']) } : null,
  };
}

/** Guests' phones send a dash for nothing. */
export const noteOf = (value: unknown): string => (textOf(value) === '-' ? '' : textOf(value));

export const joined = (...parts: string[]): string => parts.filter(Boolean).join(' · ');

export const placeOf = ({ room, desk }: Pick<GuestRequest, 'room' | 'desk'>): string =>
  joined(room, desk) || '—';

/** How the guest wants to pay. `money` formats an amount. */
export function paymentTexts(
  { kind, paymentMethod, split }: GuestRequest,
  translations: Translations,
  money: (amount: number) => string,
): string[] {
  if (kind !== 'bill') return [];
  const say = (key: string, params = {}) => translations.text(`QR_REQUESTS.${key}`, params);
  const method = paymentMethod && say('PAYMENT', { method: paymentMethod });
  return [method, split ? splitText(split, say, money) : ''].filter(Boolean);
}

function splitText(
  { mode, parts, amount: sum }: NonNullable<GuestRequest['split']>,
  say: (key: string, params: object) => string,
  money: (amount: number) => string,
): string {
  const amount = sum ? money(sum) : '';
  if (mode === 'amount') return say('SPLIT_AMOUNT', { amount: amount || '?' });
  const key = { mine: 'SPLIT_MINE', equal: 'SPLIT_EQUAL' }[mode] ?? 'SPLIT_ALL';
  return say(amount ? `${key}_AMOUNT` : key, { parts: parts || '?', amount });
}
