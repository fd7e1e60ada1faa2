/*
 * Runs PlatformSettings against a test server and compares what is stored there afterwards. The
 * recurring case is a list that has changed since the page read it: edits must find their branch
 * by identity in the newer list, and undo must keep what others added. The fuudy tests cover an
 * account still stored in the old login, which moves into the list of branches with the first
 * change.
 */
import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { expect, it, vi } from 'vitest';
import { RestSettings } from '../../core/session/session-records';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { PlatformSettings } from './platform-settings';

const rightKey = 'demo-key-12345678';
let bed: ServerBed;

/**
 * The service is not provided in root, so it gets an injector of its own with a route that names
 * the platform. Here the store and the session start alike; a later bed.control alone changes the
 * store behind the page's back.
 */
async function openPage(key: string, settings: RestSettings): Promise<PlatformSettings> {
  bed = await serverBed();
  await bed.control('settings', settings);
  bed.set(settings);
  const route = { snapshot: { paramMap: convertToParamMap({ key }) } };
  const providers = [PlatformSettings, { provide: ActivatedRoute, useValue: route }];
  return createEnvironmentInjector(providers, TestBed.inject(EnvironmentInjector)).get(PlatformSettings);
}
/**
 * Asks the server anew, so that a value merely held by the page cannot satisfy a test.
 */
const stored = async () => {
  const { rest } = await bed.ask<{ rest: { settings: RestSettings } }>('/auth/me');
  return rest.settings;
};
const moda = { chain_id: 'ys-lale', remote_id: 'ys-moda', rest_name: 'Moda', printer: '' };
const galata = { ...moda, remote_id: 'ys-galata', rest_name: 'Galata' };

it('adds a branch once, though the answer got lost', async () => {
  const page = await openPage('deliveryhero', { deliveryhero_rests: [galata] });
  // The change is stored but its answer is lost. When the edit runs again, add finds an equal
  // record and leaves the list as it is, so moda is there once.
  await bed.control('faults', { method: 'POST', path: '/rest/update_settings', kind: 'lose-answer' });
  expect(await page.add(moda)).toBe(true);
  expect((await stored())['deliveryhero_rests']).toEqual([galata, moda]);
});

it('changes a branch where it stands by now, and none when it is gone', async () => {
  const page = await openPage('deliveryhero', { deliveryhero_rests: [galata, moda] });
  // Moda is second when the page reads the list and first after the next step. An edit by position
  // would miss it.
  const [, branch] = page.entered();
  await bed.control('settings', { deliveryhero_rests: [moda] });
  expect(await page.changeField(branch!, 'printer', 'Bar', 'Bar')).toBe(true);
  expect((await stored())['deliveryhero_rests']).toEqual([{ ...moda, printer: 'Bar' }]);
  await bed.control('settings', { deliveryhero_rests: [galata] });
  // Its id is no longer in the list and printer is not the code field, so changeField throws a
  // Refusal, which save turns into false.
  expect(await page.changeField(branch!, 'printer', '', '')).toBe(false);
  expect((await stored())['deliveryhero_rests']).toEqual([galata]);
});

it('removes a branch where it stands by now', async () => {
  const page = await openPage('deliveryhero', { deliveryhero_rests: [galata, moda] });
  const [, branch] = page.entered();
  await bed.control('settings', { deliveryhero_rests: [moda, galata] });
  page.remove(branch!);
  await vi.waitFor(async () => expect((await stored())['deliveryhero_rests']).toEqual([galata]));
});

it('gives a removed branch back without taking away what another till has added', async () => {
  const page = await openPage('deliveryhero', { deliveryhero_rests: [moda] });
  page.remove(page.entered()[0]!);
  await vi.waitFor(async () => expect((await stored())['deliveryhero_rests']).toEqual([]));
  await bed.control('settings', { deliveryhero_rests: [galata] });
  // The toast may not be there yet; the error from reading it makes waitFor try again.
  await vi.waitFor(() => page.form.toast.data()!.undo!());
  await vi.waitFor(async () => expect((await stored())['deliveryhero_rests']).toEqual([galata, moda]));
});

it('replaces one key and keeps the other, of which this device knows only that there is one', async () => {
  const page = await openPage('fuudy', {
    fuudy_login: { app_secret: 'old-key-000000000', rest_secret: rightKey },
  });
  expect(JSON.stringify([page.account(), localStorage])).not.toContain(rightKey);
  // Null means the account, which is the first entry of the list. Saving writes both keys under
  // their new names and empties the old login.
  expect(await page.changeField(null, 'app_secret_key', rightKey, '••••')).toBe(true);
  expect(await stored()).toMatchObject({
    fuudy_rests: [{ app_secret_key: rightKey, rest_secret_key: rightKey }],
    fuudy_login: { app_secret: '', rest_secret: '' },
  });
  page.form.toast.data()?.undo?.();
  await vi.waitFor(async () =>
    expect(await stored()).toMatchObject({ fuudy_rests: [{ app_secret_key: 'old-key-000000000' }] }),
  );
});

it('stores with any change what tills would not understand as it stands, and nothing else', async () => {
  // Values in older forms: 1 and '1' for on, and 50 minutes, which is not among the listed choices
  // and so becomes the usual 20.
  const page = await openPage('fuudy', {
    fuudy: 1,
    fuudy_print: '1',
    fuudy_hazirlanma_dakika: 50,
    fuudy_login: { app_secret: rightKey, rest_secret: rightKey },
  });
  const known = Object.keys(await stored());
  await page.switch('print', false);
  const after = await stored();
  expect(after).toMatchObject({
    fuudy: true,
    fuudy_print: false,
    fuudy_hazirlanma_dakika: 20,
    fuudy_rests: [{ app_secret_key: rightKey, rest_secret_key: rightKey }],
    fuudy_login: { app_secret: '', rest_secret: '' },
  });
  // Settings that were never stored must not appear with their defaults; the list that takes over
  // the account is the one new name.
  expect(Object.keys(after).filter((name) => !known.includes(name))).toEqual(['fuudy_rests']);
  // Undo turns print on again, but as a plain true, not as the '1' it was.
  page.form.toast.data()?.undo?.();
  await vi.waitFor(async () => expect(await stored()).toMatchObject({ fuudy: true, fuudy_print: true }));
});
