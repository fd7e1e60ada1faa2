import { recordOf } from '../../core/records/server-record';
import { keepOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';

/** Where this device's drawer hangs. It stays on the device: the next till has its drawer elsewhere. */
export interface CashDrawerConfig {
  enabled: boolean;
  /** On a receipt printer, or on the device itself: a serial port, or the drawer built into an Android till. */
  source: 'printer' | 'serial';
  /** The printer by its name in the business's list. */
  printer: string;
  /** Its address, which finds it again after another till gave it another name. */
  printerIp: string;
  pin: 2 | 5;
  serialPort: string;
  /** Writes the kick command to the port, or raises one of its lines. */
  serialMethod: 'bytes' | 'dtr' | 'rts';
}

const storageKey = 'kavro.cash_drawer';

export function readDrawerConfig(): CashDrawerConfig {
  // A damaged record counts as a drawer that was never set up.
  const stored = recordOf(readJsonFromDevice(storageKey)) ?? {};
  const text = (value: unknown) => String(value ?? '').trim();
  return {
    enabled: stored['enabled'] === true,
    source: stored['source'] === 'serial' ? 'serial' : 'printer',
    printer: text(stored['printer']),
    printerIp: text(stored['printerIp']),
    pin: text(stored['pin']) === '5' ? 5 : 2,
    serialPort: text(stored['serialPort']).toUpperCase(),
    serialMethod: (['dtr', 'rts'] as const).find((method) => method === stored['serialMethod']) ?? 'bytes',
  };
}

/** Answers whether the device kept it. */
export function writeDrawerConfig(config: CashDrawerConfig): boolean {
  return keepOnDevice(storageKey, JSON.stringify(config));
}
