import { chromium, type BrowserContext, type CDPSession, type Page } from '@playwright/test';
import type { Display, Rectangle } from 'electron';
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { request as httpRequest } from 'node:http';
import { dirname, join } from 'node:path';
import type { Command, Monitor, Report, Settings } from './settings.ts';
import { bridgeScript, bridgeWorld, pageScript } from './worlds.ts';

/**
 * Stands in for the desktop runtime where none can be installed: the shell's own code runs in Node, and its windows
 * are pages of a real browser. It has what the shell uses, and no more.
 */
const settings = JSON.parse(process.env['KAVRO_STAND_IN'] ?? '{}') as Settings;
// The runtime says here where an installed application lies.
Object.assign(process, { resourcesPath: dirname(process.argv[1]) });
/**
 * Without a parent that opened a message channel process.send is undefined, and reports are
 * dropped silently.
 */
const report = (message: Report) => void process.send?.(message);

let browser: BrowserContext;

async function startBrowser(): Promise<void> {
  const profile = join(settings.userData, 'browser');
  // The profile lies in the user data folder, so what pages store survives a restart with the same
  // folder. Port 0 lets Chromium choose a free debugging port.
  browser = await chromium.launchPersistentContext(profile, {
    executablePath: settings.chromium,
    viewport: null,
    args: ['--remote-debugging-port=0'],
  });
  // Chromium refuses private schemes before anybody can answer them, so they go under an https address.
  await browser.route(`https://*${webSuffix}/**`, async (route) => {
    // The handler is looked up with each request, so the shell may register it after the browser
    // has started, as long as it does so before the first page loads.
    const answer = await handlers.get('app')!({ url: toPrivate(route.request().url()) });
    // The body is read to its end before the page gets anything, so a streamed answer arrives in
    // one piece.
    const body = Buffer.from(await answer.arrayBuffer());
    await route.fulfill({ status: answer.status, headers: Object.fromEntries(answer.headers), body });
  });
  const [port, path] = readFileSync(join(profile, 'DevToolsActivePort'), 'utf8').split('\n');
  report({ debugging: `ws://127.0.0.1:${port}${path}` });
}

const webSuffix = '.app.test';
const toWeb = (url: string) => url.replace(/^app:\/\/([^/]*)/, `https://$1${webSuffix}`);
/**
 * Undoes toWeb. Web addresses without the suffix stay as they are, so both kinds can go through
 * here.
 */
const toPrivate = (url: string) => url.replace(/^https:\/\/([^/]*)\.app\.test/, 'app://$1');

class App extends EventEmitter {
  readonly isPackaged = true;
  readonly name = 'Kavro';
  readonly commandLine = { appendSwitch: () => {} };
  /**
   * Started once with the object; each call of whenReady gets this same promise, and a failed
   * start rejects it.
   */
  private readonly ready = startBrowser();

  whenReady = () => this.ready;
  getName = () => this.name;
  getVersion = () => settings.version;
  getPath = () => settings.userData;
  getAppPath = () => dirname(process.argv[1]);
  requestSingleInstanceLock = () => true;
  releaseSingleInstanceLock = () => {};

  /**
   * The windows close while the browser is still there, and its end is awaited before the process
   * exits. Closing the last window emits window-all-closed in the midst of this, before the quit
   * event.
   */
  async quit(): Promise<void> {
    this.emit('before-quit');
    for (const window of BrowserWindow.getAllWindows()) window.close();
    this.emit('quit', {}, 0);
    await browser.close();
    process.exit(0);
  }
}

/**
 * One-way messages are emitted as events named after their channel. Requests need one value back,
 * so they look up a single answer in the map, where a later handle for the same channel replaces
 * the earlier.
 */
class MainChannels extends EventEmitter {
  readonly answers = new Map<string, (...values: unknown[]) => unknown>();

  handle(channel: string, answer: (...values: unknown[]) => unknown): void {
    this.answers.set(channel, answer);
  }
}

class Screen extends EventEmitter {
  private monitors = settings.monitors;

  constructor() {
    super();
    process.on('message', ({ monitors }: Command) => this.change(monitors));
    // The test's channel alone keeps nobody alive.
    process.channel?.unref();
  }

  /**
   * The array and its displays are made afresh on each call, so a caller may sort them without
   * disturbing the order of the monitors.
   */
  getAllDisplays(): Display[] {
    return this.monitors.map(toDisplay);
  }

  /**
   * The first monitor in the list counts as the primary one; an empty list gives undefined.
   */
  getPrimaryDisplay(): Display {
    return this.getAllDisplays()[0];
  }

  /**
   * Monitors are compared by the width they share with the bounds. Bounds from 1000 to 1800 share
   * 280 with a monitor from 0 to 1280 and 520 with one from 1280 to 2560, so the second wins. On a
   * tie the earlier monitor stays first, because the sort is stable.
   */
  getDisplayMatching(bounds: Rectangle): Display {
    const shared = ({ bounds: monitor }: Display) =>
      Math.max(
        0,
        Math.min(bounds.x + bounds.width, monitor.x + monitor.width) - Math.max(bounds.x, monitor.x),
      );
    return this.getAllDisplays().sort((a, b) => shared(b) - shared(a))[0];
  }

  private change(monitors: Monitor[]): void {
    const before = this.monitors;
    // Monitors are told apart by id. From ids 1 and 2 to ids 2 and 3, monitor 1 is removed and 3
    // is added; one that keeps its id causes no event even if its bounds differ.
    const missingIn = (list: Monitor[]) => (monitor: Monitor) => !list.some((each) => each.id === monitor.id);
    // Replaced before the events go out, so a listener that asks for the displays gets the new
    // arrangement.
    this.monitors = monitors;
    for (const gone of before.filter(missingIn(monitors))) this.emit('display-removed', {}, toDisplay(gone));
    for (const added of monitors.filter(missingIn(before))) this.emit('display-added', {}, toDisplay(added));
  }
}

const toDisplay = (monitor: Monitor) =>
  ({ ...monitor, size: monitor.bounds, workArea: monitor.bounds }) as unknown as Display;

interface WindowOptions extends Partial<Rectangle> {
  title?: string;
  webPreferences?: { preload?: string; additionalArguments?: string[] };
}

export class BrowserWindow extends EventEmitter {
  /**
   * Membership in this set is what makes a window alive: isDestroyed, the reports and
   * window-all-closed all go by it.
   */
  private static readonly all = new Set<BrowserWindow>();
  static getAllWindows = () => [...this.all];
  static fromWebContents = (contents: WebContents) => contents.window;

  readonly webContents: WebContents;
  readonly title: string;
  private bounds: Rectangle;
  private state = { visible: false, maximized: false, fullscreen: false };

  /**
   * Makes no page yet; that waits for the first load. The window joins the set before
   * web-contents-created is emitted, so a listener already finds it among all windows.
   */
  constructor(options: WindowOptions) {
    super();
    const { x = 0, y = 0, width = 800, height = 600, title = '' } = options;
    this.bounds = { x, y, width, height };
    this.title = title;
    this.webContents = new WebContents(this, options);
    BrowserWindow.all.add(this);
    app.emit('web-contents-created', {}, this.webContents);
    // Only the first finished load makes the window ready; reloading the page does not emit this
    // again.
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
  }

  /**
   * Sends the state of all living windows rather than a difference, so the latest report is enough
   * to know them. The url is empty until a window's first navigation.
   */
  static report(): void {
    report({
      windows: BrowserWindow.getAllWindows().map(({ title, state, bounds, webContents }) => ({
        title,
        url: webContents.url,
        visible: state.visible,
        fullscreen: state.fullscreen,
        bounds,
      })),
    });
  }

  loadURL = (url: string) => this.webContents.load(url);
  isDestroyed = () => !BrowserWindow.all.has(this);
  isVisible = () => this.state.visible;
  isMaximized = () => this.state.maximized;
  isFullScreen = () => this.state.fullscreen;
  getBounds = () => this.bounds;
  getNormalBounds = () => this.bounds;
  /**
   * Only records the bounds: the page keeps the viewport it got when it was opened, and the new
   * values go out with the next report.
   */
  setBounds = (bounds: Rectangle) => void (this.bounds = bounds);
  maximize = () => this.change({ maximized: true });
  minimize = () => {};
  removeMenu = () => {};
  setTitleBarOverlay = () => {};
  showInactive = () => this.show();
  hide = () => this.change({ visible: false });

  show(): void {
    // The show event marks the change from hidden to visible, so showing a visible window again
    // emits nothing.
    if (this.state.visible) return;
    this.change({ visible: true });
    this.emit('show');
  }

  setFullScreen(fullscreen: boolean): void {
    this.change({ fullscreen });
    this.emit(fullscreen ? 'enter-full-screen' : 'leave-full-screen');
  }

  close(): void {
    if (this.isDestroyed()) return;
    // The event is an empty object, so it offers a listener no way to keep the window open.
    this.emit('close', {});
    this.destroy();
  }

  destroy(): void {
    // Leaving the set first ends a circle: closing the page fires its close event, which calls
    // close on this window again and finds it destroyed.
    if (!BrowserWindow.all.delete(this)) return;
    void this.webContents.end();
    this.emit('closed');
    BrowserWindow.report();
    if (BrowserWindow.all.size === 0) app.emit('window-all-closed');
  }

  private change(state: Partial<typeof this.state>): void {
    Object.assign(this.state, state);
    BrowserWindow.report();
  }
}

class WebContents extends EventEmitter {
  readonly window: BrowserWindow;
  readonly mainFrame = {};
  url = '';
  private readonly options: WindowOptions;
  /**
   * Unset until the first load, which the calls that run scripts or add styles rely on. It holds a
   * promise, so calls made while the page is opening wait for the same page.
   */
  private page?: Promise<Page>;
  private session?: CDPSession;
  /**
   * Belongs to the current document; each new document gets a bridge world with another id.
   */
  private bridgeContext?: number;
  private loading = false;
  private openWindow = (_details: { url: string }): unknown => ({ action: 'deny' });

  constructor(window: BrowserWindow, options: WindowOptions) {
    super();
    this.window = window;
    this.options = options;
  }

  isLoading = () => this.loading;
  setWindowOpenHandler = (handler: typeof this.openWindow) => void (this.openWindow = handler);
  getPrintersAsync = async () => [{ name: 'adisyon', displayName: 'Adisyon' }];
  executeJavaScript = async (script: string) => (await this.page!).evaluate(script);
  insertCSS = async (content: string) => void (await (await this.page!).addStyleTag({ content }));

  /**
   * Later loads reuse the first page. The flag is set before anything is awaited, so isLoading is
   * true as soon as this has been called.
   */
  async load(url: string): Promise<void> {
    this.loading = true;
    this.page ??= this.open();
    const page = await this.page;
    await page.goto(toWeb(url));
  }

  /**
   * A window that was never loaded has nothing to close; one that is still opening is closed once
   * its page is there.
   */
  async end(): Promise<void> {
    await (await this.page)?.close();
  }

  /** Carries a message to the bridge; a window without one hears nothing. */
  send(channel: string, ...values: unknown[]): void {
    this.tellBridge({ channel, values });
  }

  /**
   * Puts nothing on paper: the text the page shows is reported with the chosen printer and height,
   * and then the caller is told of success.
   */
  print(
    options: { deviceName?: string; pageSize: { height: number } },
    done: (success: boolean) => void,
  ): void {
    void this.executeJavaScript('document.body.innerText').then((text) => {
      report({
        printed: { printer: options.deviceName, height: options.pageSize.height, text: String(text) },
      });
      done(true);
    });
  }

  /**
   * The listeners and the bridge are in place before load navigates, since scripts for new
   * documents do not reach a document that is already there.
   */
  private async open(): Promise<Page> {
    const page = await browser.newPage();
    const { width, height } = this.window.getBounds();
    await page.setViewportSize({ width, height });
    // Frames within the page and requests for scripts or pictures are left out. A move of the
    // router within the document makes no navigation request, so it does not set the loading flag.
    page.on('request', (request) => {
      if (!request.isNavigationRequest() || request.frame() !== page.mainFrame()) return;
      this.loading = true;
      this.emit('did-start-navigation', { isMainFrame: true, isSameDocument: false });
    });
    // Also when the application's router moves on within the page.
    page.on('framenavigated', (frame) => {
      if (frame !== page.mainFrame()) return;
      this.url = toPrivate(frame.url());
      BrowserWindow.report();
    });
    page.on('load', () => {
      // Cleared before the event, so that a listener asking isLoading gets false.
      this.loading = false;
      this.emit('did-finish-load');
    });
    // The popup is already open when this fires. The handler is called for what it does with the
    // address; its answer is not used, and the popup is closed in either case.
    page.on('popup', (popup) => {
      this.openWindow({ url: popup.url() });
      void popup.close();
    });
    page.on('close', () => this.window.close());
    if (this.options.webPreferences?.preload) await this.layBridge(page, this.options.webPreferences);
    return page;
  }

  /**
   * The listeners come before Runtime.enable, which reports the contexts that exist already. The
   * page's script is registered ahead of the bridge's, because the bridge calls into the page's
   * world while it starts and needs a listener there.
   */
  private async layBridge(page: Page, options: NonNullable<WindowOptions['webPreferences']>): Promise<void> {
    const session = (this.session = await browser.newCDPSession(page));
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name === bridgeWorld) this.bridgeContext = context.id;
    });
    session.on('Runtime.bindingCalled', ({ payload }) => void this.takeMessage(JSON.parse(payload)));
    await session.send('Page.enable');
    await session.send('Runtime.enable');
    await session.send('Runtime.addBinding', { name: 'toShell', executionContextName: bridgeWorld });
    await session.send('Page.addScriptToEvaluateOnNewDocument', { source: pageScript });
    await session.send('Page.addScriptToEvaluateOnNewDocument', {
      source: bridgeScript(readFileSync(options.preload!, 'utf8'), options.additionalArguments ?? []),
      worldName: bridgeWorld,
    });
  }

  /**
   * Answers what the bridge runtime sends: a message without a number becomes an event, and one
   * with a number gets a reply carrying the same number.
   */
  private async takeMessage(message: {
    channel: string;
    values: unknown[];
    request?: number;
  }): Promise<void> {
    const event = { sender: this, senderFrame: this.mainFrame };
    if (message.request === undefined) {
      ipcMain.emit(message.channel, event, ...message.values);
      return;
    }
    try {
      // A channel without an answer throws here as well, so the page's promise is rejected instead
      // of waiting for ever.
      const value = await ipcMain.answers.get(message.channel)!(event, ...message.values);
      this.tellBridge({ answerTo: message.request, value });
    } catch (error) {
      // Sent as text, because an Error turns into an empty object in JSON.
      this.tellBridge({ answerTo: message.request, error: String(error) });
    }
  }

  private tellBridge(message: object): void {
    // A page that has gone meanwhile hears nothing.
    this.session
      ?.send('Runtime.evaluate', {
        expression: `fromShell(${JSON.stringify(message)})`,
        contextId: this.bridgeContext,
      })
      .catch(() => {});
  }
}

type PageHandler = (request: { url: string }) => Promise<Response>;
const handlers = new Map<string, PageHandler>();

export const app = new App();
export const ipcMain = new MainChannels();
export const screen = new Screen();
export const powerSaveBlocker = { start: () => 1 };
export const nativeTheme = { shouldUseDarkColors: false };
export const autoUpdater = new EventEmitter();
export const protocol = {
  registerSchemesAsPrivileged: () => {},
  handle: (scheme: string, handler: PageHandler) => void handlers.set(scheme, handler),
};
/**
 * The link is not opened, only reported, so a test can check where it would have led.
 */
export const shell = { openExternal: async (url: string) => report({ opened: url }) };
export const session = {
  defaultSession: {
    setPermissionRequestHandler: () => {},
    // The browser decides by itself, so it is told beforehand what the shell would grant its pages.
    setPermissionCheckHandler: (isGranted: (contents: null, permission: string, origin: string) => boolean) =>
      void browser.grantPermissions(
        ['local-network-access'].filter((permission) => isGranted(null, permission, 'app://index.html/')),
      ),
  },
  fromPartition: () => ({}),
};
/** The tests' own feed speaks plain HTTP, whatever its address says. */
export const net = {
  // The session is taken out because Node's request has no use for it. The protocol stands after
  // the spread, so it wins over the one the caller gives.
  request: ({ session: _, ...options }: { session: unknown }) =>
    httpRequest({ ...options, protocol: 'http:' }),
};
