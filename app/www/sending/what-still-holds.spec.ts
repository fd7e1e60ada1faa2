/*
 * Checks what a ticket still has to say once the check has moved on. Each row lays one set of
 * fields over the ticket's soup and another over the check's soup, then compares what
 * `whatStillHolds` leaves. Every row is also run without a readable check, where nothing may be
 * dropped or altered.
 */
import { expect, it } from 'vitest';
import { readAdisyon } from '../checks/adisyon';
import { mapOrderItemForPrint } from './printable-item';
import { TicketWord, whatStillHolds } from './what-still-holds';

/**
 * Ticket and check are both built from this one, so their lines meet by `unique_id` 'a'.
 */
const soup = { _id: 'soup', unique_id: 'a', name: 'Soup', count: 1 };
/**
 * One note with two parts: a labelled choice and, behind the bar, a free word.
 */
const noNuts = 'Cikarilacaklar: Nuts | hot';

// The columns are the case, the ticket's word, what the ticket said, what the check says now (null
// for no such line) and what is left (null for nothing). In the case of choices taken back, the
// note 'hot' has no choices any more, so both kinds of detail lines turn into their 'YOK' form.
it.each<[string, TicketWord, object, object | null, object | null]>([
  ['a dish that was voided', 'cook', {}, { canceled: true }, null],
  ['one to be fired that was voided', 'serve', { mars: true }, { canceled: true }, null],
  ['a note on a voided dish', 'note', { note: 'hot' }, { deleted: true }, null],
  ['a cancellation', 'cancel', {}, { canceled: true }, {}],
  ['a dish with a later wish', 'cook', {}, { note: 'no nuts' }, { note: 'no nuts' }],
  ['to be fired, held since', 'serve', { mars: true }, { bekle: true }, { mars: false, bekle: true }],
  ['to be held, fired since', 'serve', { bekle: true }, { mars: true }, { mars: true, bekle: false }],
  [
    'to be fired, with a later wish',
    'serve',
    { mars: true },
    { note: 'no nuts' },
    { mars: true, note: 'no nuts' },
  ],
  // Merging checks loses notes and marks.
  ['to be fired, unmarked since', 'serve', { mars: true }, {}, { mars: true }],
  ['a dish whose marks it has lost', 'cook', { bekle: true, onden: true }, {}, { bekle: true, onden: true }],
  ['a note that the check has lost', 'note', { note: 'hot' }, {}, { note: 'hot' }],
  ['a note with more words since', 'note', { note: 'hot' }, { note: 'hot | salt' }, { note: 'hot | salt' }],
  ['a dish whose choices the check has lost', 'cook', { note: noNuts }, {}, { note: noNuts }],
  ['other choices that it has lost', 'change', { note: noNuts }, {}, { note: noNuts }],
  [
    'other choices, chosen anew since',
    'change',
    { note: 'Porsiyon: Duble' },
    { note: noNuts },
    { note: noNuts },
  ],
  [
    'other choices, taken back since',
    'change',
    { note: 'Eklenecekler: Cheese', detailLines: ['ILAVE: Cheese', 'OZELLIK: Sauce: Hot'] },
    { note: 'hot', eklenenler: {} },
    { note: 'hot', detailLines: ['ILAVE: YOK', 'OZELLIK: YOK'] },
  ],
  [
    'other choices and extras, chosen anew since',
    'change',
    { note: 'Porsiyon: Duble', detailLines: ['ILAVE: Cheese', 'OZELLIK: ALTERNATIF: Duble'] },
    { note: noNuts },
    { note: noNuts, detailLines: ['ILAVE: Cheese'] },
  ],
  ['what the check does not have', 'serve', { mars: true }, null, { mars: true }],
])('says what is left of %s', (_, word, before, now, left) => {
  const item = { ...mapOrderItemForPrint(soup)!, ...before };
  // An empty check is one that was read and lacks the line, which is not the same as the null
  // further down.
  const check = readAdisyon({ items: now ? [{ ...soup, ...now }] : [] });
  // Looks at the named fields alone, but the arrays must be equally long, so [] does prove that
  // nothing is left.
  expect(whatStillHolds(word, [item], check)).toMatchObject(left ? [left] : []);
  expect(whatStillHolds(word, [item], null)).toEqual([item]);
});
