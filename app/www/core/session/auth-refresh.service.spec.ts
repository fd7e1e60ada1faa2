/*
 * Checks how an access token is renewed, and which answers may end a session. A renewal sends the
 * refresh token; when it fails, the service may also try the old access token at `me_url`, and
 * both answers together decide between `SessionOver` and `NoAnswer`. Each test begins with the
 * tokens "old" and "r1" in the store and answers the requests in the order in which they go out.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { environment } from '../requests/environment';
import { keepOnDevice } from '../storage/device-storage';
import { AuthRefreshService } from './auth-refresh.service';
import { TokenStorageService } from './token-storage.service';

let refresh: AuthRefreshService;
let store: TokenStorageService;
let server: HttpTestingController;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  refresh = TestBed.inject(AuthRefreshService);
  store = TestBed.inject(TokenStorageService);
  server = TestBed.inject(HttpTestingController);
  store.beginSession({ email: 'o@k.test', access_token: 'old', refresh_token: 'r1' });
});

/**
 * The renewal is not sent at once, so this tries until it is there. `expectOne` also throws when
 * two are open, which proves that callers share one, and it takes the request off the list, so
 * that the next call finds only a newer one.
 */
const request = () => vi.waitFor(() => server.expectOne(environment.refresh_token_url));

it('renews once for everybody who asks meanwhile, and again later', async () => {
  const tokens = Promise.all([refresh.refreshAccessToken(), refresh.refreshAccessToken()]);
  const sent = await request();
  expect(sent.request.headers.get('Authorization')).toBe('Bearer r1');
  sent.flush({ status: true, data: { access_token: 'new', refresh_token: 'r2' } });
  expect(await tokens).toEqual(['new', 'new']);

  const next = refresh.refreshAccessToken();
  // No refresh token comes with this answer, so "r2" from the first renewal has to stay.
  (await request()).flush({ status: true, data: { access_token: 'newer' } });
  expect(await next).toBe('newer');
  expect([store.getAccessToken(), store.getRefreshToken()]).toEqual(['newer', 'r2']);
});

/**
 * Status and text belong together: `isTokenExpired` wants a 401 and one of its known phrases.
 */
const expired = { body: { status: false, message: 'token has expired' }, status: 401 };
const good = { body: { status: true, data: {} }, status: 200 };
/** What the server says to the token that was to be replaced, if anybody asks. */
const answerTrial = async ({ body, status }: { body: object; status: number }) => {
  // Lets the waiting promise steps run first, so that a trial that follows the renewal's answer is
  // already open. `match` then gives an empty list when nobody asks, where `expectOne` would
  // throw.
  await new Promise((done) => setTimeout(done));
  for (const trial of server.match(environment.me_url)) trial.flush(body, { status, statusText: 'Answer' });
};

/**
 * A failure becomes its name and message, a success stays the token itself; `[0]` of that would be
 * a single letter and match no expected name.
 */
const outcome = () => refresh.refreshAccessToken().catch(({ name, message }: Error) => [name, message]);

// The trial says "expired" in every row, yet only a refusal in the server's words ends the
// session. The 500 holds "invalid token" and the proxy's page "Session expired", but neither
// counts as the server's no. The old token stays in the store even after `SessionOver`: clearing
// it is not part of the renewal.
it.each([
  ['its own words', { status: false, message: 'Invalid refresh token' }, 200, 'SessionOver'],
  ['a bare no', { status: false }, 401, 'NoAnswer'],
  ['trouble', { status: false, message: 'unexpected server error' }, 200, 'NoAnswer'],
  ['trouble that names a token', { message: 'invalid token store' }, 500, 'NoAnswer'],
  ['a yes without a token', { status: true }, 200, 'NoAnswer'],
  ['the page of a proxy', '<h1>Session expired</h1>', 401, 'NoAnswer'],
])('%s of the server: %j', async (_, body, status, name) => {
  const token = outcome();
  (await request()).flush(body, { status, statusText: 'Answer' });
  await answerTrial(expired);
  expect([(await token)[0], store.getAccessToken()]).toEqual([name, 'old']);
});

// The last two columns are the expected failure and `isSpent`. That is true only when the renewal
// was refused in words and the old token demonstrably works; a 500 to the trial proves nothing,
// and a bare no may pass.
it.each([
  ['in words', { status: false, message: 'Invalid refresh token' }, expired, 'SessionOver', false],
  [
    'in words, and its access token works',
    { status: false, message: 'Token revoked' },
    good,
    'NoAnswer',
    true,
  ],
  [
    'in words, while nobody says more',
    { status: false, message: 'Revoked' },
    { ...good, status: 500 },
    'NoAnswer',
    false,
  ],
  ['without a word, and its access token works', { status: false }, good, 'NoAnswer', false],
])('ends no session whose token still works: refused %s', async (_, body, trial, name, isSpent) => {
  const token = outcome();
  (await request()).flush(body);
  await answerTrial(trial);
  // Nobody is asked to sign in again, either.
  expect([(await token)[0], refresh.isSpent, refresh.refusedFor]).toEqual([name, isSpent, null]);
});

it('asks in vain only once for a session that can not be renewed, as long as its token works', async () => {
  // Without a refresh token there is nothing to renew with, so the trial is the first request to
  // wait for.
  keepOnDevice('refresh_token', null);
  const token = outcome();
  (await vi.waitFor(() => server.expectOne(environment.me_url))).flush(good.body);
  expect([(await token)[0], refresh.isSpent]).toEqual(['NoAnswer', true]);
});

it('asks again with the same token when the answer got lost, and gives up a silent server', async () => {
  const token = refresh.refreshAccessToken();
  // A cut connection leaves open whether "r1" was used, so the second request has to carry the
  // same token.
  (await request()).error(new ProgressEvent('cut'));
  const again = await request();
  expect(again.request.headers.get('Authorization')).toBe('Bearer r1');
  again.flush({ status: true, data: { access_token: 'new' } });
  expect(await token).toBe('new');

  vi.useFakeTimers();
  const silent = outcome();
  // Nobody answers this renewal, which has to give up within these 10.1 seconds. The fake clock
  // starts before the call so that its timers run on it.
  await vi.advanceTimersByTimeAsync(10_100);
  vi.useRealTimers();
  expect((await silent)[0]).toBe('NoAnswer');
});

it('takes the token that another window has renewed meanwhile', async () => {
  // A second instance over the same storage stands for the other window. Only one request is
  // answered, so one of the two has to take the token that the other has stored.
  const other = TestBed.runInInjectionContext(() => new AuthRefreshService());
  const tokens = Promise.all([refresh.refreshAccessToken(), other.refreshAccessToken()]);
  (await request()).flush({ status: true, data: { access_token: 'new', refresh_token: 'r2' } });
  expect(await tokens).toEqual(['new', 'new']);
});

it('drops a token that arrives after the session has ended', async () => {
  const token = refresh.refreshAccessToken().catch((error: Error) => error);
  const sent = await request();
  // Ends the session while the renewal is under way; cleared before the request or after the
  // answer, it would not show that the late token is dropped.
  localStorage.clear();
  sent.flush({ status: true, data: { access_token: 'new', refresh_token: 'r2' } });
  expect(await token).toBeInstanceOf(Error);
  expect(store.getAccessToken()).toBeNull();
});
