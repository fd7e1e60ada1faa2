import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { isTimeKnown, serverNow } from './server-clock';
import { TokenStorageService } from './token-storage.service';

const minute = 60_000;
const begin = Date.parse('2026-03-05T19:00Z');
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
  moveClock(-12);
  vi.advanceTimersByTime(5 * minute);
  expect(state()).toEqual([5, false]);
});

it('takes a clock that has gained time for that of a computer that has slept, until the next token comes', () => {
  moveClock(30);
  expect(state()).toEqual([30, false]);
  // Another window has got it.
  localStorage.setItem('server_clock', String(-42 * 60));
  localStorage.setItem('access_token', token(begin));
  expect(state()).toEqual([0, true]);
});
