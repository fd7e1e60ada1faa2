import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { TextParams } from '../../core/languages/translations';
import { MotionPreferenceService } from '../../core/motion/motion-preference.service';
import { Personnel } from '../../core/session/session-records';
import { StaffLoginService } from '../../core/session/staff-login.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { PinStatus, pinDots } from '../pin/pin-dots.component';
import { haptic } from '../../core/native/haptic';
import { noteWrongPin, pinPauseMs } from './wrong-pins';

interface Message {
  key: string;
  params?: TextParams;
}

const USUAL_LENGTH = 8;
const WELCOME_MS = 450;
const HAND_OVER_MS = 600;
const ERROR_MS = 700;

/** The PIN being typed: what each digit leads to, up to the unlocked till. */
@Injectable()
export class PinEntry {
  private readonly staff = inject(StaffLoginService);
  private readonly settings = inject(RestSettingsService);
  private readonly motion = inject(MotionPreferenceService);
  private readonly timers = new Set<ReturnType<typeof setTimeout>>();
  private failures = 0;
  /** Set once this entry was counted as a wrong one, however it goes on: whoever has a longer PIN passes by many that nobody has. */
  private takeBack: (() => void) | null = null;
  private turn?: ReturnType<typeof setTimeout>;

  private readonly pin = signal('');
  private readonly state = signal<PinStatus>('idle');
  private readonly said = signal<Message>({ key: '' });
  readonly pinValue = this.pin.asReadonly();
  readonly status = this.state.asReadonly();
  /** The line under the dots. */
  readonly message = this.said.asReadonly();
  readonly dots = computed(() => pinDots(this.pin()));

  constructor() {
    inject(DestroyRef).onDestroy(() => this.timers.forEach(clearTimeout));
  }

  appendToPin(digit: string): void {
    if (this.state() === 'success') return;
    if (this.state() === 'error') this.reset();
    if (this.pin().length >= this.maxLength()) return;
    this.pin.update((pin) => pin + digit);
    this.say('');
    haptic('tap');
    clearTimeout(this.turn);
    if (this.settings.shouldAutoUnlockPersonnelPin()) this.whenItsTurn(() => this.tryAutoUnlock());
  }

  deleteLastCharacter(): void {
    if (this.state() === 'success') return;
    if (this.state() === 'error') this.reset();
    else this.begin(this.pin().slice(0, -1));
  }

  clearPin(): void {
    if (this.state() === 'success') return;
    this.reset();
    this.say('');
  }

  submit(): void {
    if (this.state() !== 'idle') return;
    if (!this.pin()) {
      this.say('AUTH.PIN_EMPTY');
      return;
    }
    this.whenItsTurn(() => {
      const member = this.staff.findPersonnelByPin(this.pin());
      if (member) this.welcome(member);
      else this.fail();
    });
  }

  /** Checks an entry at once, or after the pause that wrong PINs have earned. */
  private whenItsTurn(check: () => void): void {
    clearTimeout(this.turn);
    const pause = this.takeBack ? 0 : pinPauseMs();
    this.say(pause ? 'AUTH.PIN_PAUSE' : '', { count: Math.ceil(pause / 1000) });
    if (pause) this.turn = this.later(Math.min(pause, 1000), () => this.whenItsTurn(check));
    else check();
  }

  private welcome(member: Personnel): void {
    this.takeBack?.();
    this.state.set('success');
    haptic('success');
    const name = member.name?.trim().split(/\s+/)[0];
    if (name) this.say('AUTH.PIN_WELCOME', { name });
    else this.say('AUTH.PIN_WELCOME_NO_NAME');
    const pin = this.pin();
    this.later(this.motion.level() === 'off' ? 0 : WELCOME_MS, () => void this.unlock(pin));
  }

  /** Runs an action unless the pad is gone by then. */
  private later(delay: number, action: () => void): ReturnType<typeof setTimeout> {
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      action();
    }, delay);
    this.timers.add(timer);
    return timer;
  }

  private async unlock(pin: string): Promise<void> {
    // The tables replace the lock screen meanwhile; should they not open, the pad takes the next PIN.
    this.later(HAND_OVER_MS, () => {
      if (this.state() !== 'success') return;
      this.reset();
      this.say('');
    });
    // The staff list may have changed since the welcome.
    await this.staff.personnelLogin(pin, { silent: true }).catch(() => this.fail());
  }

  private tryAutoUnlock(): void {
    const pin = this.pin();
    const member = this.staff.findPersonnelByPin(pin);
    if (member && !member.pin_begins_longer) this.welcome(member);
    else if (!member && pin.length >= this.longestPin()) this.fail();
    else if (!member && pin.length >= Math.min(...this.pinLengths())) this.count();
  }

  private fail(): void {
    this.count();
    this.staff.lookForNewStaff();
    this.state.set('error');
    this.say('AUTH.PIN_MISMATCH');
    haptic('error');
    const failure = ++this.failures;
    this.later(ERROR_MS, () => {
      if (this.state() === 'error' && failure === this.failures) this.reset();
    });
  }

  private count(): void {
    this.takeBack ??= noteWrongPin();
  }

  private reset(): void {
    this.state.set('idle');
    this.begin('');
  }

  /** What is left after digits were taken away is a new entry: another last digit tries another PIN. */
  private begin(pin: string): void {
    clearTimeout(this.turn);
    if (this.said().key === 'AUTH.PIN_PAUSE') this.say('');
    this.takeBack = null;
    this.pin.set(pin);
  }

  private maxLength(): number {
    return Math.max(USUAL_LENGTH, this.longestPin());
  }

  private longestPin(): number {
    return Math.max(0, ...this.pinLengths());
  }

  private pinLengths(): number[] {
    return this.staff.personnelWithPin().map((member) => member.pin_length ?? 0);
  }

  private say(key: string, params?: TextParams): void {
    this.said.set({ key, params });
  }
}
