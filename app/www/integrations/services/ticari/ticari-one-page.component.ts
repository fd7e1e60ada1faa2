/*
 * Edits the login and the switches of the service in one settings form. Numbers and secrets lie
 * together in the nested login record, so whoever writes one of them has to carry the others
 * along. Numbers go through the form and can be taken back; secrets go through their own rows,
 * past the form, by means of the places built here.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { recordOf, textOf } from '../../../core/records/server-record';
import { RestSettings } from '../../../core/session/session-records';
import { readFlag } from '../../../core/settings/setting-values';
import { SETTINGS } from '../../../core/settings/settings';
import { SettingsForm } from '../../../shell/settings/settings-form';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../../shell/settings/settings-page.component';
import { SwitchRowComponent } from '../../../shell/settings/switch-row.component';
import { TextRowComponent } from '../../../shell/settings/text-row.component';
import { SecretPlace, SecretRowComponent } from '../secret-row.component';

/** The service knows the business by these. Names that it uses itself stay as they are in every language. */
const NUMBERS = [
  { key: 'customer_id', title: 'Customer ID' },
  { key: 'register_number', title: 'Register Number' },
  { key: 'department_id', title: 'Department ID' },
];
/**
 * Runs while the module loads. That works because `placeOf` is a function declaration; as a
 * constant further down it would not exist yet.
 */
const SECRETS = [
  { title: 'API Key', place: placeOf('api_key') },
  { title: 'Secret Key', place: placeOf('secret_key') },
];

/** Electronic bills through Ticari1: the business's login there, and which sales it gets. */
@Component({
  selector: 'app-ticari-one-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    SecretRowComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SwitchRowComponent,
    TextRowComponent,
    TranslatePipe,
  ],
  templateUrl: './ticari-one-page.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class TicariOnePageComponent {
  protected readonly secrets = SECRETS;
  protected readonly numbers = NUMBERS;
  /**
   * The first function turns settings into the form's value, the second turns that value back into
   * settings. The login travels as a whole, so keys that this page doesn't know are kept too.
   */
  protected readonly form = new SettingsForm(
    (settings) => ({
      isOn: SETTINGS.isTicariOneEnabled.of(settings),
      sendsSales: readFlag(settings['ticari_one_adisyon'], false),
      sendsAccounts: readFlag(settings['ticari_one_cari'], false),
      login: loginIn(settings),
    }),
    ({ isOn, sendsSales, sendsAccounts, login }): RestSettings => ({
      ticari_one_entegrasyon: isOn,
      ticari_one_adisyon: sendsSales,
      ticari_one_cari: sendsAccounts,
      ticari_one_entegrasyon_login: login,
    }),
    { failed: 'SETTINGS.TICARI_ONE_PAGE.SAVE_FAILED' },
  );

  protected numberOf(key: string): string {
    return textOf(this.form.value().login[key]);
  }

  /**
   * From '7' to '88', `put('88')` makes the change and `put('7')` takes it back. Each sets its one
   * key in the login as it is at that moment.
   */
  protected changeNumber(key: string, number: string, title: string): void {
    const before = this.numberOf(key);
    const put = (value: string) => (now: { login: RestSettings }) => ({
      login: { ...now.login, [key]: value },
    });
    // Taking it back leaves alone a key that was replaced meanwhile.
    this.form.change(put(number), title, put(before));
  }
}

/**
 * Gives an empty record when no login is stored, so callers can look up a key or spread it without
 * a check.
 */
function loginIn({ ticari_one_entegrasyon_login }: RestSettings): RestSettings {
  return recordOf(ticari_one_entegrasyon_login) ?? {};
}

/**
 * Writing copies the newest login first: with only the new key in it, the other secret and the
 * numbers would be lost.
 */
function placeOf(key: string): SecretPlace {
  return {
    read: (settings) => loginIn(settings)[key],
    write: (secret, newest) => ({ ticari_one_entegrasyon_login: { ...loginIn(newest), [key]: secret } }),
  };
}
