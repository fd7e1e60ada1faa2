import { expect, it } from 'vitest';
import { PERMISSION_GROUPS } from '../../core/permissions/permissions';
import {
  PERMISSION_KEYS,
  ROLE_PRESETS,
  VISIBLE_KEYS,
  applyPreset,
  countOn,
  isAdmin,
  matchPreset,
  mergeWithDefaults,
  toggleGroup,
} from './member-rights';

const waiter = applyPreset(mergeWithDefaults({ email: 'Elif', hizli_gozat: true }), 'garson');

it('offers 27 of the 53 permissions, and knows each once', () => {
  expect([PERMISSION_KEYS.length, new Set(PERMISSION_KEYS).size, VISIBLE_KEYS.length]).toEqual([53, 53, 27]);
  expect([ROLE_PRESETS.garson.length, ROLE_PRESETS.kasa.length]).toEqual([7, 15]);
});

it('gives a new member nothing, and a waiter what waiters need; what is not offered stays', () => {
  expect(countOn(mergeWithDefaults({}), PERMISSION_KEYS)).toBe(0);
  expect([countOn(waiter), waiter['hizli_gozat']]).toEqual([7, true]);
  expect(mergeWithDefaults({ mars: 1 })['mars']).toBe(1);
});

it('takes no right from a member whose record has them in a map', () => {
  const record = { permissions: { mars: true, bekle: true, iskonto: 'true' }, bekle: false };
  expect([countOn(record), mergeWithDefaults(record)]).toMatchObject([1, { mars: true, bekle: false }]);
});

it.each([
  ['a waiter', waiter, 'garson'],
  ['a waiter who may give discounts', { ...waiter, iskonto: true }, null],
  ['a manager of an older till', Object.fromEntries(VISIBLE_KEYS.map((key) => [key, 1])), 'yonetici'],
  ['nobody', {}, null],
])('knows the role of %s', (_, record, role) => expect(matchPreset(record)).toBe(role));

it('switches a group on as a whole, and off only when all of it is on', () => {
  const reports = PERMISSION_GROUPS[3];
  const on = toggleGroup({ gelirler: true }, reports);
  expect([countOn(on), on['odeme_bicimi_duzenleme' as 'gelirler']]).toEqual([7, true]);
  expect(countOn(toggleGroup(on, reports))).toBe(0);
});

it('takes whoever may change settings for a manager', () => {
  expect([waiter, { ayarlara_gir: true }, { genel_ayarlar: 1 }].map(isAdmin)).toEqual([false, true, true]);
});
