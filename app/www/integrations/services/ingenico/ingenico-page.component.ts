/*
 * Brings together settings of two different reaches. The service switch and the list of devices go
 * through a SettingsForm and belong to the business, while being off here and the chosen device
 * are kept for this till alone. Signals mirror the till's own values and are read back after each
 * write, so the page shows what is really in force. Removing a device touches both sides, the
 * shared list first and the till's choice after it.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import {
  INGENICO_DEFAULT_PORT,
  getTabletTerminalKey,
  setTabletTerminalKey,
  terminalKey,
} from '../../../checkout/ingenico/bridge-address';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { RestSettings } from '../../../core/session/session-records';
import {
  IngenicoTerminal,
  isTabletDisabled,
  readIngenicoTerminals,
  setTabletDisabled,
} from '../../../core/settings/payment-terminals';
import { Toasts } from '../../../core/toasts/toasts';
import { SettingsForm } from '../../../shell/settings/settings-form';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../../shell/settings/settings-page.component';
import { SwitchRowComponent } from '../../../shell/settings/switch-row.component';
import { isSettingOn } from '../../catalogue';
import { ServiceSwitchComponent } from '../service-switch.component';
import { TerminalListComponent } from '../terminals/terminal-list.component';
import { IngenicoTerminalRowComponent } from './ingenico-terminal-row.component';
import { IngenicoTerminalWindowComponent } from './ingenico-terminal-window.component';

/** Receipts and card payments on Ingenico devices: those of the business, and which of them this till uses. */
@Component({
  selector: 'app-ingenico-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    IngenicoTerminalRowComponent,
    IngenicoTerminalWindowComponent,
    ServiceSwitchComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SwitchRowComponent,
    TerminalListComponent,
    TranslatePipe,
  ],
  templateUrl: './ingenico-page.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class IngenicoPageComponent {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /**
   * The first function turns the stored settings into the form's value, and the second turns that
   * value back into settings; a field added to one is needed in the other as well.
   */
  protected readonly form = new SettingsForm(
    ({ ingenico, ingenico_terminals }) => ({
      isOn: isSettingOn(ingenico),
      list: readIngenicoTerminals(ingenico_terminals),
    }),
    ({ isOn, list }): RestSettings => ({ ingenico: isOn, ingenico_terminals: list }),
    { failed: 'SETTINGS.INGENICO_PAGE.ERR_SAVE' },
  );
  protected readonly keyOf = terminalKey;
  /**
   * The hint about using a single device is added from two devices on, as there is nothing to
   * choose between before that.
   */
  protected readonly text = computed(() => {
    const text = this.say('DEVICES_DESC', { port: INGENICO_DEFAULT_PORT });
    return this.form.value().list.length > 1 ? `${text} ${this.say('TABLET_ONLY_HINT')}` : text;
  });
  protected readonly isAdding = signal(false);
  /** The keys of those that were added just now. */
  protected readonly added = signal<readonly string[]>([]);

  /** What only this till has decided. */
  protected readonly isOffHere = signal(isTabletDisabled());
  /**
   * An empty string means that no device is chosen.
   */
  protected readonly chosenKey = signal(getTabletTerminalKey());

  protected switchOffHere(isOff: boolean): void {
    // A false return means that the value could not be kept, which the person is told. The signal
    // is then set from the stored value and not from isOff.
    if (!setTabletDisabled(isOff)) this.sayNotKept();
    this.isOffHere.set(isTabletDisabled());
  }

  /** The chosen one again means that this till asks. */
  protected choose(terminal: IngenicoTerminal): void {
    const key = terminalKey(terminal);
    // With A chosen, choosing A stores an empty key and choosing B stores B's.
    this.keepChoice(key === this.chosenKey() ? '' : key);
  }

  protected async remove(terminal: IngenicoTerminal): Promise<void> {
    const key = terminalKey(terminal);
    // Compares keys and not objects, because the lists passed in may hold other copies of the same
    // device.
    const others = (list: IngenicoTerminal[]) => list.filter((one) => terminalKey(one) !== key);
    // The last argument puts the device back at the end of the list as it is by then. Filtering
    // first keeps it from standing there twice: [A, B] without B is [A], and B returns as [A, B].
    const isRemoved = await this.form.save(
      ({ list }) => ({ list: others(list) }),
      this.translations.text('SETTINGS.PLATFORM_PAGE.BRANCH_REMOVED', { name: terminal.name || terminal.ip }),
      ({ list }) => ({ list: [...others(list), terminal] }),
    );
    // Waits for the save, because after a failed one the device is still listed and the choice
    // still holds. Once the device is gone, the till must not stay bound to its key.
    if (isRemoved && key === this.chosenKey()) this.keepChoice('');
  }

  private keepChoice(key: string): void {
    if (!setTabletTerminalKey(key)) this.sayNotKept();
    this.chosenKey.set(getTabletTerminalKey());
  }

  /** It holds until this window closes. */
  private sayNotKept(): void {
    this.toasts.error(this.say('TABLET_ONLY_SAVE_FAIL'));
  }

  private say(key: string, params?: Record<string, number>): string {
    return this.translations.text(`SETTINGS.INGENICO_PAGE.${key}`, params);
  }
}
