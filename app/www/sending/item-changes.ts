import { portionOf } from '../checks/options/alternates';
import { cloneIlaveler, ilaveName } from '../checks/options/ilaveler';
import { labelled } from '../checks/options/note-labels';
import { ProductSorgu, cloneList, receteOf, substituteOf } from '../checks/options/option-records';
import { answersOf, deriveSorgusFromNote, isSingleChoice } from '../checks/options/sorgus';
import { ServerRecord, recordOf, textOf } from '../core/records/server-record';
import { PrintableOrderItem, mapOrderItemForPrint } from './printable-item';

const PORTION = labelled('Porsiyon');
const LEFT_OUT = labelled('Cikarilacaklar');
const REPLACED = labelled('Degisecekler');
const FEATURES = [PORTION, labelled('Ozellikler'), LEFT_OUT, REPLACED];

/**
 * What the kitchen has to know about a line that was edited after it was sent: what it is now. Null when nothing changed
 * that it can cook. `menuQuestions` are those of the product, for lines that keep their answers in the note only.
 */
export function buildExtrasChangeTicketItem(
  before: ServerRecord,
  after: ServerRecord,
  menuQuestions?: unknown,
): PrintableOrderItem | null {
  const detailLines = buildItemChangeDetailLines(before, after, menuQuestions);
  const item = mapOrderItemForPrint(after);
  return item && detailLines.length ? { ...item, detailLines } : null;
}

function buildItemChangeDetailLines(
  before: ServerRecord,
  after: ServerRecord,
  menuQuestions?: unknown,
): string[] {
  const extras = extrasOf(after);
  const features = featuresOf(after, menuQuestions);
  const hasNewFeatures = isDifferent(featuresOf(before, menuQuestions), features);
  const summary = featureNoteOf(after);
  return [
    isDifferent(extrasOf(before), extras) && extras.length > 0 && `ILAVE: ${extras.join(', ')}`,
    hasNewFeatures && features.length > 0 && `OZELLIK: ${features.join(', ')}`,
    !hasNewFeatures && summary !== featureNoteOf(before) && summary && `OZELLIK: ${summary}`,
  ].filter((line): line is string => !!line);
}

const extrasOf = (line: ServerRecord): string[] =>
  unique(
    cloneIlaveler(line['ilaveler'])
      .filter(({ checked }) => checked)
      .map((extra) => ilaveName(extra) || textOf(extra['title'])),
  );

function featuresOf(line: ServerRecord, menuQuestions: unknown): string[] {
  const portion = portionOf(line);
  const portionName = textOf(recordOf(portion)?.['name'] ?? portion);
  const ingredients = receteOf(line).flatMap((row) => {
    const name = textOf(row['item_name']) || textOf(row.name);
    if (!name || !row.selected || row.selected === 'kalsin') return [];
    return `${name}: ${row.selected === 'cikar' ? 'CIKAR' : textOf(substituteOf(row)?.['name'] ?? row.selected)}`;
  });
  return unique([
    ...cloneList<ProductSorgu>(line['sorgus']).map(answered),
    portionName && `ALTERNATIF: ${portionName}`,
    ...ingredients,
    ...featuresInNote(line, menuQuestions),
  ]);
}

function featuresInNote(line: ServerRecord, menuQuestions: unknown): string[] {
  const note = textOf(line['sorgu_note']) || textOf(line['note']);
  const behind = (label: RegExp) => (label.exec(note)?.[1] ?? '').trim();
  const listed = (label: RegExp) => behind(label).split(',').map(textOf).filter(Boolean);
  const questions = cloneList<ProductSorgu>(line['sorgus']);
  return [
    ...deriveSorgusFromNote(questions.length ? questions : menuQuestions, note).map(answered),
    behind(PORTION) && `ALTERNATIF: ${behind(PORTION)}`,
    ...listed(LEFT_OUT).map((name) => `${name}: CIKAR`),
    ...listed(REPLACED).map((change) => change.replace(/\s*==>\s*/, ': ')),
  ];
}

/** For what no list of choices tells: the words about the dish's features, as they stand in the note. */
function featureNoteOf(line: ServerRecord): string {
  const note = textOf(line['note']);
  const segments = FEATURES.map((label) => label.exec(note)?.[0].trim() ?? '');
  return unique([textOf(line['sorgu_note']), ...segments]).join(' | ');
}

/** "Sos: Acı"; '' for a question without an answer. */
function answered(question: ProductSorgu): string {
  const answers = answersOf(question).map((answer) => textOf(recordOf(answer)?.['name']));
  const names = (isSingleChoice(question) ? answers.slice(0, 1) : answers).filter(Boolean);
  const name = textOf(question.name);
  return name && names.length ? `${name}: ${names.join(', ')}` : '';
}

const isDifferent = (before: string[], after: string[]): boolean =>
  before.length !== after.length || before.some((label) => !after.includes(label));

const unique = (labels: string[]): string[] => [...new Set(labels.filter(Boolean))];
