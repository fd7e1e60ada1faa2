/*
 * Checks that a failure of the phone's scanner reaches the caller as one of three errors, told
 * apart by the plugin's English words.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { CardReaderService, SCAN_CANCELLED } from './card-reader.service';

// Without this the stubbed Capacitor global would stay for later tests.
afterEach(() => vi.unstubAllGlobals());

it.each([
  ["Couldn't scan because the process was cancelled.", SCAN_CANCELLED],
  ["Couldn't scan because camera access wasn't provided.", 'QR_SCANNER_OVERLAY.PERMISSION_DENIED'],
  ['Something else', 'CARD_READER_SERVICE.QR_READ_FAILED'],
])('says in the language of the till what the phone says in English: %s', async (words, said) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const CapacitorBarcodeScanner = { scanBarcode: () => Promise.reject(new Error(words)) };
  // Makes scanQr take the plugin's way instead of opening the camera window.
  vi.stubGlobal('Capacitor', { getPlatform: () => 'android', Plugins: { CapacitorBarcodeScanner } });
  await expect(TestBed.inject(CardReaderService).scanQr()).rejects.toThrow(said);
});
