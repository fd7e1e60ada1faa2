/*
 * Turns a guest's outcome, or the lack of one, into one of four states, from which the words and
 * the drawing follow. The parent hands in the outcome; the only thing counted here is the seconds
 * left. Running out of time changes what is shown but cancels nothing.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  computed,
  inject,
  input,
  signal,
} from '@angular/core';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { StateDrawingComponent } from '../../shell/drawings/state-drawing.component';
import { ReztoranOutcome } from './discount-subject';

/** Nobody has to stand here for longer; an answer that comes later still counts. */
const WAIT_S = 30;

/**
 * The keys are the two statuses of an outcome and the two states without one. The state in
 * capitals is also part of the translation keys, so a new state needs words as well as a drawing.
 */
const drawings = { waiting: 'waiting', applied: 'done', rejected: 'failed', timeout: 'timeout' } as const;

/** Waits for what the reservation platform says to a guest's code, and shows it. */
@Component({
  selector: 'app-reztoran-answer',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppNumberPipe, StateDrawingComponent, TranslatePipe],
  template: `
    @let words = 'ORDERS_V2.DISCOUNT.REZTORAN' + '_' + state().toUpperCase();
    <app-state-drawing subject="card" [state]="drawing()" [remaining]="secondsLeft() / WAIT_S" />
    <h3>{{ words + '_TITLE' | translate }}</h3>
    @if (state() !== 'applied') {
      <p>{{ words + '_DESC' | translate: { seconds: WAIT_S } }}</p>
    } @else if (outcome()?.level; as level) {
      <p>
        @if (outcome()?.percent; as percent) {
          {{ words + '_DESC' | translate: { level, percent: percent | appNumber } }}
        } @else {
          {{ words + '_DESC_NO_PERCENT' | translate: { level } }}
        }
      </p>
    }
    @if (state() === 'waiting') {
      <p class="text-muted">{{ 'ORDERS_V2.DISCOUNT.REZTORAN_CLOSE_NOTE' | translate }}</p>
    }
    @if (state() === 'rejected' && outcome()?.message; as message) {
      <p class="font-semibold">“{{ message }}”</p>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: 0.5rem;
      min-height: 100%;
      text-align: center;
      text-wrap: balance;
      overflow-wrap: anywhere;
    }

    h3 {
      margin-top: 1rem;
      font-size: 1.25rem;
      font-weight: 700;
    }

    p {
      max-width: 32rem;
    }
  `,
  host: { role: 'status' },
})
export class ReztoranAnswerComponent {
  /** Null as long as there is none. */
  readonly outcome = input.required<ReztoranOutcome | null>();

  protected readonly WAIT_S = WAIT_S;
  /**
   * Divided by the full wait it gives the drawing its remaining part: 15 of 30 seconds is 0.5.
   */
  protected readonly secondsLeft = signal(WAIT_S);
  /**
   * The outcome goes before the clock, so an answer after 40 seconds still turns the timeout into
   * applied or rejected.
   */
  protected readonly state = computed(
    () => this.outcome()?.status ?? (this.secondsLeft() > 0 ? 'waiting' : 'timeout'),
  );
  protected readonly drawing = computed(() => drawings[this.state()]);

  constructor() {
    // Stops at 0, as the timer runs on after the wait and the remaining part must not turn
    // negative.
    const timer = setInterval(() => this.secondsLeft.update((left) => Math.max(0, left - 1)), 1000);
    // Without this the timer would outlive the component. The inject call has to stay in the
    // constructor, where an injection context exists.
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}
