/*
 * Drives Updates with a mocked feed and shell, fake timers and real records in a temporary folder,
 * and checks when the till opens, when the installer starts and what the next start finds. A test
 * calls start, emits feed events, moves the clock and reads the handles it got back. Calling start
 * again within a test plays a restart, because the folder and its record stay. The last test
 * leaves Updates aside and looks at how the wait window is launched.
 */
import { EventEmitter } from 'node:events';
import { mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SplashState } from '../../splash-bridge/splash-api.ts';
import { showInstallWaitWindow } from './install-wait-window.ts';
import {
  clearPendingUpdate,
  readPendingUpdate,
  writePendingUpdate,
  type PendingUpdate,
} from './pending-update.ts';
import { Updates, type UpdateClient } from './updates.ts';

let dataFolder: string;
let till: ReturnType<typeof start>;

beforeEach(() => {
  // Has to come before start, so that the limits and the repeating check of Updates are set on the
  // fake clock.
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  dataFolder = mkdtempSync(join(tmpdir(), 'kavro-'));
});
afterEach(() => vi.useRealTimers());

/** Starts version 1.0.0 with an update client that does what the test says. */
function start(pending?: PendingUpdate) {
  // Written before Updates looks for it. Without the argument the record stays as the previous
  // start in the same test left it.
  if (pending) writePendingUpdate(dataFolder, pending);
  const feed = Object.assign(new EventEmitter(), {
    checkForUpdates: vi.fn(async () => ({})),
    quitAndInstall: vi.fn(),
  });
  const splash: SplashState[] = [];
  const shell = {
    dataFolder,
    version: '1.0.0',
    splashState: (state: SplashState) => void splash.push(state),
    beforeInstall: vi.fn(),
    showInstallWaitWindow: vi.fn(() => closeWaitWindow),
    startupIsOver: vi.fn(),
    tellPages: vi.fn(),
  };
  const closeWaitWindow = vi.fn();
  const updates = new Updates(feed as unknown as UpdateClient, shell);
  updates.startupUpdateCheck();
  return {
    ...shell,
    updates,
    feed,
    closeWaitWindow,
    text: () => splash.at(-1)!,
    // Exactly one call counts, so a start-up that was ended twice would fail the test as well.
    isOpen: () => shell.startupIsOver.mock.calls.length === 1,
  };
}

describe('the start', () => {
  // A record of the running version is deleted and waits like no record at all. One for 1.1.0
  // outlives its 20 seconds, so the next start can try it again.
  it.each([
    ['4 seconds of checking', undefined, 4000, 'Güncellemeler denetleniyor…'],
    ['a version that is installed by now', { version: '1.0.0' }, 4000, 'Güncellemeler denetleniyor…'],
    ['20 seconds for a version downloaded earlier', { version: '1.1.0' }, 20_000, /^Yeni sürüm kuruluyor/],
  ])('waits for %s at most', (_, pending, limit, text) => {
    till = start(pending);
    expect(till.text().text).toMatch(text);
    vi.advanceTimersByTime(limit - 1);
    expect(till.isOpen()).toBe(false);
    vi.advanceTimersByTime(1);
    expect(till.isOpen()).toBe(true);
    expect(readPendingUpdate(dataFolder)?.version).toBe(pending?.version === '1.1.0' ? '1.1.0' : undefined);
  });

  it('waits for a download as long as it takes, and installs it before the till opens', () => {
    till = start();
    // One second before the limit of 4 seconds; update-available then cancels that limit, which is
    // why ten more minutes do not open the till.
    vi.advanceTimersByTime(3000);
    till.feed.emit('update-available');
    // 130 percent gives 1.3, which is capped at 1.
    till.feed.emit('download-progress', { percent: 130 });
    expect(till.text()).toEqual({ text: 'Yeni sürüm indiriliyor', progress: 1, later: true });
    vi.advanceTimersByTime(600_000);
    expect(till.isOpen()).toBe(false);

    till.feed.emit('update-downloaded', { version: '1.1.0' });
    // Has no effect any more: the phase is already installing, and opening now would collide with
    // the installer.
    till.updates.openWithoutWaiting();
    expect(till.beforeInstall).toHaveBeenCalledOnce();
    vi.advanceTimersByTime(1500);
    expect(till.feed.quitAndInstall).toHaveBeenCalledWith(true, true);
    expect(till.isOpen()).toBe(false);
  });

  it('can do without the download, which is then installed at the next start', () => {
    till = start();
    till.feed.emit('update-available');
    till.updates.openWithoutWaiting();
    expect(till.isOpen()).toBe(true);
    // Comes after the phase is over, so it must not overwrite the opening text.
    till.feed.emit('download-progress', { percent: 50 });
    expect(till.text().text).toBe('Kavro açılıyor…');

    till.feed.emit('update-downloaded', { version: '1.1.0' });
    vi.advanceTimersByTime(60_000);
    expect(till.feed.quitAndInstall).not.toHaveBeenCalled();
    expect(till.tellPages).toHaveBeenCalledWith('1.1.0');
    expect(till.updates.ready).toBe('1.1.0');
    // The record is written without the mark, which reads back as false: no installer has run yet,
    // so the next start will wait for this version.
    expect(readPendingUpdate(dataFolder)).toEqual({ version: '1.1.0', tried: false });
  });

  it('forgets a version that the feed has taken back', () => {
    till = start({ version: '1.1.0' });
    till.feed.emit('update-not-available');
    expect(till.isOpen()).toBe(true);
    expect(readPendingUpdate(dataFolder)).toBeNull();
  });

  it('goes on when the record of such a version cannot be deleted', () => {
    // A directory in the record's place makes rmSync throw, as it is called without the recursive
    // option.
    mkdirSync(join(dataFolder, 'pending-update.json'));
    till = start();
    till.feed.emit('update-not-available');
    expect(till.isOpen()).toBe(true);
  });

  it('does not wait for a copy that cannot replace itself', async () => {
    till = start();
    till.feed.checkForUpdates.mockResolvedValue(null as never);
    vi.advanceTimersByTime(4 * 60 * 60_000);
    await vi.waitFor(() => expect(till.isOpen()).toBe(true));
  });
});

describe('an installer that fails', () => {
  const download = () => till.feed.emit('update-downloaded', { version: '1.1.0' });

  // The mark alternates: the first start sets it before installing, the second finds it, writes
  // the record without it and opens at once, and the third waits and installs again. Each start
  // has its own feed, so the calls counted are those of the latest one.
  it('keeps the till closed for one start only, and is tried again at every second one', () => {
    till = start();
    download();
    expect(readPendingUpdate(dataFolder)).toEqual({ version: '1.1.0', tried: true });

    till = start();
    expect(till.isOpen()).toBe(true);
    download();
    vi.advanceTimersByTime(5000);
    expect(till.feed.quitAndInstall).not.toHaveBeenCalled();

    till = start();
    expect(till.isOpen()).toBe(false);
    download();
    vi.advanceTimersByTime(5000);
    expect(till.feed.quitAndInstall).toHaveBeenCalledOnce();
  });

  it('gives way to the application when it reports an error', () => {
    till = start();
    download();
    // Lets the installer be started first, so the error arrives in the installing phase. It
    // reaches two listeners: one ends the start-up, the other closes the wait window.
    vi.advanceTimersByTime(1500);
    till.feed.emit('error', new Error('no rights'));
    expect(till.isOpen()).toBe(true);
    expect(till.closeWaitWindow).toHaveBeenCalled();
  });

  it('is not started when that could not be remembered', () => {
    till = start();
    clearPendingUpdate(dataFolder);
    // A directory of this name makes writing the record fail. Without the mark on disk the
    // installer must not run, so the till opens instead.
    mkdirSync(join(dataFolder, 'pending-update.json.new'));
    download();
    expect(till.isOpen()).toBe(true);
    expect(till.beforeInstall).not.toHaveBeenCalled();
  });
});

it('shows on Windows that the application will come back', () => {
  const window = Object.assign(new EventEmitter(), { unref: vi.fn(), kill: vi.fn() });
  const run = vi.fn(() => window);
  // The second call closes the window at once, which is what kill is checked for below.
  showInstallWaitWindow('Kavro.exe', run as never)();
  const [, values, options] = run.mock.calls[0] as unknown as [string, string[], object];
  // What precedes these arguments belongs to launching the script and is left unchecked.
  expect(values.slice(values.indexOf('-Executable'))).toEqual([
    '-Executable',
    'Kavro.exe',
    '-Text',
    'Yeni sürüm kuruluyor, Kavro kendiliğinden açılacak. Lütfen bekleyin.',
  ]);
  expect(options).toMatchObject({ detached: true, stdio: 'ignore' });
  expect(window.kill).toHaveBeenCalled();
});
