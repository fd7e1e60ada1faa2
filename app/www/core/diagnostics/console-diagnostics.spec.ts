/*
 * Puts recorders in place of the console methods before each test, then installs the diagnostics
 * on top, so that what passes the filter lands in a list. The tests compare that list on a
 * computer and inside a pretended Android app. The table at the end checks the formatting of
 * single values without any console.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { formatLogArgument, installConsoleDiagnostics, setLogcatEnabled } from './console-diagnostics';

const written: unknown[][] = [];
const methods = ['log', 'info', 'warn', 'error', 'debug'] as const;
/**
 * Taken while the file loads, before a recorder or a filter has replaced them.
 */
const originals = methods.map((method) => console[method]);

beforeEach(() => {
  written.length = 0;
  // Has to come before the install, which wraps whatever methods it finds.
  for (const method of methods)
    console[method] = (...values: unknown[]) => void written.push([method, ...values]);
});

afterEach(() => {
  methods.forEach((method, i) => (console[method] = originals[i]));
  vi.unstubAllGlobals();
});

/**
 * Empties the list as it reads, so each check sees only what was written since the last one.
 */
const lines = () => written.splice(0).map(([method, text]) => `${method} ${text}`);
const sayEverything = () => methods.forEach((method) => console[method]('x'));

it('passes warnings and errors alone on a computer, whatever the switch says', () => {
  installConsoleDiagnostics();
  sayEverything();
  expect(lines()).toEqual(['warn x', 'error x']);
  setLogcatEnabled(true);
  // The switch is on, but off Android nothing passes, and the notice reports the effect and not
  // the wish.
  expect(written.splice(0)).toEqual([['warn', '[Tanilama] hata ayıklama kaydı', 'KAPALI']]);
  sayEverything();
  expect(lines()).toEqual(['warn x', 'error x']);
});

it('passes log lines inside the Android app until they are switched off', () => {
  vi.stubGlobal('Capacitor', { getPlatform: () => 'android' });
  installConsoleDiagnostics();
  sayEverything();
  expect(lines()).toEqual(['log x', 'info x', 'warn x', 'error x']);
  setLogcatEnabled(false);
  expect(localStorage.getItem('kavro_logcat_enabled')).toBe('0');
  // Throws away the notice that switching off has written.
  lines();
  sayEverything();
  expect(lines()).toEqual(['warn x', 'error x']);
});

it('writes down what nobody caught', () => {
  installConsoleDiagnostics();
  // Listeners from installs in earlier tests still hear this, so the line may be written more than
  // once; the check asks only that it is there.
  dispatchEvent(new ErrorEvent('error', { message: 'boom', filename: 'main.js', lineno: 7 }));
  expect(written).toContainEqual(['error', '[Hata] yakalanmamış hata', 'boom', 'main.js', 7, null]);
});

/**
 * JSON cannot write this, so the plain text of the object is used.
 */
const loop: Record<string, unknown> = {};
loop['self'] = loop;

// Of 2500 characters 2000 stay and the other 500 are counted. An address loses everything from its
// question mark up to the closing quote, so the status after it survives.
it.each([
  ['a long text is cut', 'x'.repeat(2500), `${'x'.repeat(2000)}…(+500)`],
  ['no headers, at any depth', { a: { headers: { Authorization: 'Bearer t' }, b: 1 } }, '{"a":{"b":1}}'],
  [
    'no search for a guest',
    { url: 'https://k.test/a?search=0532', status: 500 },
    '{"url":"https://k.test/a","status":500}',
  ],
  ['a record that refers to itself', loop, '[object Object]'],
  ['a number stays one', 5, 5],
  ['nothing stays nothing', null, null],
])('%s', (_, value, expected) => expect(formatLogArgument(value)).toBe(expected));
