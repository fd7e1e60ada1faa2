/*
 * Runs sample kitchen notes, labelled and free, through readableNote. Non-breaking spaces are
 * swapped for plain ones before comparing, so the expected texts can be typed normally.
 */
import { expect, it } from 'vitest';
import { readableNote } from './readable-note';

it.each([
  [
    'Porsiyon: Büyük Eklenecekler: Kaşar, Sucuk Cikarilacaklar: Soğan | az pişsin',
    'Büyük · + Kaşar, Sucuk · − Soğan · az pişsin',
  ],
  ['Ozellikler: Sos (Acı)  Degisecekler: Pilav ==> Salata', 'Sos (Acı) · Pilav → Salata'],
  ['| cevizsiz', 'cevizsiz'],
  ['sos: yanında | ayrı', 'sos: yanında | ayrı'],
])('a note for the kitchen reads as people write it: %s', (note, text) =>
  expect(readableNote(note).replaceAll('\u00a0', ' ')).toBe(text),
);
