import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';

/** Switches an outside service on and off. While it is off, it says in place of everything else what it would be good for. */
@Component({
  selector: 'app-service-switch',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, SettingsGroupComponent, SwitchRowComponent, TranslatePipe],
  template: `
    <app-settings-group>
      <app-switch-row
        [title]="title()"
        [text]="(value() ? 'SETTINGS.DELIVERYHERO.BADGE_ON' : 'SETTINGS.DELIVERYHERO.BADGE_OFF') | translate"
        [value]="value()"
        (valueChange)="valueChange.emit($event)"
      />
      @if (!value()) {
        <app-empty-state
          kind="plug"
          [title]="texts() + 'DISABLED_TITLE' | translate"
          [text]="texts() + 'DISABLED_DESC' | translate"
        />
      }
    </app-settings-group>
  `,
  host: { class: 'block' },
})
export class ServiceSwitchComponent {
  readonly title = input.required<string>();
  /** The group of the service's texts, such as "SETTINGS.PAVO_PAGE.". */
  readonly texts = input.required<string>();
  readonly value = input.required<boolean>();
  readonly valueChange = output<boolean>();
}
