/*
 * Builds the object through which the page talks to the shell. Calls that need an answer go
 * through invoke and return its promise; mere notices go through send and return nothing.
 * Subscriptions share one helper, which strips the event and hands back a function that ends the
 * listening. The shell's side is passed in, so an event emitter can take its place in a test.
 */
import type { IpcRenderer } from 'electron';
import type { DesktopApi, Unsubscribe } from './desktop-api.ts';

/** Puts each member of the bridge on its channel to the shell. The bridge itself knows and decides nothing. */
export function createDesktopApi(
  shell: Pick<IpcRenderer, 'invoke' | 'send' | 'on' | 'removeListener'>,
): DesktopApi {
  // The page gets the value alone: the event object would hand it the channel.
  const listen = <T>(channel: string, callback: (value: T) => void): Unsubscribe => {
    // Kept in a constant because removeListener needs the very function that was registered; the
    // page's callback itself was never put on the channel.
    const listener = (_event: unknown, value: T) => callback(value);
    shell.on(channel, listener);
    return () => void shell.removeListener(channel, listener);
  };

  return {
    printer: {
      print: (options) => shell.invoke('escpos:print', options),
      listSystemPrinters: () => shell.invoke('escpos:list-printers'),
      getCableMap: () => shell.invoke('escpos:get-map'),
      // An absent printer name is sent as null, so the shell gets one form for no printer.
      setCable: (ip, systemPrinter) => shell.invoke('escpos:set-map', ip, systemPrinter || null),
    },
    cashDrawer: {
      listPorts: () => shell.invoke('cashdrawer:list-ports'),
      open: (options) => shell.invoke('cashdrawer:open', options),
    },
    openExternal: (url) => shell.invoke('app:open-external', url),
    windowBar: {
      info: () => shell.invoke('window:info'),
      toggleFullScreen: () => shell.send('window:toggle-fullscreen'),
      setColors: (colors) => shell.send('window:set-bar-colors', colors),
      minimize: () => shell.send('window:minimize'),
      quit: () => shell.send('app:quit'),
      // The value is made a real boolean before the page sees it.
      onFullScreenChanged: (callback) =>
        listen('window:fullscreen-changed', (fullscreen) => callback(!!fullscreen)),
    },
    updates: {
      getReady: () => shell.invoke('updates:get-ready'),
      onReady: (callback) => listen('updates:ready', callback),
    },
    ingenico: {
      request: (request) => shell.invoke('ingenico:request', request),
    },
    appIsReady: () => shell.send('app:ready'),
    customerDisplay: {
      getDisplays: () => shell.invoke('customer-display:get-displays'),
      show: (options) => shell.invoke('customer-display:show', options ?? {}),
      hide: () => shell.invoke('customer-display:hide'),
      push: (state) => shell.send('customer-display:push', state),
      onDisplaysChanged: (callback) => listen('customer-display:displays-changed', callback),
    },
    sendPrintRequest: (orderData, lang) => shell.send('print-receipt', orderData, lang),
  };
}
