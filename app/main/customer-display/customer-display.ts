import type { BrowserWindow, Display, Screen } from 'electron';
import { getCustomerDisplayList } from './monitors.ts';

const retryEvery = 250;
const retriesInARow = 120;

type ShowAnswer = { ok: true; displayId: number } | { ok: false; reason: string };

/** One loading of the display's page. An answer that belongs to an earlier one no longer counts. */
interface Page {
  isReady: boolean;
  isTakingState: boolean;
}

/** The window that faces the guests. Its page gets the newest state only, as soon as it can take one. */
export class CustomerDisplay {
  private open: { window: BrowserWindow; displayId: number } | null = null;
  private page: Page = { isReady: false, isTakingState: false };
  private newest: { state: unknown } | null = null;
  private isPending = false;
  private retries = 0;
  private retry?: NodeJS.Timeout;

  constructor(
    private readonly shell: {
      screen: Screen;
      mainWindow(): BrowserWindow | null;
      /** Creates the window on a monitor, still without a page. */
      createWindow(display: Display): BrowserWindow;
      loadPage(window: BrowserWindow): void;
    },
  ) {}

  list() {
    return getCustomerDisplayList(this.shell.screen, this.shell.mainWindow()?.getBounds() ?? null);
  }

  show(options?: { displayId?: number | null }): ShowAnswer {
    if (this.isOnlyOneLeft()) return { ok: false, reason: 'no_display' };
    const wanted = options?.displayId;
    const id = wanted == null ? this.list().displays.find((each) => !each.primary)?.id : Number(wanted);
    const display = this.shell.screen.getAllDisplays().find((each) => each.id === id);
    if (!display) return { ok: false, reason: wanted == null ? 'no_display' : 'display_not_found' };

    if (this.open?.displayId === display.id) {
      if (!this.open.window.isVisible()) this.open.window.showInactive();
    } else {
      // Not every system moves a full-screen window to another monitor, so it gets a new one there.
      this.close();
      this.createCustomerDisplayWindow(display);
    }
    return { ok: true, displayId: display.id };
  }

  push(state: unknown): void {
    this.newest = { state };
    this.isPending = true;
    this.retries = 0;
    this.applyCustomerDisplayState();
  }

  close(): void {
    const window = this.open?.window;
    this.forget();
    if (window && !window.isDestroyed()) window.close();
  }

  /** Tells the pages when monitors come, go or change. */
  watchMonitors(tellPages: (change: { available: boolean; count: number }) => void): void {
    const tell = () => {
      const { available, displays } = this.list();
      tellPages({ available, count: displays.length });
    };
    const { screen } = this.shell;
    screen.on('display-added', tell);
    screen.on('display-removed', (_event, display) => {
      // The system may have moved the till to the monitor of the guests.
      if (this.open?.displayId === display.id || this.isOnlyOneLeft()) this.close();
      tell();
    });
    screen.on('display-metrics-changed', tell);
  }

  /** Then the till needs it. */
  private isOnlyOneLeft(): boolean {
    return this.shell.screen.getAllDisplays().length < 2;
  }

  private createCustomerDisplayWindow(display: Display): void {
    const window = this.shell.createWindow(display);
    this.open = { window, displayId: display.id };
    this.startPage();

    window.webContents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
      // A video in a frame of the page is no new page.
      if (this.isOpen(window) && isMainFrame && !isSameDocument) this.startPage();
    });
    window.webContents.on('did-finish-load', () => {
      if (!this.isOpen(window)) return;
      this.page.isReady = true;
      this.retries = 0;
      this.isPending = this.newest !== null;
      this.applyCustomerDisplayState();
    });
    window.on('closed', () => {
      if (this.isOpen(window)) this.forget();
    });
    this.shell.loadPage(window);
  }

  private async applyCustomerDisplayState(): Promise<void> {
    const { open, page } = this;
    if (!open || open.window.isDestroyed() || !page.isReady || page.isTakingState || !this.isPending) return;
    clearTimeout(this.retry);
    page.isTakingState = true;
    this.isPending = false;
    const taken = await handOver(open.window, this.newest?.state);
    if (page !== this.page) return;

    page.isTakingState = false;
    if (taken) {
      this.retries = 0;
      // Another state may have come in the meantime.
      void this.applyCustomerDisplayState();
      return;
    }
    this.isPending = true;
    if (this.retries++ < retriesInARow)
      this.retry = setTimeout(() => void this.applyCustomerDisplayState(), retryEvery);
  }

  private isOpen(window: BrowserWindow): boolean {
    return this.open?.window === window;
  }

  private startPage(): void {
    clearTimeout(this.retry);
    this.page = { isReady: false, isTakingState: false };
  }

  private forget(): void {
    this.open = null;
    this.startPage();
  }
}

/** Gives the page a state; false while the page has not set up its side yet. */
async function handOver(window: BrowserWindow, state: unknown): Promise<boolean> {
  const value = JSON.stringify(state ?? null);
  try {
    return await window.webContents.executeJavaScript(
      `typeof __customerDisplayApply === 'function' && (__customerDisplayApply(${value}), true)`,
    );
  } catch (error) {
    console.warn('Müşteri ekranına durum uygulanamadı:', error);
    return false;
  }
}
