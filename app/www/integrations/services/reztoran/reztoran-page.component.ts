/*
 * Shows the switch for Reztoran and, while it is on, the account and six switches for what happens
 * with orders. All seven are settings of the business and share one form, whose value uses the
 * settings' own names as keys. The table `SWITCHES` drives both the rows in the template and the
 * keys that are read, so a new switch needs an entry there, and one in `USUALLY_ON` if it should
 * start on.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { RestSettings } from '../../../core/session/session-records';
import { readWordedFlag } from '../../../core/settings/setting-values';
import { SettingsForm } from '../../../shell/settings/settings-form';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../../shell/settings/settings-page.component';
import { SwitchRowComponent } from '../../../shell/settings/switch-row.component';
import { AccountFormComponent } from '../accounts/account-form.component';
import { ServiceAccount } from '../accounts/service-account';
import { ServiceSwitchComponent } from '../service-switch.component';

/** What happens with an order, by its setting. */
const SWITCHES = [
  {
    key: 'reztoran_print',
    title: 'SETTINGS.REZTORAN_PAGE.PRINT_TITLE',
    text: 'SETTINGS.DELIVERYHERO.PRINT_DESC',
  },
  {
    key: 'reztoran_otomatik_onay',
    title: 'SETTINGS.REZTORAN_PAGE.AUTO_APPROVE_TITLE',
    text: 'SETTINGS.DELIVERYHERO.AUTO_APPROVE_DESC',
  },
  {
    key: 'reztoran_ilave_fiyat_ekle',
    title: 'SETTINGS.REZTORAN_PAGE.EXTRA_PRICE_TITLE',
    text: 'SETTINGS.REZTORAN_PAGE.EXTRA_PRICE_DESC',
  },
  {
    key: 'reztoran_sesli_uyari',
    title: 'SETTINGS.DELIVERYHERO.SOUND_TITLE',
    text: 'SETTINGS.REZTORAN_PAGE.SOUND_DESC',
  },
  {
    key: 'reztoran_adisyonda_belirt',
    title: 'SETTINGS.REZTORAN_PAGE.SHOW_SOURCE_TITLE',
    text: 'SETTINGS.REZTORAN_PAGE.SHOW_SOURCE_DESC',
  },
  {
    key: 'reztoran_poller',
    title: 'SETTINGS.REZTORAN_PAGE.POLLER_TITLE',
    text: 'SETTINGS.REZTORAN_PAGE.POLLER_DESC',
  },
] as const;
/**
 * The service's own switch is read with the others, though it has no row in the table.
 */
const KEYS = ['reztoran_entegrasyon', ...SWITCHES.map(({ key }) => key)];

/** Reservations and orders of Reztoran: the business's account there, and what happens with an order. */
@Component({
  selector: 'app-reztoran-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccountFormComponent,
    ServiceSwitchComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SwitchRowComponent,
    TranslatePipe,
  ],
  template: `
    <app-settings-page
      title="REZTORAN"
      back="/settings/integrations"
      [text]="'SETTINGS.REZTORAN_PAGE.HERO_DESC' | translate"
    >
      <app-service-switch
        title="Reztoran"
        texts="SETTINGS.REZTORAN_PAGE."
        [value]="isOn('reztoran_entegrasyon')"
        (valueChange)="change('reztoran_entegrasyon', $event, 'Reztoran')"
      />
      @if (isOn('reztoran_entegrasyon')) {
        <app-account-form [account]="account" />
        <app-settings-group
          [title]="'SETTINGS.REZTORAN_PAGE.GENERAL_TITLE' | translate"
          [text]="'SETTINGS.REZTORAN_PAGE.GENERAL_DESC' | translate"
        >
          @for (row of switches; track row.key) {
            @let title = row.title | translate;
            <app-switch-row
              [title]="title"
              [text]="row.text | translate"
              [value]="isOn(row.key)"
              (valueChange)="change(row.key, $event, title)"
            />
          }
        </app-settings-group>
      }
    </app-settings-page>
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class ReztoranPageComponent {
  protected readonly account = new ServiceAccount('reztoran');
  protected readonly switches = SWITCHES;
  /**
   * The value has the same keys as the settings, so writing needs no translation. Reading turns
   * every stored form into true or false, and those are what a change writes.
   */
  private readonly form = new SettingsForm<Record<string, boolean>>(
    (settings) => Object.fromEntries(KEYS.map((key) => [key, readSwitch(settings, key)])),
    (switches) => switches,
    // Whoever handles the orders understands no words.
    { failed: 'SETTINGS.REZTORAN_PAGE.ERR_SAVE_FAILED', renews: true },
  );

  /**
   * The key must be one of `KEYS`; for any other name the form's value holds nothing.
   */
  protected isOn(key: string): boolean {
    return this.form.value()[key];
  }

  /**
   * Names just the one switch in the change. The title is the row's translated one, or the
   * service's name for the main switch.
   */
  protected change(key: string, isOn: boolean, title: string): void {
    this.form.change({ [key]: isOn }, title);
  }
}

/** Tills ring, and look for orders, until somebody has switched that off. */
const USUALLY_ON = ['reztoran_sesli_uyari', 'reztoran_poller'];

/**
 * The fallback counts only when the setting is null or missing; a stored false is kept. With
 * nothing stored, `reztoran_poller` falls back to true and `reztoran_print` to false. Standing
 * below the class does no harm, as the form reads its settings only once a page is created, when
 * the whole module has run.
 */
const readSwitch = (settings: RestSettings, key: string): boolean =>
  readWordedFlag(settings[key] ?? USUALLY_ON.includes(key));
