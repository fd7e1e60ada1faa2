/*
 * Runs the service against fake desktop and phone bridges and counts the toasts it raises. `start`
 * builds a fresh service each time, as a reload would, while the version noted on the device
 * stays. The clock is fake, so hours pass at once.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DesktopApi } from '../../../page-bridge/desktop-api';
import { Toasts } from '../../core/toasts/toasts';
import { AppUpdatesService } from './app-updates.service';

const info = vi.fn();

function start(): void {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [{ provide: Toasts, useValue: { info } }] });
  TestBed.inject(AppUpdatesService).start();
}

/**
 * Moves the clock by nothing, but lets pending promise callbacks run.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.useFakeTimers();
  info.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  // Takes the fake desktop bridge away; with it in place the service would not turn to the store.
  vi.unstubAllGlobals();
});

it('the desktop tells about a downloaded version once, also after a reload', async () => {
  let ready: (version: string) => void = () => undefined;
  const updates: DesktopApi['updates'] = {
    getReady: async () => '2.4.0',
    onReady: (callback) => ((ready = callback), () => undefined),
  };
  vi.stubGlobal('desktopApi', { updates });
  start();
  await settled();
  // The version that `getReady` gave comes again as an event, and then a new service asks anew.
  // One toast must cover them all.
  ready('2.4.0');
  start();
  await settled();
  expect(info).toHaveBeenCalledTimes(1);
  ready('2.5.0');
  expect(info).toHaveBeenCalledTimes(2);
});

describe('the phone app', () => {
  let resume: () => void;
  const getAppUpdateInfo = vi.fn();

  function runOn(platform: 'android' | 'ios', id: string): void {
    const App = {
      getInfo: async () => ({ id }),
      addListener: (_: string, call: () => void) => (resume = call),
    };
    vi.stubGlobal('Capacitor', {
      getPlatform: () => platform,
      Plugins: { App, AppUpdate: { getAppUpdateInfo } },
    });
  }

  beforeEach(() => getAppUpdateInfo.mockReset().mockResolvedValue({ updateAvailability: 2 }));

  it('asks the store at the start, and again after six hours', async () => {
    runOn('ios', '');
    start();
    await settled();
    expect(info).toHaveBeenCalledTimes(1);
    resume();
    await settled();
    // No time has passed since the first check, so the store is left alone.
    expect(getAppUpdateInfo).toHaveBeenCalledTimes(1);
    vi.advanceTimersByTime(6 * 3_600_000);
    resume();
    await settled();
    // Exactly six hours are enough, as the service waits only while less has passed. The answer
    // names no version, so both times it goes by 'new', and the second raises no toast.
    expect(getAppUpdateInfo).toHaveBeenCalledTimes(2);
    expect(info).toHaveBeenCalledTimes(1);
  });

  // The first case ends at the package id, before the store is asked; the second at an
  // availability other than 2.
  it.each([
    ['the store does not serve this build', 'android', 'com.example.other', { updateAvailability: 2 }],
    ['there is nothing new', 'ios', '', { updateAvailability: 1 }],
  ] as const)('says nothing when %s', async (_, platform, id, answer) => {
    runOn(platform, id);
    getAppUpdateInfo.mockResolvedValue(answer);
    start();
    await settled();
    expect(info).not.toHaveBeenCalled();
  });
});
