import type { AppUpdater } from 'electron-updater';
import { join } from 'node:path';
import { readRecord } from '../json-file.ts';

/** The client that reads the update feed, or nothing when it cannot be loaded: the application runs without it. */
export async function loadUpdateClient(host: string, applicationFolder: string): Promise<AppUpdater | null> {
  if (!host) return null;
  try {
    const { autoUpdater } = await import('electron-updater');
    autoUpdater.autoDownload = true;
    autoUpdater.autoInstallOnAppQuit = false;
    autoUpdater.setFeedURL({ provider: 'generic', url: `${host}/${feedName(applicationFolder)}` });
    return autoUpdater;
  } catch (error) {
    console.error('Güncelleme istemcisi yüklenemedi:', error);
    return null;
  }
}

function feedName(applicationFolder: string): string {
  const name = readRecord(join(applicationFolder, 'package.json'))['kavroUpdateFeed'];
  return typeof name === 'string' && name ? name : 'kavro/desktop';
}
