/** Behind these a line's note tells the kitchen what was chosen. A guest's own words follow behind a bar. */
const LABELS = ['Porsiyon', 'Eklenecekler', 'Ozellikler', 'Cikarilacaklar', 'Degisecekler'] as const;

export type NoteLabel = (typeof LABELS)[number];

const ANY = `(?:${LABELS.join('|')}):`;

const ANY_LABEL = new RegExp(ANY, 'i');

/** What the guest has said in their own words. */
export const wishIn = (note: string): string =>
  note.replace(ANY_LABEL.test(note) ? /^[^|]*\|?\s*/ : /^\|\s*/, '');

/** Finds a label with what stands behind it. */
export const labelled = (label: NoteLabel): RegExp =>
  new RegExp(`${label}:(.*?)(?=\\s+${ANY}|\\s*\\||$)`, 'is');
