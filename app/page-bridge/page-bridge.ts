import { contextBridge, ipcRenderer } from 'electron';
import { createDesktopApi } from './create-desktop-api.ts';

// Runs before the page of the main window, in a world of its own; the page sees only this object.
contextBridge.exposeInMainWorld('desktopApi', createDesktopApi(ipcRenderer));
