/*
 * Checks how ServerCalls turns each kind of server answer into a value, a Refusal or a NoAnswer,
 * and which toast the person then sees. `ask` posts once, hands the open request to an answer,
 * mostly one built by `says`, moves the faked clock on and returns the outcome followed by the
 * toasts. The last test reads instead; its verdicts hang on earlier refusals and the time between
 * them, so its steps work only in their order.
 */
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, TestRequest, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Translations } from '../languages/translations';
import { Toasts } from '../toasts/toasts';
import { authInterceptor } from './auth.interceptor';
import { environment } from './environment';
import { errorToastInterceptor } from './error-toast.interceptor';
import { CallOptions, ServerCalls } from './server-calls';
import { ServerFailure } from './server-failures';

const url = environment.save_table_url;
const error = vi.fn();
let server: HttpTestingController;
let calls: ServerCalls;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  error.mockReset();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(withInterceptors([authInterceptor, errorToastInterceptor])),
      provideHttpClientTesting(),
      { provide: Toasts, useValue: { error } },
    ],
  });
  server = TestBed.inject(HttpTestingController);
  calls = TestBed.inject(ServerCalls);
  TestBed.inject(Translations).use('en', {
    ERRORS: { NETWORK: 'No connection', GENERIC: 'Something went wrong' },
    api: { error: { table_not_found: 'No such table' } },
  });
});
afterEach(() => void vi.useRealTimers());

/**
 * A failure becomes one text, such as "Refusal says desk not found" or "Refusal (BUSY)"; missing
 * parts are dropped. The reader takes `.name`, so an answer without data makes it throw.
 */
async function ask(answer: (request: TestRequest) => void, options?: CallOptions): Promise<unknown[]> {
  const outcome = calls
    .post(url, {}, (data) => (data as { name: string }).name, options)
    .catch(({ name, message, reason }: ServerFailure) =>
      [name, message && `says ${message}`, reason && `(${reason})`].filter(Boolean).join(' '),
    );
  answer(server.expectOne(url));
  // Long enough for silence to run into the timeout; on a faked clock that stood still, `outcome`
  // would stay pending.
  await vi.advanceTimersByTimeAsync(10_000);
  return [await outcome, ...error.mock.calls.map(([text]) => text)];
}

const says =
  (body: object | string, status = 200) =>
  (request: TestRequest) =>
    request.flush(body, { status, statusText: 'Answer' });

// `status: false` makes a Refusal with 200, but a NoAnswer with 409, 429 or 500. The toasts differ
// as well: a NoAnswer with an error status shows the generic text, one without a usable answer "No
// connection".
it.each([
  ['a yes', says({ status: true, data: { name: 'Masa 4' } }), 'Masa 4'],
  ['a yes without the word', says({ data: { name: 'Masa 4' } }), 'Masa 4'],
  [
    'a no',
    says({ status: false, message: 'desk not found' }),
    'Refusal says desk not found',
    'No such table',
  ],
  [
    'a no with its reason elsewhere',
    says({ error: { code: 'BUSY', message: 'Wait' } }, 422),
    'Refusal (BUSY)',
    'Something went wrong',
  ],
  ['a no of a proxy', says('<h1>Sign in</h1>', 403), 'Refusal', 'Something went wrong'],
  ['a crowd', says({ status: false, message: 'Later' }, 429), 'NoAnswer says Later', 'Something went wrong'],
  ['two at once', says({ status: false }, 409), 'NoAnswer', 'Something went wrong'],
  ['a server in trouble', says({ status: false }, 500), 'NoAnswer', 'Something went wrong'],
  [
    'a page in place of an answer',
    says('<h1>Sign in</h1>'),
    'NoAnswer (The answer is not one of the server)',
    'No connection',
  ],
  [
    'a yes that cannot be read',
    says({ status: true }),
    'NoAnswer (The answer could not be read)',
    'No connection',
  ],
  [
    'a cut connection',
    (request: TestRequest) => request.error(new ProgressEvent('error')),
    'NoAnswer',
    'No connection',
  ],
  ['silence', () => undefined, 'NoAnswer (Timeout has occurred)', 'No connection'],
])('%s', async (_, answer, ...expected) => expect(await ask(answer)).toEqual(expected));

it('leaves it to the caller to tell the person, and a refusal that nobody waits for to nobody', async () => {
  const no = says({ status: false, message: 'No' });
  expect(await ask(no, { ownToast: true })).toEqual(['Refusal says No']);
  expect(await ask(no, { silent: true })).toEqual(['Refusal says No']);
});

it('learns from a reading that there is none only in the words of the server, or when it alone is refused for long', async () => {
  // The desk number tells the requests apart: "1" is the desk in question, "another" shows that
  // the server grants other readings.
  const read = async (answer: (request: TestRequest) => void, options?: CallOptions, desk_id = '1') => {
    const found = calls.get(url, { desk_id }, () => 'there', { silent: true, ownToast: true, ...options });
    answer(server.expectOne(({ params }) => params.get('desk_id') === desk_id));
    return found.catch(({ name }: ServerFailure) => name);
  };
  const bare = says({ status: false });
  // `status: false` with words is a Refusal, under 200 as under 404. Plain text, a message without
  // `status: false` and a 401 prove nothing about the desk.
  expect(await read(says({ status: false, message: 'desk not found' }))).toBe('Refusal');
  expect(await read(says({ status: false, message: 'desk not found' }, 404))).toBe('Refusal');
  expect(await read(says('404 page not found', 404))).toBe('NoAnswer');
  expect(await read(says({ message: 'no route' }, 404))).toBe('NoAnswer');
  expect(await read(says({ status: false, message: 'not signed in' }, 401))).toBe('NoAnswer');
  // One bare refusal, then 16 s, then by default a yes for another desk. Four of these put the
  // clock at 64 s.
  const blip = async (yesBetween = true) => {
    const word = await read(bare);
    await vi.advanceTimersByTimeAsync(16_000);
    if (yesBetween) expect(await read(says({ status: true }), {}, 'another')).toBe('there');
    return word;
  };
  // Two are bad luck, and a row that is refused as a whole is a server that restarts.
  expect([await blip(), await blip(false), await blip(), await blip()]).toEqual(Array(4).fill('NoAnswer'));
  // A caller that needs words gets a NoAnswer even now, when the next bare refusal without that
  // option counts as a Refusal.
  expect(await read(bare, { needsWords: true })).toBe('NoAnswer');
  // The faked clock does not move by itself; this puts the next yes later than the refusal before
  // it.
  await vi.advanceTimersByTimeAsync(10);
  expect(await read(says({ status: true }), {}, 'another')).toBe('there');
  expect(await read(bare)).toBe('Refusal');
  // Some ask once a minute only; what was refused long ago says nothing.
  await vi.advanceTimersByTimeAsync(61_000);
  expect(await read(says({ status: true }), {}, 'another')).toBe('there');
  expect(await read(bare)).toBe('Refusal');
  // A gap of 61 s left the earlier refusals in force; after 91 s they no longer count.
  await vi.advanceTimersByTimeAsync(91_000);
  expect(await read(says({ status: true }), {}, 'another')).toBe('there');
  expect(await read(bare)).toBe('NoAnswer');
});
