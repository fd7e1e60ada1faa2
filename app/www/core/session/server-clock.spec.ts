/*
 * Moves a fake clock to check how the server's time follows from a token, a stored offset and a
 * count that only goes on. `advanceTimersByTime` moves date and count together, as passing time
 * does. `moveClock` shifts the date alone, which is seen as a jump.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { atLeastNow, isTimeKnown, serverNow } from './server-clock';
import { TokenStorageService } from './token-storage.service';

const minute = 60_000;
const begin = Date.parse('2026-03-05T19:00Z');
/**
 * The nonce keeps two tokens of the same moment different: a changed token is how the clock
 * notices a new one.
 */
const token = (time: number) => `h.${btoa(JSON.stringify({ iat: time / 1000, nonce: Math.random() }))}.s`;

/** This device's clock is 12 minutes ahead. */
beforeEach(() => {
  vi.useFakeTimers({ now: begin + 12 * minute });
  TestBed.inject(TokenStorageService).setAccessToken(token(begin));
});

const moveClock = (minutes: number) => vi.setSystemTime(Date.now() + minutes * minute);
const state = () => [(serverNow() - begin) / minute, isTimeKnown()];

it('knows what time it is on the server', () => {
  expect(state()).toEqual([0, true]);
  vi.advanceTimersByTime(600 * minute);
  expect(state()).toEqual([600, true]);
});

it('goes on with the time of before when the clock is put back', () => {
  // The jump of -12 minutes is taken off the stored -12, which leaves 0, so five minutes later the
  // answer is 5.
  moveClock(-12);
  vi.advanceTimersByTime(5 * minute);
  expect(state()).toEqual([5, false]);
});

it('counts whole milliseconds also then: card terminals read them in a sale’s number', () => {
  const now = performance.now();
  vi.spyOn(performance, 'now').mockReturnValue(now + 0.3);
  moveClock(-12);
  expect(serverNow() % 1).toBe(0);
});

it.each([
  ['is ahead', 12, 0],
  ['is late', -12, 0],
  ['was late, and has been put right since', -12, 12],
])('knows what time it is at least where the clock %s', (_, ahead, jump) => {
  vi.setSystemTime(begin + ahead * minute);
  TestBed.inject(TokenStorageService).setAccessToken(token(begin));
  // In the last row the offset of +12 no longer fits after the jump; the time then counts as
  // unknown, and the device's own clock is the answer.
  moveClock(jump);
  expect(atLeastNow()).toBe(begin);
});

it.each([
  ['an earlier page has got, and a power cut had taken for a moment', false],
  ['this page has got before anybody asked for the time', true],
])('believes a token that %s: %s', async (_, isNew) => {
  vi.resetModules();
  localStorage.setItem('access_token', token(begin - 10 * minute));
  const clock = await import('./server-clock');
  const latest = token(begin);
  // Without this call the first question notes the stored token with `NaN`, and no comparison with
  // that is true.
  if (isNew) clock.clockIsSet(latest);
  localStorage.setItem('access_token', latest);
  expect(clock.isTimeKnown()).toBe(isNew);
});

it('takes a clock that has gained time for that of a computer that has slept, until the next token comes', () => {
  moveClock(30);
  expect(state()).toEqual([30, false]);
  // Another window has got it.
  localStorage.setItem('server_clock', String(-42 * 60));
  localStorage.setItem('access_token', token(begin));
  expect(state()).toEqual([0, true]);
});
