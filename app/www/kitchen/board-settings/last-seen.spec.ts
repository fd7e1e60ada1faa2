/*
 * Checks the words for each span of time, including a screen never seen and one whose time lies in
 * the future.
 */
import { expect, it } from 'vitest';
import { lastSeen } from './last-seen';

/**
 * Answers with the end of the key and the parameters, so the expected words show which text was
 * chosen.
 */
const translations = {
  text: (key: string, params = {}) => [key.split('.').at(-1), ...Object.values(params)].join(' '),
};

it.each([
  [undefined, 'DEVICE_NEVER'],
  [-5, 'DEVICE_ONLINE'],
  [2, 'DEVICE_ONLINE'],
  [45, 'DEVICE_LAST_SEEN AGO_MIN 45'],
  [90, 'DEVICE_LAST_SEEN AGO_HOUR 2'],
  [36 * 60, 'DEVICE_LAST_SEEN AGO_DAY 2'],
])('a screen of %s minutes ago', (minutes, words) => {
  const now = Date.now();
  const last_seen_at = minutes === undefined ? '' : new Date(now - minutes * 60_000).toISOString();
  expect(lastSeen({ last_seen_at }, translations, now)).toBe(words);
});
