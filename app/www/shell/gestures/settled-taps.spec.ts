/*
 * Moves a row and taps it at chosen moments, to see which taps still reach the button inside.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { SettledTapsDirective } from './settled-taps.directive';

@Component({
  imports: [SettledTapsDirective],
  template: '<div appSettledTaps><button (click)="calls = calls + 1">{{ place() }}</button></div>',
})
class RowComponent {
  /**
   * The template shows it, so a change brings a render, after which the directive measures the row
   * again.
   */
  readonly place = signal(0);
  calls = 0;
}

it.each([
  ['right after the row has come to its place', 100, 1, 0],
  ['once that could be seen', 450, 1, 1],
  ['by keyboard', 100, 0, 1],
])('a tap %s', async (_, after, detail, calls) => {
  // Only the clock is faked; the timers stay real for `whenStable`.
  vi.useFakeTimers({ toFake: ['performance'] });
  const row = TestBed.createComponent(RowComponent);
  const element = (row.nativeElement as HTMLElement).querySelector('div')!;
  Object.defineProperty(element, 'offsetTop', { get: () => row.componentInstance.place() });
  await row.whenStable();
  const tap = (timeStamp: number) => {
    const event = new MouseEvent('click', { bubbles: true, detail });
    Object.defineProperty(event, 'timeStamp', { value: timeStamp });
    element.querySelector('button')!.dispatchEvent(event);
  };
  // The first render counts as a move too, so this second keeps it apart from the one tested.
  vi.advanceTimersByTime(1000);
  row.componentInstance.place.set(80);
  await row.whenStable();
  // 100 ms is below the limit of 400 and 450 is past it; a `detail` of 0 stands for the keyboard.
  tap(performance.now() + after);
  expect(row.componentInstance.calls).toBe(calls);
});
