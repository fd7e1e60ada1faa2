import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { environment } from '../../core/requests/environment';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { uint8ArrayToBase64 } from '../escpos/encoding';
import { buildReceiptBytes } from '../receipts/receipt';
import { ReceiptPrintData } from '../receipts/receipt-data';
import { EscPosPrinter, canPrintHere } from './esc-pos-printer';
import { printFailureText } from './print-failure';

/** The printer at the till: guests get their checks there, and the office its reports. */
@Injectable({ providedIn: 'root' })
export class ReceiptPrinterService {
  private readonly settings = inject(RestSettingsService);
  private readonly translations = inject(Translations);

  /** The business has one. */
  isThere(): boolean {
    return !!this.settings.getReceiptPrinterIp();
  }

  /** This device can print on it. */
  isInReach(): boolean {
    return canPrintHere() && this.isThere();
  }

  /** A check, with what the business wants on every one. */
  check(data: ReceiptPrintData): Uint8Array {
    const { settings } = this;
    return buildReceiptBytes({
      title: settings.getRestName() || 'KAVRO POS',
      codePage: environment.escPosCodePage,
      generalNotePosition: settings.getReceiptGeneralNotePosition(),
      printItemNotes: settings.shouldPrintReceiptItemNotes(),
      printItemNotesBold: settings.shouldPrintReceiptItemNotesBold(),
      ...data,
    });
  }

  /** For a bill: the business may want several. */
  get billCopies(): number {
    return this.settings.getBillCopyCount();
  }

  /** Fails with words that a person can use. */
  async print(bytes: Uint8Array, copies = 1): Promise<void> {
    const ip = this.settings.getReceiptPrinterIp();
    if (!ip) throw new Error(this.translations.text('REPORTS.PAGE.PRINTER_IP_MISSING'));
    const dataBase64 = uint8ArrayToBase64(bytes);
    try {
      for (let copy = 0; copy < copies; copy++) await EscPosPrinter.print({ ip, dataBase64 });
    } catch (error) {
      throw new Error(printFailureText(error, this.translations), { cause: error });
    }
  }
}
