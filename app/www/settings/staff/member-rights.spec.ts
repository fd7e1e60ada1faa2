/*
 * Checks the rules for the rights of staff on plain records, without a server: the key lists
 * against the dictionary and the demo manager, then defaults, presets, group switches and who
 * counts as a manager. The first test guards lists that are kept by hand in several places, and
 * its messages say where to add what is lacking.
 */
import { expect, it } from 'vitest';
import { member } from '../../../../local-server/members';
import turkish from '../../assets/i18n/tr.json';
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

/**
 * The preset writes the visible keys alone. `hizli_gozat` is not among them, so it must outlast
 * the change of role.
 */
const waiter = applyPreset(mergeWithDefaults({ email: 'Elif', hizli_gozat: true }), 'garson');

it('knows each permission once, with its name, and the demo manager has them all', () => {
  // `indexOf` gives the first place of a key, so a second copy is found at a place that differs
  // from it.
  const twice = PERMISSION_KEYS.filter((key, place) => PERMISSION_KEYS.indexOf(key) !== place);
  expect(twice, 'These stand twice in core/permissions/permissions.ts.').toEqual([]);
  const names = Object.keys(turkish.SETTINGS.PERSONNEL.PERMISSIONS);
  const nameless = VISIBLE_KEYS.map((key) => key.toUpperCase()).filter((key) => !names.includes(key));
  expect(nameless, 'Name these under SETTINGS.PERSONNEL.PERMISSIONS in the dictionaries.').toEqual([]);
  const manager = member('Deniz', 'Deniz', '1234');
  const missing = PERMISSION_KEYS.filter((key) => !manager[key]);
  expect(missing, 'Add these to the list in local-server/members.ts.').toEqual([]);
});

it('gives a new member nothing, and a waiter what waiters need; what is not offered stays', () => {
  expect(countOn(mergeWithDefaults({}), PERMISSION_KEYS)).toBe(0);
  expect([countOn(waiter), waiter['hizli_gozat']]).toEqual([ROLE_PRESETS.garson.length, true]);
  // The record is spread over the defaults, so a 1 from the server stays 1 and does not become
  // true.
  expect(mergeWithDefaults({ mars: 1 })['mars']).toBe(1);
});

it('takes no right from a member whose record has them in a map', () => {
  const record = { permissions: { mars: true, bekle: true, iskonto: 'true' }, bekle: false };
  // One right counts: `mars` from the map. `bekle` is true in the map, but the record's own false
  // goes before it, and the text 'true' is no right.
  expect([countOn(record), mergeWithDefaults(record)]).toMatchObject([1, { mars: true, bekle: false }]);
});

// A role fits when every visible key agrees, so one right more than the preset gives null. A 1
// counts as held, just like true.
it.each([
  ['a waiter', waiter, 'garson'],
  ['a waiter who may give discounts', { ...waiter, iskonto: true }, null],
  ['a manager of an older till', Object.fromEntries(VISIBLE_KEYS.map((key) => [key, 1])), 'yonetici'],
  ['nobody', {}, null],
])('knows the role of %s', (_, record, role) => expect(matchPreset(record)).toBe(role));

it('switches a group on as a whole, and off only when all of it is on', () => {
  const reports = PERMISSION_GROUPS[3];
  // One key of the group is on, fewer than all, so the first toggle fills the group; the second
  // finds it full and clears it.
  const on = toggleGroup({ gelirler: true }, reports);
  expect([countOn(on), on['odeme_bicimi_duzenleme' as 'gelirler']]).toEqual([reports.keys.length, true]);
  expect(countOn(toggleGroup(on, reports))).toBe(0);
});

it('takes whoever may change settings for a manager', () => {
  expect([waiter, { ayarlara_gir: true }, { genel_ayarlar: 1 }].map(isAdmin)).toEqual([false, true, true]);
});
