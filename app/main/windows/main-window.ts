import { app, BrowserWindow, screen, type IpcMainEvent, type IpcMainInvokeEvent } from 'electron';
import { join } from 'node:path';
import { isFullScreenKey } from './full-screen-key.ts';
import { readWindowState, saveWindowState } from './window-state.ts';

export const barHeight = 36;

/** Pages get no access to the computer of their own, only what their bridge offers. */
export const isolated = {
  sandbox: true,
  contextIsolation: true,
  nodeIntegration: false,
  webSecurity: true,
  // A till's clocks and timers keep their pace while its window is hidden.
  backgroundThrottling: false,
};

interface BarColors {
  color: string;
  symbolColor: string;
}

/** The one window in which the application runs. */
export class MainWindow {
  private window: BrowserWindow | null = null;
  private colors: BarColors = { color: '#fbfaf7', symbolColor: '#55524e' };

  constructor(
    private readonly shell: { folder: string; dataFolder: string; home: string; onClosed(): void },
  ) {}

  /** The window, while there is one. */
  get current(): BrowserWindow | null {
    return this.window && !this.window.isDestroyed() ? this.window : null;
  }

  /** Only the page of this window may print, open the drawer or reach the terminals. */
  isFromMainWindow(event: IpcMainEvent | IpcMainInvokeEvent): boolean {
    const page = this.current?.webContents;
    return !!page && event.sender === page && event.senderFrame === page.mainFrame;
  }

  /** Creates the window unseen; it is shown when its page has something to show. */
  create(): void {
    const { folder, dataFolder, home } = this.shell;
    const state = readWindowState(dataFolder, (bounds) => screen.getDisplayMatching(bounds).workArea);
    const window = new BrowserWindow({
      width: 1280,
      height: 720,
      ...state.bounds,
      minWidth: 1280,
      minHeight: 720,
      show: false,
      title: 'Online Platform',
      icon: join(folder, 'resources', 'icon.png'),
      titleBarStyle: 'hidden',
      ...(process.platform === 'darwin'
        ? { trafficLightPosition: { x: 14, y: 12 } }
        : { titleBarOverlay: { ...this.colors, height: barHeight } }),
      webPreferences: { ...isolated, preload: join(folder, 'page-bridge.cjs') },
    });
    this.window = window;
    hideMenu(window);

    window.once('show', () => {
      // Doing this to a hidden window would show it.
      if (state.maximized) window.maximize();
      if (state.fullscreen) window.setFullScreen(true);
      // Closed unseen, for an update, it would forget that it was left maximised.
      window.on('close', () => saveWindowState(dataFolder, window));
    });
    window.on('enter-full-screen', () => this.send('window:fullscreen-changed', true));
    window.on('leave-full-screen', () => {
      this.send('window:fullscreen-changed', false);
      // The system's buttons are not always redrawn after full screen.
      this.applyTitleBarOverlay(window);
    });
    window.on('closed', () => {
      if (this.window === window) this.window = null;
      this.shell.onClosed();
    });
    window.webContents.on('before-input-event', (event, input) => {
      if (!isFullScreenKey(input)) return;
      event.preventDefault();
      this.toggleFullScreen();
    });
    load(window, home);
  }

  send(channel: string, value: unknown): void {
    this.current?.webContents.send(channel, value);
  }

  /** Answers false while the window has not been shown yet. */
  bringToFront(): boolean {
    const window = this.current;
    if (window?.isMinimized()) window.restore();
    if (!window?.isVisible()) return false;
    window.focus();
    return true;
  }

  toggleFullScreen(): void {
    this.current?.setFullScreen(!this.current.isFullScreen());
  }

  /** Takes over the colours of the page's theme for the system's buttons in the window's corner. */
  setBarColors(colors: Partial<BarColors> | undefined): void {
    const window = this.current;
    const { color, symbolColor } = colors ?? {};
    if (process.platform === 'darwin' || !window || !isColor(color) || !isColor(symbolColor)) return;
    this.colors = { color, symbolColor };
    this.applyTitleBarOverlay(window);
  }

  private applyTitleBarOverlay(window: BrowserWindow): void {
    if (process.platform === 'darwin') return;
    try {
      window.setTitleBarOverlay({ ...this.colors, height: barHeight });
    } catch (error) {
      console.warn('Pencere düğmesi rengi uygulanamadı:', error);
    }
  }
}

/** Takes the menu bar away. Unpackaged its shortcuts stay, which open the developer tools. */
export function hideMenu(window: BrowserWindow): void {
  if (process.platform === 'darwin') return;
  if (app.isPackaged) window.removeMenu();
  else window.setMenuBarVisibility(false);
}

/**
 * Loads a page, and loads it again when it crashes: an installed till has no menu to do so. The development server
 * may still be starting, so a refused connection is tried again too.
 */
export function load(window: BrowserWindow, url: string): void {
  const connectionRefused = -102;
  window.webContents.on('did-fail-load', (_event, code, description, _url, isMainFrame) => {
    if (!isMainFrame) return;
    console.error(`Sayfa yüklenemedi (${code}): ${description}`);
    if (code !== connectionRefused) return;
    console.log('Sunucu hazır değil... 5sn sonra yeniden deneniyor.');
    setTimeout(() => open(), 5000);
  });
  window.webContents.on('render-process-gone', (_event, { reason }) => {
    console.error(`Sayfa çöktü (${reason}), yeniden yükleniyor.`);
    setTimeout(() => open(), 1000);
  });
  // A failure is told by the event above.
  const open = () => void (window.isDestroyed() || window.loadURL(url).catch(() => {}));
  open();
}

const isColor = (value: unknown): value is string =>
  typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value);
