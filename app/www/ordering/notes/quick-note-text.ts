import { getCurrentLocale } from '../../core/languages/current-locale';

/** A note that is put together from quick notes and typed words, with commas between them. */

export function isQuickNoteOn(text: string, quickNote: string): boolean {
  const parts = partsOf(text).map(fold);
  return partsOf(quickNote).every((part) => parts.includes(fold(part)));
}

/** Adds the quick note to the text, or takes it out again. */
export function toggleQuickNote(text: string, quickNote: string): string {
  const parts = partsOf(text);
  if (!isQuickNoteOn(text, quickNote))
    return [...parts, parts.length ? inSentence(quickNote) : quickNote].join(', ');
  const gone = partsOf(quickNote).map(fold);
  return parts.filter((part) => !gone.includes(fold(part))).join(', ');
}

const partsOf = (text: string): string[] =>
  text
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);

/** Turkish tells "I" from "İ", English does not; a note is the same in both. */
const fold = (text: string): string => text.toLocaleLowerCase('tr').replaceAll('ı', 'i');

const inSentence = ([first = '', ...rest]: string): string =>
  (first === 'İ' ? 'i' : first.toLocaleLowerCase(getCurrentLocale())) + rest.join('');
