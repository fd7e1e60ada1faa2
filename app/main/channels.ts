/*
 * Connects the channels that pages can call to the devices, windows and updates behind them.
 * Requests go through `answer`, which sends a result back, and messages through `take`, which
 * sends none. Both compare the sender with the main window: `take` drops what others say, while
 * `answer` does so only where a refusal is given. A refusal has the shape of the real answer, so a
 * page can read both the same way.
 */
import { app, ipcMain } from 'electron';
import { askTerminalBridge, unanswered } from './card-terminal/bridge-request.ts';
import { openDrawer } from './cash-drawer/open-drawer.ts';
import { listComPorts } from './cash-drawer/serial-ports.ts';
import type { Computer } from './computer.ts';
import type { CustomerDisplay } from './customer-display/customer-display.ts';
import { printHtmlReceipt } from './html-receipt/print-receipt.ts';
import { listInstalledPrinters } from './printing/installed-printers.ts';
import { printReceipt } from './printing/print-request.ts';
import { readPrinterMap, setPrinter } from './printing/printer-map.ts';
import type { Updates } from './updates/updates.ts';
import { barHeight, type MainWindow } from './windows/main-window.ts';
import type { Opening } from './windows/opening.ts';

/** Everything that the pages can ask of the shell, and what they get when the main window is not the one asking. */
export function openChannels(shell: {
  computer: Computer;
  mainWindow: MainWindow;
  opening: Opening;
  customerDisplay: CustomerDisplay;
  /**
   * Null where there are no updates to offer: `updates:get-ready` then answers null and
   * `splash:later` does nothing.
   */
  updates: Updates | null;
  /**
   * Gets the page's value as it came, hence `unknown`.
   */
  openOutside(url: unknown): Promise<void>;
}): void {
  const { computer, mainWindow, opening, customerDisplay, updates } = shell;
  // Reads the map anew for each call, so a change by `escpos:set-map` shows in the next answer.
  const map = () => readPrinterMap(computer.dataFolder);
  const forbidden = () => ({ ok: false, message: 'forbidden' });

  answer('escpos:print', (job) => printReceipt(job, computer), forbidden);
  answer(
    'escpos:list-printers',
    () => listInstalledPrinters(() => mainWindow.current!.webContents.getPrintersAsync(), computer),
    () => ({ printers: [] }),
  );
  // Without a refusal, this answers whichever page asks.
  answer('escpos:get-map', map);
  // A refused change answers with the map as it stands, not with an error.
  answer('escpos:set-map', (ip, printer) => setPrinter(computer.dataFolder, ip, printer), map);

  answer(
    'cashdrawer:list-ports',
    () => listComPorts(computer),
    () => ({ ports: [] }),
  );
  answer('cashdrawer:open', (drawer) => openDrawer(drawer, computer), forbidden);

  // Status 0 with an error is also what askTerminalBridge gives for an endpoint it does not know.
  answer('ingenico:request', askTerminalBridge, () => unanswered('not_allowed'));

  answer('customer-display:get-displays', () => customerDisplay.list());
  answer(
    'customer-display:show',
    (options) => customerDisplay.show(options),
    () => ({ ok: false, reason: 'forbidden' }),
  );
  answer('customer-display:hide', () => {
    customerDisplay.close();
    return { ok: true };
  });
  take('customer-display:push', (state) => customerDisplay.push(state));

  // `current` can be null while there is no main window; that counts as not full screen.
  answer('window:info', () => ({
    platform: process.platform,
    height: barHeight,
    fullscreen: mainWindow.current?.isFullScreen() ?? false,
  }));
  take('window:toggle-fullscreen', () => mainWindow.toggleFullScreen());
  take('window:minimize', () => mainWindow.current?.minimize());
  take('window:set-bar-colors', (colors) => mainWindow.setBarColors(colors));

  take('app:ready', () => opening.pageReady());
  take('app:quit', () => app.quit());
  // Throwing makes the promise of the asking page reject, as there is no answer to shape a refusal
  // like.
  answer('app:open-external', shell.openOutside, () => {
    throw new Error('forbidden');
  });
  answer('updates:get-ready', () => updates?.ready ?? null);
  // `void` drops the result: the page does not learn from here how the print went.
  take('print-receipt', (order, language) => void printHtmlReceipt(order, language));
  // The one thing that the splash window has to say.
  ipcMain.on('splash:later', () => updates?.openWithoutWaiting());

  /** A request. With a refusal, only the main window's page gets the real answer. */
  function answer(channel: string, handle: (...values: never[]) => unknown, refusal?: () => unknown): void {
    // ipcMain takes one handler per channel and throws at a second, so openChannels must not run
    // twice in a process. The cast to `never[]` turns off type checks: the values are whatever the
    // page sent, and each handler has to check its own.
    ipcMain.handle(channel, (event, ...values) =>
      refusal && !mainWindow.isFromMainWindow(event) ? refusal() : handle(...(values as never[])),
    );
  }

  /** A message that wants no answer; only the main window's page is heard. */
  function take(channel: string, handle: (...values: never[]) => void): void {
    ipcMain.on(channel, (event, ...values) => {
      // Other senders are ignored without a word, as a message has no way to report a refusal.
      if (mainWindow.isFromMainWindow(event)) handle(...(values as never[]));
    });
  }
}
