/*
 * Puts the route guards before a session from the test bed and compares their answers: `true`, or
 * the address to go to instead. The tests set tokens, business and staff member through the store,
 * then put the question through `ask`, which supplies the injection context. Renewal is a spy
 * wherever a token has run out, so success, refusal, no answer and endless silence can each be
 * chosen.
 */
import { TestBed } from '@angular/core/testing';
import { CanActivateFn } from '@angular/router';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NoAnswer, SessionOver } from '../requests/server-failures';
import { AuthRefreshService } from './auth-refresh.service';
import {
  authGuard,
  canDeactivateGuard,
  permissionGuard,
  personnelGuard,
  setupOnlyGuard,
  setupRedirectGuard,
  signedOutGuard,
} from './guards';
import { SessionTerminationService } from './session-termination.service';
import { owner, rest, sessionBed } from './testing/session-bed';

beforeEach(() => {
  for (const level of ['warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => undefined);
});
afterEach(() => vi.useRealTimers());

const ask = (guard: CanActivateFn) =>
  TestBed.runInInjectionContext(() => guard({} as never, {} as never)) as unknown;
/**
 * `JSON.stringify` drops an undefined `exp`, which makes the token without an expiry. The two `ÿ`
 * put sixteen set bits in a row, so the base64 text holds at least one `/`, a character that
 * base64url lacks.
 */
const token = (exp?: number) => `h.${btoa(JSON.stringify({ exp, name: 'ÿÿ?' }))}.s`;
const now = () => Math.floor(Date.now() / 1000);

it.each([
  ['no token', () => null, 'r', null, '/login', []],
  ['a current token', () => token(now() + 60), 'r', null, true, []],
  ['a token without an expiry', () => token(), 'r', null, true, []],
  ['an expired token that is renewed', () => token(now() - 1), 'r', 200, true, []],
  ['a token that is none, renewed', () => 'x', 'r', 200, true, []],
  ['a server out of reach', () => token(now() - 1), 'r', 0, true, []],
  ['a refused renewal', () => token(now() - 1), 'r', 401, '/login', ['refresh_failed']],
  ['nothing to renew with', () => token(now() - 1), null, 401, '/login', ['refresh_failed']],
])('the owner with %s', async (_, access, refresh, status, allowed, reasons) => {
  const { store } = sessionBed();
  const ended: string[] = [];
  TestBed.inject(SessionTerminationService).termination$.subscribe(({ reason }) => ended.push(reason));
  vi.spyOn(TestBed.inject(AuthRefreshService), 'refreshAccessToken').mockImplementation(async () => {
    // Status 401 gives a `SessionOver` with a message: only with one does the guard ask for
    // termination, so `refresh_failed` is heard and `/login` returned. Status 0 gives a
    // `NoAnswer`, which lets the owner in.
    if (status !== 200) throw status ? new SessionOver({ message: 'over' }) : new NoAnswer();
    return 'new';
  });
  const current = access();
  if (current) store.setAccessToken(current);
  if (refresh) store.setRefreshToken(refresh);
  expect([await ask(authGuard), ended]).toEqual([allowed, reasons]);
});

it('lets the owner in when the renewal takes too long, and opens and locks the till without waiting', async () => {
  vi.useFakeTimers();
  const { store, router } = sessionBed(owner);
  store.setAccessToken(token(now() - 1));
  // This promise never settles, so only the time limit ends the wait: 5000 ms on the first screen,
  // 0 once `navigated` is true. The timeout error is no `SessionOver`, hence `true` both times.
  vi.spyOn(TestBed.inject(AuthRefreshService), 'refreshAccessToken').mockReturnValue(
    new Promise(() => undefined),
  );
  const answer = ask(authGuard);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await answer).toBe(true);
  Object.assign(router, { navigated: true });
  const next = ask(authGuard);
  await vi.advanceTimersByTimeAsync(0);
  expect(await next).toBe(true);
});

it('shows the sign-in form to nobody on a till that is signed in', () => {
  const { store } = sessionBed();
  expect(ask(signedOutGuard)).toBe(true);
  store.beginSession(owner);
  expect(ask(signedOutGuard)).toBe('/login/personel');
});

it('keeps accounts without a business in the wizard, and others out of it', () => {
  const guards = [personnelGuard, setupRedirectGuard, setupOnlyGuard];
  const { store } = sessionBed();
  // Without a business `personnelGuard` names the wizard before it looks for a staff member; with
  // one, and nobody at the till, it names the lock screen.
  expect(guards.map(ask)).toEqual(['/login/setup', '/login/setup', true]);
  store.setRest(rest);
  expect(guards.map(ask)).toEqual(['/login/personel', true, '/login/personel']);
});

it('asks for the permission of the staff member at the till', () => {
  const { store, told } = sessionBed(owner);
  expect([personnelGuard, permissionGuard('masa_kapama')].map(ask)).toEqual([
    '/login/personel',
    '/login/personel',
  ]);
  store.setPersonnel({ email: 'Ayşe', masa_kapama: '1' });
  expect([ask(personnelGuard), ask(permissionGuard('masa_kapama'))]).toEqual([true, true]);
  expect([ask(permissionGuard('iskonto')), told]).toEqual(['/orders/table', ['COMMON.NO_PERMISSION']]);
});

it('leaves a screen unless it objects', () => {
  const leave = (screen: object) => canDeactivateGuard(screen, {} as never, {} as never, {} as never);
  // `??` fills in `true` only where there is no answer, so an explicit `false` survives.
  expect([leave({}), leave({ canDeactivate: () => false })]).toEqual([true, false]);
});
