/*
 * Lays out one settings page with a hero band and the same group of rows twice, first live and
 * then inert. Both groups are bound to the same four signals, so a change made in the live group
 * shows in the inert one at once. Nothing is stored: the values start afresh with each new
 * component.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { ChoiceRowComponent } from '../settings/choice-row.component';
import { HeroBandComponent } from '../settings/hero-band.component';
import { LinkRowComponent } from '../settings/link-row.component';
import { SettingsGroupComponent } from '../settings/settings-group.component';
import { SettingsPageComponent } from '../settings/settings-page.component';
import { StepperRowComponent } from '../settings/stepper-row.component';
import { SwitchRowComponent } from '../settings/switch-row.component';
import { TextRowComponent } from '../settings/text-row.component';

/** A settings page with every kind of row. */
@Component({
  selector: 'app-settings-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ChoiceRowComponent,
    HeroBandComponent,
    LinkRowComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    StepperRowComponent,
    SwitchRowComponent,
    TextRowComponent,
    TranslatePipe,
  ],
  template: `
    <app-settings-page [title]="'NAV.SETTINGS' | translate">
      <app-hero-band
        hero
        kind="payment"
        [label]="'NAV.SETTINGS' | translate"
        [headline]="'ERRORS.PAGE_NOT_FOUND_TITLE' | translate"
        [text]="'APP_UPDATE.READY_TEXT' | translate"
      >
        <button type="button" class="btn">{{ 'COMMON.SAVE' | translate }}</button>
      </app-hero-band>
      @for (off of [false, true]; track off) {
        <div>
          <app-settings-group
            [title]="'NAV.TABLES' | translate"
            [count]="off ? '' : '2 / 5'"
            [note]="'APP_UPDATE.READY_TEXT' | translate"
            [inert]="off"
          >
            <app-switch-row
              icon="table"
              [title]="'NAV.TABLES' | translate"
              [text]="'APP_UPDATE.READY_TEXT' | translate"
              [(value)]="isOn"
            />
            <app-choice-row
              icon="globe"
              [title]="'NAV.LANGUAGE' | translate"
              [choices]="choices"
              [(value)]="choice"
            />
            <app-choice-row
              inline
              [title]="'NAV.LANGUAGE' | translate"
              [text]="'APP_UPDATE.READY_TEXT' | translate"
              [choices]="choices"
              [(value)]="choice"
            />
            <app-stepper-row [title]="'NAV.ORDERS' | translate" [least]="1" [most]="9" [(value)]="count" />
            <app-text-row [title]="'AUTH.EMAIL_LABEL' | translate" missing="—" [(value)]="text" />
            <app-link-row
              link="/__widgets"
              [title]="'NAV.REPORTS' | translate"
              [text]="'APP_UPDATE.READY_TEXT' | translate"
              >12</app-link-row
            >
          </app-settings-group>
        </div>
      }
    </app-settings-page>
  `,
})
export class SettingsSamples {
  /**
   * The texts are handed over as translation keys, not as finished words; the template itself puts
   * these same keys through the translate pipe for its titles. Each value must differ from the
   * others, since it alone says which choice is taken.
   */
  protected readonly choices = [
    { value: 'tables', text: 'NAV.TABLES' },
    { value: 'orders', text: 'NAV.ORDERS' },
    { value: 'reports', text: 'NAV.REPORTS' },
  ];
  /**
   * Must hold a value from the choices above. The row with the icon and the inline row share it,
   * in both groups, so four rows follow one signal.
   */
  protected readonly choice = signal('tables');
  /**
   * Starts on, so the switch is first seen in that state.
   */
  protected readonly isOn = signal(true);
  /**
   * Starts inside the stepper's bounds of 1 and 9, with room to step both ways.
   */
  protected readonly count = signal(2);
  /**
   * Starts empty, while the row is given a dash as its missing text.
   */
  protected readonly text = signal('');
}
