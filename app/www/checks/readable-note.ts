import { lineNoteOf } from './line-flags';
import { LineRecord } from './line-record';
import { NoteLabel } from './options/note-labels';

/** How the choices of a line stand in its note for the kitchen, and how a person reads them on a screen. */
const LABELS: Record<Lowercase<NoteLabel>, (choices: string) => string> = {
  porsiyon: (portion) => portion,
  eklenecekler: (extras) => `+\u00a0${extras}`,
  ozellikler: (answers) => answers,
  cikarilacaklar: (ingredients) => `−\u00a0${ingredients}`,
  degisecekler: (changes) => changes.replaceAll('==>', '→'),
};

const LABEL = new RegExp(`(?:^|\\s)(${Object.keys(LABELS).join('|')}):\\s*`, 'i');

/** "Porsiyon: Büyük Cikarilacaklar: Soğan | az pişsin" reads "Büyük · − Soğan · az pişsin". */
export function readableNote(note: string): string {
  const hasChoices = LABEL.test(note) || note.trimStart().startsWith('|');
  const [choices, ...written] = hasChoices ? note.split('|') : ['', note];
  // The label of every part stands before it.
  const [, ...parts] = choices.split(LABEL);
  const read = parts.flatMap((label, i) =>
    i % 2 ? [] : [LABELS[label.toLowerCase() as Lowercase<NoteLabel>](parts[i + 1].trim())],
  );
  return [...read, written.join('|')]
    .map((part) => part.trim())
    .filter(Boolean)
    .join(' · ');
}

/** What a row of the basket says; one that stands for several lines has their notes below each other. */
export const readableNotesOf = (line: LineRecord): string =>
  lineNoteOf(line).split('\n').map(readableNote).join('\n');
