import { app, BrowserWindow, powerSaveBlocker, protocol, screen, session, shell } from 'electron';
import { basename } from 'node:path';
import { openChannels } from './channels.ts';
import { runProgram, type Computer } from './computer.ts';
import { CustomerDisplay } from './customer-display/customer-display.ts';
import { createDisplayWindow } from './customer-display/display-window.ts';
import { deployment } from './deployment.ts';
import { answerPage, scheme } from './pages.ts';
import { guardNavigation, guardPermissions, outsideAddress } from './safety.ts';
import { showInstallWaitWindow } from './updates/install-wait-window.ts';
import { loadUpdateClient } from './updates/update-client.ts';
import { Updates } from './updates/updates.ts';
import { load, MainWindow } from './windows/main-window.ts';
import { Opening } from './windows/opening.ts';
import { SplashWindow } from './windows/splash-window.ts';

const folder = import.meta.dirname;

// These count only when they are set before the runtime is ready.
app.commandLine.appendSwitch('js-flags', '--max-old-space-size=4096');
protocol.registerSchemesAsPrivileged([
  {
    scheme,
    // Without `stream`, sounds do not play.
    privileges: { standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, stream: true },
  },
]);
if (process.platform === 'win32') app.setAppUserModelId(deployment.applicationId);

// Two tills on one computer would share one storage, which holds the session of the first alone.
if (app.requestSingleInstanceLock())
  // No `await` at this level: the runtime waits for this file to end before it gets ready.
  void app.whenReady().then(start);
else app.quit();

async function start(): Promise<void> {
  // Unpackaged, the pages come from the development server.
  const home = app.isPackaged
    ? `${scheme}://index.html`
    : `http://localhost:${process.env['KAVRO_PAGES_PORT'] ?? 4040}`;
  const computer: Computer = {
    platform: process.platform,
    dataFolder: app.getPath('userData'),
    run: runProgram,
  };
  const openOutside = async (url: unknown) => shell.openExternal(outsideAddress(url));

  // A till that sleeps hears no online orders, and prints none.
  powerSaveBlocker.start('prevent-display-sleep');
  protocol.handle(scheme, ({ url }) => answerPage(url, folder));
  guardPermissions(session.defaultSession, home);
  app.on('web-contents-created', (_event, contents) => guardNavigation(contents, home, openOutside));

  const splash = new SplashWindow({ folder, version: app.getVersion(), page: `${scheme}://splash.html` });
  const mainWindow: MainWindow = new MainWindow({
    folder,
    dataFolder: computer.dataFolder,
    home,
    onClosed: () => customerDisplay.close(),
  });
  const opening = new Opening(() => {
    splash.close();
    const window = mainWindow.current;
    if (window && !window.isVisible()) window.show();
  });
  const customerDisplay = new CustomerDisplay({
    screen,
    mainWindow: () => mainWindow.current,
    createWindow: (display) => createDisplayWindow(display, folder),
    loadPage: (window) => load(window, `${home}/customer-display`),
  });

  const client = app.isPackaged ? await loadUpdateClient(deployment.updateHost, app.getAppPath()) : null;
  const updates =
    client &&
    new Updates(client, {
      dataFolder: computer.dataFolder,
      version: app.getVersion(),
      splashState: (state) => splash.splashState(state),
      beforeInstall: () => {
        // The new version may start before this one has ended.
        app.releaseSingleInstanceLock();
        customerDisplay.close();
        mainWindow.current?.hide();
        splash.createSplashWindow();
      },
      showInstallWaitWindow: () =>
        process.platform === 'win32' ? showInstallWaitWindow(basename(process.execPath)) : () => {},
      startupIsOver: () => {
        // An installer that failed has left the till's place to whoever was started meanwhile.
        if (app.requestSingleInstanceLock()) opening.updatesDone();
        else app.quit();
      },
      tellPages: (version) => mainWindow.send('updates:ready', version),
    });
  openChannels({ computer, mainWindow, opening, customerDisplay, updates, openOutside });

  const launchWindows = () => {
    opening.begin();
    splash.createSplashWindow();
    mainWindow.create();
  };
  launchWindows();
  customerDisplay.watchMonitors((change) => mainWindow.send('customer-display:displays-changed', change));
  if (updates) updates.startupUpdateCheck();
  else opening.updatesDone();

  app.on('second-instance', () => {
    // While the till is still opening, the splash window says so.
    if (!mainWindow.bringToFront()) splash.createSplashWindow();
  });
  app.on('activate', () => {
    if (BrowserWindow.getAllWindows().length === 0) launchWindows();
  });
  app.on('before-quit', () => customerDisplay.close());
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit();
  });
}
