/*
 * Shows the switch for Pavo and, while it is on, the business's key and its list of terminals. One
 * `SettingsForm` holds the switch and another the list, so each is saved under its own setting
 * with its own failure text. Removing starts in a row, which only emits, and is carried out here.
 * Adding is left to the window, which changes the settings itself; this page just opens and closes
 * it.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { textOf } from '../../../core/records/server-record';
import { RestSettings } from '../../../core/session/session-records';
import { PavoTerminal, readPavoTerminals } from '../../../core/settings/payment-terminals';
import { SettingsForm } from '../../../shell/settings/settings-form';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../../shell/settings/settings-page.component';
import { isSettingOn } from '../../catalogue';
import { SecretPlace, SecretRowComponent } from '../secret-row.component';
import { ServiceSwitchComponent } from '../service-switch.component';
import { TerminalListComponent } from '../terminals/terminal-list.component';
import { PavoTerminalRowComponent } from './pavo-terminal-row.component';
import { PavoTerminalWindowComponent } from './pavo-terminal-window.component';

/** Card payments on Pavo terminals: the business's key, and its terminals. */
@Component({
  selector: 'app-pavo-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    PavoTerminalRowComponent,
    PavoTerminalWindowComponent,
    SecretRowComponent,
    ServiceSwitchComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    TerminalListComponent,
    TranslatePipe,
  ],
  template: `
    <app-settings-page
      title="PAVO"
      back="/settings/integrations"
      [text]="'SETTINGS.PAVO_PAGE.HERO_DESC' | translate"
    >
      <app-service-switch
        title="Pavo"
        texts="SETTINGS.PAVO_PAGE."
        [value]="form.value().isOn"
        (valueChange)="form.change({ isOn: $event }, 'Pavo')"
      />
      @if (form.value().isOn) {
        <app-settings-group
          [title]="'SETTINGS.PAVO_PAGE.SETTINGS_LABEL' | translate"
          [text]="'SETTINGS.PAVO_PAGE.API_KEY_DESC' | translate"
        >
          <app-secret-row
            title="API Key"
            failed="SETTINGS.PAVO_PAGE.ERR_API_KEY_SAVE"
            missing="SETTINGS.PAVO_PAGE.ERR_API_KEY_EMPTY"
            [place]="key"
          />
        </app-settings-group>
        <app-terminal-list
          texts="SETTINGS.PAVO_PAGE."
          [text]="'SETTINGS.PAVO_PAGE.DEVICES_DESC' | translate"
          [isEmpty]="!terminals.value().list.length"
          (added)="isAdding.set(true)"
        >
          @for (terminal of terminals.value().list; track terminal.sicil_no) {
            <app-pavo-terminal-row [terminal]="terminal" (removed)="remove(terminal)" />
          }
        </app-terminal-list>
      }
    </app-settings-page>
    @if (isAdding()) {
      <app-pavo-terminal-window (closed)="isAdding.set(false)" />
    }
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class PavoPageComponent {
  private readonly translations = inject(Translations);

  protected readonly form = new SettingsForm(
    ({ pavo }) => ({ isOn: isSettingOn(pavo) }),
    ({ isOn }) => ({ pavo: isOn }),
    { failed: 'SETTINGS.PAVO_PAGE.ERR_SETTING_SAVE' },
  );
  /**
   * The list is one setting, read and written as a whole, so removing one terminal writes all the
   * remaining ones.
   */
  protected readonly terminals = new SettingsForm(
    ({ pavo_terminals }) => ({ list: readPavoTerminals(pavo_terminals) }),
    ({ list }): RestSettings => ({ pavo_terminals: list }),
    { failed: 'SETTINGS.PAVO_PAGE.ERR_DEVICES_SAVE' },
  );
  /**
   * Tells the secret row where its value lives: `read` picks it out of the settings, and `write`
   * gives the change that stores a new one.
   */
  protected readonly key: SecretPlace = {
    read: ({ pavo_api_key }) => pavo_api_key,
    write: (pavo_api_key) => ({ pavo_api_key }),
  };
  protected readonly isAdding = signal(false);

  /**
   * Takes out whatever has this terminal's number: from A1 and B2, removing B2 leaves A1.
   */
  protected remove(terminal: PavoTerminal): void {
    // Both numbers go through `textOf`, as in the window that adds them, so stray spaces don't
    // hide a match.
    const others = (list: PavoTerminal[]) =>
      list.filter(({ sicil_no }) => textOf(sicil_no) !== textOf(terminal.sicil_no));
    // Both changes are functions of the list they are given, not of the one on screen at the
    // click, so terminals added meanwhile stay. The last one is the way back: it filters first so
    // that the terminal can't be in the list twice, and puts it at the end rather than at its old
    // place.
    this.terminals.change(
      ({ list }) => ({ list: others(list) }),
      this.translations.text('SETTINGS.PLATFORM_PAGE.BRANCH_REMOVED', { name: textOf(terminal.sicil_name) }),
      ({ list }) => ({ list: [...others(list), terminal] }),
    );
  }
}
