import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { nativePlatform, nativePlugin } from '../../core/native/native-app';
import { Dialogs } from '../window/dialogs';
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
    const scanner = nativePlugin<ScannerPlugin>('CapacitorBarcodeScanner');
    if (scanner) {
      const scanInstructions = this.translations.text('CARD_READER_SERVICE.SCAN_INSTRUCTIONS');
      const options = { ...QR_AT_THE_BACK, scanInstructions };
      const { ScanResult = '' } = await scanner.scanBarcode(options).catch((error: unknown) => {
        console.warn('The scanner of the phone:', error);
        throw this.failure(keyOf(error));
      });
      if (!ScanResult.trim()) throw this.failure('CARD_READER_SERVICE.QR_READ_FAILED');
      return ScanResult.trim();
    }
    if (!this.isAvailable) throw this.failure('CARD_READER_SERVICE.INSECURE_CONTEXT');
    const answer = await this.dialogs.open(QrScannerOverlayComponent, {});
    if (!answer) throw new Error(SCAN_CANCELLED);
    if ('failure' in answer) throw this.failure(answer.failure);
    return answer.text;
  }

  private failure(key: string): ScanFailure {
    return new ScanFailure(key, this.translations.text(key));
  }
}

/** Why there is no code, in words for people and as their key. */
export class ScanFailure extends Error {
  constructor(
    readonly key: string,
    words: string,
  ) {
    super(words);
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
