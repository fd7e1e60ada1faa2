/*
 * Runs the session service against the bed that `sessionBed` builds, which hands out the service,
 * a fake server, the token store, the router and `told`, a list of what the rest of the program
 * was told, in order. Tests that read the account start the call without awaiting it, answer the
 * request by hand and only then await the promise; awaiting first would hang. Expectations compare
 * both the store and `told`, so a step that comes too early, too late or twice shows up as well.
 * Where only later steps matter, `told` is emptied in place, because the bed keeps writing to that
 * same array.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { environment } from '../requests/environment';
import { sessionEndedKey } from './auth.service';
import { SESSION_STORES } from './session-stores';
import { SessionTerminationService } from './session-termination.service';
import { StaffLoginService } from './staff-login.service';
import { owner, rest, sessionBed } from './testing/session-bed';

beforeEach(() => vi.spyOn(console, 'warn').mockImplementation(() => undefined));
// Several tests switch to fake timers and leave them on. The sign-out test waits with a real
// `setTimeout` and would hang on a clock that nobody advances.
afterEach(() => {
  vi.useRealTimers();
  history.replaceState(null, '', '/');
});

/**
 * Handles the rejection from the start, so a call that fails while the test is still answering
 * requests does not count as unhandled. A call that succeeds gives 'no failure', which no expected
 * message equals.
 */
const failure = (promise: Promise<unknown>) =>
  promise.then(
    () => 'no failure',
    (error: Error) => error.message,
  );

describe('the saved session when the pages start', () => {
  it('goes on and locks the till', async () => {
    const { auth, server, store, told } = sessionBed(owner);
    const login = auth.autoLogin();
    server.expectOne(environment.me_url).flush({
      status: true,
      data: { ...owner, full_name: 'Defne', token_refreshed: true, access_token: 'a2' },
    });
    await login;
    // The lock screen comes last because `applyAuthenticatedUser` starts the followers before it
    // looks at the route.
    expect(told).toEqual(['connect', 'join r1', 'account', 'start', 'go /login/personel']);
    expect([store.getAccessToken(), auth.currentUser()?.full_name]).toEqual(['a2', 'Defne']);
  });

  // None of these answers says that the session is over, so `autoLogin` falls back on the saved
  // account. The 403 has an empty body here; the same status with 'User not found' ends the
  // session in a test below.
  it.each([
    ['does not answer in time', async () => void (await vi.advanceTimersByTimeAsync(5000))],
    ['has trouble', async (answer: (status: number) => void) => answer(503)],
    ['is hidden by a proxy', async (answer: (status: number) => void) => answer(403)],
  ])('goes on with the newest business while the server %s', async (_, happen) => {
    // Has to come before `autoLogin`, so that the time limit of the request runs on the fake
    // clock.
    vi.useFakeTimers();
    const { auth, server, store, told } = sessionBed(owner);
    // Stored apart from the account and newer than it. `applyAuthenticatedUser` writes the saved
    // account back with `setUser`, and that must not bring older settings along.
    store.setRest({ ...rest, settings: { pavo_terminals: ['new'] } });
    const login = auth.autoLogin();
    const call = server.expectOne(environment.me_url);
    // The first case ignores the function it is given: the request stays open while five seconds
    // pass.
    await happen((status) => call.flush({}, { status, statusText: 'Trouble' }));
    await login;
    expect(told).toContain('go /login/personel');
    expect(store.getRest()?.settings).toEqual({ pavo_terminals: ['new'] });
  });

  it.each([
    ['the account is unreadable', 'user', '{broken'],
    [
      'a staff record is',
      'rest',
      JSON.stringify({ ...rest, personels: [null, { email: 'Can', pin_digest: 'x' }] }),
    ],
  ])('goes on locked without a server when %s', async (_, key, text) => {
    localStorage.setItem('access_token', 'a1');
    localStorage.setItem('user', '{"email":"o@k.test","rest_id":"r1"}');
    localStorage.setItem('rest', JSON.stringify(rest));
    // Overwrites one of the valid entries above, so that one record is unreadable and the other
    // still usable. With a broken account, `savedAccount` builds one from the business, with an
    // empty email and the id r1.
    localStorage.setItem(key, text);
    const { auth, server, store, told } = sessionBed();
    const login = auth.autoLogin();
    server.expectOne(environment.me_url).error(new ProgressEvent('offline'));
    await login;
    expect([store.getAccessToken(), auth.isPersonnelLoggedIn()]).toEqual(['a1', false]);
    expect(told).toContain('go /login/personel');
    // In the second case the search has to step over a null entry and a digest that fits no PIN,
    // without throwing.
    expect(TestBed.inject(StaffLoginService).findPersonnelByPin('9')).toBeNull();
  });

  // With neither account nor business to fall back on, `savedAccount` gives null and `autoLogin`
  // goes through `tryAgain`.
  it('waits for the server when nothing on the device can be read', async () => {
    vi.useFakeTimers();
    localStorage.setItem('access_token', 'a1');
    localStorage.setItem('user', '{broken');
    const { auth, server, store, told } = sessionBed();
    const login = auth.autoLogin();
    server.expectOne(environment.me_url).error(new ProgressEvent('offline'));
    // Exactly the pause of `tryAgain`, RETRY_MS; the second request below leaves only after it.
    await vi.advanceTimersByTimeAsync(5000);
    // An unreadable business must not count as none, or the owner would be sent to the setup
    // wizard. Nothing has been started yet: the network message is all that was told.
    expect([store.hasBusiness(), told]).toEqual([true, ['ERRORS.NETWORK']]);
    server.expectOne(environment.me_url).flush({ status: true, data: owner });
    await login;
    expect(told).toContain('go /login/personel');
  });

  it.each([
    [403, { status: false, message: 'User not found' }],
    [401, { status: false, message: 'Not allowed' }],
    [401, { message: 'Signature verification failed' }],
  ])('ends without a word when the server refuses it with %i %j', async (status, body) => {
    const { auth, server, store, told } = sessionBed(owner);
    const login = failure(auth.autoLogin());
    server.expectOne(environment.me_url).flush(body, { status, statusText: 'Refused' });
    await login;
    expect([store.getAccessToken(), auth.currentUser()]).toEqual([null, null]);
    // No message key is among these, because `autoLogin` calls `finalizeLogout` without asking for
    // a toast.
    expect(told).toEqual(['disconnect', 'stop', 'go /']);
    // The token went with the session, so the second attempt fails before it sends a request.
    expect(await failure(auth.autoLogin())).toBe('No token');
  });

  it('gives way to somebody who signed in meanwhile', async () => {
    const { auth, server, store } = sessionBed(owner);
    const login = failure(auth.autoLogin());
    auth.completeLogin({ ...owner, email: 'other@k.test', access_token: 'b1' });
    // A good answer, but to a question of the session before. `autoLogin` compares sessions only
    // when the read fails, so this rests on `readAccount` rejecting such an answer; otherwise the
    // first owner would be put back.
    server.expectOne(environment.me_url).flush({ status: true, data: owner });
    await login;
    expect([auth.currentUser()?.email, store.getAccessToken()]).toEqual(['other@k.test', 'b1']);
  });

  it('lets somebody go on who unlocked the till before the server answered', async () => {
    const { auth, server, told } = sessionBed(owner);
    const login = auth.autoLogin();
    auth.unlockFor(rest.personels![0], '1234');
    server.expectOne(environment.me_url).flush({ status: true, data: owner });
    await login;
    // With 'start' as the last entry, no way to the lock screen followed: `routeToPinPadIfNeeded`
    // finds somebody at the till and leaves the page alone.
    expect([auth.currentPersonnel()?.email, told.at(-1)]).toEqual(['Ayşe', 'start']);
  });
});

it('sends an account without a business to the wizard, and leaves it there', () => {
  const { auth, store, told, router } = sessionBed();
  // Left over from another account. The new one names no business and must not inherit this one.
  store.setRest(rest);
  const account = { email: 'new@k.test', access_token: 'a1' };
  auth.completeLogin(account);
  expect([told.at(-1), store.getRest()]).toEqual(['go /login/setup', null]);
  // The menu import is exempt from routing, so the second sign-in ends with 'start' and not with
  // the wizard.
  router.url = '/login/products';
  auth.completeLogin(account);
  expect(told.at(-1)).toBe('start');
});

it('keeps the stored business of the same account only', () => {
  const { auth, store } = sessionBed(owner);
  const account = { ...owner, rest: undefined };
  auth.completeLogin(account);
  expect(store.getRest()?._id).toBe('r1');
  // The stored business is r1 and the account now names r2, so the stored one has to go, though
  // the answer brings nothing to replace it.
  auth.completeLogin({ ...account, rest_id: 'r2' });
  expect(store.getRest()).toBeNull();
});

it('reads the account anew without disturbing who is at work, but not after signing out', async () => {
  const { auth, server, store, told } = sessionBed(owner);
  auth.unlockFor(rest.personels![1], '2345');
  told.length = 0;
  const read = auth.refreshCurrentUser();
  const personels = [{ email: 'Can', pass: '2345', iskonto: true }];
  server
    .expectOne(environment.me_url)
    .flush({ status: true, data: { ...owner, rest: { ...rest, name: 'Solva', personels } } });
  await read;
  // A single 'account' means that nothing was restarted and no page was changed.
  expect([store.getRest()?.name, told]).toEqual(['Solva', ['account']]);
  // With the rights that another till has given meanwhile.
  expect(auth.currentPersonnel()).toMatchObject({ email: 'Can', pass: '2345', iskonto: true });

  const late = failure(auth.refreshCurrentUser());
  // Empties the storage behind the back of the service, as a sign-out elsewhere would. The answer
  // that follows must not write the account back.
  localStorage.clear();
  server.expectOne(environment.me_url).flush({ status: true, data: owner });
  await late;
  expect(localStorage.getItem('user')).toBeNull();
});

it('knows the business also from an answer that leaves it out', async () => {
  const { auth, server, store } = sessionBed(owner);
  // Changed before the read leaves, so `keepAccount` finds the same business before and after and
  // accepts the answer.
  store.setRest({ ...rest, settings: { order_receipt_printers: ['Bar'] } });
  const read = auth.refreshCurrentUser();
  server.expectOne(environment.me_url).flush({ status: true, data: { ...owner, rest: undefined } });
  expect((await read).rest?.settings).toEqual({ order_receipt_printers: ['Bar'] });
});

// `accountChanged` looks for the person by email, then by PIN. Without Ayşe in the list, 1234 fits
// nobody and only the names are left; in the second case 1234 leads to Elif.
it.each([
  ['was removed from the staff', [{ email: 'Can', pass: '2345' }], { email: 'Ayşe' }],
  ['got another name', [{ email: 'Elif', pass: '1234', iskonto: true }], { email: 'Elif', iskonto: true }],
])('leaves somebody who %s the rights of now', async (_, personels, member) => {
  const { auth, server } = sessionBed(owner);
  auth.unlockFor(rest.personels![0], '1234');
  const read = auth.refreshCurrentUser();
  server
    .expectOne(environment.me_url)
    .flush({ status: true, data: { ...owner, rest: { ...rest, personels } } });
  await read;
  expect(auth.currentPersonnel()).toMatchObject(member);
  // The record is replaced, not merged: a right that the newest record lacks is gone.
  expect(auth.currentPersonnel()?.['masa_kapama']).toBeUndefined();
});

it('does not undo a setting that was saved while the account was read', async () => {
  const { auth, server, store } = sessionBed(owner);
  const answer = (settings: object) =>
    server
      .expectOne(environment.me_url)
      .flush({ status: true, data: { ...owner, rest: { ...rest, settings } } });
  const read = auth.refreshCurrentUser();
  // Puts a new business object into the store, so `keepAccount` sees that it is no longer the one
  // the read began with. It drops the first answer, and `refreshCurrentUser` asks again.
  auth.syncRestSettingsInCurrentUser({ nakit: false });
  answer({ nakit: true });
  // The second request leaves only after the first answer has been worked through. Until then
  // `expectOne` throws, and `waitFor` tries again.
  await vi.waitFor(() => answer({ nakit: false }));
  await read;
  expect(store.getRest()?.settings).toEqual({ nakit: false });
});

it('lays a settings change over the newest settings', () => {
  const { auth, store } = sessionBed(owner);
  store.setRest({ ...rest, settings: { pavo_terminals: ['new'], nakit: true } });
  auth.syncRestSettingsInCurrentUser({ nakit: false });
  // Only `nakit` is in the patch; the terminals stay because the patch is spread over the stored
  // settings, not put in their place.
  expect(auth.currentUser()?.rest?.settings).toEqual({ pavo_terminals: ['new'], nakit: false });
});

it('goes on with the edited record of whoever is signed in', () => {
  const { auth, store } = sessionBed(owner);
  auth.unlockFor(rest.personels![0], '1234');
  // Somebody else's record: 'can' is not 'ayşe', so nothing changes.
  auth.refreshCurrentPersonnelIfMatch({ email: 'Can', iskonto: true });
  expect(auth.currentPersonnel()?.['iskonto']).toBeUndefined();
  // The old name decides, trimmed and in lower case: ' ayşe ' meets the stored 'Ayşe', although
  // the new record says 'Ayşe Y.'. The record has no PIN, so the typed 1234 stays.
  auth.refreshCurrentPersonnelIfMatch({ email: 'Ayşe Y.', iskonto: true }, ' ayşe ');
  expect(auth.currentPersonnel()).toEqual({ email: 'Ayşe Y.', iskonto: true, pass: '1234' });
  // Needs no await: the person is cleared before the method first waits, for the navigation.
  auth.logoutPersonnelToLogin();
  expect([store.getPersonnel(), auth.currentPersonnel()]).toEqual([null, null]);
});

it('signs out on the device at once, whatever the server says', async () => {
  const { auth, server, store, told } = sessionBed(owner);
  let areLastWordsSaid = () => {};
  const lastWords = new Promise<void>((said) => (areLastWordsSaid = said));
  // Notes the token at the moment the stores are stopped. 'stop a1' proves that `endHere` stops
  // the followers before the tokens are removed, so last words can still be sent with them.
  vi.spyOn(TestBed.inject(SESSION_STORES)[0], 'sessionEnded').mockImplementation(() => {
    told.push(`stop ${store.getAccessToken()}`);
    return lastWords;
  });
  // Not awaited, since the next line checks that the device is signed out before the server has
  // heard anything.
  const logout = auth.logout();
  expect([store.getRefreshToken(), told]).toEqual([null, ['disconnect', 'stop a1', 'go /']]);
  // One turn of the event loop lets pending promise steps run; a request that did not wait for the
  // last words would have left by now.
  await new Promise((done) => setTimeout(done));
  server.expectNone(environment.logout_url);
  areLastWordsSaid();
  await new Promise((done) => setTimeout(done));
  const call = server.expectOne(environment.logout_url);
  // The store is already empty, so the tokens must have been picked up before the session was
  // ended.
  expect([call.request.body, call.request.headers.get('X-Access-Token')]).toEqual([
    { access_token: 'a1', refresh_token: 'r1' },
    'a1',
  ]);
  // The failure must stay inside `logout`; a rejection would fail the test at the await below.
  call.error(new ProgressEvent('error'));
  await logout;
});

it('says once why a session ended, and leaves a customer display where it is', () => {
  const { told, router } = sessionBed(owner);
  router.url = '/display?code=7';
  const termination = TestBed.inject(SessionTerminationService);
  termination.request({ source: 'socket', reason: 'closed by admin' });
  // The first request has already removed account and token, so the subscriber ignores this one
  // and no second message appears. There is no 'go /' either, because the display is a public
  // screen.
  termination.request({ source: 'http', reason: 'session revoked' });
  expect(told).toEqual(['disconnect', 'stop', 'AUTH.SESSION_ENDED.BY_ADMIN']);
});

// The order of the checks counts: admin, other session, expiry, and 'REVOKED' for whatever is
// left. 'missing_refresh_token', the reason given when there is no token to renew with, lands in
// 'EXPIRED' by the word 'refresh'.
it.each([
  ['force_logout', 'REVOKED'],
  ['Admin closed it', 'BY_ADMIN'],
  ['other_session', 'OTHER_DEVICE'],
  ['missing_refresh_token', 'EXPIRED'],
  ['jwt expired', 'EXPIRED'],
])('a session that ends with "%s"', (reason, key) =>
  expect(sessionEndedKey(reason)).toBe(`AUTH.SESSION_ENDED.${key}`),
);

it('wakes everything up when the network is back, for an owner who is signed in', () => {
  const { told, auth } = sessionBed(owner);
  window.dispatchEvent(new Event('online'));
  expect(told).toEqual(['connect', 'online']);
  // Without the server the session ends before the call returns, so the event below already meets
  // a signed-out device.
  void auth.logout(false);
  told.length = 0;
  window.dispatchEvent(new Event('online'));
  expect(told).toEqual([]);
});

describe('another window of the browser', () => {
  /** What another window does to the storage that both share. */
  const elsewhere = (change: () => void, key: string) => {
    // The change comes first, as in a browser, because the listener reads the storage. The event
    // is sent by hand: a browser does not send it to the window that made the change.
    change();
    window.dispatchEvent(new StorageEvent('storage', { key }));
  };

  it('signs out and in again, and this one follows', () => {
    const { auth, told } = sessionBed();
    auth.completeLogin(owner);
    auth.unlockFor(rest.personels![0], '1234');
    const stored = { ...localStorage };
    told.length = 0;
    elsewhere(() => localStorage.clear(), 'user');
    expect([auth.isAuthenticated(), auth.isPersonnelLoggedIn()]).toEqual([false, false]);
    expect(told).toEqual(['disconnect', 'stop', 'go /']);

    // The business arrives before the account, with one event for each. The session has to begin
    // with the second: had it begun with the first, the second would only add 'account' after the
    // way to the lock screen.
    elsewhere(() => Object.assign(localStorage, stored), 'rest');
    elsewhere(() => undefined, 'user');
    expect([auth.isAuthenticated(), told.at(-1)]).toEqual([true, 'go /login/personel']);
  });

  it('stores newer settings, which this one takes up without disturbing who is at work', () => {
    const { auth, told } = sessionBed();
    auth.completeLogin(owner);
    auth.unlockFor(rest.personels![0], '1234');
    told.length = 0;
    const newer = { ...rest, settings: { nakit: false } };
    elsewhere(() => localStorage.setItem('rest', JSON.stringify(newer)), 'rest');
    // The owner is still the one in `running`, so the window takes the short way through
    // `accountChanged` and restarts nothing.
    expect([auth.currentUser()?.rest?.settings, told]).toEqual([{ nakit: false }, ['account']]);
    expect(auth.currentPersonnel()?.email).toBe('Ayşe');
  });
});

it('says when the device has no room to keep the session, and goes on with it', () => {
  const { auth, store, told } = sessionBed();
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  auth.completeLogin(owner);
  full.mockRestore();
  expect(told).toContain('AUTH.SESSION_NOT_KEPT');
  // Nothing could be written, so these values come from memory.
  expect([store.getAccessToken(), store.getRest()?._id]).toEqual(['a1', 'r1']);
  store.clear();
});

it('hears of who was dismissed also where no channel tells of it, but never undoes what was saved here', async () => {
  // Before `completeLogin`, which starts the probe; its timer has to be a fake one.
  vi.useFakeTimers();
  const { auth, server, store } = sessionBed();
  auth.completeLogin(owner);
  auth.unlockFor(rest.personels![0], '1234');
  const probe = async () => {
    await vi.advanceTimersByTimeAsync(300_000);
    return server.expectOne(environment.me_url);
  };
  const answer = { status: true, data: { ...owner, rest: { ...rest, personels: [{ email: 'Can' }] } } };
  const late = await probe();
  // Saved while the probe is under way. `keepAccount` gets the business as it stood before and
  // refuses the answer, which knows nothing of this setting.
  auth.syncRestSettingsInCurrentUser({ nakit: false });
  late.flush(answer);
  // Passes no time, but lets the promise steps behind the answer finish.
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getRest()?.settings).toMatchObject({ nakit: false });
  // The same answer is accepted now, since nothing was saved after this probe left. Ayşe is
  // missing from its staff, so she keeps her name and loses her rights.
  (await probe()).flush(answer);
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getRest()?.personels).toEqual([{ email: 'Can' }]);
  expect(auth.currentPersonnel()?.['masa_kapama']).toBeUndefined();
});
