/*
 * Plays the server for `AccountApiService` and checks what the person is told, what session is
 * kept and where the app goes. Before each test `sessionBed` lays out a new bed, whose `told`
 * gathers toasts, navigation and the steps of a starting session in one list, so that their order
 * is checked too. A test starts a call, answers its open request and only then awaits the call;
 * awaited first, it would hang.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { Translations } from '../languages/translations';
import { environment } from '../requests/environment';
import { Toasts } from '../toasts/toasts';
import { AccountApiService } from './account-api.service';
import { owner, sessionBed } from './testing/session-bed';

let bed: ReturnType<typeof sessionBed>;
let account: AccountApiService;
beforeEach(() => {
  bed = sessionBed();
  account = TestBed.inject(AccountApiService);
});

/**
 * A failure becomes its message. The handler is attached before the server answers, so that no
 * rejection goes unhandled.
 */
const outcome = (promise: Promise<unknown>) => promise.catch((error: Error) => error.message);
const credentials = { email: 'typed@k.test', password: 'x' };

it('signs the owner in', async () => {
  const login = account.loginUser(credentials);
  bed.server.expectOne(environment.login_url).flush({ status: true, data: owner });
  await login;
  expect(bed.told).toEqual(['forget', 'connect', 'join r1', 'account', 'start', 'go /login/personel']);
  expect([bed.store.getAccessToken(), bed.auth.currentUser()?.email]).toEqual(['a1', owner.email]);
});

// The first answer names no address, so the typed one goes along to the verify page. The last has
// no `status` field and is sent as a 500: that makes it `NoAnswer`, and `wordsOfBody` moves "Down"
// from the message to the reason, which leaves '' as the message.
it.each([
  [
    { status: false, message: 'x', data: { email_verification_required: true } },
    'EMAIL_NOT_VERIFIED',
    'go /login/verify {"email":"typed@k.test"}',
  ],
  [{ status: false, message: 'Blocked' }, 'Blocked', 'AUTH.LOGIN_FAILED'],
  [{ message: 'Down' }, '', 'ERRORS.GENERIC'],
])('tells the screen why a login failed: %o', async (answer, message, told) => {
  const login = outcome(account.loginUser(credentials));
  const status = 'status' in answer ? 200 : 500;
  bed.server.expectOne(environment.login_url).flush(answer, { status, statusText: 'Answer' });
  expect([await login, bed.told]).toEqual([message, [told]]);
});

it.each([
  ['TOO_MANY_REQUESTS', 'AUTH.REGISTER_TOO_MANY', undefined],
  ['This email is already registered', 'AUTH.REGISTER_FAILED', 'Has an account'],
])('explains a refused registration: %s', async (message, text, description) => {
  const toast = vi.spyOn(TestBed.inject(Toasts), 'error');
  const texts = { api: { error: { email_already_registered: 'Has an account' } } };
  // Only `api.error` has texts here: the title arrives as its bare key, and the description shows
  // which reason was found.
  TestBed.inject(Translations).use('en', texts);
  const answer = outcome(account.registerUser({}));
  bed.server.expectOne(environment.register_url).flush({ status: false, message });
  expect(await answer).toBe(message);
  expect(toast.mock.calls).toEqual([[text, expect.objectContaining({ description })]]);
});

it('gives the form back when the server stays silent', async () => {
  // The fake clock has to be in place before the call, or its timeout would run on the real one.
  // `loginUser` waits `LONG_WAIT_MS`, exactly the 30 seconds that pass below.
  vi.useFakeTimers();
  const login = outcome(account.loginUser(credentials));
  await vi.advanceTimersByTimeAsync(30_000);
  await login;
  vi.useRealTimers();
  expect(bed.told).toEqual(['ERRORS.NETWORK']);
});

it('signs the owner in with the right code only', async () => {
  const wrong = outcome(account.verifyEmail('a@k.test', '1'));
  bed.server.expectOne(environment.verify_email_url).flush({ status: false, message: 'CODE_EXPIRED' });
  expect(await wrong).toBe('CODE_EXPIRED');
  expect(bed.auth.isAuthenticated()).toBe(false);
  // This goes through `signInWith` as well, which calls `completeLogin` only after a yes; the
  // refusal above threw before it.
  const right = account.resetPassword('a@k.test', '1', 'new');
  bed.server.expectOne(environment.reset_password_url).flush({ status: true, data: owner });
  await right;
  expect(bed.auth.isAuthenticated()).toBe(true);
});

it.each([true, false])(
  'a new password whose answer got lost signs in if it was taken: %s',
  async (status) => {
    const reset = account.resetPassword('a@k.test', '1', 'new');
    const isSignedIn = reset.then(
      () => true,
      () => false,
    );
    bed.server.expectOne(environment.reset_password_url).error(new ProgressEvent('cut'));
    // The login goes out some promise steps after the cut, once the reset has failed with
    // `NoAnswer`; until then `expectOne` throws and is tried again. If the login is refused, the
    // reset fails with its first error.
    const login = await vi.waitFor(() => bed.server.expectOne(environment.login_url));
    expect(login.request.body).toEqual({ email: 'a@k.test', password: 'new' });
    login.flush({ status, data: owner });
    expect(await isSignedIn).toBe(status);
  },
);

it('keeps a new business, and starts nothing before the wizard ends', async () => {
  bed.store.beginSession({ email: 'new@k.test', access_token: 'a0' });
  const refused = account.createBusiness({});
  // A yes without an access token: `createBusiness` stores nothing, and the user from
  // `beginSession` stays.
  bed.server.expectOne(environment.create_rest_url).flush({ status: true, data: { email: 'x' } });
  await refused;
  expect(bed.store.getUser()?.email).toBe('new@k.test');
  const created = account.createBusiness({});
  bed.server.expectOne(environment.create_rest_url).flush({ status: true, data: owner });
  await created;
  expect([bed.store.getRest()?._id, bed.told]).toEqual(['r1', []]);

  const late = outcome(account.createBusiness({}));
  // The sign-out has to fall between request and answer: `createBusiness` noted the session before
  // it asked, and throws before it stores the late tokens.
  bed.store.clear();
  bed.server.expectOne(environment.create_rest_url).flush({ status: true, data: owner });
  await late;
  expect([bed.store.getAccessToken(), bed.store.getRest()]).toEqual([null, null]);
});
