/*
 * Feeds small literal records to the note functions and checks what comes back: the shapes of old
 * and new checks read into one list, deletion by mark, and the labels. The list is in order of
 * age, so the text of a check is that of its last note that is neither blank nor deleted.
 */
import { expect, it } from 'vitest';
import {
  adisyonNoteAuthorLabel,
  adisyonNoteTimeLabel,
  createAdisyonNote,
  deleteAdisyonNote,
  readAdisyonNotes,
} from './adisyon-note';

it('gives the one text of an old check the same id on every device', () => {
  const { note, notes } = readAdisyonNotes({ note: ' Alerjisi var ' });
  expect(note).toBe('Alerjisi var');
  expect(notes).toMatchObject([
    { type: 'manual', text: 'Alerjisi var', created_at: '1970-01-01T00:00:00.000Z' },
  ]);
  expect(notes[0].id).toMatch(/^legacy-[0-9a-z]+$/);
  // The hash is taken of the trimmed text, and the blank entry is dropped, so both inputs fall
  // back to the same single note.
  expect(readAdisyonNotes({ note: 'Alerjisi var', notes: [' '] }).notes).toEqual(notes);
});

it.each([
  ['the newest counts', ['one', { text: 'two', created_by: { id: 7, name: 'Ece' } }], 'two'],
  ['a deleted one does not', ['one', { note: 'two', deleted: '1' }], 'one'],
  ['nothing but a deleted one', [' ', null, 5, { text: 'two', deleted: 1 }], ''],
])('%s', (_, notes, text) => expect(readAdisyonNotes({ notes }).note).toBe(text));

it('marks a deleted note and keeps it', () => {
  const [one, two] = ['one', 'two'].map((text) => createAdisyonNote({ text, createdBy: { name: 'Ece' } }));
  const { note, notes } = deleteAdisyonNote([one, two], two.id);
  expect(note).toBe('one');
  expect(notes).toEqual([one, { ...two, deleted: true }]);
});

it('says who wrote a note, and when', () => {
  const note = createAdisyonNote({ text: 'Su', createdBy: { name: ' Ece ' } });
  expect(adisyonNoteAuthorLabel(note)).toBe('Ece');
  expect(adisyonNoteAuthorLabel({ ...note, type: 'customer_request', title: 'Misafir' })).toBe('Misafir');
  expect(adisyonNoteTimeLabel(note.created_at)).toMatch(/^\d\d:\d\d$/);
  expect(adisyonNoteTimeLabel('2024-03-07T12:00:00')).toBe('07.03 12:00');
  // The epoch gives 0 and '' gives NaN; neither is above 0, so both count as undated.
  expect([new Date(0).toISOString(), ''].map((time) => adisyonNoteTimeLabel(time))).toEqual(['', '']);
});
