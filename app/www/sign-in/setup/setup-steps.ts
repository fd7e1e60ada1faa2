/*
 * Leads the owner through the questions in the order of `SETUP_STEPS`. The visible step is
 * derived: while a creation runs it hides the place reached, which shows again once the creation
 * is no longer busy.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { BusinessCreation } from './business-creation';
import { SetupEntries } from './setup-entries';
import { SetupPin } from './setup-pin';

export const SETUP_STEPS = ['sector', 'info', 'layout', 'pin', 'review'] as const;
export type SetupStep = (typeof SETUP_STEPS)[number];

/** Where the owner stands between the welcome and the business that is being created. */
@Injectable()
export class SetupSteps {
  private readonly entries = inject(SetupEntries);
  private readonly pin = inject(SetupPin);
  private readonly creation = inject(BusinessCreation);
  private readonly reached = signal<SetupStep | 'welcome'>('welcome');

  readonly step = computed(() => (this.creation.busy() ? 'creating' : this.reached()));
  /**
   * -1 at the welcome and during the creation, which are not in the list.
   */
  readonly wizardIndex = computed(() => SETUP_STEPS.findIndex((step) => step === this.step()));
  /**
   * A blank name does not block here, because `next()` has to run to mark the field as wrong.
   */
  readonly canContinue = computed(() => this.step() !== 'pin' || this.pin.isLongEnough());

  start(): void {
    this.reached.set('sector');
  }

  next(): void {
    const step = this.step();
    if (step === 'review') {
      void this.creation.create();
      return;
    }
    if (step === 'info' && !this.entries.name().trim()) {
      this.entries.nameError.set(true);
      return;
    }
    // Also false after a valid first entry, which still has to be repeated.
    if (step === 'pin' && !this.pin.confirm()) return;
    this.reached.set(SETUP_STEPS[this.wizardIndex() + 1]);
  }

  back(): void {
    if (this.step() === 'pin' && this.pin.back()) return;
    this.reached.set(SETUP_STEPS[this.wizardIndex() - 1] ?? 'welcome');
  }

  goTo(step: SetupStep): void {
    // A confirmed PIN stays in its second phase, so without the reset the owner would land on the
    // repetition.
    if (step === 'pin') this.pin.resetPin();
    this.reached.set(step);
  }
}
