import { recordsOf, textOf } from '../records/server-record';
import { keepOnDevice, readFromDevice } from '../storage/device-storage';

export interface PavoTerminal {
  sicil_name?: string;
  sicil_no?: string;
  /** Set for a terminal that is reached through a service on the shop's own network. */
  gmp_id?: string;
  [field: string]: unknown;
}

export interface IngenicoTerminal {
  name: string;
  ip: string;
  device?: string;
}

export function readPavoTerminals(stored: unknown): PavoTerminal[] {
  return recordsOf(stored);
}

export const isLocalPavoTerminal = (terminal: PavoTerminal): boolean => !!textOf(terminal?.gmp_id);

export function readIngenicoTerminals(stored: unknown): IngenicoTerminal[] {
  return recordsOf(stored)
    .map((terminal) => {
      const device = textOf(terminal['device']);
      return {
        name: textOf(terminal['name']),
        ip: textOf(terminal['ip']),
        ...(device && { device }),
      };
    })
    .filter(({ ip }) => ip);
}

const TABLET_DISABLED_KEY = 'kavro_ingenico_tablet_disabled';

/** This device leaves the business's Ingenico terminals to the others. */
export function isTabletDisabled(): boolean {
  return readFromDevice(TABLET_DISABLED_KEY) === '1';
}

/** False when this device cannot remember it. */
export function setTabletDisabled(disabled: boolean): boolean {
  return keepOnDevice(TABLET_DISABLED_KEY, disabled ? '1' : null);
}
