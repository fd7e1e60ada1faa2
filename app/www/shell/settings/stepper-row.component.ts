/*
 * Joins a settings row and a stepper, so that a number can be lowered or raised within its bounds.
 * Inputs pass straight down to the two, and the stepper's change passes straight up to the parent.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { StepperComponent } from '../widgets/stepper.component';
import { SettingsRow, SettingsRowComponent } from './settings-row.component';

/** A small number. `SettingsForm.step` makes one change of a run of taps. */
@Component({
  selector: 'app-stepper-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SettingsRowComponent, StepperComponent, TranslatePipe],
  template: `
    <app-settings-row [icon]="icon()" [title]="title()" [text]="text()">
      <app-stepper
        small
        [value]="value()"
        [least]="least()"
        [most]="most()"
        [less]="'SETTINGS.RESTAURANT_PAGE.DECREASE' | translate"
        [more]="'SETTINGS.RESTAURANT_PAGE.INCREASE' | translate"
        (valueChange)="valueChange.emit($event)"
      >
        <span class="figures min-w-16 text-center text-lg font-semibold" aria-live="polite">
          {{ shown() || value() }}
        </span>
      </app-stepper>
    </app-settings-row>
  `,
  host: { class: 'block' },
})
export class StepperRowComponent extends SettingsRow {
  /**
   * The row keeps no number of its own, so the figure changes once the parent passes a new value.
   * A non-empty `shown` covers this one, so a parent that sets both must change both.
   */
  readonly value = input.required<number>();
  readonly least = input(0);
  /**
   * No finite number lies above this default.
   */
  readonly most = input(Infinity);
  /** The value with its unit. */
  readonly shown = input('');
  readonly valueChange = output<number>();
}
