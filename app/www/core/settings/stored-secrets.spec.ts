/*
 * Checks both sides of hiding secrets: the pure functions turn settings into marked copies and
 * recognise them, and a local server shows that a change to one branch reaches it with real keys.
 * The second test needs its order: the server gets the branches first, then one is renamed, and
 * last the device's marked copy is offered for saving.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { listOf } from '../records/server-record';
import { Rest, RestSettings } from '../session/session-records';
import { serverBed } from '../testing/server-bed';
import { RestSettingsService } from './rest-settings.service';
import { holdsMark, protectSecrets } from './stored-secrets';

it('keeps a mark for each secret, and of a long key its end', () => {
  const settings = {
    qapera_password: 'a password of many letters',
    reztoran_password: '',
    trendyol_rests: [{ rest_name: 'Galata', trendyol_api_key: 'k1234567890abcdef' }],
    ticari_one_entegrasyon_login: { api_key: 'short', customer_id: '7' },
  };
  const stored = protectSecrets(settings);
  // The API key has 17 characters, so its last four stay; a password shows none at any length, and
  // an empty one gets no mark.
  expect(stored).toEqual({
    qapera_password: '••••',
    reztoran_password: '',
    trendyol_rests: [{ rest_name: 'Galata', trendyol_api_key: '•••• cdef' }],
    ticari_one_entegrasyon_login: { api_key: '••••', customer_id: '7' },
  });
  // Without the check for an existing mark, the nine characters of "•••• cdef" would shrink to
  // "••••".
  expect(protectSecrets(stored)).toEqual(stored);
  // In the third, the mark stands under a name that is no secret, so it doesn't count.
  expect([settings, stored, { trendyol_rests: [{ rest_name: '••••' }] }].map(holdsMark)).toEqual([
    false,
    true,
    false,
  ]);
});

it('leaves the other branches their secrets when one changes, and never saves a mark', async () => {
  const bed = await serverBed();
  const onServer = async () => (await bed.ask<{ rest: Rest }>('/auth/me')).rest.settings!['fuudy_rests'];
  const fuudy_rests = ['Galata', 'Moda'].map((rest_name) => ({
    rest_name,
    app_secret_key: `${rest_name}-1`,
  }));
  await bed.ask('/rest/update_settings', { settings: { fuudy_rests } });
  const settings = TestBed.inject(RestSettingsService);
  const rename = (now: unknown) => {
    const [first, ...others] = listOf(now) as RestSettings[];
    return [{ ...first, rest_name: 'Pera' }, ...others];
  };
  expect(await settings.changeStored('fuudy_rests', rename)).toBe(true);
  expect(await onServer()).toEqual([{ rest_name: 'Pera', app_secret_key: 'Galata-1' }, fuudy_rests[1]]);

  const stored = JSON.parse(localStorage.getItem('rest')!).settings.fuudy_rests;
  await expect(settings.saveSettingsPatch({ fuudy_rests: stored })).rejects.toThrow('mark');
  expect(await onServer()).toMatchObject([{ app_secret_key: 'Galata-1' }, { app_secret_key: 'Moda-1' }]);
});
