/*
 * Works out one motion level from the device's stored choice and the system's wish for less
 * motion, and writes it to the root element. `start` has to run once for the system to be heard;
 * until then it counts as wanting full motion.
 */
import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { keepOnDevice, readFromDevice } from '../storage/device-storage';

export type MotionLevel = 'full' | 'reduced' | 'off';

const KEY = 'ui_motion';
const levels: readonly MotionLevel[] = ['full', 'reduced', 'off'];

/** How much the screens of this device move. Styles read the level on the root element's `data-motion`. */
@Injectable({ providedIn: 'root' })
export class MotionPreferenceService {
  private readonly destroyRef = inject(DestroyRef);
  private readonly choice = signal(readChoice());
  private readonly systemWantsLess = signal(false);
  private isStarted = false;

  readonly level = computed<MotionLevel>(() => {
    const choice = this.choice();
    if (choice !== 'auto') return choice;
    return this.systemWantsLess() ? 'reduced' : 'full';
  });

  start(): void {
    if (this.isStarted) return;
    this.isStarted = true;
    const system = matchMedia('(prefers-reduced-motion: reduce)');
    const follow = () => {
      this.systemWantsLess.set(system.matches);
      // Nothing watches `level` to update the element, so each change of a signal is followed by
      // `refresh`, in this order.
      this.refresh();
    };
    system.addEventListener('change', follow);
    this.destroyRef.onDestroy(() => system.removeEventListener('change', follow));
    // The change event does not fire for the state at the start, so that is read here.
    follow();
  }

  refresh(): void {
    document.documentElement.dataset['motion'] = this.level();
  }

  set(choice: MotionLevel | 'auto'): void {
    this.choice.set(choice);
    keepOnDevice(KEY, choice);
    this.refresh();
  }
}

function readChoice(): MotionLevel | 'auto' {
  const stored = readFromDevice(KEY);
  // A missing or unknown stored value means 'auto'.
  return levels.find((level) => level === stored) ?? 'auto';
}
