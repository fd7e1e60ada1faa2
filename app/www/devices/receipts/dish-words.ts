import { printedNote } from '../../checks/line-flags';
import { NoteLabel, readNote } from '../../checks/options/note-labels';
import { ReceiptLabel } from '../escpos/default-labels';
import { isReceiptTurkish, receiptText } from '../escpos/labels';
import { wrapWithPrefix } from '../escpos/lines';

type ChoiceLabel = Extract<ReceiptLabel, `CHOICE_${string}`>;

/** "WITHOUT: Onion", on lines of its own. */
export interface DishChoice {
  label: ChoiceLabel;
  text: string;
}

/** What stands below a dish. */
export interface DishWords {
  /** How it was ordered, where paper speaks another language than the records. */
  choices?: readonly DishChoice[];
  detailLines?: readonly string[];
  /** What people wrote; on Turkish paper with the choices before it. */
  note: string;
}

/**
 * Tills and the server compare what was chosen, so records keep it in Turkish and only paper translates it. A row that stands
 * for several lines has a note of each.
 */
export function dishWords(notes: readonly string[], detailLines?: readonly string[]): DishWords {
  if (isReceiptTurkish()) return { note: printedNote(notes.join('\n')), detailLines };
  const read = notes.map(readNote);
  const details = (detailLines ?? []).map((line) => ({ line, choices: choicesInDetail(line) }));
  const noted = read.flatMap(({ choices }) => choices.map(choiceInNote));
  const isNoted = (change: DishChoice) => noted.some((choice) => says(choice, change));
  const changed = details.flatMap(({ choices }) => choices ?? []).filter((choice) => !isNoted(choice));
  return {
    choices: eachOnce([...changed, ...noted]).map(({ label, text }) => ({ label, text: inOurWords(text) })),
    detailLines: details.filter(({ choices }) => !choices).map(({ line }) => line),
    note: read
      .map(({ words }) => words)
      .filter(Boolean)
      .join('\n'),
  };
}

export const choiceRows = (choices: DishWords['choices'], width: number): string[] =>
  // A second row at the edge would read as something to add.
  (choices ?? []).flatMap(({ label, text }) => wrapWithPrefix(`${receiptText(label)}: `, text, width));

const NOTE_LABELS: Record<NoteLabel, ChoiceLabel> = {
  Porsiyon: 'CHOICE_PORTION',
  Eklenecekler: 'CHOICE_EXTRAS',
  Ozellikler: 'CHOICE_OPTIONS',
  Cikarilacaklar: 'CHOICE_WITHOUT',
  Degisecekler: 'CHOICE_REPLACE',
};

const choiceInNote = ({ label, text }: { label: NoteLabel; text: string }): DishChoice => ({
  label: NOTE_LABELS[label],
  text,
});

/** Whether a note says a change as well: it calls "Sauce (Hot)" and "Rice ==> Salad" what is "Sauce: Hot" and "Rice: Salad". */
function says(noted: DishChoice, changed: DishChoice): boolean {
  const [all, one] = [noted, changed].map(({ text }) => `,${plainWords(text)},`);
  return changed.label === 'CHOICE_OPTIONS'
    ? all.includes(one)
    : noted.label === changed.label && all === one;
}

const plainWords = (text: string): string =>
  text
    .replace(/\(Bedava\)|==>|[():]/g, ' ')
    .replace(/\s*,\s*/g, ',')
    .replace(/\s+/g, ' ')
    .trim();

const inOurWords = (text: string): string =>
  text === 'YOK'
    ? receiptText('CHOICE_NONE')
    : text.replaceAll('(Bedava)', `(${receiptText('IKRAM')})`).replaceAll('==>', '->');

/** Null for a line without a word of ours, such as a topping that its platform names. */
function choicesInDetail(line: string): DishChoice[] | null {
  const [, extras] = /^ILAVE: (.*)/s.exec(line) ?? [];
  if (extras) return [{ label: 'CHOICE_EXTRAS', text: extras }];
  const [, features] = /^OZELLIK: (.*)/s.exec(line) ?? [];
  if (features) return choicesInFeatures(features);
  const [, count = '', kind, name] = /^(\d+ x )?(Çıkar|Ekstra): (.*)/s.exec(line) ?? [];
  if (kind === 'Çıkar') return [{ label: 'CHOICE_WITHOUT', text: name }];
  if (kind === 'Ekstra') return [{ label: 'CHOICE_EXTRAS', text: count + name }];
  const { choices } = readNote(line);
  return choices.length ? choices.map(choiceInNote) : null;
}

/** "Sos: Acı, ALTERNATIF: Duble, Soğan: CIKAR", or the words of the note where no list of choices tells them. */
function choicesInFeatures(features: string): DishChoice[] {
  const inNote = features.split(' | ').flatMap((part) => readNote(part).choices);
  if (inNote.length) return inNote.map(choiceInNote);
  const parts = features.split(/: CIKAR(?:, |$)/);
  const others = parts.pop()!;
  return [
    ...parts.flatMap((part) => {
      // An ingredient may have a comma in its name, such as "hazelnuts, walnuts".
      const at = part.includes(': ') ? part.lastIndexOf(', ') : -1;
      const leftOut: DishChoice = { label: 'CHOICE_WITHOUT', text: part.slice(at < 0 ? 0 : at + 2) };
      return [...answersIn(part.slice(0, Math.max(0, at))), leftOut];
    }),
    ...answersIn(others),
  ];
}

const answersIn = (features: string): DishChoice[] =>
  features
    .split(/, (?=[^,]*: )/)
    .filter(Boolean)
    .map((feature) => {
      const [, portion] = /^ALTERNATIF: (.*)/s.exec(feature) ?? [];
      return portion
        ? { label: 'CHOICE_PORTION', text: portion }
        : { label: 'CHOICE_OPTIONS', text: feature };
    });

/** What is left out stands in one place, each ingredient once: the note and what was changed may both name it. */
function eachOnce(choices: readonly DishChoice[]): DishChoice[] {
  const isLeftOut = ({ label }: DishChoice) => label === 'CHOICE_WITHOUT';
  const others = choices.filter((choice) => !isLeftOut(choice));
  const leftOut = choices.filter(isLeftOut).flatMap(({ text }) => text.split(/\s*,\s*/));
  return [
    ...(leftOut.length ? [{ label: 'CHOICE_WITHOUT' as const, text: [...new Set(leftOut)].join(', ') }] : []),
    ...others.filter(
      ({ label, text }, i) => others.findIndex((one) => one.label === label && one.text === text) === i,
    ),
  ];
}
