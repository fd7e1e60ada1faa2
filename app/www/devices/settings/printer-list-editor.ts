import { Injectable, computed, inject, signal } from '@angular/core';
import { ReceiptPrinter, isSamePrinterName } from '../../core/settings/receipt-printers';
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
    return this.printers().some(
      (printer) =>
        isSamePrinterName(printer.name, name) && !(printer.name === edited?.name && printer.ip === edited.ip),
    );
  }

  /** Adds a network printer, or puts it in the place of `edited`. Answers whether it was saved. */
  async saveNetworkPrinter(printer: ReceiptPrinter, edited: ReceiptPrinter | null): Promise<boolean> {
    if (!(await this.savePrinter(printer, edited))) return false;
    if (edited && edited.ip !== printer.ip && isCablePrinterIp(edited.ip))
      await this.cables.disconnect(edited.ip);
    return true;
  }

  /** Saves a printer on a cable of this computer. Its address in the list stays, so other computers keep theirs. */
  async saveCablePrinter(name: string, installed: string, edited: ReceiptPrinter | null): Promise<boolean> {
    const ip = edited && isCablePrinterIp(edited.ip) ? edited.ip : nextCableIp(this.printers());
    if (!(await this.savePrinter({ name, ip }, edited))) return false;
    await this.cables.connect(ip, installed);
    return true;
  }

  async deletePrinter(printer: ReceiptPrinter): Promise<boolean> {
    if (!(await this.saveList(changePrinter(this.printers(), printer, null)))) return false;
    this.drawer.followPrinter(printer.name);
    if (isCablePrinterIp(printer.ip)) await this.cables.disconnect(printer.ip);
    return true;
  }

  private async savePrinter(printer: ReceiptPrinter, edited: ReceiptPrinter | null): Promise<boolean> {
    const printers = this.printers();
    const saved = await this.saveList(
      edited ? changePrinter(printers, edited, printer) : [...printers, printer],
    );
    if (saved && edited && edited.name !== printer.name) this.drawer.followPrinter(edited.name, printer.name);
    return saved;
  }

  private async saveList(printers: ReceiptPrinter[] | null): Promise<boolean> {
    if (this.saving()) return false;
    this.saving.set(true);
    try {
      const answer =
        printers && (await this.settings.saveSettingsPatch({ order_receipt_printers: printers }));
      const saved = !!answer && answer.status !== false;
      this.notice.saved(saved);
      return saved;
    } catch {
      // The request has told the person.
      return false;
    } finally {
      this.saving.set(false);
    }
  }
}
