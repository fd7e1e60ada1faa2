/*
 * Checks how stored settings become the fields of a platform page and how they are written back.
 * The reading tables cover switches, numbers and branches, with older key spellings and the login
 * of earlier times. The last two tests read first and write the changed result, since writing
 * depends on what reading found.
 */
import { describe, expect, it } from 'vitest';
import { RestSettings } from '../../core/session/session-records';
import type { MenuPlatform } from '../jobs/menu-roads';
import { PlatformFields, readPlatform, writePlatform } from './platform-fields';
import { PLATFORM_PAGES } from './platform-pages';

const read = (platform: MenuPlatform, settings: RestSettings) =>
  readPlatform(PLATFORM_PAGES[platform], settings);

describe('of the stored settings', () => {
  // Rows name just the fields they are about. Of Trendyol's numbers, 50 and 25 aren't among the
  // choices and fall back to 20 and 15, while the text `30` is taken as a number. Yemeksepeti has
  // no such list, so 3 stays.
  it.each<[string, MenuPlatform, RestSettings, Partial<PlatformFields>]>([
    [
      'a switch is on for 1, and off for a word',
      'fuudy',
      { fuudy: '1', fuudy_print: 'true' },
      { enabled: true, print: false },
    ],
    [
      'a sound that nobody switched off is on',
      'deliveryhero',
      { deliveryhero_sesli_uyari: 0 },
      { soundAlert: true },
    ],
    [
      'order checks are on unless they are off',
      'trendyol',
      { trendyol_poller: false },
      { poller: false, soundAlert: true },
    ],
    [
      'an unlisted number counts as the usual one',
      'trendyol',
      { trendyol_hazirlanma_dakika: 50, trendyol_otomatik_hazir_dakika: '30', trendyol_poller_saniye: 25 },
      { preparationMinutes: 20, autoPrepareMinutes: 30, pollerSeconds: 15 },
    ],
    [
      'Yemeksepeti takes any minutes',
      'deliveryhero',
      { deliveryhero_otomatik_hazir_dakika: 3 },
      { autoPrepareMinutes: 3 },
    ],
    [
      'of two spellings the older one wins',
      'migrosyemek',
      { migros_yemek: false, migrosyemek: true, migros_yemek_otomatik_hazir_dakika: 30 },
      { enabled: false, autoPrepareMinutes: 30 },
    ],
  ])('%s', (_, platform, settings, expected) => {
    expect(read(platform, settings)).toMatchObject(expected);
  });

  // An empty text is treated in two ways. A field that can come from the login skips it, so the
  // empty `trendyol_api_key` becomes `k`. Any other field takes the first name that is present, so
  // an empty `store_id` wins over the `remote_id` of 5.
  it.each<[string, MenuPlatform, RestSettings, object[]]>([
    [
      'a branch by its older names, with the keys of the time before there were branches',
      'trendyol',
      {
        trendyol_rests: [{ remote_id: 7, name: 'Moda', trendyol_api_key: '', other: 1 }],
        trendyol_login: { trendyol_api_key: 'k', api_secret: 's' },
      },
      [
        {
          trendyol_rest_id: '7',
          rest_name: 'Moda',
          trendyol_api_key: 'k',
          trendyol_api_secret: 's',
          printer: '',
        },
      ],
    ],
    [
      'an empty code stays empty',
      'migrosyemek',
      { migros_yemek_rests: [{ store_id: '', remote_id: '5' }] },
      [{ store_id: '' }],
    ],
    [
      'a connection of the time before there were branches is one',
      'migrosyemek',
      { migros_yemek_login: { api_key: 'k' } },
      [{ rest_api: 'k', store_id: '' }],
    ],
    [
      'an account keeps what others have stored with it',
      'fuudy',
      { fuudy_rests: [{ app_secret: 'a', rest_secret: 'r', remote_id: 'f-1' }] },
      [{ app_secret_key: 'a', rest_secret_key: 'r', app_secret: 'a', remote_id: 'f-1' }],
    ],
    ['nothing is no branch', 'deliveryhero', {}, []],
  ])('%s', (_, platform, settings, expected) => {
    const { rests } = read(platform, settings);
    expect(rests).toHaveLength(expected.length);
    expect(rests).toMatchObject(expected);
    // `toMatchObject` overlooks additional fields, so that a foreign one was dropped needs its own
    // check. It matters for the Trendyol row, which stores `other`.
    for (const rest of rests) expect('other' in rest).toBe(false);
  });
});

it('writes both spellings where both are read, and empties the older account', () => {
  const page = PLATFORM_PAGES.migrosyemek;
  // With no list of branches, the old key alone makes one branch and sets `hasLogin`.
  const before = readPlatform(page, { migros_yemek_login: { api_key: 'k' } });
  // The spread carries `hasLogin` along; without it the older account would not be emptied.
  const settings = writePlatform(page, { ...before, enabled: true });
  expect(settings).toMatchObject({
    migros_yemek: true,
    migrosyemek: true,
    migrosyemek_rests: [{ rest_api: 'k' }],
    migros_yemek_login: { app_secret: '', rest_api: '' },
  });
  expect(settings['migros_yemek_rests']).toEqual(settings['migrosyemek_rests']);
});

it('stores the minutes with the switch that needs them, though nobody has chosen any', () => {
  const page = PLATFORM_PAGES.deliveryhero;
  const before = readPlatform(page, {});
  // With nothing stored, `autoPrepare` is off, and the minutes are left out although reading gave
  // them a value.
  expect(writePlatform(page, before)).not.toHaveProperty('deliveryhero_otomatik_hazir_dakika');
  // The 20 is the usual number that reading put in for the missing one.
  expect(writePlatform(page, { ...before, autoPrepare: true })).toMatchObject({
    deliveryhero_otomatik_hazir_dakika: 20,
  });
});
