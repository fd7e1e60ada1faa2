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

/** A guest may write such a word too: choices stand at the beginning of a note, or nowhere. */
export const beginsWithChoice = (note: string): boolean => FIRST_LABEL.test(note);

const FIRST_LABEL = new RegExp(`^\\s*${ANY}`, 'i');
const EACH_LABEL = new RegExp(`(?:^|\\s)(${LABELS.join('|')}):`, 'i');

/** A note in its parts: what was chosen, and the guest's own words. */
export function readNote(note: string): { choices: { label: NoteLabel; text: string }[]; words: string } {
  if (!beginsWithChoice(note)) return { choices: [], words: note.replace(/^\s*\|/, '').trim() };
  const [chosen, ...words] = note.split('|');
  const [, ...parts] = chosen.split(EACH_LABEL);
  const choices = parts.flatMap((part, i) => {
    const label = i % 2 ? undefined : LABELS.find((one) => one.toLowerCase() === part.toLowerCase());
    return label ? [{ label, text: parts[i + 1].trim() }] : [];
  });
  return { choices, words: words.join('|').trim() };
}
