import { BrowserWindow, nativeTheme } from 'electron';
import { join } from 'node:path';
import type { SplashState } from '../../splash-bridge/splash-api.ts';
import { isolated } from './main-window.ts';

/** The small window that is there while the application starts or a new version is being installed. */
export class SplashWindow {
  private window: BrowserWindow | null = null;
  private state: SplashState = { text: 'Kavro açılıyor…', progress: null };

  constructor(private readonly shell: { folder: string; version: string; page: string }) {}

  createSplashWindow(): void {
    if (this.window) return;
    const { folder, version, page } = this.shell;
    const window = new BrowserWindow({
      width: 420,
      height: 280,
      frame: false,
      resizable: false,
      maximizable: false,
      minimizable: false,
      fullscreenable: false,
      center: true,
      show: false,
      title: 'Kavro POS',
      icon: join(folder, 'resources', 'icon.png'),
      backgroundColor: nativeTheme.shouldUseDarkColors ? '#1d232a' : '#ffffff',
      webPreferences: {
        ...isolated,
        preload: join(folder, 'splash-bridge.cjs'),
        additionalArguments: [`--kavro-version=${version}`],
      },
    });
    this.window = window;
    window.once('ready-to-show', () => window.show());
    window.on('closed', () => (this.window = null));
    window.webContents.on('did-finish-load', () => this.send());
    // The application may open before this window has loaded, and close it.
    window
      .loadURL(page)
      .catch((error) => window.isDestroyed() || console.error('Açılış penceresi yüklenemedi:', error));
  }

  /** What the window says; a page that is still loading gets it when it has loaded. */
  splashState(state: SplashState): void {
    this.state = state;
    if (this.window && !this.window.webContents.isLoading()) this.send();
  }

  close(): void {
    this.window?.close();
  }

  private send(): void {
    this.window?.webContents.send('splash:state', this.state);
  }
}
