import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { nativePlatform, nativePlugin } from '../../core/native/native-app';
import { Dialogs } from '../window/dialogs.service';
import { QrScannerOverlayComponent } from './qr-scanner-overlay.component';

/** The scanner of the phone app's runtime. */
interface ScannerPlugin {
  scanBarcode(options: object): Promise<{ ScanResult?: string }>;
}

/** As that scanner numbers them: QR codes only, the camera at the back, whichever way the phone is held. */
const QR_AT_THE_BACK = { hint: 0, cameraDirection: 1, scanOrientation: 3, scanButton: false, scanText: ' ' };

/** Reads the QR codes that guests show: with the phone's own scanner, elsewhere with the camera. */
@Injectable({ providedIn: 'root' })
export class CardReaderService {
  private readonly dialogs = inject(Dialogs);
  private readonly translations = inject(Translations);

  get isAvailable(): boolean {
    return nativePlatform() !== 'web' || !!navigator.mediaDevices?.getUserMedia;
  }

  /** For people; '' when codes can be read. Browsers lend the camera to secure pages only. */
  get unavailableReason(): string {
    return this.isAvailable ? '' : this.translations.text('CARD_READER_SERVICE.INSECURE_CONTEXT');
  }

  /** What the code says. Fails with a text for people. */
  async scanQr(): Promise<string> {
    const text = (key: string) => this.translations.text(`CARD_READER_SERVICE.${key}`);
    const scanner = nativePlugin<ScannerPlugin>('CapacitorBarcodeScanner');
    if (scanner) {
      const options = { ...QR_AT_THE_BACK, scanInstructions: text('SCAN_INSTRUCTIONS') };
      const { ScanResult = '' } = await scanner.scanBarcode(options).catch((error: unknown) => {
        console.warn('The scanner of the phone:', error);
        throw new Error(this.translations.text(keyOf(error)));
      });
      if (!ScanResult.trim()) throw new Error(text('QR_READ_FAILED'));
      return ScanResult.trim();
    }
    if (!this.isAvailable) throw new Error(text('INSECURE_CONTEXT'));
    const answer = await this.dialogs.open(QrScannerOverlayComponent, {});
    if (!answer) throw new Error(SCAN_CANCELLED);
    if ('failure' in answer) throw new Error(this.translations.text(answer.failure));
    return answer.text;
  }
}

/** The phone explains itself in English. */
function keyOf(error: unknown): string {
  const words = error instanceof Error ? error.message : '';
  if (/cancel/i.test(words)) return SCAN_CANCELLED;
  return /camera|permission/i.test(words)
    ? 'QR_SCANNER_OVERLAY.PERMISSION_DENIED'
    : 'CARD_READER_SERVICE.QR_READ_FAILED';
}

/** Nobody has to be told what they did themselves. */
export const SCAN_CANCELLED = 'QR tarama iptal edildi.';
