/*
 * Checks how a text joins a note and when it counts as already there, going by whole words.
 */
import { expect, it } from 'vitest';
import { appendItemNote, isInNote } from './item-notes';

it.each([
  ['', 'tuzsuz', 'tuzsuz'],
  ['az pişmiş', 'tuzsuz', 'az pişmiş | tuzsuz'],
  ['az pişmiş | tuzsuz', 'tuzsuz', 'az pişmiş | tuzsuz'],
  ['tuz', 'tuzsuz', 'tuzsuz'],
  ['soğansız', 'soğan', 'soğansız | soğan'],
])('to "%s" comes "%s"', (note, text, whole) => expect(appendItemNote(note, text)).toBe(whole));

// "az pişmişti" lacks the word "pişmiş", and a blank text is in no note.
it.each([
  ['Porsiyon: Duble | az pişmiş', 'az pişmiş', true],
  ['az pişmişti', 'az pişmiş', false],
  ['az pişmiş', ' ', false],
])('"%s" has "%s": %s', (note, text, isThere) => expect(isInNote(note, text)).toBe(isThere));
