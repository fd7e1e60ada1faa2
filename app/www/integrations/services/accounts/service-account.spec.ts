/*
 * Checks how the state of a ServiceAccount follows the server: after a wrong and a right password,
 * a lost answer, a late status answer and a refused status request. Each test starts on a fresh
 * server bed, and open() hands the account over once its first status request has settled.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { ServerCalls } from '../../../core/requests/server-calls';
import { TokenStorageService } from '../../../core/session/token-storage.service';
import { ServerBed, serverBed } from '../../../core/testing/server-bed';
import { rightKey } from '../../../../../local-server/outside-services';
import { ServiceAccount } from './service-account';

let bed: ServerBed;
const open = async () => {
  const account = TestBed.runInInjectionContext(() => new ServiceAccount('reztoran'));
  await expect.poll(() => account.isKnown()).toBe(true);
  return account;
};
const states = (account: ServiceAccount) => [account.isSignedIn(), account.hasCredentials(), account.email()];
const email = 'lale@demo.test';

beforeEach(async () => void (bed = await serverBed()));

it('is signed in once the server says so, also when its answer got lost', async () => {
  const account = await open();
  expect(await account.signIn({ email, password: 'wrong' })).toBe(false);
  expect([account.error(), account.isSignedIn()]).toEqual([
    'Reztoran e-posta veya şifreyi tanımıyor.',
    false,
  ]);
  // With the login's answer lost, the sign-in below relies on askAgain() sending the request
  // again.
  await bed.control('faults', { method: 'POST', path: '/reztoran/login', kind: 'lose-answer' });
  expect(await account.signIn({ email, password: rightKey })).toBe(true);
  expect([...states(account), account.error()]).toEqual([true, true, email, '']);
  expect(TestBed.inject(TokenStorageService).getRest()?.settings).toMatchObject({ reztoran_email: email });
  // Spreading the storage copies its entries into a plain object, so the search covers whatever
  // this device has kept.
  expect(JSON.stringify({ ...localStorage })).not.toContain(rightKey);

  await account.signOut();
  // A second account has to learn its state from the server, which shows that signing out keeps
  // the credentials there.
  expect(states(await open())).toEqual([false, true, email]);
  expect(bed.toasts).toEqual(['REZTORAN.LOGIN_SUCCESS', 'REZTORAN.LOGOUT_SUCCESS']);
});

it('stays signed in when the question from before is answered late', async () => {
  // Resolved by hand, this holds back the constructor's status request until the sign-in is
  // through.
  const before = Promise.withResolvers();
  vi.spyOn(TestBed.inject(ServerCalls), 'get').mockReturnValueOnce(before.promise);
  const account = TestBed.runInInjectionContext(() => new ServiceAccount('reztoran'));
  expect(await account.signIn({ email, password: rightKey })).toBe(true);
  before.resolve({ isSignedIn: false, hasCredentials: false, email: '' });
  // load() has waited on this promise for longer than the test, so it has handled the answer
  // before the next line runs.
  await before.promise;
  expect(states(account)).toEqual([true, true, email]);
});

it('goes by what this device remembers while the server is out of reach', async () => {
  bed.set({ reztoran_email: email, reztoran_password: 'secret' });
  await bed.control('faults', { path: '/reztoran/auth_status', kind: 'refuse' });
  expect(states(await open())).toEqual([false, true, email]);
});
