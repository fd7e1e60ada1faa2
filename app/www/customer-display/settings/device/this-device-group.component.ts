/*
 * Shows two rows for this till: a switch for the guest display and a row that names the chosen
 * screen. The switch reports to DisplayChoice and reads its value back from the link, so an undo
 * in the toast moves it too. While the display is off, the second row is muted but can still be
 * pressed, and it then asks the parent to open the choice of screens. An empty status leaves out
 * the dot and its word.
 */
import { ChangeDetectionStrategy, Component, inject, output } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LinkRowComponent } from '../../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SwitchRowComponent } from '../../../shell/settings/switch-row.component';
import { DisplayChoice } from './display-choice';
import { ScreenStateComponent } from './screen-state.component';

/** What holds for this till alone. */
@Component({
  selector: 'app-this-device-group',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    LinkRowComponent,
    ScreenStateComponent,
    SettingsGroupComponent,
    SwitchRowComponent,
    TranslatePipe,
  ],
  template: `
    @let isOn = choice.link.enabled();
    @let info = choice.info();
    <app-settings-group
      [title]="'SETTINGS.CUSTOMER_DISPLAY.GROUP_DEVICE' | translate"
      [note]="'SETTINGS.CUSTOMER_DISPLAY.DEVICE_NOTE' | translate"
    >
      <app-switch-row
        [title]="'SETTINGS.CUSTOMER_DISPLAY.DEVICE_TITLE' | translate"
        [text]="'SETTINGS.CUSTOMER_DISPLAY.DEVICE_DESC' | translate"
        [value]="isOn"
        (valueChange)="choice.setEnabled($event)"
      />
      <app-link-row
        [class.text-muted]="!isOn"
        [title]="'SETTINGS.CUSTOMER_DISPLAY.SCREEN_TITLE' | translate"
        [text]="info.name"
        (pressed)="opened.emit()"
      >
        @if (info.status) {
          <app-screen-state [isOn]="info.isOn" [text]="info.status" />
        }
      </app-link-row>
    </app-settings-group>
  `,
  host: { class: 'block' },
})
export class ThisDeviceGroupComponent {
  /**
   * Has to be provided further up. A provider here would create a second list and a second timer.
   */
  protected readonly choice = inject(DisplayChoice);

  /** The screens are to be chosen from. */
  readonly opened = output<void>();
}
