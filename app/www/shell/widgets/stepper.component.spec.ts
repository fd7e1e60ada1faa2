/*
 * Checks a long and a short press on the plus button against a fake clock, so that held steps and
 * the closing click can be told apart.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { StepperComponent } from './stepper.component';

it('counts on while a button is held, but not once more when it is let go', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const stepper = TestBed.createComponent(StepperComponent);
  const labels = { less: 'less', more: 'more', value: 1 };
  for (const [name, value] of Object.entries(labels)) stepper.componentRef.setInput(name, value);
  stepper.detectChanges();
  const more = (stepper.nativeElement as HTMLElement).querySelector('button:last-child')!;
  const press = (ms: number) => {
    more.dispatchEvent(new MouseEvent('pointerdown'));
    vi.advanceTimersByTime(ms);
    more.dispatchEvent(new MouseEvent('pointerup'));
    more.dispatchEvent(new MouseEvent('click', { detail: 1 }));
    // Time goes on after the release, so a timer left running would show in the value.
    vi.advanceTimersByTime(1000);
    return stepper.componentInstance.value();
  };
  // From 1, the long press counts twice to 3 and its closing click adds nothing; the short one
  // adds one, to 4.
  expect([press(750), press(50)]).toEqual([3, 4]);
});
