/*
 * Drives the saving and deleting of presets against the test server bed, with faults switched on
 * where an answer should get lost. A fresh bed and a fresh editing object are made before each
 * test and the lists are loaded, so the tests share no state. Most steps check three things: the
 * boolean that decides whether a window may close, the list afterwards, and the last toast.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { NEW_PRESET, PresetFields, PresetKind } from './preset';
import { PresetEditing } from './preset-editing';

let bed: ServerBed;
let editing: PresetEditing;
/**
 * The `!` only quiets the compiler: after a deletion this gives undefined, and the tests compare
 * with that.
 */
const named = (kind: PresetKind, wanted: string) =>
  editing.lists()[kind].find(({ text }) => text === wanted)!;
/**
 * Picks the four editable fields, so a whole preset can be passed in without its `_id` and `count`
 * coming along.
 */
const fields = (change: Partial<PresetFields>): PresetFields => {
  const { text, type, reztoran_id, tutar } = { ...NEW_PRESET, ...change };
  return { text, type, reztoran_id, tutar };
};
const told = () => bed.toasts.at(-1)?.replace('SETTINGS.ORDER_RECEIPT_PAGE.', '');

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  editing = TestBed.runInInjectionContext(() => new PresetEditing());
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
  await editing.loadAll();
});

it('adds, changes and deletes, also when an answer is lost', async () => {
  await bed.control('faults', { kind: 'lose-answer', method: 'POST', path: '/rest/delete_reasons' });
  expect(await editing.save('delete', null, fields({ text: 'iade' }))).toBe(true);
  // Turkish lower case turns "İADE" into "iade", which is taken, while "IADE" below becomes "ıade"
  // and is a word of its own.
  expect(await editing.save('delete', null, fields({ text: 'İADE' }))).toBe(false);
  expect(told()).toBe('DUPLICATE_NAME');
  expect(await editing.save('delete', null, fields({ text: 'IADE' }))).toBe(true);

  const used = named('delete', 'Ürün bitti');
  expect(await editing.save('delete', used, fields({ text: 'Bitti' }))).toBe(true);
  expect(named('delete', 'Bitti')).toEqual({ ...used, text: 'Bitti' });
  expect(await editing.remove('delete', named('delete', 'Bitti'))).toBe(true);
  expect([named('delete', 'Bitti'), told()]).toEqual([undefined, 'REASON_DELETED']);

  // Notes may repeat, so the same one saved twice gives two entries, unlike a reason.
  const note = fields({ text: 'Buzsuz', type: 'adisyon' });
  expect([await editing.save('note', null, note), await editing.save('note', null, note)]).toEqual([
    true,
    true,
  ]);
  expect(editing.lists().note.filter(({ text }) => text === 'Buzsuz')).toHaveLength(2);
});

it.each<[PresetKind, string]>([
  ['note', '/rest/quick_notes'],
  ['delete', '/rest/delete_reasons'],
])('saves a %s once when the answer and then the list were lost', async (kind, path) => {
  await bed.control('faults', { kind: 'lose-answer', method: 'POST', path });
  // The list read before the POST has to come through and the one after the lost answer has to
  // fail. The first save then can't tell whether it worked and gives false.
  await bed.control('faults', { kind: 'refuse', path, after: 1 });
  const wanted = fields({ text: 'Buzsuz' });
  expect(await editing.save(kind, null, wanted)).toBe(false);
  expect(await editing.save(kind, null, wanted)).toBe(true);
  expect(editing.lists()[kind].filter(({ text }) => text === 'Buzsuz')).toHaveLength(1);
});

it('keeps what another till has changed, and sends nothing for what it has deleted', async () => {
  bed.set({ reztoran_entegrasyon: true });
  const gold = named('discount', 'Gold kart');
  const path = `/rest/iskonto_bahaneler/${gold._id}`;
  await bed.ask(path, { tutar: '25' }, 'PUT');
  // `gold` is still the copy from before the other till set 25. Only the text differs from it, so
  // the 25 must survive.
  expect(await editing.save('discount', gold, { ...fields(gold), text: 'Altın kart' })).toBe(true);
  expect(named('discount', 'Altın kart')).toEqual({ ...gold, text: 'Altın kart', tutar: '25' });

  await bed.ask(path, undefined, 'DELETE');
  expect(await editing.save('discount', gold, { ...fields(gold), text: 'Gold' })).toBe(true);
  expect([named('discount', 'Gold'), told()]).toEqual([undefined, 'GONE']);
});

// "0" and "-5" are not above zero, "100.5" is over the limit, and the last two are not numbers at
// all.
it.each(['0', '-5', '100.5', '1.2,5', 'on'])('refuses a discount of %s percent', async (tutar) => {
  bed.set({ reztoran_entegrasyon: true });
  expect(await editing.save('discount', null, fields({ text: 'Platin', tutar }))).toBe(false);
  expect(told()).toBe('DISCOUNT_PERCENT_RANGE');
});
