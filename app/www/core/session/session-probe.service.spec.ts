/*
 * Runs the session probe on a fake clock against a fake server, to pin down when it asks and what
 * makes it give a session up. Each test begins with a signed-in owner and a running probe; time is
 * moved by hand, a `focus` event stands for somebody coming back, and requests are picked up and
 * answered by URL. Reasons for ending arrive in the shared `ended` through `termination$`, so an
 * empty list means that the session holds. Picking requests up also takes them off the
 * controller's list, so a count covers only what was sent since the last look.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { environment } from '../requests/environment';
import { ToastOptions, Toasts } from '../toasts/toasts';
import { AuthRefreshService } from './auth-refresh.service';
import { SessionProbeService } from './session-probe.service';
import { isTimeKnown } from './server-clock';
import { SessionTerminationService } from './session-termination.service';
import { owner, sessionBed } from './testing/session-bed';
import { TokenStorageService } from './token-storage.service';

const ended: string[] = [];
let server: ReturnType<typeof sessionBed>['server'];

// The fake clock comes first: `start()` notes `Date.now()` and sets its intervals at once, and
// real ones would not follow the advanced time. `termination$` replays nothing, so the
// subscription stands before the start.
beforeEach(() => {
  vi.useFakeTimers();
  ({ server } = sessionBed(owner));
  ended.length = 0;
  TestBed.inject(SessionTerminationService).termination$.subscribe(({ reason }) => ended.push(reason));
  TestBed.inject(SessionProbeService).start();
});
afterEach(() => vi.useRealTimers());

const probes = () => server.match(environment.me_url);
const comeBack = async (seconds: number) => {
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  window.dispatchEvent(new Event('focus'));
  return probes();
};

it('asks every five minutes, and when somebody comes back after a minute or more', async () => {
  // A question is due `BREATHER - SLACK`, 59 seconds, after the last: 30 are too few, 30 + 31 = 61
  // are enough, and the next 30 count from that question.
  expect(await comeBack(30)).toHaveLength(0);
  expect(await comeBack(31)).toHaveLength(1);
  expect(await comeBack(30)).toHaveLength(0);
  // The heartbeat at 300 s finds the question of 61 s only 239 s old and keeps still; the one at
  // 600 s asks.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(probes().length).toBeGreaterThan(0);
  // With the clock an hour back the difference turns negative, and only its absolute value makes
  // the probe due.
  vi.setSystemTime(Date.now() - 3_600_000);
  expect(await comeBack(1)).toHaveLength(1);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  expect(await comeBack(90)).toHaveLength(0);
  vi.restoreAllMocks();
  // A question has been due since the page was hidden, so nothing but `stop()` keeps this return
  // quiet.
  TestBed.inject(SessionProbeService).stop();
  expect(await comeBack(90)).toHaveLength(0);
});

// Status, body and the reasons expected. The proxy's page speaks of an invalid token, but as HTML
// with a 403 it must not end the session.
it.each([
  ['a refusal', 403, { message: 'Closed by admin' }, ['closed by admin']],
  ['a revoked session', 400, { message: 'token revoked' }, ['token revoked']],
  ['a session that ran out', 422, { message: 'Session expired' }, ['session expired']],
  ['trouble in an answer', 200, { status: false, message: 'unexpected server error' }, []],
  ['the page of a proxy', 403, '<h1>Invalid token</h1>', []],
  ['a bare no', 403, { status: false }, []],
  ['its own refusal', 403, { status: false, message: 'Account closed' }, ['account closed']],
  ['a good answer', 200, { status: true, data: {} }, []],
  ['a server in trouble', 500, {}, []],
])('hears %s', async (_, status, body, reasons) => {
  const [probe] = await comeBack(61);
  probe.flush(body, { status, statusText: 'Answer' });
  // Moves the clock by nothing, but lets the promises behind the answer settle before `ended` is
  // read.
  await vi.advanceTimersByTimeAsync(0);
  expect(ended).toEqual(reasons);
});

it('renews an expired token, and ends the session only when that is refused', async () => {
  const [probe] = await comeBack(61);
  probe.flush({ message: 'jwt expired' }, { status: 401, statusText: 'Expired' });
  await vi.advanceTimersByTimeAsync(200);
  const renewal = server.expectOne(environment.refresh_token_url);
  expect(ended).toEqual([]);
  renewal.flush({ status: false, message: 'invalid refresh token' });
  await vi.advanceTimersByTimeAsync(200);
  // The refused renewal is followed by one more question to `me_url`. Only when that meets a 401
  // too does the session end, with the renewal's message as the reason.
  expect(ended).toEqual([]);
  probes()[0].flush({ message: 'jwt expired' }, { status: 401, statusText: 'Expired' });
  await vi.advanceTimersByTimeAsync(200);
  expect(ended).toEqual(['invalid refresh token']);
});

it('asks on when a renewal is refused without a word, and offers to sign in again after a minute', async () => {
  // The bed's `Toasts` has no `dismiss`, and the running probe already holds that object, so it is
  // changed in place.
  const toasts = { warning: vi.spyOn(TestBed.inject(Toasts), 'warning'), dismiss: vi.fn() };
  Object.assign(TestBed.inject(Toasts), toasts);
  const answerRenewals = async (seconds: number, body: object) => {
    // Goes second by second, because a refused renewal is asked for again and each new request
    // needs its own answer.
    for (let at = 0; at < seconds; at++) {
      await vi.advanceTimersByTimeAsync(1000);
      for (const renewal of server.match(environment.refresh_token_url)) renewal.flush(body);
    }
  };
  const [probe] = await comeBack(61);
  probe.flush({ status: false }, { status: 401, statusText: 'Refused' });
  await answerRenewals(55, { status: false });
  expect(toasts.warning).not.toHaveBeenCalled();
  await answerRenewals(60, { status: false });
  expect(toasts.warning).toHaveBeenCalledOnce();
  // Looks come every 20 seconds, so 21 are sure to hold one that sees the success and takes the
  // notice back.
  await answerRenewals(21, { status: true, data: { access_token: 'a2' } });
  expect(toasts.dismiss).toHaveBeenCalledOnce();
  await answerRenewals(100, { status: false });
  expect([toasts.warning.mock.calls.length, ended]).toEqual([1, []]);

  const again = TestBed.inject(AuthRefreshService)
    .refreshAccessToken()
    .catch(() => null);
  // The notice needs 59 seconds of refusals, and the look that sees them may come 20 later: 79,
  // within these 85. `again` is awaited afterwards, since its requests get their answers only
  // here.
  await answerRenewals(85, { status: false });
  await again;
  expect(toasts.warning).toHaveBeenCalledTimes(2);
  (toasts.warning.mock.lastCall![1] as ToastOptions).action!.onClick();
  expect(ended).toEqual(['renewal_refused']);
});

it('gets a new token when the clock has jumped, and stays signed in without one', async () => {
  const renewals = () => server.match(environment.refresh_token_url);
  const learns = async (jump: number) => {
    vi.setSystemTime(Date.now() + jump);
    // Read before time moves on, as the next look may already bring a renewal.
    const isKnown = isTimeKnown();
    await vi.advanceTimersByTimeAsync(20_100);
    return [isKnown, renewals()] as const;
  };
  expect(await learns(30_000)).toEqual([true, []]);
  const [isKnown, [renewal]] = await learns(-720_000);
  renewal.flush({ status: true, data: { access_token: 'a2' } });
  await vi.advanceTimersByTimeAsync(20_100);
  expect([isKnown, isTimeKnown(), renewals()]).toEqual([false, true, []]);

  const [, [refused]] = await learns(2 * 86_400_000);
  refused.flush({ status: false, message: 'invalid refresh token' });
  await vi.advanceTimersByTimeAsync(200);
  // The refusal came with a reason, yet the server still accepts the session, so it goes on and
  // the next five looks ask for no renewal.
  probes()[0].flush({ status: true, data: {} });
  await vi.advanceTimersByTimeAsync(100_000);
  expect([ended, renewals()]).toEqual([[], []]);
});

it('renews a token before it runs out, by the clock of the server', async () => {
  vi.setSystemTime('2025-03-07T12:00:00Z');
  const day = 24 * 60 * 60;
  const token = (minutes: number) => {
    const iat = Math.floor(Date.now() / 1000) + 400 * day; // This device's clock is a year behind.
    // Measured against this device's clock, `exp` would lie more than 400 days ahead, and no
    // renewal would come within the test.
    return `h.${btoa(JSON.stringify({ iat, exp: iat + minutes * 60 }))}.s`;
  };
  const renewals = () => server.match(environment.refresh_token_url);
  const store = TestBed.inject(TokenStorageService);
  store.setAccessToken(token(10));
  await vi.advanceTimersByTimeAsync(7 * 60_000);
  expect(renewals()).toEqual([]);
  // Three minutes before the end was too early; by 8:21 of the ten minutes a look has asked.
  await vi.advanceTimersByTimeAsync(81_000);
  const [renewal] = renewals();
  renewal.error(new ProgressEvent('cut'));
  await vi.advanceTimersByTimeAsync(0);
  // Cuts off whatever was tried again at once, if anything, so that the next look has to ask anew.
  for (const again of renewals()) again.error(new ProgressEvent('cut'));
  await vi.advanceTimersByTimeAsync(20_100);
  renewals()[0].flush({ status: true, data: { access_token: token(10) } });
  await vi.advanceTimersByTimeAsync(60_000);
  expect([renewals(), ended]).toEqual([[], []]);
});
