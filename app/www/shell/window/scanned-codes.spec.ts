import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ignoreScannedCodes } from './scanned-codes';
import { pushWindow, removeWindow } from './window-stack';

ignoreScannedCodes();
const window = { element: document.createElement('div'), dismiss: () => undefined };
let heard = '';
document.addEventListener('keydown', ({ key }) => (heard += key === 'Enter' ? '!' : key));

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<button></button>';
  window.element.innerHTML = '<button></button><input /><input type="radio" />';
  heard = '';
});

// Other tests look for windows, too.
afterEach(() => removeWindow(window));

it.each([
  ['a code', 'button', '8690504012344!', 10, ''],
  ['a code with a blank and a capital, at a choice', '[type=radio]', 'AB 123!', 10, ''],
  ['a code in a field', 'input', '8690504012344!', 10, '8690504012344!'],
  ['a sum that somebody types', 'button', '1234567!', 60, '1234567!'],
  ['two fast digits and Enter', 'button', '50!', 20, '50!'],
  ['fast keys without Enter', 'button', '123456', 10, '123456'],
])('a window and %s', (_, place, keys, gap, expected) => {
  pushWindow(window);
  for (const key of keys) {
    const press = { key: key === '!' ? 'Enter' : key, bubbles: true, cancelable: true };
    const event = new KeyboardEvent('keydown', press);
    Object.defineProperty(event, 'timeStamp', { value: performance.now() });
    window.element.querySelector(place)!.dispatchEvent(event);
    vi.advanceTimersByTime(gap);
  }
  vi.advanceTimersByTime(100);
  expect(heard).toBe(expected);
});
