import { IngenicoTerminal } from '../../core/settings/payment-terminals';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';

/** Where other computers find the bridge; on its own one it listens at 8080 too. */
export const INGENICO_DEFAULT_PORT = 8081;

export const hasPort = (address: string): boolean => /:\d+$/.test(address);

/** People type it with or without "http://". */
export const cleanAddress = (address: string): string =>
  address
    .trim()
    .replace(/^https?:\/\//i, '')
    .replace(/\/+$/, '');

export function baseUrl(address: string): string {
  const clean = cleanAddress(address);
  if (!clean) return '';
  return `http://${clean}${hasPort(clean) ? '' : `:${INGENICO_DEFAULT_PORT}`}`;
}

/** Two terminals are the same when their keys are. */
export const terminalKey = ({ ip, device = '' }: IngenicoTerminal): string =>
  `${baseUrl(ip)}|${device.trim().toLowerCase()}`;

/** As the server and the settings know a terminal. */
export function deviceInfo({ name, ip, device = '' }: IngenicoTerminal): IngenicoTerminal {
  return { name, ip, ...(device.trim() && { device: device.trim() }) };
}

/** Without a device the bridge asks its default one. */
export function deviceUrl({ ip, device = '' }: IngenicoTerminal, endpoint: string): string {
  const query = device.trim() && `?device=${encodeURIComponent(device.trim())}`;
  return `${baseUrl(ip)}/${endpoint}${query}`;
}

const TABLET_TERMINAL_KEY = 'kavro_ingenico_tablet_terminal';

/** The key of the terminal that this till always uses; '' when it asks. */
export const getTabletTerminalKey = (): string => readFromDevice(TABLET_TERMINAL_KEY) ?? '';

/** False when this till cannot remember it. */
export const setTabletTerminalKey = (key: string | null): boolean =>
  keepOnDevice(TABLET_TERMINAL_KEY, key || null);
