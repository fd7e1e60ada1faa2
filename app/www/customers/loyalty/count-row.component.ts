import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { SettingsRow, SettingsRowComponent } from '../../shell/settings/settings-row.component';
import { StepperComponent } from '../../shell/widgets/stepper.component';

/** A number of stamps, to step to or to type. */
@Component({
  selector: 'app-count-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SettingsRowComponent, StepperComponent, TranslatePipe],
  template: `
    <app-settings-row [title]="title()" [text]="text()">
      <app-stepper
        small
        [value]="value()"
        [least]="least()"
        [most]="most()"
        [less]="'SETTINGS.RESTAURANT_PAGE.DECREASE' | translate"
        [more]="'SETTINGS.RESTAURANT_PAGE.INCREASE' | translate"
        (valueChange)="valueChange.emit($event)"
      >
        <input
          #field
          type="number"
          inputmode="numeric"
          class="input figures w-20 text-center text-lg font-semibold"
          [attr.aria-label]="title()"
          [value]="value() || ''"
          (change)="type(field)"
        />
      </app-stepper>
    </app-settings-row>
    @if (warning()) {
      <p class="text-error px-4 pb-3 text-sm" role="status">{{ warning() }}</p>
    } @else if (note()) {
      <p class="text-muted px-4 pb-3 text-sm">{{ note() }}</p>
    }
  `,
  host: { class: 'block' },
})
export class CountRowComponent extends SettingsRow {
  readonly value = input.required<number>();
  readonly least = input(1);
  readonly most = input.required<number>();
  readonly warning = input('');
  /** Why it can't go lower, for a number that is right as it is. */
  readonly note = input('');
  readonly valueChange = output<number>();

  protected type(field: HTMLInputElement): void {
    const before = this.value();
    this.valueChange.emit(field.valueAsNumber);
    // What was typed may be another way to say the number of before, such as 2000 for the most.
    field.value = String(before || '');
  }
}
