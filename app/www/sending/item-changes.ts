import { lineNoteOf } from '../checks/line-flags';
import { LineRecord } from '../checks/line-record';
import { portionOf } from '../checks/options/alternates';
import { cloneIlaveler, ilaveName } from '../checks/options/ilaveler';
import { labelled, wishIn } from '../checks/options/note-labels';
import { ProductSorgu, cloneList, receteOf, substituteOf } from '../checks/options/option-records';
import { answersOf, deriveSorgusFromNote, isSingleChoice } from '../checks/options/sorgus';
import { recordOf, textOf } from '../core/records/server-record';
import { PrintableOrderItem, mapOrderItemForPrint } from './printable-item';

const PORTION = labelled('Porsiyon');
const LEFT_OUT = labelled('Cikarilacaklar');
const REPLACED = labelled('Degisecekler');
const FEATURES = [PORTION, labelled('Ozellikler'), LEFT_OUT, REPLACED];
const NONE = 'YOK';
export const NO_FEATURES = `OZELLIK: ${NONE}`;

/**
 * What the kitchen hears when a line is no longer what it was cooked for: all that it is now, also where nothing is left of
 * its extras or features. Null when it is the same dish. `menuQuestions` are those of the product, for lines that keep their
 * answers in the note only.
 */
export function changeTicketItem(
  cooked: LineRecord,
  now: LineRecord,
  menuQuestions?: unknown,
): PrintableOrderItem | null {
  const item = mapOrderItemForPrint(now);
  const [extras, features, wish] = [extrasOf(now), featuresOf(now, menuQuestions), wishOf(now)];
  // What no list of choices tells, such as the answer to a question that is gone from the menu, stands in the note.
  const [words, wordsBefore] = [featureNoteOf(now), featureNoteOf(cooked)];
  const hasNewExtras = isDifferent(extrasOf(cooked), extras);
  const hasNewFeatures =
    isDifferent(featuresOf(cooked, menuQuestions), features) || (!!wordsBefore && wordsBefore !== words);
  const hasNewWish = wishOf(cooked) !== wish;
  if (!item || !(hasNewExtras || hasNewFeatures || hasNewWish)) return null;
  const detailLines = [
    hasNewExtras && `ILAVE: ${extras.join(', ') || NONE}`,
    // The ticket has the wish by itself, unless there is none any more.
    (hasNewFeatures || (hasNewWish && !wish)) && `OZELLIK: ${features.join(', ') || words || NONE}`,
  ];
  return { ...item, detailLines: detailLines.filter((line) => line !== false) };
}

/** What was chosen last with a line of a check; null for one that does not say. */
export const extrasNow = ({ eklenenler }: LineRecord): string[] | null =>
  eklenenler === undefined ? null : [`ILAVE: ${extrasOf({ ilaveler: eklenenler }).join(', ') || NONE}`];

const extrasOf = (line: LineRecord): string[] =>
  unique(
    cloneIlaveler(line['ilaveler'])
      .filter(({ checked }) => checked)
      .map((extra) => ilaveName(extra) || textOf(extra['title'])),
  );

function featuresOf(line: LineRecord, menuQuestions: unknown): string[] {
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

function featuresInNote(line: LineRecord, menuQuestions: unknown): string[] {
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

/** The words about the dish's features, as they stand in the note. */
function featureNoteOf(line: LineRecord): string {
  const note = textOf(line['note']);
  const segments = FEATURES.map((label) => label.exec(note)?.[0].trim() ?? '');
  return unique([textOf(line['sorgu_note']), ...segments]).join(' | ');
}

const wishOf = (line: LineRecord): string => wishIn(lineNoteOf(line)).trim();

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
