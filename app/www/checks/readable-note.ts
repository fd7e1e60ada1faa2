import { lineNoteOf } from './line-flags';
import { LineRecord } from './line-record';
import { NoteLabel, readNote } from './options/note-labels';

/** How the choices of a line stand in its note for the kitchen, and how a person reads them on a screen. */
const LABELS: Record<NoteLabel, (choices: string) => string> = {
  Porsiyon: (portion) => portion,
  Eklenecekler: (extras) => `+\u00a0${extras}`,
  Ozellikler: (answers) => answers,
  Cikarilacaklar: (ingredients) => `−\u00a0${ingredients}`,
  Degisecekler: (changes) => changes.replaceAll('==>', '→'),
};

/** "Porsiyon: Büyük Cikarilacaklar: Soğan | az pişsin" reads "Büyük · − Soğan · az pişsin". `besides` is what stands elsewhere. */
export function readableNote(note: string, besides?: NoteLabel): string {
  const { choices, words } = readNote(note);
  const others = choices.filter(({ label }) => label !== besides);
  return [...others.map(({ label, text }) => LABELS[label](text)), words].filter(Boolean).join(' · ');
}

/** What a row of the basket says; one that stands for several lines has their notes below each other. */
export const readableNotesOf = (line: LineRecord): string =>
  lineNoteOf(line)
    .split('\n')
    .map((note) => readableNote(note))
    .join('\n');
