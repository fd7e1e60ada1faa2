/*
 * Lays out a settings page with a band on top and the content of one of three tabs below it. The
 * page component and this class share the `tab` signal through a two-way binding, and the
 * template's switch turns its value into the staff list, two contact lists or the business
 * details. BusinessEditing is provided here, so it lives and goes with the page, and the
 * components inside can inject the same instance.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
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
    BusinessBandComponent,
    BusinessDetailsComponent,
    ContactListComponent,
    SettingsPageComponent,
    StaffListComponent,
    TranslatePipe,
  ],
  providers: [BusinessEditing],
  template: `
    <app-settings-page [title]="'SETTINGS.TABS.RESTAURANT' | translate" [tabs]="tabs()" [(tab)]="tab">
      <app-business-band hero />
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

  /**
   * The value is a translation key, so this string, the entries of `tabs` and the cases of the
   * template must stay letter for letter the same. A key without a case leaves nothing below the
   * band.
   */
  protected readonly tab = signal('SETTINGS.RESTAURANT_PAGE.TAB_PERSONNEL');
  /**
   * While there is no business, or it has no staff list, the first tab counts 0.
   */
  protected readonly tabs = computed(() => [
    { text: 'SETTINGS.RESTAURANT_PAGE.TAB_PERSONNEL', count: this.business()?.personels?.length ?? 0 },
    { text: 'SETTINGS.RESTAURANT_PAGE.TAB_CONTACT' },
    { text: 'SETTINGS.RESTAURANT_PAGE.TAB_INFO' },
  ]);
}
