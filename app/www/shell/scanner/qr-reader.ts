/** Reads a picture; null while it shows no code. */
export type QrReader = (picture: HTMLVideoElement) => Promise<string | null>;

interface Detector {
  detect(picture: HTMLVideoElement): Promise<readonly { rawValue: string }[]>;
}

interface DetectorClass {
  new (options: { formats: 'qr_code'[] }): Detector;
  getSupportedFormats(): Promise<readonly string[]>;
}

/** Phones read codes by themselves. Browsers on Windows and Linux don't: there the reader comes with the first scan. */
export async function makeQrReader(): Promise<QrReader> {
  const own = (globalThis as { BarcodeDetector?: DetectorClass }).BarcodeDetector;
  const formats = (await own?.getSupportedFormats().catch(() => null)) ?? [];
  const Reader: DetectorClass =
    own && formats.includes('qr_code') ? own : (await import('qr/decode.js')).BarcodeDetector;
  const detector = new Reader({ formats: ['qr_code'] });
  return async (picture) => {
    const [code] = await detector.detect(picture);
    return code?.rawValue.trim() || null;
  };
}
