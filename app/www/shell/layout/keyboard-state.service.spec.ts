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

beforeEach(() => {
  resizeTo(400, 800);
  keyboard = new KeyboardStateService();
  keyboard.start();
});

afterEach(() => {
  keyboard.onHide();
  vi.unstubAllGlobals();
});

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
    resizeTo(800, 200);
    expect(overlap()).toBe('0px');
    keyboard.onHide();
    resizeTo(800, 400);
    keyboard.onShow(150);
    expect(overlap()).toBe('150px');
  });
});
