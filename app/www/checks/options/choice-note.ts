import { ServerRecord, textOf } from '../../core/records/server-record';
import { cloneIlaveler, ilaveName } from './ilaveler';
import { NoteLabel } from './note-labels';
import { ProductSorgu, cloneList, nameKey, receteOf, substituteOf } from './option-records';
import { buildSorguNote } from './sorgus';

/** What was chosen with a line, as the kitchen and later edits read it in its note: "Porsiyon: Duble Ozellikler: Yanına (Pilav) ". */
export function choiceNote(line: ServerRecord): string {
  const recete = receteOf(line);
  const substitutes = recete.filter(substituteOf);
  const extras = cloneIlaveler(line['ilaveler']).filter(({ checked }) => checked);
  const questions = buildSorguNote(cloneList<ProductSorgu>(line['sorgus']));
  const part = (label: NoteLabel, names: string[]) => (names.length ? `${label}: ${names.join(', ')} ` : '');
  return [
    part('Porsiyon', nameKey(line['alternate']) ? [portionName(line['alternate'])] : []),
    part(
      'Eklenecekler',
      extras.map((extra) => ilaveName(extra) + (extra['is_free'] ? ' (Bedava)' : '')),
    ),
    questions && `${questions} `,
    part(
      'Cikarilacaklar',
      recete.filter(({ selected }) => selected === 'cikar').map((row) => textOf(row.name)),
    ),
    part(
      'Degisecekler',
      substitutes.map((row) => `${textOf(row.name)} ==> ${textOf(substituteOf(row)?.['name'])}`),
    ),
  ].join('');
}

const CHOICES = ['alternate', 'alternates', 'ilaveler', 'sorgus', 'recete'];

/** Guests' phones and older tills write what was chosen into the note alone. */
export const hasChoiceFields = (line: ServerRecord): boolean =>
  CHOICES.some((field) => line[field] !== undefined);

const portionName = (portion: unknown): string =>
  textOf((portion as ServerRecord | null)?.['name'] ?? portion);
