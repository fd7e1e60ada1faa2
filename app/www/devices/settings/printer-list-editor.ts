import { Injectable, computed, inject, signal } from '@angular/core';
import { ReceiptPrinter, isSamePrinterName, readReceiptPrinters } from '../../core/settings/receipt-printers';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { CablePrintersService } from '../printers/cable-printers.service';
import { changePrinter, isCablePrinterIp, nextCableIp } from '../printers/printer-list';
import { DrawerConfigStore } from './drawer-config-store';
import { ScreenNotice } from './screen-notice';

/** Changes the printer list that all devices of the business share, and what on this device hangs on it. */
@Injectable()
export class PrinterListEditor {
  private readonly cables = inject(CablePrintersService);
  private readonly drawer = inject(DrawerConfigStore);
  private readonly notice = inject(ScreenNotice);
  private readonly settings = inject(RestSettingsService);

  private readonly saving = signal(false);
  readonly isSaving = this.saving.asReadonly();

  readonly printers = computed(() => this.settings.getOrderReceiptPrinters());

  /** Tickets go to printers by their names, so of two with one name the second would never print. */
  isNameTaken(name: string, edited: ReceiptPrinter | null): boolean {
    // Older lists may hold a name twice: whoever changes an address there does not have to rename first.
    const isKept = !!edited && isSamePrinterName(edited.name, name);
    return !isKept && this.printers().some((printer) => isSamePrinterName(printer.name, name));
  }

  /** Adds a network printer, or puts it in the place of `edited`. Answers whether it was saved. */
  async saveNetworkPrinter(printer: ReceiptPrinter, edited: ReceiptPrinter | null): Promise<boolean> {
    if (!(await this.savePrinter(() => printer, edited))) return false;
    if (edited && edited.ip !== printer.ip && isCablePrinterIp(edited.ip))
      await this.cables.disconnect(edited.ip);
    return true;
  }

  /** Saves a printer on a cable of this computer. Its address in the list stays, so other computers keep theirs. */
  async saveCablePrinter(name: string, installed: string, edited: ReceiptPrinter | null): Promise<boolean> {
    const kept = edited && isCablePrinterIp(edited.ip) ? edited.ip : '';
    const printer = (printers: ReceiptPrinter[]) => ({ name, ip: kept || nextCableIp(printers) });
    if (!(await this.savePrinter(printer, edited))) return false;
    // Which address was free is asked again while other tills save printers too: the list says what it became.
    const saved = this.settings
      .getOrderReceiptPrinters()
      .find((one) => isSamePrinterName(one.name, name) && isCablePrinterIp(one.ip));
    const ip = kept || saved?.ip;
    if (ip) await this.cables.connect(ip, installed);
    return true;
  }

  async deletePrinter(printer: ReceiptPrinter): Promise<boolean> {
    if (!(await this.change((printers) => changePrinter(printers, printer, null)))) return false;
    this.drawer.followPrinter(printer.name);
    if (isCablePrinterIp(printer.ip)) await this.cables.disconnect(printer.ip);
    return true;
  }

  private async savePrinter(
    printerIn: (printers: ReceiptPrinter[]) => ReceiptPrinter,
    edited: ReceiptPrinter | null,
  ): Promise<boolean> {
    let name = '';
    const saved = await this.change((printers) => {
      const printer = printerIn(printers);
      name = printer.name;
      // Another till may have given the name away since the window checked it.
      if (this.isNameTaken(name, edited)) return null;
      return edited ? changePrinter(printers, edited, printer) : [...printers, printer];
    });
    if (saved && edited && edited.name !== name) this.drawer.followPrinter(edited.name, name);
    return saved;
  }

  private async change(change: (printers: ReceiptPrinter[]) => ReceiptPrinter[] | null): Promise<boolean> {
    if (this.saving()) return false;
    this.saving.set(true);
    const saved = await this.settings.changeStored(
      'order_receipt_printers',
      (newest) => change(readReceiptPrinters(newest)),
      { failed: 'SETTINGS.ORDER_RECEIPT.SAVE_FAILED' },
    );
    this.saving.set(false);
    if (saved) this.notice.saved(true);
    return saved;
  }
}
