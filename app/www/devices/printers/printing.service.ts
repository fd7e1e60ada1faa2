import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { uint8ArrayToBase64 } from '../escpos/encoding';
import { EscPosPrinter } from './esc-pos-printer';
import { PrintFailure, printFailureText } from './print-failure';

export type PrintResult =
  { result: 'printed' | 'no_printer' } | { result: 'failed'; message: string; code?: PrintFailure['code'] };

/** Prints on the printers of the business. It always answers what happened, and never fails. */
@Injectable({ providedIn: 'root' })
export class PrintingService {
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** Prints on the printer of that name, without one on the business's fallback printer, and tells about a failure. */
  async print(printerName: string, bytes: Uint8Array): Promise<PrintResult> {
    const outcome = await this.printQuietly(printerName, bytes);
    if (outcome.result === 'failed') {
      this.toasts.error(
        this.translations.text('ORDERS_V2.ALERTS.PRINT_ERROR', {
          message: outcome.message,
        }),
      );
    } else if (outcome.result === 'no_printer') {
      this.toasts.error(
        printerName.trim()
          ? this.translations.text('ORDERS_V2.ALERTS.PRINTERS_MISSING', { printers: printerName })
          : this.translations.text('ORDERS_V2.ALERTS.RECEIPT_NO_PRINTER_IP'),
      );
    }
    return outcome;
  }

  /** For callers that print on several printers and tell about all failures at once. */
  async printQuietly(printerName: string, bytes: Uint8Array, job?: string): Promise<PrintResult> {
    const ip = printerName.trim()
      ? this.settings.getPrinterIpByName(printerName)
      : this.settings.getFallbackPrinterIp();
    if (!ip) return { result: 'no_printer' };
    try {
      await EscPosPrinter.print({ ip, dataBase64: uint8ArrayToBase64(bytes), job });
      return { result: 'printed' };
    } catch (error) {
      console.warn(`[Printers] ${printerName || ip} did not print`, error);
      const { code } = error as PrintFailure;
      return { result: 'failed', message: printFailureText(error, this.translations), code };
    }
  }
}
