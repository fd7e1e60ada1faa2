import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import address from 'zxing-wasm/reader/zxing_reader.wasm';
import type { QrReader } from './qr-reader';

/** For browsers that read no codes by themselves. It also knows one on a phone that is held at an angle. */
export async function makeOwnQrReader(): Promise<QrReader> {
  const locateFile = () => new URL(address, document.baseURI).href;
  await prepareZXingModule({ overrides: { locateFile }, fireImmediately: true });
  const canvas = document.createElement('canvas');
  const pixels = canvas.getContext('2d', { willReadFrequently: true })!;
  return async (picture) => {
    const { videoWidth: width, videoHeight: height } = picture;
    Object.assign(canvas, { width, height });
    pixels.drawImage(picture, 0, 0);
    const image = pixels.getImageData(0, 0, width, height);
    const [code] = await readBarcodes(image, { formats: ['QRCode'], maxNumberOfSymbols: 1 });
    return code?.text.trim() || null;
  };
}
