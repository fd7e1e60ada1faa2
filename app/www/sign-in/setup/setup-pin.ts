import { Injectable, computed, signal } from '@angular/core';
import { pinDots } from '../pin/pin-dots.component';

export const SETUP_PIN_MIN_LENGTH = 4;
export const SETUP_PIN_MAX_LENGTH = 6;

/** The manager's PIN, chosen in a first phase and confirmed in a second. */
@Injectable()
export class SetupPin {
  private readonly first = signal('');
  private readonly repeat = signal('');
  private readonly phase = signal<1 | 2>(1);
  private readonly differed = signal(false);

  readonly pin = this.first.asReadonly();
  readonly pinPhase = this.phase.asReadonly();
  readonly pinError = this.differed.asReadonly();
  readonly pinDots = computed(() => pinDots(this.current()()));
  readonly isLongEnough = computed(() => this.current()().length >= SETUP_PIN_MIN_LENGTH);
  private readonly current = computed(() => (this.phase() === 1 ? this.first : this.repeat));

  pressKey(digit: string): void {
    this.differed.set(false);
    this.current().update((pin) => (pin.length < SETUP_PIN_MAX_LENGTH ? pin + digit : pin));
  }

  deleteDigit(): void {
    this.current().update((pin) => pin.slice(0, -1));
  }

  clearPin(): void {
    this.current().set('');
  }

  resetPin(): void {
    this.startAgain(false);
  }

  /** Goes on to the next phase; true once both entries are the same. */
  confirm(): boolean {
    if (this.phase() === 1) {
      this.repeat.set('');
      this.phase.set(2);
      return false;
    }
    if (this.repeat() === this.first()) return true;
    this.startAgain(true);
    return false;
  }

  /** Back to the first phase; false when there was no way back. */
  back(): boolean {
    if (this.phase() === 1) return false;
    this.repeat.set('');
    this.phase.set(1);
    return true;
  }

  private startAgain(differed: boolean): void {
    this.first.set('');
    this.repeat.set('');
    this.phase.set(1);
    this.differed.set(differed);
  }
}
