/*
 * Drives the keyboard service with faked window sizes and reads the result from the root element's
 * class and custom property. Most tests call onShow and onHide directly; the last one lets a faked
 * visual viewport report the keyboard.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { KeyboardStateService } from './keyboard-state.service';

const root = document.documentElement;
const overlap = () => root.style.getPropertyValue('--app-keyboard-overlap');

function resizeTo(width: number, height: number): void {
  vi.stubGlobal('innerWidth', width);
  vi.stubGlobal('innerHeight', height);
  window.dispatchEvent(new Event('resize'));
}

let keyboard: KeyboardStateService;

// The size comes before start, which notes 400 by 800 as the window without a keyboard; the
// overlaps below are measured against it.
beforeEach(() => {
  resizeTo(400, 800);
  keyboard = new KeyboardStateService();
  keyboard.start();
});

// The service's resize listener outlives the test. Once closed, it no longer writes an overlap
// when a later test resizes the window.
afterEach(() => {
  keyboard.onHide();
  vi.unstubAllGlobals();
});

// A shrink of at least half the keyboard's height counts as the page making room. 800 to 700 is
// 100, less than 150, so 300 - 100 = 200 stay covered. A keyboard of 700 is capped at 800 - 240 =
// 560.
describe('what the keyboard covers', () => {
  it.each([
    ['a page that stays as it is', 300, 800, '300px'],
    ['a page that shrinks with the keyboard', 300, 500, '0px'],
    ['a page that shrinks a little, by an address bar', 300, 700, '200px'],
    ['a keyboard that would leave a dialog no room', 700, 800, '560px'],
  ])('%s', (_, height, windowHeight, expected) => {
    keyboard.onShow(height);
    resizeTo(400, windowHeight);
    expect(overlap()).toBe(expected);
    expect(root.classList).toContain('keyboard-open');

    keyboard.onHide();
    expect(overlap()).toBe('');
    expect(root.classList).not.toContain('keyboard-open');
  });

  it('is measured anew after the device was turned while typing', () => {
    keyboard.onShow(300);
    resizeTo(400, 500);
    // The new width arrives while the keyboard is up on a page that shrinks, so 200 is not taken
    // as the resting height. That stays unknown until the resize to 400 after hiding.
    resizeTo(800, 200);
    expect(overlap()).toBe('0px');
    keyboard.onHide();
    resizeTo(800, 400);
    keyboard.onShow(150);
    expect(overlap()).toBe('150px');
  });
});

it('a phone browser, which says nothing, shows the keyboard by what it leaves visible while typing', () => {
  const viewport = Object.assign(new EventTarget(), { width: 400, height: 800, scale: 1 });
  const showOnly = (height: number) => {
    viewport.height = height;
    viewport.dispatchEvent(new Event('resize'));
  };
  // Both stubs must stand before start, which looks at them once to choose how to listen.
  vi.stubGlobal('visualViewport', viewport);
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  keyboard = new KeyboardStateService();
  keyboard.start();
  const field = document.body.appendChild(document.createElement('input'));

  // 300 are missing, but no field has the focus, so this is no keyboard.
  showOnly(500);
  expect(keyboard.open()).toBe(false);
  showOnly(800);
  field.focus();
  // Only 60 are missing here, below the 150 from which a keyboard is assumed.
  showOnly(740); // The address bar came back.
  expect(keyboard.open()).toBe(false);
  showOnly(500);
  expect(overlap()).toBe('300px');
  showOnly(800);
  expect(keyboard.open()).toBe(false);
  field.remove();
});
