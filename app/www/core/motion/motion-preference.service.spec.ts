/*
 * Checks that the level on the root element follows the system's setting, including changes while
 * running, until a choice is made on the device.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { MotionPreferenceService } from './motion-preference.service';

class System extends EventTarget {
  matches = true;

  wantsLess(matches: boolean): void {
    // The listener reads `matches` from this object, not from the event, so it must be set first.
    this.matches = matches;
    this.dispatchEvent(new Event('change'));
  }
}

const shown = () => document.documentElement.dataset['motion'];

afterEach(() => vi.unstubAllGlobals());

it('follows the system until the device has a choice of its own', () => {
  const system = new System();
  vi.stubGlobal('matchMedia', () => system);
  // 'auto' is not among the levels, so reading it falls back to following the system.
  localStorage.setItem('ui_motion', 'auto');
  const motion = TestBed.inject(MotionPreferenceService);
  motion.start();
  expect(shown()).toBe('reduced');
  system.wantsLess(false);
  expect(shown()).toBe('full');
  motion.set('off');
  system.wantsLess(true);
  expect(shown()).toBe('off');
  expect(localStorage.getItem('ui_motion')).toBe('off');
});
