/*
 * Lays out the shared controls side by side in their different states, so that a change of style
 * can be judged at one look. Plain elements that are styled by classes alone stand next to the
 * components built for the same purpose. The states are set by hand in the template: errors,
 * disabled fields and the busy button are fixed values, and nothing is validated or saved. Only
 * the choice field and the stepper are bound both ways to signals of the class.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { NumKeypadComponent } from '../keypad/num-keypad.component';
import { BusyButtonComponent } from '../widgets/busy-button.component';
import { ChoiceFieldComponent } from '../widgets/choice-field.component';
import { DateRangeComponent } from '../widgets/date-range.component';
import { StepperComponent } from '../widgets/stepper.component';
import { TextFieldComponent } from '../widgets/text-field.component';

/**
 * The outer loop over disabled draws the whole row of buttons twice, first usable and then
 * disabled, so seven kinds give fourteen buttons. The number keypad appears three times: as it
 * comes, tall without decimals, and disabled. The date range takes its value as two ISO dates with
 * a slash between them.
 */
@Component({
  selector: 'app-control-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    ChoiceFieldComponent,
    DateRangeComponent,
    NumKeypadComponent,
    StepperComponent,
    TextFieldComponent,
    TranslatePipe,
  ],
  template: `
    <div class="grid gap-6">
      @for (disabled of [false, true]; track disabled) {
        <div class="flex flex-wrap items-center gap-2">
          @for (kind of buttons; track kind) {
            <button type="button" class="btn {{ kind }}" [disabled]="disabled">
              {{ 'COMMON.SAVE' | translate }}
            </button>
          }
        </div>
      }
      <div class="grid gap-4 tablet:grid-cols-3">
        <label class="field">
          <span class="field-label">{{ 'AUTH.EMAIL_LABEL' | translate }}</span>
          <input class="input" placeholder="lale@bistro.example" />
          <span class="field-hint">{{ 'APP_UPDATE.READY_TEXT' | translate }}</span>
        </label>
        <label class="field">
          <span class="field-label">{{ 'AUTH.PASSWORD_LABEL' | translate }}</span>
          <input class="input" aria-invalid="true" value="kedi" />
          <span class="field-error">{{ 'ERRORS.GENERIC' | translate }}</span>
        </label>
        <label class="field">
          <span class="field-label">{{ 'NAV.LANGUAGE' | translate }}</span>
          <select class="input" disabled>
            <option>Türkçe</option>
          </select>
        </label>
      </div>
      <div class="grid items-start gap-4 tablet:grid-cols-3">
        <app-text-field
          icon="lock"
          type="password"
          error="ERRORS.GENERIC"
          value="kedi"
          [label]="'AUTH.PASSWORD_LABEL' | translate"
        />
        <app-choice-field
          [label]="'NAV.LANGUAGE' | translate"
          [hint]="'APP_UPDATE.READY_TEXT' | translate"
          [choices]="choices"
          [(value)]="choice"
        />
        <app-busy-button type="button" [busy]="true">{{ 'COMMON.SAVE' | translate }}</app-busy-button>
      </div>
      <div class="flex flex-wrap items-center gap-4">
        <span class="spinner"></span>
        <app-stepper less="less" more="more" [(value)]="count" />
        @for (checked of [true, false]; track checked) {
          <input type="checkbox" class="check" aria-label="check" [checked]="checked" />
          <input type="radio" class="check" aria-label="radio" [checked]="checked" />
          <input type="checkbox" role="switch" class="switch" aria-label="switch" [checked]="checked" />
        }
        <div class="segments">
          <button type="button" aria-pressed="true">{{ 'NAV.TABLES' | translate }}</button>
          <button type="button" aria-pressed="false">{{ 'NAV.ORDERS' | translate }}</button>
        </div>
        <button type="button" class="chip" aria-pressed="true">{{ 'NAV.TABLES' | translate }}</button>
        <button type="button" class="chip" aria-pressed="false">{{ 'NAV.ORDERS' | translate }}</button>
        <span class="badge">3</span>
        <span class="badge">128</span>
      </div>
      <div class="grid gap-4 tablet:grid-cols-3">
        <div class="card figures p-4 text-2xl font-bold">₺1.265,50</div>
        <div class="card p-4"><div class="skeleton h-8"></div></div>
      </div>
      <div class="grid items-start gap-4 tablet:grid-cols-3">
        <app-num-keypad />
        <app-num-keypad tall [decimal]="false" />
        <app-num-keypad [disabled]="true" />
      </div>
      <app-date-range class="max-w-96" value="2026-03-09/2026-03-18" />
    </div>
  `,
})
export class ControlSamples {
  /**
   * Each entry is added to the class btn, so the empty one shows the button without any variant,
   * and the last one combines a variant with a size. The entries are also the track keys of the
   * loop and have to differ from each other.
   */
  protected readonly buttons = [
    '',
    'btn-primary',
    'btn-neutral',
    'btn-danger',
    'btn-tint',
    'btn-quiet',
    'btn-primary btn-large',
  ];
  /**
   * The texts are handed over as translation keys, unlike the label and the hint, which the
   * template translates before it passes them on.
   */
  protected readonly choices = [
    { value: 'tables', text: 'NAV.TABLES' },
    { value: 'orders', text: 'NAV.ORDERS' },
  ];
  /**
   * Has to be the value of one of the choices; "tables" starts with the first. The field writes a
   * new choice back into this signal.
   */
  protected readonly choice = signal('tables');
  /**
   * Starts at 2 and is written back by the stepper.
   */
  protected readonly count = signal(2);
}
