/*
 * Tests the quick note text functions by themselves, and `DeskNotes` against the test server of
 * `serverBed`. Before each test a desk that already has a note is found and selected. The tests
 * then change the server behind the client's back or make it fail, and compare what `DeskNotes`
 * answers with what the server holds.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { createAdisyonNote, visibleAdisyonNotes } from '../../checks/adisyon-note';
import { Desk } from '../../checks/desk';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { TableService } from '../../tables/desks/table.service';
import { DeskNotes } from './desk-notes';
import { isQuickNoteOn, toggleQuickNote } from './quick-note-text';

// An added note loses its capital after a comma, also the Turkish İ, and is still recognised. In
// the third row the rest keeps its small letter when the first note goes. The last row has a comma
// inside a quick note, which must count as one note and not as two.
it.each([
  ['', 'Alerjisi var', 'Alerjisi var'],
  ['Acelesi var', 'Alerjisi var', 'Acelesi var, alerjisi var'],
  ['Acelesi var, alerjisi var', 'Acelesi var', 'alerjisi var'],
  ['Cam kenarı', 'İki hesap', 'Cam kenarı, iki hesap'],
  ['Pasta, saat dokuzda', 'Pasta, saat dokuzda', ''],
])('"%s" with the quick note "%s" becomes "%s"', (text, quickNote, expected) => {
  const toggled = toggleQuickNote(text, quickNote);
  expect(toggled).toBe(expected);
  expect(isQuickNoteOn(toggled, quickNote)).toBe(!isQuickNoteOn(text, quickNote));
});

let bed: ServerBed;
let desk: Desk;
/**
 * Asks the server directly, so a test does not mistake the client's own state for what was saved.
 */
const notesNow = async () => {
  const { adisyon } = await bed.ask<Desk>(`/table/get?desk_id=${desk._id}`);
  return visibleAdisyonNotes(adisyon.notes).map(({ text }) => text);
};

beforeEach(async () => {
  // Keeps the errors that the tests provoke out of the output.
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  // Needs a desk with at least one note in the first room, as the next test builds on it.
  const { _id } = desks.find(({ adisyon }) => adisyon?.notes.length)!;
  desk = (await TestBed.inject(TableService).setSelectedTable(_id))!;
});

it('keeps what a guest has written meanwhile, and lets the note before count when the last is deleted', async () => {
  const [cake] = desk.adisyon.notes;
  const allergy = createAdisyonNote({ text: 'Fıstık alerjisi', type: 'customer_request' });
  // Goes past the client, so `desk` still knows only the first note when `add` is called with it.
  await bed.ask(`/order/desks/${desk._id}/note`, { notes: [cake, allergy] }, 'PATCH');
  expect(await TestBed.inject(DeskNotes).add(desk, ' Hesaplar ayrı ')).toBe(true);
  expect(await notesNow()).toEqual([cake.text, 'Fıstık alerjisi', 'Hesaplar ayrı']);

  const now = TestBed.inject(TableService).getSelectedTable()!;
  expect(now.adisyon.note).toBe('Hesaplar ayrı');
  // Index 2 is the note just added, the last of three. Once it is gone, `note` must fall back to
  // the one before.
  await TestBed.inject(DeskNotes).remove(now, now.adisyon.notes[2].id);
  expect(TestBed.inject(TableService).getSelectedTable()!.adisyon.note).toBe('Fıstık alerjisi');
});

it('writes over nothing that it could not read', async () => {
  const request = createAdisyonNote({ text: 'Fıstık alerjisi', type: 'customer_request' });
  await bed.ask(`/order/desks/${desk._id}/note`, { notes: [request] }, 'PATCH');
  // `notesNow` reads the same path further down, so both faults have to be used up by `add` before
  // that.
  await bed.control('faults', { path: '/table/get', times: 2, status: 404, body: 'not found' });
  expect(await TestBed.inject(DeskNotes).add(desk, 'Hesaplar ayrı')).toBe(false);
  expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.DESK_NOTE_SAVE_FAILED']);
  expect(await notesNow()).toEqual(['Fıstık alerjisi']);
});

it.each([
  ['the answer is lost', { kind: 'lose-answer' }, ['DESK_NOTE_SAVED']],
  ['the request is lost', { kind: 'refuse' }, ['DESK_NOTE_IN_DOUBT', 'DESK_NOTE_SAVE_FAILED']],
  ['the server refuses', { status: 200, body: { status: false, message: 'Kapalı masa' } }, ['Kapalı masa']],
])('says whether a note stands when %s', async (_, fault, told) => {
  await bed.control('faults', { method: 'PATCH', path: '*/note', ...fault });
  const isSaved = await whileTimeFlies(() => TestBed.inject(DeskNotes).add(desk, 'Hesaplar ayrı'));
  // Compares the answer with the server instead of a fixed value, so one line serves all three
  // cases: true if the note stands, false if not.
  expect((await notesNow()).includes('Hesaplar ayrı')).toBe(isSaved);
  // Only keys lose the prefix; the server's own message, as in the third row, is compared as it
  // is.
  expect(bed.toasts.map((text) => text.replace('ORDERS_V2.ALERTS.', ''))).toEqual(told);
});
