/*
 * Shows the switch and account for Qapera and, once both are in place, the business's products.
 * `hasProducts` is what starts the loading. The rows come from `QaperaProducts`, which this page
 * provides for itself, and only the first part of them is drawn; `more` lengthens that part.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { AppCurrencyPipe } from '../../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../../core/languages/translations';
import { textOf } from '../../../core/records/server-record';
import { NearEndDirective } from '../../../shell/lists/near-end.directive';
import { SettingsForm } from '../../../shell/settings/settings-form';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../../shell/settings/settings-page.component';
import { SettingsRowComponent } from '../../../shell/settings/settings-row.component';
import { BusyButtonComponent } from '../../../shell/widgets/busy-button.component';
import { EmptyStateComponent } from '../../../shell/widgets/empty-state.component';
import { isSettingOn } from '../../catalogue';
import { JobBarComponent } from '../../jobs/job-bar.component';
import { QaperaBulkSyncDockService } from '../../jobs/qapera-bulk-sync-dock.service';
import { AccountFormComponent } from '../accounts/account-form.component';
import { ServiceAccount } from '../accounts/service-account';
import { ServiceSwitchComponent } from '../service-switch.component';
import { QaperaProducts } from './qapera-products';

/** So many products more are drawn whenever the end of the list comes near. */
const PAGE = 50;

/** The business's account at Qapera, and which of its products are there. */
@Component({
  selector: 'app-qapera-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccountFormComponent,
    AppCurrencyPipe,
    BusyButtonComponent,
    EmptyStateComponent,
    JobBarComponent,
    NearEndDirective,
    ServiceSwitchComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SettingsRowComponent,
    TranslatePipe,
  ],
  providers: [QaperaProducts],
  templateUrl: './qapera-page.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class QaperaPageComponent {
  protected readonly products = inject(QaperaProducts);
  protected readonly dock = inject(QaperaBulkSyncDockService);
  protected readonly account = new ServiceAccount('qapera');

  /**
   * The location is only read here: the function that writes gives back the switch alone.
   */
  protected readonly form = new SettingsForm(
    ({ qapera_entegrasyon, qapera_location_id }) => ({
      isOn: isSettingOn(qapera_entegrasyon),
      location: textOf(qapera_location_id),
    }),
    ({ isOn }) => ({ qapera_entegrasyon: isOn }),
    { failed: 'SETTINGS.QAPERA_PAGE.ERR_SAVE_FAILED' },
  );
  /**
   * Needs both the switch and a signed-in account, so turning either off and on again loads the
   * products anew.
   */
  protected readonly hasProducts = computed(() => this.form.value().isOn && this.account.isSignedIn());
  private readonly length = signal(PAGE);
  /**
   * With 120 products, 50 are drawn at first, then 100, then all 120.
   */
  protected readonly shown = computed(() => this.products.rows().slice(0, this.length()));

  constructor() {
    effect(() => {
      // `load` reads the menus' signal on its way. Without `untracked` the effect would depend on
      // it, and the arriving menus would start another load.
      if (this.hasProducts()) untracked(() => this.products.load());
    });
  }

  protected more(): void {
    // Stops growing once every row is covered, so repeated calls at the end of the list change
    // nothing.
    if (this.length() < this.products.rows().length) this.length.update((length) => length + PAGE);
  }
}
