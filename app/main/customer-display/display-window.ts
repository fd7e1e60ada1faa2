import { BrowserWindow, type Display } from 'electron';
import { join } from 'node:path';
import { hideMenu, isolated } from '../windows/main-window.ts';

/** A full-screen window on a monitor that faces the guests. It has no bridge: it only shows. */
export function createDisplayWindow({ bounds }: Display, folder: string): BrowserWindow {
  const window = new BrowserWindow({
    ...bounds,
    frame: false,
    show: false,
    backgroundColor: '#000000',
    title: 'Müşteri Ekranı',
    icon: join(folder, 'resources', 'icon.png'),
    webPreferences: isolated,
  });
  // Some systems place a new window on the main monitor first.
  window.setBounds(bounds);
  hideMenu(window);
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  window.on('page-title-updated', (event) => event.preventDefault());
  window.once('ready-to-show', () => {
    // The keyboard stays with the cashier.
    window.showInactive();
    window.setFullScreen(true);
  });
  return window;
}
