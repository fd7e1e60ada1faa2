/*
 * Runs requests through four interceptors in a row, against Angular's HTTP testing backend and a
 * mocked token renewal. A test sends a request, lets `refuse`, `expire` or a flush play the
 * server, and then compares what the caller got, which toasts showed or which reasons ended the
 * session. `beforeEach` begins a session with the token "old" and collects those reasons in
 * `ended`; a renewal puts "new" in the token's place.
 */
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { Translations } from '../languages/translations';
import { LoadingService } from '../loading/loading.service';
import { AuthRefreshService } from '../session/auth-refresh.service';
import { SessionTerminationService } from '../session/session-termination.service';
import { TokenStorageService } from '../session/token-storage.service';
import { Toasts } from '../toasts/toasts';
import { authInterceptor } from './auth.interceptor';
import { environment } from './environment';
import { errorToastInterceptor } from './error-toast.interceptor';
import { httpLogInterceptor } from './http-log.interceptor';
import { loadingInterceptor } from './loading.interceptor';
import { CallOptions, ServerCalls } from './server-calls';
import { NoAnswer, SessionOver } from './server-failures';

const url = environment.get_desk_url;
const errors = vi.fn();
const refreshAccessToken = vi.fn<(refused?: string | null) => Promise<string>>();
let http: HttpClient;
let server: HttpTestingController;
let ended: string[];

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  vi.spyOn(console, 'info').mockImplementation(() => undefined);
  errors.mockReset();
  // Stores the token besides returning it, so that whoever compares with the current token
  // afterwards finds "new".
  refreshAccessToken.mockReset().mockImplementation(() => {
    TestBed.inject(TokenStorageService).setAccessToken('new');
    return Promise.resolve('new');
  });
  // The first interceptor is the outermost. Logging therefore sees a request and its repetition as
  // one, while toasts and loading lie inside `authInterceptor` and meet each attempt, the expired
  // one included.
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(
        withInterceptors([httpLogInterceptor, authInterceptor, errorToastInterceptor, loadingInterceptor]),
      ),
      provideHttpClientTesting(),
      { provide: Toasts, useValue: { error: errors } },
      { provide: AuthRefreshService, useValue: { refreshAccessToken } },
    ],
  });
  http = TestBed.inject(HttpClient);
  server = TestBed.inject(HttpTestingController);
  TestBed.inject(TokenStorageService).beginSession({
    email: 'o@k.test',
    access_token: 'old',
    refresh_token: 'r1',
  });
  TestBed.inject(Translations).use('en', {
    ERRORS: { NETWORK: 'No connection', GENERIC: 'Something went wrong' },
    api: { error: { table_not_found: 'No such table' } },
  });
  ended = [];
  TestBed.inject(SessionTerminationService).termination$.subscribe(({ reason }) => ended.push(reason));
});

/**
 * Resolves to the data or to the failure's name, so that both compare with `toEqual`. The request
 * is out when it returns: tests call `expectOne` right after it.
 */
const send = (address = url, options?: CallOptions) =>
  TestBed.inject(ServerCalls)
    .get(address, {}, (data) => data, options)
    .catch(({ name }: Error) => name);
/**
 * `expectOne` throws unless exactly one such request is open, so this also notices one sent twice.
 */
const refuse = (status: number, message: string) =>
  server.expectOne(url).flush({ message }, { status, statusText: 'Refused' });
const expire = () => refuse(401, 'jwt expired');
const toasts = () => errors.mock.calls.map(([text]) => text);

// The last address begins with the full text of ours; comparing prefixes without a closing slash
// would give it the token.
it.each([
  ['our server', url, 'Bearer old', 'web'],
  ['the back office', environment.confirm_notice_url, 'Bearer old', 'web'],
  ['the campus service', environment.kampo_pay_url, null, null],
  ['a card terminal', 'http://192.168.1.20:4567/sale', null, null],
  ['a look-alike of our server', `${environment.apiUrl}1/x`, null, null],
])('%s gets what it may know', (_, address, token, platform) => {
  void send(address);
  const { headers } = server.expectOne(address).request;
  expect([headers.get('Authorization'), headers.get('X-Kavro-Platform')]).toEqual([token, platform]);
});

it('renews an expired token unnoticed and repeats the request', async () => {
  const answer = send();
  expire();
  // The renewal is a promise, so the repetition is not out yet when `expire` returns.
  const repeated = await vi.waitFor(() => server.expectOne(url));
  expect(repeated.request.headers.get('Authorization')).toBe('Bearer new');
  repeated.flush({ status: true, data: 'desk' });
  expect([await answer, toasts(), ended]).toEqual(['desk', [], []]);
});

// After a renewal the status alone does not decide: 401 ends the session for "user not found" but
// not for "sign in at the hotel". Where the session goes on, the caller gets a NoAnswer.
it.each([
  [401, 'user not found', 'SessionOver', ['user not found']],
  [401, 'sign in at the hotel', 'NoAnswer', []],
  [403, 'token revoked', 'SessionOver', ['token revoked']],
  [422, 'missing items', 'NoAnswer', []],
  [500, 'desk not found', 'NoAnswer', []],
])('a repeated request that fails with %i "%s"', async (status, message, outcome, reasons) => {
  const answer = send();
  expire();
  const repeated = await vi.waitFor(() => server.expectOne(url));
  repeated.flush({ message }, { status, statusText: 'Refused' });
  expect([await answer, ended]).toEqual([outcome, reasons]);
});

it('renews once more when the new token has run out as well, and gives up then', async () => {
  const answer = send();
  // `expire` throws while no request is open, and `waitFor` calls it until the next one is. The
  // first two refusals each bring a renewal, the third ends the session.
  for (let time = 0; time < 3; time++) await vi.waitFor(expire);
  expect([await answer, ended]).toEqual(['SessionOver', ['jwt expired']]);
  expect(refreshAccessToken.mock.calls).toEqual([['old'], ['new']]);
});

it.each([
  ['refused', new SessionOver({ message: 'invalid refresh token' }), ['invalid refresh token']],
  ['out of reach', new NoAnswer(), []],
])('a renewal that is %s', async (_, failure, reasons) => {
  refreshAccessToken.mockRejectedValue(failure);
  const answer = send();
  expire();
  // The reason is that of the failed renewal, not the "jwt expired" that led to it.
  expect([await answer, ended]).toEqual([failure.name, reasons]);
});

it('ends the session when it is revoked, and says nothing else about it', async () => {
  const revoked = send();
  refuse(401, 'Session revoked');
  expect([await revoked, ended, toasts()]).toEqual(['SessionOver', ['session revoked'], []]);
});

it('goes on when only a token is refused that was replaced meanwhile', async () => {
  const answer = send();
  TestBed.inject(TokenStorageService).setAccessToken('new');
  refuse(401, 'token revoked');
  expect([await answer, ended]).toEqual(['NoAnswer', []]);

  // The same during a repetition: it carries "new", but "newer" is stored when its refusal
  // arrives.
  const repeated = send();
  expire();
  const request = await vi.waitFor(() => server.expectOne(url));
  TestBed.inject(TokenStorageService).setAccessToken('newer');
  request.flush({ message: 'token revoked' }, { status: 401, statusText: 'Refused' });
  expect([await repeated, ended]).toEqual(['NoAnswer', []]);
});

it('leaves the next session alone when an old answer says that its own is over', async () => {
  const answer = send();
  TestBed.inject(TokenStorageService).beginSession({ email: 'other@k.test', access_token: 'b' });
  refuse(401, 'session revoked');
  // The caller learns that its session is over, yet `ended` stays empty: ending one now would sign
  // out the other person.
  expect([await answer, ended]).toEqual(['SessionOver', []]);
});

it('counts what a person waits for, until it ends or is given up', () => {
  const busy: boolean[] = [];
  TestBed.inject(LoadingService).loading$.subscribe((each) => busy.push(each));
  void send(`${environment.apiUrl}/polling/x`);
  void send(url, { silent: true });
  // The first `false` comes on subscribing; neither the polling address nor `silent` adds
  // anything.
  expect(busy).toEqual([false]);
  // Unsubscribing brings neither answer nor error, so `finalize` alone lowers the indicator.
  http.get(url).subscribe().unsubscribe();
  expect(busy).toEqual([false, true, false]);
});

it('logs writes without their parameters, and reads only when they fail or are slow', () => {
  http.get(url).subscribe();
  server.expectOne(url).flush({});
  expect(console.info).not.toHaveBeenCalled();
  http.post(`${url}?phone=555`, {}).subscribe();
  server.expectOne(`${url}?phone=555`).flush({});
  // Cuts off the duration, which differs from run to run.
  expect(vi.mocked(console.info).mock.calls.map((line) => line.slice(0, 4))).toEqual([
    ['[HTTP] →', 'POST', url],
    ['[HTTP] ←', 'POST', url, 'status=200'],
  ]);
});
