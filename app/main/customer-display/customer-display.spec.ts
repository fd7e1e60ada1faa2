/*
 * Tests CustomerDisplay with made-up monitors, windows and clock. DisplayWindow plays both the
 * window and its page: `takes` decides whether the page accepts a state, and `shown` collects what
 * it accepted. The tests load pages by hand with `finishLoading`, plug monitors in or out by
 * changing `monitors` and emitting on `screen`, and move the fake clock to let retries happen.
 */
import type { BrowserWindow, Display, Screen } from 'electron';
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CustomerDisplay } from './customer-display.ts';

/** A window whose page takes a state, or says that it cannot yet. */
class DisplayWindow extends EventEmitter {
  readonly shown: unknown[] = [];
  takes: () => boolean | Promise<boolean> = () => true;
  isOpen = true;
  webContents = Object.assign(new EventEmitter(), {
    executeJavaScript: async (script: string) => {
      const taken = await this.takes();
      // Takes the JSON back out of the script that handOver builds; if the wording of that script
      // changes, this pattern has to follow.
      if (taken) this.shown.push(JSON.parse(/Apply\((.*)\), true\)/.exec(script)![1]));
      return taken;
    },
  });

  isDestroyed = () => !this.isOpen;
  isVisible = () => true;
  finishLoading = () => this.webContents.emit('did-finish-load');
  close(): void {
    // Set before the event, so that `isDestroyed` is already true for whoever hears "closed".
    this.isOpen = false;
    this.emit('closed');
  }
}

const monitor = (id: number, part: Partial<Display> = {}) =>
  ({ id, label: '', size: { width: 1280, height: 720 }, scaleFactor: 1, ...part }) as Display;

let monitors: Display[];
/**
 * The id of the monitor that `getDisplayMatching` answers, whatever bounds it is asked about.
 */
let tillIsOn: number;
let windows: DisplayWindow[];
let display: CustomerDisplay;
let screen: EventEmitter;

beforeEach(() => {
  vi.useFakeTimers();
  // The sizes are multiplied by the scale: 1280 × 1.5 = 1920 for the second monitor, while a scale
  // of 0 counts as 1 for the third.
  monitors = [
    monitor(1, { label: ' Kasa ' }),
    monitor(2, { scaleFactor: 1.5 }),
    monitor(3, { scaleFactor: 0 }),
  ];
  tillIsOn = 1;
  windows = [];
  screen = Object.assign(new EventEmitter(), {
    getAllDisplays: () => monitors,
    getDisplayMatching: () => monitors.find(({ id }) => id === tillIsOn),
    getPrimaryDisplay: () => monitors[0],
  });
  display = new CustomerDisplay({
    screen: screen as unknown as Screen,
    mainWindow: () => ({ getBounds: () => ({}) }) as BrowserWindow,
    createWindow: () => {
      windows.push(new DisplayWindow());
      return windows.at(-1) as unknown as BrowserWindow;
    },
    // Loads nothing: a page becomes ready only when a test calls `finishLoading`.
    loadPage: () => {},
  });
});
afterEach(() => vi.useRealTimers());

/**
 * Lets waiting promises finish without moving the clock on, so no retry comes due.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

it('lists the monitors with the one that holds the till', () => {
  // `primary` means the monitor with the till: the system's own primary one is still the first.
  tillIsOn = 2;
  expect(display.list()).toEqual({
    available: true,
    displays: [
      { id: 1, name: 'Kasa', width: 1280, height: 720, primary: false },
      { id: 2, name: 'Monitör 2', width: 1920, height: 1080, primary: true },
      { id: 3, name: 'Monitör 3', width: 1280, height: 720, primary: false },
    ],
  });
});

it('opens one window on a monitor, and a new one on another, with the last state', async () => {
  // No window is open yet, so the state is only kept; the load below hands it over.
  display.push({ total: 1 });
  expect(display.show({})).toEqual({ ok: true, displayId: 2 });
  expect(display.show({ displayId: 2 })).toEqual({ ok: true, displayId: 2 });
  expect(windows).toHaveLength(1);

  expect(display.show({ displayId: 3 })).toEqual({ ok: true, displayId: 3 });
  expect(windows.map(({ isOpen }) => isOpen)).toEqual([false, true]);
  windows[1].finishLoading();
  await settle();
  expect(windows[1].shown).toEqual([{ total: 1 }]);

  expect(display.show({ displayId: 9 })).toEqual({ ok: false, reason: 'display_not_found' });
  // With one monitor left, `show` refuses before it looks at the id, so a monitor asked for by
  // name gives `no_display` too.
  monitors = [monitors[0]];
  for (const options of [undefined, { displayId: 1 }])
    expect(display.show(options)).toEqual({ ok: false, reason: 'no_display' });
});

it('shows only the newest state once the page can take one', async () => {
  display.show();
  const [window] = windows;
  window.takes = () => false;
  window.finishLoading();
  // Each push replaces the one before, so the next retry, at most 250 ms later, carries only the
  // tenth.
  for (let total = 1; total <= 10; total++) display.push({ total });
  await vi.advanceTimersByTimeAsync(2000);
  window.takes = () => true;
  await vi.advanceTimersByTimeAsync(250);
  expect(window.shown).toEqual([{ total: 10 }]);
});

it('stops asking after 30 seconds, until there is something new', async () => {
  display.show();
  const [window] = windows;
  window.takes = vi.fn(() => false);
  window.finishLoading();
  display.push('first');
  await vi.advanceTimersByTimeAsync(60_000);
  // One first try and 120 retries; 120 × 250 ms make the 30 seconds.
  expect(window.takes).toHaveBeenCalledTimes(121);

  window.takes = () => true;
  await vi.advanceTimersByTimeAsync(60_000);
  // No timer is left by now, so it goes unnoticed that the page could take a state.
  expect(window.shown).toEqual([]);
  // A push sets the count of retries back to zero and tries at once; "first" has been replaced and
  // is never shown.
  display.push('second');
  await settle();
  expect(window.shown).toEqual(['second']);
});

it('does not get stuck on a page that reloads while it takes a state', async () => {
  display.show();
  const [window] = windows;
  // Never settles, which leaves this loading of the page marked as taking a state.
  window.takes = () => new Promise(() => {});
  window.finishLoading();
  display.push('order');
  await settle();

  window.takes = () => true;
  // Starts a new page record, so the unfinished handover no longer blocks; the load that follows
  // offers "order" again.
  window.webContents.emit('did-start-navigation', { isMainFrame: true, isSameDocument: false });
  window.finishLoading();
  // A video that starts in a frame of the page changes nothing.
  window.webContents.emit('did-start-navigation', { isMainFrame: false, isSameDocument: false });
  await settle();
  display.push('thanks');
  await settle();
  // Had the frame's navigation counted as a new page, that page would not be ready and "thanks"
  // would be missing.
  expect(window.shown).toEqual(['order', 'thanks']);
});

it('leaves the last monitor to the till', () => {
  tillIsOn = 3;
  display.watchMonitors(() => {});
  display.show({ displayId: 3 });
  // Taken out before the event, because the handler counts the monitors that are left.
  const [till] = monitors.splice(0, 1);
  screen.emit('display-removed', {}, till);
  // Two monitors remain and the lost one was not the guests', so neither reason to close applies.
  expect(windows[0].isOpen).toBe(true);
  const [second] = monitors.splice(0, 1);
  screen.emit('display-removed', {}, second);
  expect(windows[0].isOpen).toBe(false);
});

it('closes with its monitor and tells the pages', () => {
  const tell = vi.fn();
  display.watchMonitors(tell);
  display.show({ displayId: 3 });
  const [gone] = monitors.splice(2, 1);
  screen.emit('display-removed', {}, gone);
  // Two monitors remain here as well; the window closes because its own was the one removed.
  expect(windows[0].isOpen).toBe(false);
  monitors.splice(1, 1);
  // A change of metrics also makes the pages hear the new count, without a removal being reported.
  screen.emit('display-metrics-changed');
  expect(tell.mock.calls).toEqual([[{ available: true, count: 2 }], [{ available: false, count: 1 }]]);
});
