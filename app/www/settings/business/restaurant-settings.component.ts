import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { StaffListComponent } from '../staff/staff-list.component';
import { BusinessBandComponent } from './business-band.component';
import { BusinessDetailsComponent } from './business-details.component';
import { BusinessEditing } from './business-editing';
import { ContactListComponent } from './contact-list.component';

/** The business: who works here, who hears of what, and what stands on its receipts. */
@Component({
  selector: 'app-restaurant-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ArrowKeysDirective,
    BusinessBandComponent,
    BusinessDetailsComponent,
    ContactListComponent,
    SettingsPageComponent,
    StaffListComponent,
    TranslatePipe,
  ],
  providers: [BusinessEditing],
  template: `
    <app-settings-page [title]="'SETTINGS.TABS.RESTAURANT' | translate">
      <app-business-band hero />
      <div class="segments" role="tablist" appArrowKeys>
        @for (each of tabs; track each) {
          <button
            type="button"
            role="tab"
            class="flex-1"
            [attr.aria-selected]="each === tab()"
            [tabIndex]="each === tab() ? 0 : -1"
            (click)="tab.set(each)"
          >
            {{ each | translate }}
            @if ($first) {
              <span class="figures font-normal">{{ staffCount() }}</span>
            }
          </button>
        }
      </div>
      @switch (tab()) {
        @case ('SETTINGS.RESTAURANT_PAGE.TAB_PERSONNEL') {
          <app-staff-list />
        }
        @case ('SETTINGS.RESTAURANT_PAGE.TAB_CONTACT') {
          <app-contact-list kind="manager_email" />
          <app-contact-list kind="telephone" />
        }
        @case ('SETTINGS.RESTAURANT_PAGE.TAB_INFO') {
          <app-business-details />
        }
      }
    </app-settings-page>
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class RestaurantSettingsComponent {
  private readonly business = inject(BusinessEditing).rest;

  protected readonly tabs = [
    'SETTINGS.RESTAURANT_PAGE.TAB_PERSONNEL',
    'SETTINGS.RESTAURANT_PAGE.TAB_CONTACT',
    'SETTINGS.RESTAURANT_PAGE.TAB_INFO',
  ] as const;
  protected readonly tab = signal<(typeof this.tabs)[number]>(this.tabs[0]);
  protected readonly staffCount = computed(() => this.business()?.personels?.length ?? 0);
}
