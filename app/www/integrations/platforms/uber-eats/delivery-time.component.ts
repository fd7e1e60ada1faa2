/*
 * Edits the shortest and longest delivery time of a branch in a form window with two steppers. The
 * times shown are merged from usual values, what was sent earlier in the visit and what has been
 * changed in this window. Changes stay here until the window calls `send`, which passes them to
 * `StoreRequests`.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { FormWindowComponent } from '../../../shell/settings/form-window.component';
import { StepperRowComponent } from '../../../shell/settings/stepper-row.component';
import { EnteredBranch, PlatformSettings } from '../platform-settings';
import { StoreRequests } from './store-requests';

/**
 * The steppers count in steps, not minutes: 30 minutes go in as 6, and a 7 coming back is set as
 * 35. Bounds and usual times should be multiples of this to give whole steps.
 */
const STEP = 5;
/**
 * One step below the bounds of the other end, so a valid pair is left even at the edges: 15 with
 * 20, and 85 with 90.
 */
const DELIVERY_MIN_BOUNDS = [15, 85];
const DELIVERY_MAX_BOUNDS = [20, 90];
const USUAL = { min: 30, max: 45 };

/** Asks how long guests wait for the branch's own couriers. */
@Component({
  selector: 'app-delivery-time',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, StepperRowComponent],
  template: `
    <app-form-window
      confirm="SETTINGS.TRENDYOL_PAGE.SEND_SHORT"
      [title]="platform.say('DELIVERY_TIME_TITLE')"
      [save]="send"
      (closed)="closed.emit()"
    >
      <p>{{ platform.say('DELIVERY_SHEET_DESC', { name: branch().name }) }}</p>
      <div class="card divide-line divide-y">
        @for (end of ends; track end.name) {
          <app-stepper-row
            [title]="platform.say(end.title)"
            [least]="end.bounds[0] / step"
            [most]="end.bounds[1] / step"
            [value]="time()[end.name] / step"
            [shown]="platform.say('MINUTES', { count: time()[end.name] })"
            (valueChange)="set(end.name, $event * step)"
          />
        }
      </div>
      @if (isWrong()) {
        <p class="text-error font-semibold" role="alert">{{ platform.say('DELIVERY_MIN_LT_MAX') }}</p>
      } @else {
        <p class="text-muted text-sm">{{ platform.say('DELIVERY_RULE') }}</p>
      }
    </app-form-window>
  `,
})
export class DeliveryTimeComponent {
  protected readonly platform = inject(PlatformSettings);
  private readonly requests = inject(StoreRequests);

  readonly branch = input.required<EnteredBranch>();
  readonly closed = output<void>();

  protected readonly step = STEP;
  protected readonly ends = [
    { name: 'min', title: 'DELIVERY_MIN', bounds: DELIVERY_MIN_BOUNDS },
    { name: 'max', title: 'DELIVERY_MAX', bounds: DELIVERY_MAX_BOUNDS },
  ] as const;
  /**
   * Holds just the ends that were touched.
   */
  private readonly chosen = signal({});
  /**
   * Later spreads win. With 20 and 40 sent before and 50 chosen as the longest, this gives 20 and
   * 50; with nothing sent, the spread of undefined adds nothing.
   */
  protected readonly time = computed(() => ({
    ...USUAL,
    ...this.requests.deliveryTimeOf(this.branch().code),
    ...this.chosen(),
  }));
  /**
   * The two ranges overlap, so the steppers alone allow 50 to 40. Equal ends are wrong as well.
   */
  protected readonly isWrong = computed(() => this.time().min >= this.time().max);

  protected set(end: 'min' | 'max', minutes: number): void {
    this.chosen.update((chosen) => ({ ...chosen, [end]: minutes }));
  }

  /**
   * An arrow function, because the template hands it over as a value and `this` has to survive
   * that. Wrong times give false without a request.
   */
  protected readonly send = async (): Promise<boolean> => {
    const { code, name } = this.branch();
    return !this.isWrong() && this.requests.sendDeliveryTime(code, name, this.time());
  };
}
