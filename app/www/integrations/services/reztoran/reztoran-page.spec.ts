/*
 * Checks that the page understands switches stored as text and writes them back as real booleans
 * along with the next change.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { RestSettings } from '../../../core/session/session-records';
import { serverBed } from '../../../core/testing/server-bed';
import { ReztoranPageComponent } from './reztoran-page.component';

it('shows switches that are stored in words, and stores them with the next change as every till reads them', async () => {
  const bed = await serverBed();
  const words = { reztoran_entegrasyon: true, reztoran_print: ' TRUE ', reztoran_poller: '1' };
  await bed.control('settings', words);
  bed.set(words);
  const page = TestBed.runInInjectionContext(() => new ReztoranPageComponent());
  const keys = ['reztoran_print', 'reztoran_poller', 'reztoran_sesli_uyari'];
  // ' TRUE ' counts as on in spite of its case and spaces, '1' counts as off, and the last key,
  // which is not stored at all, falls back to on.
  expect(keys.map((key) => page['isOn'](key))).toEqual([true, false, true]);
  page['change']('reztoran_adisyonda_belirt', true, '');
  const stored = async () => (await bed.ask<{ rest: { settings: RestSettings } }>('/auth/me')).rest.settings;
  // Only one switch was changed, yet the two stored as text have to come back as booleans too.
  await expect.poll(stored).toMatchObject({
    reztoran_adisyonda_belirt: true,
    reztoran_print: true,
    reztoran_poller: false,
  });
});
