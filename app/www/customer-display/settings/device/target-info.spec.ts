/*
 * Checks the name, the status and the on/off flag that targetInfo gives for wireless and wired
 * targets on several platforms. Each row sets a target, a platform and the screens present, and a
 * small hand-made link answers from them.
 */
import { expect, it } from 'vitest';
import { CustomerDisplayPlatform } from '../../link/screen-drivers';
import { CustomerDisplayTarget } from '../../link/display-target';
import { targetInfo } from './target-info';

/**
 * Answers with the last part of the key and then the parameters, so WIRELESS_LABEL with the name
 * Counter reads 'WIRELESS_LABEL Counter'.
 */
const translations = {
  text: (key: string, params = {}) => [key.split('.').at(-1), ...Object.values(params)].join(' '),
};
const till = { id: 1, name: 'Till', width: 1366, height: 768, primary: true };
const guest = { id: 2, name: 'Guest', width: 1280, height: 800 };
const ago = (ms: number) => new Date(Date.now() - ms).toISOString();
/**
 * The ages lie ten seconds to either side of three minutes, so the time the tests take does not
 * tip the result. An empty time means never seen.
 */
const paired = [
  { id: 'near', name: 'Counter', last_seen_at: ago(170_000) },
  { id: 'far', name: 'Door', last_seen_at: ago(190_000) },
  { id: 'new', name: 'Bar', last_seen_at: '' },
];
/**
 * The name differs from those in the list, which shows whether the list or the target supplied it.
 */
const wireless = (id: string): CustomerDisplayTarget => ({ kind: 'wireless', id, name: 'Old name' });
const wired: CustomerDisplayTarget = { kind: 'wired' };

it.each<[string, CustomerDisplayTarget, CustomerDisplayPlatform, (typeof guest)[], string, string]>([
  ['seen just now', wireless('near'), 'web', [], 'WIRELESS_LABEL Counter', '+STATUS_ONLINE'],
  ['silent for three minutes', wireless('far'), 'web', [], 'WIRELESS_LABEL Door', 'STATUS_OFFLINE'],
  ['never seen', wireless('new'), 'web', [], 'WIRELESS_LABEL Bar', 'STATUS_OFFLINE'],
  ['removed elsewhere', wireless('gone'), 'web', [], 'WIRELESS_LABEL Old name', 'STATUS_OFFLINE'],
  ['the first that is free', wired, 'desktop', [till, guest], 'Guest · 1280 × 800', '+STATUS_CONNECTED'],
  ['on a phone', wired, 'android', [guest], 'WIRED_DEFAULT_NAME · 1280 × 800', '+STATUS_CONNECTED'],
  ['without its window', wired, 'web', [till, guest], 'Guest · 1280 × 800', 'STATUS_WINDOW_CLOSED'],
  [
    'plugged in anew, under another number',
    { kind: 'wired', id: 7, name: 'Guest' },
    'desktop',
    [till, guest],
    'Guest · 1280 × 800',
    '+STATUS_CONNECTED',
  ],
  ['unplugged', { kind: 'wired', id: 7 }, 'desktop', [till, guest], 'WIRED_NOT_FOUND', ''],
  ['not yet known', wired, 'web', [], 'SCREEN_NONE', ''],
])('a display %s', (_, target, platform, screens, name, status) => {
  const link = {
    platform,
    target: () => target,
    // The till's own screen is marked primary and left out, as guests cannot be sent to it.
    selectableScreens: () => screens.filter((screen) => !('primary' in screen)),
    screensAllowed: () => screens.length > 0,
    browserWindowOpen: () => false,
  } as unknown as Parameters<typeof targetInfo>[0];
  const info = targetInfo(link, paired, translations);
  // A leading '+' stands for isOn, so one string checks both flag and status.
  expect([info.name, (info.isOn ? '+' : '') + info.status]).toEqual([name, status]);
});
