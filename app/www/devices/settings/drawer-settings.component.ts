/*
 * Shows and changes how the cash drawer is connected, and opens it as a test. The setting is read
 * through the `config` signal of DrawerConfigStore, and every change here goes back through save,
 * after which the computed values follow by themselves. Serial ports are loaded only when the
 * serial source is in use, and their list serves to warn about a port that is gone.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { isSamePrinterName, receiptPrinter } from '../../core/settings/receipt-printers';
import { ChoiceRowComponent } from '../../shell/settings/choice-row.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsRowComponent } from '../../shell/settings/settings-row.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { CashDrawerConfig } from '../drawer/cash-drawer-config';
import { CashDrawerService } from '../drawer/cash-drawer.service';
import { normalizeComPort } from '../drawer/com-port';
import { DrawerConfigStore } from './drawer-config-store';
import { PrinterListEditor } from './printer-list-editor';
import { ScreenNotice } from './screen-notice';

/** Where the cash drawer of this device hangs, and a test that opens it. */
@Component({
  selector: 'app-drawer-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    ChoiceRowComponent,
    IconButtonComponent,
    SettingsGroupComponent,
    SettingsRowComponent,
    SwitchRowComponent,
    TranslatePipe,
  ],
  templateUrl: './drawer-settings.component.html',
  host: { class: 'block' },
})
export class DrawerSettingsComponent {
  private readonly drawer = inject(CashDrawerService);
  private readonly notice = inject(ScreenNotice);
  private readonly setting = inject(DrawerConfigStore);

  protected readonly isSupported = this.drawer.isSupported();
  protected readonly hasPorts = this.drawer.isSerialSupported();
  /** Whether the drawer can hang on the device itself; unknown until the device has answered. */
  protected readonly hasOwnDrawer = signal<boolean | null>(this.hasPorts || null);

  protected readonly config = this.setting.config;
  protected readonly printers = inject(PrinterListEditor).printers;
  /**
   * Null until the ports have been listed once, which differs from a list that came back empty.
   */
  protected readonly ports = signal<string[] | null>(null);
  protected readonly isLoadingPorts = signal(false);
  protected readonly isTesting = signal(false);

  /**
   * Stays quiet while the ports are unknown or none were found; it warns only when there are
   * others to choose from and the saved one is not among them.
   */
  protected readonly isPortMissing = computed(() => {
    const port = this.config().serialPort;
    return !!port && !!this.ports()?.length && !this.ports()!.includes(port);
  });
  /** The name of the drawer's printer as the list has it; '' for none, or one that is gone. */
  protected readonly printer = computed(
    () => this.printers().find(({ name }) => isSamePrinterName(name, this.config().printer))?.name ?? '',
  );
  /**
   * True when a name is saved but the list no longer has it; with no name saved there is nothing
   * to miss.
   */
  protected readonly isPrinterMissing = computed(() => !!this.config().printer && !this.printer());
  /**
   * The empty choice exists only while `printer` is '', so the current value has a matching entry,
   * and nobody can go back to none once a printer is chosen.
   */
  protected readonly printerChoices = computed(() => [
    ...(this.printer() ? [] : [{ value: '', text: 'SETTINGS.CASH_DRAWER.PRINTER_PLACEHOLDER' }]),
    ...this.printers().map(({ name }) => ({ value: name, text: name })),
  ]);

  protected readonly sources = [
    { value: 'serial', text: 'SETTINGS.CASH_DRAWER.SOURCE_SERIAL' },
    { value: 'printer', text: 'SETTINGS.CASH_DRAWER.SOURCE_PRINTER' },
  ] as const;
  protected readonly pins = [
    { value: 2, text: 'SETTINGS.CASH_DRAWER.PIN_2' },
    { value: 5, text: 'SETTINGS.CASH_DRAWER.PIN_5' },
  ] as const;
  protected readonly methods = [
    { value: 'bytes', text: 'SETTINGS.CASH_DRAWER.METHOD_BYTES' },
    { value: 'dtr', text: 'SETTINGS.CASH_DRAWER.METHOD_DTR' },
    { value: 'rts', text: 'SETTINGS.CASH_DRAWER.METHOD_RTS' },
  ] as const;

  constructor() {
    // With another source the ports are not needed yet; setSource loads them on the switch to
    // serial.
    if (this.hasPorts && this.config().source === 'serial') void this.loadPorts();
    // With serial ports the answer is already true from the start, so the device is asked only
    // without them.
    if (!this.hasPorts && this.isSupported) {
      void this.drawer.isDeviceDrawerAvailable().then((available) => this.hasOwnDrawer.set(available));
    }
  }

  protected save(patch: Partial<CashDrawerConfig>): void {
    const config = this.config();
    // Compares just the keys in the patch. Choosing the same value again then writes nothing and
    // shows no notice.
    const changed = (Object.keys(patch) as (keyof CashDrawerConfig)[]).some(
      (key) => patch[key] !== config[key],
    );
    if (changed) this.setting.save(patch);
  }

  protected switch(enabled: boolean): void {
    // `printer` is also empty when the saved printer has left the list, so switching on replaces a
    // stale name as well. Both values go in one patch; with no receipt printer to be found the
    // drawer is switched on with an empty name.
    const needsPrinter = enabled && this.config().source === 'printer' && !this.printer();
    this.save(needsPrinter ? { enabled, printer: receiptPrinter(this.printers())?.name ?? '' } : { enabled });
  }

  protected async setSource(source: CashDrawerConfig['source']): Promise<void> {
    if (source === this.config().source) return;
    // Saved before the ports are loaded, so the screen changes at once and does not wait for the
    // device.
    this.save({ source });
    if (source !== 'serial' || !this.hasPorts) return;
    await this.loadPorts();
    const [only, ...others] = this.ports() ?? [];
    // Picks the port only if there is no choice to make: COM3 alone is saved, COM3 and COM4 are
    // left to the user. The config is read again after the wait, so a port entered meanwhile is
    // kept.
    if (only && !others.length && !this.config().serialPort) this.save({ serialPort: only.toUpperCase() });
  }

  protected setPort(field: HTMLInputElement): void {
    // Null means that the text is no port; any other result is saved in its normalized form.
    const port = normalizeComPort(field.value);
    if (port === null) this.notice.show('warning', 'SETTINGS.CASH_DRAWER.PORT_INVALID');
    else this.save({ serialPort: port });
    // Writes the field back by hand: after a refused entry the config has not changed, so nothing
    // else would replace the wrong text. After a good one it shows the form that was saved.
    field.value = this.config().serialPort;
  }

  protected async loadPorts(): Promise<void> {
    this.isLoadingPorts.set(true);
    this.ports.set(await this.drawer.listSerialPorts());
    this.isLoadingPorts.set(false);
  }

  protected async test(): Promise<void> {
    this.isTesting.set(true);
    const result = await this.drawer.test();
    this.isTesting.set(false);
    // Any answer but the three named ones is shown as a failure to open.
    if (result === 'ok') this.notice.show('success', 'SETTINGS.CASH_DRAWER.TEST_SENT');
    else if (result === 'no_printer') this.notice.show('warning', 'SETTINGS.CASH_DRAWER.SELECT_PRINTER');
    else if (result === 'no_port') this.notice.show('warning', 'SETTINGS.CASH_DRAWER.SELECT_PORT');
    else this.notice.show('error', 'SETTINGS.CASH_DRAWER.OPEN_FAILED');
  }
}
