/*
 * Checks how the window's state is kept, when the main window is shown and which key press
 * switches to full screen. The state tests share one temporary folder and overwrite the same file
 * in it, so each writes its own content before it reads.
 */
import type { Input, Rectangle } from 'electron';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { isFullScreenKey } from './full-screen-key.ts';
import { Opening } from './opening.ts';
import { readWindowState, saveWindowState } from './window-state.ts';

const folder = mkdtempSync(join(tmpdir(), 'kavro-'));
const monitor = () => ({ x: 0, y: 0, width: 1920, height: 1040 });
/**
 * Stands in for a closing window: only the three methods that saving calls are there.
 */
const leave = (bounds: Rectangle) =>
  saveWindowState(folder, {
    getNormalBounds: () => bounds,
    isMaximized: () => true,
    isFullScreen: () => false,
  });
afterEach(() => vi.useRealTimers());

it('finds the window as it was left, but not on a monitor that is gone', () => {
  const size = { width: 1400, height: 800 };
  // Partly off the left edge, but its right edge lies at 1300, so the place still counts.
  leave({ x: -100, y: 20, ...size });
  expect(readWindowState(folder, monitor)).toEqual({
    bounds: { x: -100, y: 20, ...size },
    maximized: true,
    fullscreen: false,
  });
  // Starts exactly where the monitor ends: nothing of it would be seen, so only the size is left.
  leave({ x: 1920, y: 0, ...size });
  expect(readWindowState(folder, monitor).bounds).toEqual(size);
});

it.each([
  ['{"bounds":{"width":1500,"height":"tall"},"fullscreen":true}', { width: 1500 }, true],
  ['{"bounds":null}', {}, false],
  ['{"bou', {}, false],
])('makes the best of a damaged state: %s', (content, bounds, fullscreen) => {
  writeFileSync(join(folder, 'window-state.json'), content);
  expect(readWindowState(folder, monitor)).toEqual({ bounds, maximized: false, fullscreen });
});

it('shows the till when its first screen is drawn and the updates are done, whichever comes last', () => {
  vi.useFakeTimers();
  const show = vi.fn();
  const opening = new Opening(show);
  opening.begin();
  opening.pageReady();
  expect(show).not.toHaveBeenCalled();
  opening.updatesDone();
  expect(show).toHaveBeenCalledOnce();

  // A second start asks for the page again but remembers that the updates are done, so the
  // 10-second timer alone shows the window.
  opening.begin();
  vi.advanceTimersByTime(9999);
  expect(show).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1);
  expect(show).toHaveBeenCalledTimes(2);
});

it('switches to full screen with F11 alone, once per press', () => {
  // The modifiers are absent here, which counts as not pressed.
  const press = { type: 'keyDown', key: 'F11' } as Input;
  expect(isFullScreenKey(press)).toBe(true);
  for (const other of [
    { type: 'keyUp' },
    { isAutoRepeat: true },
    { shift: true },
    { key: 'F1' },
  ] as Partial<Input>[])
    expect(isFullScreenKey({ ...press, ...other })).toBe(false);
});
