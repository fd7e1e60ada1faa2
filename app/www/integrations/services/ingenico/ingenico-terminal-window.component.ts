/*
 * Turns a name, an address and a device into terminals and adds them to the business's settings.
 * Fetching devices and saving one both complete the address through wholeAddress(), which writes
 * it back into the field. addAll() takes the field as it stands, because the found devices belong
 * to that address and typing another one clears them. Both ways of adding end in add(), which
 * leaves out what is known already. The address can change during a request, so answers are
 * checked against the field before they are used.
 */
import { ChangeDetectionStrategy, Component, inject, output, signal } from '@angular/core';
import {
  INGENICO_DEFAULT_PORT,
  baseUrl,
  cleanAddress,
  deviceInfo,
  terminalKey,
} from '../../../checkout/ingenico/bridge-address';
import { BridgeDevice } from '../../../checkout/ingenico/device-check';
import { IngenicoService } from '../../../checkout/ingenico/ingenico.service';
import { TextParams, TranslatePipe, Translations } from '../../../core/languages/translations';
import { RestSettings } from '../../../core/session/session-records';
import { IngenicoTerminal, readIngenicoTerminals } from '../../../core/settings/payment-terminals';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { FormWindowComponent } from '../../../shell/settings/form-window.component';
import { BusyButtonComponent } from '../../../shell/widgets/busy-button.component';
import { TextFieldComponent } from '../../../shell/widgets/text-field.component';

/** An address on the shop's network, with or without its port. */
const ADDRESS = /^(\d{1,3}(\.\d{1,3}){3}|localhost)(:\d{1,5})?$/i;
const THIS_COMPUTER = '127.0.0.1:8080';

/** Adds Ingenico devices: one, or all that a bridge knows. */
@Component({
  selector: 'app-ingenico-terminal-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BusyButtonComponent, FormWindowComponent, TextFieldComponent, TranslatePipe],
  templateUrl: './ingenico-terminal-window.component.html',
})
export class IngenicoTerminalWindowComponent {
  private readonly ingenico = inject(IngenicoService);
  private readonly settings = inject(RestSettingsService);
  private readonly translations = inject(Translations);

  /** The keys of the devices that are there now. */
  readonly added = output<readonly string[]>();
  readonly closed = output<void>();

  protected readonly port = INGENICO_DEFAULT_PORT;
  /**
   * False in a plain browser, where window has no desktopApi.
   */
  protected readonly isDesktop = !!window.desktopApi?.ingenico;

  protected readonly name = signal('');
  protected readonly address = signal('');
  protected readonly device = signal('');
  protected readonly found = signal<readonly BridgeDevice[]>([]);
  protected readonly isAsking = signal(false);
  protected readonly nameError = signal('');
  /** Translated: it names the address. */
  protected readonly error = signal('');

  protected typeAddress(address: string): void {
    this.address.set(address);
    // The devices came from the address before, and addAll() would save them with the new one.
    this.found.set([]);
  }

  protected useThisComputer(): void {
    // Goes through typeAddress() so that devices found elsewhere are cleared as well. A name that
    // was typed stays.
    this.typeAddress(THIS_COMPUTER);
    if (!this.name().trim()) this.name.set(this.say('THIS_COMPUTER_NAME'));
    this.error.set('');
  }

  protected async fetchDevices(): Promise<void> {
    this.found.set([]);
    this.isAsking.set(true);
    const ip = await this.wholeAddress();
    // An empty address skips the request, and a failed request gives null, which is handled below
    // like an empty list.
    const devices = ip && (await this.ingenico.devices(ip).catch(() => null));
    this.isAsking.set(false);
    // Devices of another bridge than the one that is typed by now would be added with its address.
    if (!ip || this.address() !== ip) return;
    const found = (devices || []).filter(({ id }) => id);
    if (!found.length) return this.error.set(this.say('FETCH_DEVICES_FAIL', { url: baseUrl(ip) }));
    this.found.set(found);
    // A device that was typed is left alone. Otherwise the default one is picked, or the first
    // when none is marked; the list cannot be empty here.
    if (!this.device().trim()) this.pick(found.find(({ isDefault }) => isDefault) ?? found[0]);
  }

  protected pick({ name }: BridgeDevice): void {
    this.device.set(name);
    this.error.set('');
  }

  /**
   * An arrow function keeps its `this` when it is handed on as a value. The name is checked before
   * the address, so nothing is asked of the bridge without one.
   */
  protected readonly save = async (): Promise<boolean> => {
    const name = this.name().trim();
    this.nameError.set(name ? '' : 'SETTINGS.INGENICO_PAGE.ERR_NAME_REQUIRED');
    if (!name) return false;
    const ip = await this.wholeAddress();
    return !!ip && this.add([deviceInfo({ name, ip, device: this.device() })]);
  };

  protected async addAll(): Promise<void> {
    const name = this.name().trim() || 'Ingenico';
    const ip = cleanAddress(this.address());
    this.isAsking.set(true);
    // With "Kasa" typed and the devices KASA1 and KASA2 found, this adds "Kasa KASA1" and "Kasa
    // KASA2" under one address.
    const isAdded = await this.add(
      this.found().map((device) => ({ name: `${name} ${device.name}`, ip, device: device.name })),
    );
    this.isAsking.set(false);
    // Stays open after a failure, so that the error can be read.
    if (isAdded) this.closed.emit();
  }

  /** With its port, which the bridge itself tells; '' when there is none, and the person reads why. */
  private async wholeAddress(): Promise<string> {
    const host = cleanAddress(this.address());
    this.error.set('');
    // Three outcomes follow: false when the pattern does not fit, as for "shop.local"; null when
    // no port was found; otherwise the address with its port. The first two lead to different
    // messages.
    const whole = ADDRESS.test(host) && (await this.ingenico.resolveBridgeAddress(host));
    // Another address was typed meanwhile, so this answer neither overwrites it nor shows an error
    // about the old one.
    if (cleanAddress(this.address()) !== host) return '';
    // fetchDevices() compares the field with the returned address and depends on this write.
    if (whole) this.address.set(whole);
    else if (whole === null) this.error.set(this.say('ERR_PORT_NOT_FOUND', { host }));
    else this.error.set(this.say('ERR_IP_INVALID'));
    return whole || '';
  }

  /** Those that are there already stay as they are. */
  private async add(wanted: readonly IngenicoTerminal[]): Promise<boolean> {
    // Used twice: on the settings known here, to say at once that nothing is new, and again inside
    // the change.
    const missingIn = (terminals: readonly IngenicoTerminal[]) => {
      const known = new Set(terminals.map(terminalKey));
      return wanted.filter((terminal) => !known.has(terminalKey(terminal)));
    };
    const missing = missingIn(this.settings.getIngenicoTerminals());
    if (!missing.length) {
      this.error.set(this.say('ERR_IP_EXISTS'));
      return false;
    }
    // Works out the missing ones afresh from the settings it is given, as these may hold more than
    // those read above; appending the earlier list could add a device twice. An empty object
    // changes nothing.
    const change = ({ ingenico_terminals }: RestSettings): RestSettings => {
      const terminals = readIngenicoTerminals(ingenico_terminals);
      const more = missingIn(terminals);
      return more.length ? { ingenico_terminals: [...terminals, ...more] } : {};
    };
    const isSaved = await this.settings.changeSettings(change, { failed: 'SETTINGS.INGENICO_PAGE.ERR_SAVE' });
    if (isSaved) this.added.emit(missing.map(terminalKey));
    return isSaved;
  }

  private say(key: string, params?: TextParams): string {
    return this.translations.text(`SETTINGS.INGENICO_PAGE.${key}`, params);
  }
}
