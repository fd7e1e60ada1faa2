/*
 * Checks how the platform and version are read from the user agent under the desktop application,
 * and from the native runtime or its absence elsewhere.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { detectClientPlatform } from './client-platform';

afterEach(() => vi.unstubAllGlobals());

const engine = 'AppleWebKit/537.36 (KHTML, like Gecko)';

it.each([
  [`(Windows NT 10.0) ${engine} Kavro/1.4.2 Chrome/130.0.1.2 Electron/45`, 'windows', '1.4.2'],
  [`(Macintosh; Intel Mac OS X 10_15) ${engine} Kavro/1.4.2-beta.1 Chrome/130.0.1.2`, 'mac', '1.4.2'],
  [`(X11; Linux x86_64) ${engine} Chrome/130.0.1.2`, 'linux', undefined],
])('the desktop application: %s', (userAgent, platform, version) => {
  // An empty object is enough: detectClientPlatform only asks whether desktopApi is there, and
  // reads the rest from the user agent.
  vi.stubGlobal('desktopApi', {});
  vi.stubGlobal('navigator', { userAgent });
  expect(detectClientPlatform()).toEqual({ platform, version });
});

it('a phone names its system, a browser is the web', () => {
  expect(detectClientPlatform().platform).toBe('web');
  vi.stubGlobal('Capacitor', { getPlatform: () => 'android' });
  expect(detectClientPlatform().platform).toBe('android');
});
