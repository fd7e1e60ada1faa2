/*
 * Opens a cash drawer that hangs on a receipt printer, on a serial port or in the device itself.
 * The ways in are a cash payment, the lock screen and the settings screen; each loads the setting
 * through getConfig and hands it to kick, which picks the route by source. Both routes end in
 * attempt, which turns a thrown error into a result. The setting lives in device storage, not in
 * the service, and getConfig may rewrite it when the printer has moved or changed its name.
 */
import { Injectable, inject } from '@angular/core';
import { EventsApiService } from '../../core/events/events-api.service';
import { Translations } from '../../core/languages/translations';
import { nativePlatform } from '../../core/native/native-app';
import { isSamePrinterName } from '../../core/settings/receipt-printers';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { buildCashDrawerKickBytes } from '../escpos/commands';
import { uint8ArrayToBase64 } from '../escpos/encoding';
import { EscPosPrinter, canPrintHere } from '../printers/esc-pos-printer';
import { sumCashAmount } from './cash-amount';
import { CashDrawerConfig, readDrawerConfig, writeDrawerConfig } from './cash-drawer-config';

/**
 * 'no_port' and 'no_printer' mean that nothing was sent, 'failed' that sending went wrong.
 * 'disabled' comes from openFromLockScreen alone, as kick doesn't look at the switch.
 */
export type KickResult = 'ok' | 'failed' | 'no_port' | 'no_printer' | 'disabled';

/** Opens the cash drawer. Every kick reads the device's setting anew and ends in a result, never in an error. */
@Injectable({ providedIn: 'root' })
export class CashDrawerService {
  private readonly events = inject(EventsApiService);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  isSupported(): boolean {
    return canPrintHere();
  }

  /** The desktop shell can write to this computer's ports. */
  isSerialSupported(): boolean {
    return !!window.desktopApi?.cashDrawer;
  }

  /**
   * The shell's ports are asked about first, then the drawer built into an Android till. A plugin
   * that fails counts as having no drawer.
   */
  async isDeviceDrawerAvailable(): Promise<boolean> {
    if (this.isSerialSupported()) return true;
    if (nativePlatform() !== 'android') return false;
    return EscPosPrinter.isDeviceDrawerAvailable().then(
      ({ available }) => available === true,
      () => false,
    );
  }

  async listSerialPorts(): Promise<string[]> {
    try {
      // Without a desktop shell this is an empty list, not an error.
      return (await window.desktopApi?.cashDrawer.listPorts())?.ports ?? [];
    } catch {
      // The port can still be typed in.
      return [];
    }
  }

  /**
   * Reads the setting and brings the printer's name and address up to date with the business's
   * list. The read can therefore write to storage.
   */
  getConfig(): CashDrawerConfig {
    const config = readDrawerConfig();
    if (!config.printer) return config;
    const printers = this.settings.getOrderReceiptPrinters();
    const named = printers.find(({ name }) => isSamePrinterName(name, config.printer));
    // The name decides first and the address only when no printer has that name. "Kasa" at .33,
    // renamed "Bar" elsewhere, is found through .33; "Kasa" moved to .40 is found by name.
    const found = named ?? printers.find(({ ip }) => ip === config.printerIp);
    // A printer that is nowhere in the list stays in the setting as it is, and a match with an
    // unchanged address needs no write.
    if (!found || (named && named.ip === config.printerIp)) return config;
    const followed = { ...config, printer: named ? config.printer : found.name, printerIp: found.ip };
    writeDrawerConfig(followed);
    return followed;
  }

  /**
   * The patch goes over the current setting, so a caller passes only what changes. A printer saved
   * by name alone gets its address at a later getConfig.
   */
  saveConfig(patch: Partial<CashDrawerConfig>): boolean {
    return writeDrawerConfig({ ...this.getConfig(), ...patch });
  }

  /** Keeps the drawer on its printer when that is renamed; a deleted printer leaves a drawer that hung on it switched off. */
  onPrinterRenamed(oldName: string, newName?: string | null): void {
    // Reads the stored record directly: getConfig might already have followed the address to the
    // new name, and the old name would then no longer match.
    const { printer, source, enabled } = readDrawerConfig();
    if (!printer || !isSamePrinterName(printer, oldName)) return;
    const name = newName?.trim() ?? '';
    // Who has moved the drawer to another port still has the printer in the settings.
    this.saveConfig({ printer: name, printerIp: '', enabled: enabled && (!!name || source === 'serial') });
  }

  /** Opens the drawer for the money of a payment that was just booked. */
  openIfCash(payments: unknown): void {
    // The payment doesn't wait for the drawer. An amount of zero or less opens nothing, and
    // neither does a card payment.
    if (sumCashAmount(payments) > 0 && this.canOpenFromLockScreen()) void this.kick(this.getConfig(), true);
  }

  canOpenFromLockScreen(): boolean {
    // Only the switch and the device matter here, so the stored record is enough and the printer
    // list isn't consulted.
    return readDrawerConfig().enabled && this.isSupported();
  }

  /** Opens the drawer without a payment, which the event log keeps. */
  async openFromLockScreen(): Promise<KickResult> {
    if (!this.canOpenFromLockScreen()) return 'disabled';
    // Loaded once for both the kick and the event, so the log names the drawer that was actually
    // tried.
    const config = this.getConfig();
    const result = await this.kick(config, true);
    // Tracked after the kick, with its result, so failed attempts are logged as well.
    this.events.track('cash_drawer_open', {
      data: { source: 'lock_screen', drawer: config.source, ...this.whereItHangs(config), result },
    });
    return result;
  }

  /** Opens the drawer for the settings screen, which says itself how it went. */
  test(): Promise<KickResult> {
    // The switch isn't checked, so a drawer can be tried out before it is turned on.
    return this.kick(this.getConfig(), false);
  }

  kick(config: CashDrawerConfig, withToasts: boolean): Promise<KickResult> {
    return config.source === 'serial'
      ? this.kickSerial(config, withToasts)
      : this.kickPrinter(config, withToasts);
  }

  private async kickSerial(config: CashDrawerConfig, withToasts: boolean): Promise<KickResult> {
    const drawer = window.desktopApi?.cashDrawer;
    // Without the shell, 'serial' stands for the drawer built into the device. This comes before
    // the port check because that drawer needs no port.
    if (!drawer) {
      return this.attempt('cihazın çekmecesi açılamadı', withToasts, () => EscPosPrinter.openDeviceDrawer());
    }
    if (!config.serialPort) {
      if (withToasts) this.toasts.warning(this.translations.text('SETTINGS.CASH_DRAWER.NO_PORT'));
      return 'no_port';
    }
    return this.attempt('çekmece portu açılamadı', withToasts, async () => {
      const answer = await drawer.open({ port: config.serialPort, method: config.serialMethod });
      // The shell reports a failure as an answer, not as a rejection. Throwing here sends it down
      // the same path in attempt as any other error.
      if (!answer.ok) throw new Error(answer.message || 'open failed');
    });
  }

  private async kickPrinter(config: CashDrawerConfig, withToasts: boolean): Promise<KickResult> {
    const printers = this.settings.getOrderReceiptPrinters();
    // The address comes from the current list, not from the setting, so a printer missing from the
    // list isn't kicked at its last known address.
    const ip = config.printer && printers.find(({ name }) => isSamePrinterName(name, config.printer))?.ip;
    if (!ip) {
      if (withToasts) this.toasts.warning(this.translations.text('SETTINGS.CASH_DRAWER.NO_PRINTER'));
      return 'no_printer';
    }
    // Pin 5 gives the bytes 27, 112, 1, 25, 250; pin 2 has 0 in the third place.
    const dataBase64 = uint8ArrayToBase64(buildCashDrawerKickBytes(config.pin));
    return this.attempt('açma komutu gönderilemedi', withToasts, () =>
      EscPosPrinter.print({ ip, port: 9100, dataBase64 }),
    );
  }

  /**
   * Callers pass the action as a function so that it starts inside the try, where an error thrown
   * at once is caught like a later rejection.
   */
  private async attempt(
    failure: string,
    withToasts: boolean,
    open: () => Promise<unknown>,
  ): Promise<KickResult> {
    try {
      await open();
      return 'ok';
    } catch (error) {
      // The console gets the cause, while the toast carries only a general message.
      console.warn(`[CashDrawer] ${failure}`, error);
      if (withToasts) this.toasts.error(this.translations.text('SETTINGS.CASH_DRAWER.OPEN_FAILED'));
      return 'failed';
    }
  }

  /**
   * Follows the same branches as kick and kickSerial; a new kind of drawer has to be added in both
   * places, or the log names the wrong one.
   */
  private whereItHangs(config: CashDrawerConfig): Record<string, unknown> {
    if (config.source === 'printer') return { printer: config.printer, pin: config.pin };
    if (!this.isSerialSupported()) return { device: 'sunmi' };
    return { port: config.serialPort, method: config.serialMethod };
  }
}
