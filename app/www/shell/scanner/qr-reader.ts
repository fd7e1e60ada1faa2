/** Reads a picture; null while it shows no code. */
export type QrReader = (picture: HTMLVideoElement) => Promise<string | null>;

interface DetectorClass {
  new (options: { formats: 'qr_code'[] }): {
    detect(picture: HTMLVideoElement): Promise<readonly { rawValue: string }[]>;
  };
  getSupportedFormats(): Promise<readonly string[]>;
}

/** Phones read codes by themselves. Browsers on Windows and Linux don't: there the reader comes with the first scan. */
export async function makeQrReader(): Promise<QrReader> {
  const Detector = (globalThis as { BarcodeDetector?: DetectorClass }).BarcodeDetector;
  const formats = (await Detector?.getSupportedFormats().catch(() => null)) ?? [];
  if (!Detector || !formats.includes('qr_code')) return (await import('./own-qr-reader')).makeOwnQrReader();
  const detector = new Detector({ formats: ['qr_code'] });
  return async (picture) => {
    const [code] = await detector.detect(picture);
    return code?.rawValue.trim() || null;
  };
}
