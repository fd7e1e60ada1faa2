import { amountOf, listOf, recordOf, textOf } from '../../core/records/server-record';

/** What staff choose instead of typing: a reason or a quick note. */
export interface Preset extends PresetFields {
  _id: string;
  /** How often a reason was used. */
  count: number;
}

export interface PresetFields {
  text: string;
  /** Of a note: for a line ("urun") or for the whole check ("adisyon"). */
  type: 'urun' | 'adisyon';
  /** Of a discount that the reservation platform gives to its guests: its name there, and its percentage. */
  reztoran_id: string;
  tutar: string;
}

export const NEW_PRESET: Preset = { _id: '', text: '', count: 0, type: 'urun', reztoran_id: '', tutar: '' };

/** `list` names the server's list, `texts` and `answers` begin the keys of what the person reads. */
export const KINDS = {
  delete: { list: 'delete_reasons', texts: 'DELETE_REASONS', answers: 'REASON' },
  ikram: { list: 'ikram_bahaneler', texts: 'IKRAM_REASONS', answers: 'IKRAM_REASON' },
  discount: { list: 'iskonto_bahaneler', texts: 'DISCOUNT_REASONS', answers: 'DISCOUNT_REASON' },
  note: { list: 'quick_notes', texts: 'QUICK_NOTES', answers: 'QUICK_NOTE' },
} as const;
export type PresetKind = keyof typeof KINDS;
export const REASON_KINDS = ['delete', 'ikram', 'discount'] as const;

/** What has no id can be neither changed nor deleted. */
export const readPresets = (data: unknown): Preset[] =>
  listOf(recordOf(data)?.['items'])
    .map((value) => recordOf(value) ?? {})
    .map((record) => ({
      _id: textOf(record['_id']),
      text: textOf(record['bahane'] ?? record['note']),
      count: amountOf(record['count']),
      type: record['type'] === 'adisyon' ? ('adisyon' as const) : ('urun' as const),
      reztoran_id: textOf(record['reztoran_id']),
      tutar: textOf(record['tutar']),
    }))
    .filter(({ _id }) => _id);

/** What the server keeps of a preset; the platform's fields only while the business works with it. */
export function bodyOf(kind: PresetKind, preset: Preset, hasReztoran: boolean): object {
  const { text, count, type, reztoran_id, tutar } = preset;
  if (kind === 'note') return { note: text, type };
  if (kind === 'delete') return { bahane: text, count };
  return { bahane: text, ...(kind === 'discount' && hasReztoran && { reztoran_id, tutar }) };
}

/** As people read it: "İADE" is "iade", "IADE" is another word. */
export const lowerCase = (text: string): string => text.trim().toLocaleLowerCase('tr');

/** Nothing is a percentage too: the discount then has none. */
export const isPercentage = (text: string): boolean => !text || (Number(text) > 0 && Number(text) <= 100);
