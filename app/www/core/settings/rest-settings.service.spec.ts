/*
 * Runs the settings service against a simulated server, with the toasts, the session service and
 * the socket handler replaced by mocks. The token storage, the server calls and the failure texts
 * are the real ones, working on records seeded in local storage. A test starts a save and keeps
 * its promise, answers the request by hand, and only then awaits the promise, which could not
 * settle earlier. Direct saves send their request at once; those that first read the newest
 * settings send it later, so their tests wait for it.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, TestRequest, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { GlobalSocketHandler } from '../channels/global-socket-handler';
import { Translations } from '../languages/translations';
import { environment } from '../requests/environment';
import { NoAnswer } from '../requests/server-calls';
import { AuthService } from '../session/auth.service';
import { RestSettings } from '../session/session-records';
import { Toasts } from '../toasts/toasts';
import { RestSettingsService } from './rest-settings.service';
import { TokenStorageService } from '../session/token-storage.service';

const toasts = { success: vi.fn(), error: vi.fn() };
const syncRestSettingsInCurrentUser = vi.fn();
const refreshCurrentUser = vi.fn();
const notifyRestSettingsUpdated = vi.fn();
const settingsUrl = environment.update_rest_settings;
let server: HttpTestingController;
let settings: RestSettingsService;

// Clearing the mocks forgets their calls but not a lasting answer set with `mockResolvedValue`, so
// a test that reads the newest settings has to set its own.
beforeEach(() => {
  vi.clearAllMocks();
  localStorage.setItem('user', JSON.stringify({ email: 'o@demo.test', rest_id: 'r1' }));
  localStorage.setItem('rest', JSON.stringify({ _id: 'r1', settings: { market: true, kuver_sor: true } }));
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: Toasts, useValue: toasts },
      { provide: AuthService, useValue: { refreshCurrentUser, syncRestSettingsInCurrentUser } },
      { provide: GlobalSocketHandler, useValue: { notifyRestSettingsUpdated } },
    ],
  });
  server = TestBed.inject(HttpTestingController);
  settings = TestBed.inject(RestSettingsService);
});

// The PIN travels as a header and stays out of the body. The local copy is patched and the other
// devices are told only after the server has accepted.
it('a saved change counts on this device at once, and the others hear of it', async () => {
  const saved = settings.saveSettingsPatch({ market: false }, { pin: '1234' });
  const sent = server.expectOne(settingsUrl);
  expect(sent.request.body).toEqual({ rest_id: 'r1', settings: { market: false } });
  expect(sent.request.headers.get('X-Personnel-Pin')).toBe('1234');
  sent.flush({ data: {} });
  await saved;
  expect(syncRestSettingsInCurrentUser).toHaveBeenCalledWith({ market: false });
  expect(notifyRestSettingsUpdated).toHaveBeenCalledOnce();
});

// Both failures reject and give one toast, but only the lost request has a description: the
// server's code WRONG_PIN is not shown to the person.
it.each([
  [
    'a refusal',
    (sent: TestRequest) => sent.flush({ status: false, message: 'WRONG_PIN' }),
    'Refusal',
    undefined,
  ],
  [
    'a lost request',
    (sent: TestRequest) => sent.error(new ProgressEvent('offline')),
    'NoAnswer',
    'ERRORS.NETWORK',
  ],
])('%s says once what was not saved and why, and fails', async (_, answer, name, description) => {
  const saved = settings.updatePhones('0212 000 00 00');
  answer(server.expectOne(environment.save_phone_rest_url));
  await expect(saved).rejects.toMatchObject({ name });
  expect(toasts.error).toHaveBeenCalledExactlyOnceWith(
    'SETTINGS.PHONE.SAVE_FAILED',
    expect.objectContaining({ description }),
  );
  expect(notifyRestSettingsUpdated).not.toHaveBeenCalled();
});

/**
 * The text "gone" stands for a setting that can no longer be changed, for which null makes
 * `changeStored` refuse. The set keeps a printer from appearing twice.
 */
const add = (printer: string) => (list: unknown) =>
  list === 'gone' ? null : [...new Set([...(list as string[]), printer])];
/**
 * The part of a refreshed session from which `changeNewest` takes the settings.
 */
const has = (...printers: string[]) => ({ rest: { _id: 'r1', settings: { printers } } });

it('changes a list as it stands on the server, where another till may have added to it', async () => {
  // The first read gives the list to change, and the later ones show the change in place, so no
  // second request follows.
  refreshCurrentUser.mockResolvedValueOnce(has('Bar')).mockResolvedValue(has('Bar', 'Mutfak'));
  const saved = settings.changeStored('printers', add('Mutfak'));
  const sent = await vi.waitFor(() => server.expectOne(settingsUrl));
  expect(sent.request.body.settings).toEqual({ printers: ['Bar', 'Mutfak'] });
  sent.flush({ status: true });
  expect([await saved, toasts.error.mock.calls]).toEqual([true, []]);
  server.verify();

  // Null from the change ends in a refusal before anything is written.
  refreshCurrentUser.mockResolvedValue({ rest: { _id: 'r1', settings: { printers: 'gone' } } });
  expect(await settings.changeStored('printers', add('Mutfak'), { failed: 'PRINTERS' })).toBe(false);
  // The rejection has to last, because `changeSettings` tries once more after a `NoAnswer`. Both
  // tries together still give one toast.
  refreshCurrentUser.mockRejectedValue(new NoAnswer());
  expect(await settings.changeStored('printers', add('Mutfak'), { failed: 'PRINTERS' })).toBe(false);
  expect(toasts.error.mock.calls.map(([text, { description }]) => [text, description])).toEqual([
    ['PRINTERS', undefined],
    ['PRINTERS', 'ERRORS.NETWORK'],
  ]);
});

it('makes a change again that another till has written over in the same moment, and only once', async () => {
  // After the first write the server shows Bar and Teras without Mutfak, as if another till had
  // saved last. The change is then applied to that newer list. The mock never shows Mutfak, yet no
  // third request is sent and the save counts as done.
  refreshCurrentUser.mockResolvedValueOnce(has('Bar')).mockResolvedValue(has('Bar', 'Teras'));
  const saved = settings.changeStored('printers', add('Mutfak'));
  for (const printers of [
    ['Bar', 'Mutfak'],
    ['Bar', 'Teras', 'Mutfak'],
  ]) {
    const sent = await vi.waitFor(() => server.expectOne(settingsUrl));
    expect(sent.request.body.settings).toEqual({ printers });
    sent.flush({ status: true });
  }
  expect(await saved).toBe(true);
  server.verify();
});

// The change has to give an empty patch once the switch is on, for that is how the second try
// knows that nothing is left to send. The lost write never reached its own announcement, so
// `changeSettings` makes it, once.
it('looks again after a lost answer, and sends nothing that has arrived', async () => {
  refreshCurrentUser.mockResolvedValue({ rest: { _id: 'r1', settings: { market: false } } });
  const switchOn = ({ market }: RestSettings): RestSettings => (market ? {} : { market: true });
  const saved = settings.changeSettings(switchOn);
  (await vi.waitFor(() => server.expectOne(settingsUrl))).error(new ProgressEvent('offline'));
  refreshCurrentUser.mockResolvedValue({ rest: { _id: 'r1', settings: { market: true } } });
  expect(await saved).toBe(true);
  expect(notifyRestSettingsUpdated).toHaveBeenCalledOnce();
  server.verify();
});

it('adds to a list once when only the answer got lost', async () => {
  refreshCurrentUser.mockResolvedValue({ rest: { _id: 'r1', settings: { printers: ['Bar'] } } });
  const saved = settings.changeStored('printers', add('Mutfak'));
  (await vi.waitFor(() => server.expectOne(settingsUrl))).error(new ProgressEvent('offline'));
  // This stands before the next await, so the second try already reads the longer list.
  // `changeStored` finds it equal to what it sent and gives an empty patch without calling `add`
  // again.
  refreshCurrentUser.mockResolvedValue({ rest: { _id: 'r1', settings: { printers: ['Bar', 'Mutfak'] } } });
  expect(await saved).toBe(true);
  server.verify();
});

// The missing id is noticed while the body is built, before the `try` in `endDay`, hence a
// rejection without a toast.
it('sends nothing without a business', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  TestBed.inject(TokenStorageService).clear();
  await expect(settings.endDay()).rejects.toThrow('Rest ID not found');
  expect(toasts.error).not.toHaveBeenCalled();
  server.verify();
});

it.each([
  [{ status: true }, 'success', 'SUCCESS'],
  [{ status: false, message: 'ACIK_MASA_VAR' }, 'error', 'ACIK_MASA_VAR'],
  [{ status: false, message: 'Traceback (most recent call last)' }, 'error', 'SOMETHING_WENT_WRONG'],
] as const)('the end of the day answered with %j', async (answer, kind, text) => {
  // Each text equals the end of its key, so the toast shows which key was chosen. A server message
  // without a key, such as the traceback, falls back to SOMETHING_WENT_WRONG.
  const known = {
    SUCCESS: 'SUCCESS',
    ACIK_MASA_VAR: 'ACIK_MASA_VAR',
    SOMETHING_WENT_WRONG: 'SOMETHING_WENT_WRONG',
  };
  TestBed.inject(Translations).use('tr', { SETTINGS: { END_DAY: { TOAST: known } } });
  // `endDay` throws again after its toast, so the two refused cases need this catch to reach the
  // assertion.
  const ended = settings.endDay().catch(() => undefined);
  server.expectOne(environment.end_day_url).flush(answer);
  await ended;
  expect(toasts[kind]).toHaveBeenCalledExactlyOnceWith(text);
});

// The address is stored as a list of one. An answer without an address leaves the stored record
// alone, and the seeded one has no logo.
it.each([
  [{ status: true, data: { url: 'logo.png' } }, ['logo.png']],
  [{ status: true }, undefined],
])('a logo answered with %j', async (answer, logo) => {
  const uploaded = settings.uploadRestLogo(new File(['x'], 'logo.png'));
  const sent = server.expectOne(environment.upload_rest_logo_url);
  expect((sent.request.body as FormData).get('rest_id')).toBe('r1');
  sent.flush(answer);
  await uploaded;
  expect(JSON.parse(localStorage.getItem('rest')!).logo).toEqual(logo);
});
