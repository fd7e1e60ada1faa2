/*
 * Checks where rounding carries a span into the next unit, then lets a directive on a page live
 * through passing time, another language and a value that is no date.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { setCurrentLocale } from '../core/languages/current-locale';
import { relativeTime } from './relative-time';
import { RelativeTimeDirective } from './relative-time.directive';

const [minute, hour, day] = [60, 3600, 86_400];

// 59 minutes 40 seconds are 3580 seconds: they round to 60 minutes, which is no longer below 60,
// and so become 1 hour. Halves round upwards, so -1.5 gives 1 minute ago and 1.5 gives in 2
// minutes.
it.each([
  [0, '0 seconds ago'],
  [-1.5 * minute, '1 minute ago'],
  [1.5 * minute, 'in 2 minutes'],
  [-59 * minute - 40, '1 hour ago'],
  [23.5 * hour, 'in 1 day'],
  [-23.5 * hour, '23 hours ago'],
  [-45 * day, '1 month ago'],
  [-345 * day, '11 months ago'],
  [-350 * day, '1 year ago'],
])('%s seconds are "%s"', (seconds, text) => expect(relativeTime(seconds, 'en-US')).toBe(text));

@Component({ imports: [RelativeTimeDirective], template: '<b [appRelativeTime]="moment()"></b>' })
class LastOrder {
  readonly moment = signal<unknown>(null);
}

it('keeps itself current, in the language of the page', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  setCurrentLocale('fr');
  const page = TestBed.createComponent(LastOrder);
  const element = (page.nativeElement as HTMLElement).firstElementChild as HTMLElement;
  const shown = () => (page.detectChanges(), element.textContent);
  expect([shown(), element.title]).toEqual(['-', '']);
  // 58.6 seconds round to 59; the tick after one second finds 59.6, which rounds to 60 and turns
  // into a minute.
  page.componentInstance.moment.set(new Date(Date.now() - 58_600).toISOString());
  expect(shown()).toBe('il y a 59 secondes');
  vi.advanceTimersByTime(1000);
  expect(shown()).toBe('il y a 1 minute');
  setCurrentLocale('tr');
  expect(shown()).toBe('1 dakika önce');
  expect(element.title).toContain(String(new Date().getFullYear()));
  page.componentInstance.moment.set('soon');
  expect([shown(), element.hasAttribute('title')]).toEqual(['-', false]);
});
