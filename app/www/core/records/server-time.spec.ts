/*
 * Only a year-first time without a zone is marked as UTC; others pass unchanged.
 */
import { expect, it } from 'vitest';
import { utcTime } from './server-time';

it.each([
  ['2026-03-08 19:04:05', '2026-03-08T19:04:05Z'],
  ['2026-03-08T19:04:05+03:00', '2026-03-08T19:04:05+03:00'],
  ['08.03.2026 19:04', '08.03.2026 19:04'],
])('reads the server’s time %s', (text, time) => expect(utcTime(text)).toBe(time));
