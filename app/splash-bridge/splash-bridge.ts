/*
 * Gives the splash page the version from the process arguments, passes it the shell's states and
 * reports the wish not to wait.
 */
import { contextBridge, ipcRenderer } from 'electron';
import type { SplashApi } from './splash-api.ts';

const versionArgument = '--kavro-version=';

const kavroSplash: SplashApi = {
  version:
    process.argv.find((argument) => argument.startsWith(versionArgument))?.slice(versionArgument.length) ??
    '',
  onState: (callback) => void ipcRenderer.on('splash:state', (_event, state) => callback(state ?? {})),
  later: () => ipcRenderer.send('splash:later'),
};

contextBridge.exposeInMainWorld('kavroSplash', kavroSplash);
