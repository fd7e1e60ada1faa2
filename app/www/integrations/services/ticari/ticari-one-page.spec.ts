/*
 * Changes a number, replaces a key by another way, then takes the number back, and checks that the
 * new key outlives the undo.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { RestSettings } from '../../../core/session/session-records';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { serverBed } from '../../../core/testing/server-bed';
import { TicariOnePageComponent } from './ticari-one-page.component';

it('takes a number back without the key that was replaced meanwhile', async () => {
  const bed = await serverBed();
  const login = async () => {
    const { rest } = await bed.ask<{ rest: { settings: RestSettings } }>('/auth/me');
    return rest.settings['ticari_one_entegrasyon_login'];
  };
  await bed.control('settings', { ticari_one_entegrasyon_login: { api_key: 'old', customer_id: '7' } });
  // The server holds the real key and this device only dots, so dots must not reach the server
  // with the number.
  bed.set({ ticari_one_entegrasyon_login: { api_key: '••••', customer_id: '7' } });
  const page = TestBed.runInInjectionContext(() => new TicariOnePageComponent());
  page['changeNumber']('customer_id', '88', 'Customer ID');
  await expect.poll(login).toEqual({ api_key: 'old', customer_id: '88' });
  // The undo is offered only some time after the change, and the call further down relies on it
  // being there.
  await expect.poll(() => page['form'].toast.data()?.undo).toBeTruthy();
  const { write } = page['secrets'][0].place;
  // Goes past the page's form, as a secret row does.
  await TestBed.inject(RestSettingsService).changeSettings((newest) => write('new', newest));
  expect(await login()).toEqual({ api_key: 'new', customer_id: '88' });
  page['form'].toast.data()!.undo!();
  // Putting back the whole earlier login would bring 'old' back as well; only the number may
  // return to '7'.
  await expect.poll(login).toEqual({ api_key: 'new', customer_id: '7' });
});
