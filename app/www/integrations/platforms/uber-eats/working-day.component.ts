/*
 * Edits one day's hours on a draft and hands the result to its parent, for that day or for all
 * days; it sends and stores nothing itself. The draft begins as the `day` input, and each move of
 * an end passes through `moved`, which keeps the day within its allowed length. The same function
 * yields the limits of the steppers.
 */
import { ChangeDetectionStrategy, Component, inject, input, linkedSignal, output } from '@angular/core';
import { FormWindowComponent } from '../../../shell/settings/form-window.component';
import { StepperRowComponent } from '../../../shell/settings/stepper-row.component';
import { SwitchRowComponent } from '../../../shell/settings/switch-row.component';
import { PlatformSettings } from '../platform-settings';
import { HOURS_STEP_MINUTES, WorkingDay, clock, moved } from './working-week';

/** Asks when a branch opens and closes on one day, or on every day. */
@Component({
  selector: 'app-working-day',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, StepperRowComponent, SwitchRowComponent],
  template: `
    <app-form-window
      confirm="COMMON.OK"
      [title]="title()"
      [note]="
        draft().isOpen && draft().to > 1440 ? platform.say('OVERNIGHT', { time: clock(draft().to) }) : ''
      "
      [save]="confirm"
      (closed)="closed.emit()"
    >
      <div class="card divide-line divide-y">
        <app-switch-row
          [title]="platform.say('DAY_OPEN')"
          [value]="draft().isOpen"
          (valueChange)="draft.set({ from: draft().from, to: draft().to, isOpen: $event })"
        />
        @if (draft().isOpen) {
          @for (end of ends; track end.name) {
            <app-stepper-row
              [title]="platform.say(end.title)"
              [least]="farthest(end.name, -1) / step"
              [most]="farthest(end.name, 1) / step"
              [value]="draft()[end.name] / step"
              [shown]="clock(draft()[end.name])"
              (valueChange)="move(end.name, $event * step)"
            />
          }
        }
      </div>
      <button type="button" class="btn" (click)="confirmedForAll.emit(draft()); closed.emit()">
        {{ platform.say('APPLY_ALL_DAYS') }}
      </button>
    </app-form-window>
  `,
})
export class WorkingDayComponent {
  protected readonly platform = inject(PlatformSettings);

  readonly title = input.required<string>();
  readonly day = input.required<WorkingDay>();
  readonly confirmed = output<WorkingDay>();
  readonly confirmedForAll = output<WorkingDay>();
  readonly closed = output<void>();

  /**
   * The steppers count half hours: an opening at 600 minutes is 20, and 21 coming back means 630,
   * or 10:30.
   */
  protected readonly step = HOURS_STEP_MINUTES;
  /**
   * Wraps after 24 hours, so 1590 reads 02:30 like 150 does. The window's note is what tells that
   * the closing is on the next day.
   */
  protected readonly clock = clock;
  protected readonly ends = [
    { name: 'from', title: 'OPENING' },
    { name: 'to', title: 'CLOSING' },
  ] as const;
  /**
   * Can be written to, but starts over whenever `day` becomes another object. The parent therefore
   * has to pass the same object while nothing has changed, or the edits are lost.
   */
  protected readonly draft = linkedSignal(() => this.day());

  protected move(end: 'from' | 'to', minutes: number): void {
    this.draft.update((day) => moved(day, end, minutes));
  }

  /** How far an end can be moved up or down. */
  protected farthest(end: 'from' | 'to', direction: 1 | -1): number {
    // `moved` cuts the infinite value down to its limit. For a day from 600 to 1380, the opening
    // can go from 0 to 1350 and the closing from 630 to 1800.
    return moved(this.draft(), end, direction * Infinity)[end];
  }

  protected readonly confirm = async (): Promise<boolean> => {
    // Goes out before the promise resolves, and there is nothing to wait for: the parent only
    // takes note of the day. The button for all days bypasses this and emits by itself.
    this.confirmed.emit(this.draft());
    return true;
  };
}
