/*
 * Lays the receipt out in a hidden window, measures it there and prints it on a page of exactly
 * that height. A failure on the way is logged and not passed on, so a caller can't tell it from a
 * success.
 */
import { BrowserWindow } from 'electron';
import { isolated } from '../windows/main-window.ts';
import { getReceiptHTML, type ReceiptOrder } from './receipt-html.ts';

const printer = 'adisyon';
const paperWidth = 72_000;
/**
 * CSS counts 96 pixels to an inch of 25,400 microns, about 264.6 microns each, which makes the
 * paper 272 pixels wide.
 */
const micronsPerPixel = 25_400 / 96;
const msPerLine = 400;

/** Prints an order's receipt on the installed printer "adisyon", without asking anybody. */
export async function printHtmlReceipt(order: ReceiptOrder, language?: string): Promise<void> {
  let window: BrowserWindow | undefined;
  try {
    const page = getReceiptHTML(order, language);
    window = new BrowserWindow({
      show: false,
      useContentSize: true,
      width: Math.round(paperWidth / micronsPerPixel),
      webPreferences: isolated,
    });
    await window.loadURL(`data:text/html;base64,${Buffer.from(page).toString('base64')}`);
    await window.webContents.insertCSS('body { font-family: Arial, sans-serif !important }');
    // Measured after the font is set, since another font breaks lines elsewhere and changes the
    // height.
    const { height, lines } = await window.webContents.executeJavaScript(
      '({ height: document.body.scrollHeight, lines: document.body.innerText.split("\\n").length })',
    );
    // Long receipts get more time: 30 lines allow 12 seconds.
    await print(window, Math.ceil(height * micronsPerPixel), lines * msPerLine);
  } catch (error) {
    console.error('Yazdırma Hatası:', error);
  } finally {
    window?.destroy();
  }
}

function print(window: BrowserWindow, height: number, timeoutMs: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const limit = setTimeout(() => reject(new Error('the printer took too long')), timeoutMs);
    window.webContents.print(
      {
        silent: true,
        deviceName: printer,
        copies: 1,
        margins: { marginType: 'none' },
        pageSize: { width: paperWidth, height },
      },
      (success, reason) => {
        clearTimeout(limit);
        if (success) resolve();
        else reject(new Error(reason));
      },
    );
  });
}
