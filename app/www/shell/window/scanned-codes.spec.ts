/*
 * Sends timed keydown events through the document-wide scan filter and compares what reached the
 * page with what was swallowed. The filter is installed once and keeps its state between tests,
 * while the recorded strings are reset before each. Time stamps and fake timers advance together,
 * since the filter measures gaps by the former and ends its waits by the latter.
 */
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest';
import { hearLostScans, ignoreScannedCodes, scannedCode, takeBackScans } from './scanned-codes';
import { pushWindow, removeWindow } from './window-stack';

// The next file shares this page, and its keys would wait, too.
const page = new AbortController();
ignoreScannedCodes(page.signal);
afterAll(() => page.abort());
const window = { element: document.createElement('div'), dismiss: () => undefined };
let heard = '';
/** What went nowhere, and what the page was handed. */
let [lost, read] = ['', ''];
let now = 0;
hearLostScans((code) => (lost += code));
document.addEventListener('keydown', ({ key }) => (heard += key === 'Enter' ? '!' : key));
document.addEventListener('keydown', (event) => (read += scannedCode(event)));
takeBackScans(() => {
  const before = heard;
  return () => (heard = before);
});

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<button></button>';
  window.element.innerHTML = '<button></button><input /><input type="radio" />';
  heard = lost = read = '';
  // A gap above 150 ms begins a new run in the filter, so the last keys of one test don't count
  // towards the next.
  now += 1000;
});

// Other tests look for windows, too.
afterEach(() => removeWindow(window));

function type(place: Element, keys: string, gap: number): void {
  for (const key of keys) {
    const press = { key: key === '!' ? 'Enter' : key, bubbles: true, cancelable: true };
    const event = new KeyboardEvent('keydown', press);
    Object.defineProperty(event, 'timeStamp', { value: now });
    place.dispatchEvent(event);
    now += gap;
    vi.advanceTimersByTime(gap);
  }
}

// Six characters at most 50 ms apart, or eight at most 150 ms apart, make the Enter behind them a
// scanner's. So 1234567 at 60 ms passes: too slow for the first rule, one short for the second. At
// 140 ms the digits reach the button one by one and are taken back at the Enter.
it.each([
  ['a code', 'button', '8690504012344!', 10, '', '8690504012344'],
  ['a code with a blank and a capital, at a choice', '[type=radio]', 'AB 123!', 10, '', 'AB 123'],
  ['a code of a slow scanner', 'button', '86905040!', 140, '', '86905040'],
  ['a code in a field', 'input', '8690504012344!', 10, '8690504012344'],
  ['a code of a slow scanner in a field', 'input', '8690504012344!', 140, '8690504012344'],
  ['words in a field', 'input', 'without onions!', 100, 'without onions!'],
  ['a sum that somebody types', 'button', '1234567!', 60, '1234567!'],
  ['a long number that somebody types', 'button', '05321234567!', 160, '05321234567!'],
  ['two fast digits and Enter', 'button', '50!', 20, '50!'],
  ['fast keys without Enter', 'button', '123456', 10, '123456'],
])('a window and %s', (_, place, keys, gap, expected, told = '') => {
  pushWindow(window);
  type(window.element.querySelector(place)!, keys, gap);
  vi.advanceTimersByTime(200);
  expect([heard, lost]).toEqual([expected, told]);
});

// Nothing is held back here, so the button's digits stay heard and its Enter is swallowed; in the
// field the Enter passes and carries the code.
it.each([
  ['button', '8690504012344', '8690504012344', ''],
  ['input', '8690504012344!', '', '8690504012344'],
])('a page without windows, and a code at its %s', (place, expected, ...codes) => {
  document.body.innerHTML = '<button></button><input />';
  type(document.querySelector(place)!, '8690504012344!', 100);
  expect(heard).toBe(expected);
  expect([lost, read]).toEqual(codes);
});

it('takes back a code alone, and minds the next Enter', () => {
  pushWindow(window);
  const button = window.element.querySelector('button')!;
  type(button, '50', 300);
  type(button, '8690504012344!', 100);
  expect(heard).toBe('50');
  // Had the swallowed Enter not ended the run, this one, 100 ms later, would still count as the
  // scanner's and vanish.
  type(button, '!', 100);
  expect(heard).toBe('50!');
});

// Eight digits at 100 ms are dropped even without Enter, whereas six at that pace meet neither
// rule and are let through.
it.each([
  ['a PIN', '1234', 100, '1234'],
  ['a long one with Enter', '123456!', 100, '123456!'],
  ['a code', '8690504123457!', 10, ''],
  ['a code of a slow scanner', '8690504123457!', 140, ''],
  ['a short code of a scanner that sends no Enter', '96385074', 100, ''],
])('a PIN pad and %s', (_, keys, gap, expected) => {
  document.body.innerHTML = '<div data-takes-pin></div>';
  type(document.body, keys, gap);
  vi.advanceTimersByTime(200);
  expect([heard, lost]).toEqual([expected, '']);
});
