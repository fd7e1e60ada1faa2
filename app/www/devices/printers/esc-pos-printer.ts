import { DeviceAnswer, EscPosPrintRequest } from '../../../page-bridge/desktop-api';
import { nativePlatform, nativePlugin } from '../../core/native/native-app';
import { recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { PrintFailure } from './print-failure';
import { isIpv4 } from './printer-list';

/** The phone app's own side of the printer. */
interface NativePrinter {
  print(request: EscPosPrintRequest): Promise<DeviceAnswer>;
  isDeviceDrawerAvailable(): Promise<{ available: boolean }>;
  openDeviceDrawer(): Promise<void>;
}

const nativePrinter = () => nativePlugin<NativePrinter>('EscPosPrinter');

/** The one way to a printer, wherever the pages run. */
export const EscPosPrinter = {
  /** Hands a printout over, or rejects with a `PrintFailure`. */
  async print({ ip, port = 9100, dataBase64, job }: EscPosPrintRequest): Promise<{ ok: true }> {
    // Phones fail with a plain record, which would read as "[object Object]".
    const answer = await send({ ip: decimalIp(ip), port, dataBase64, job }).catch(
      (failure: unknown): DeviceAnswer => ({ ok: false, message: textOf(recordOf(failure)?.['message']) }),
    );
    if (answer?.ok !== true) throw new PrintFailure(answer ?? {});
    return { ok: true };
  },

  /** Whether this device has a drawer built in, as some Android tills have. */
  async isDeviceDrawerAvailable(): Promise<{ available: boolean }> {
    return (await nativePrinter()?.isDeviceDrawerAvailable()) ?? { available: false };
  },

  async openDeviceDrawer(): Promise<void> {
    const printer = nativePrinter();
    if (!printer) throw new Error('Device cash drawer is only available on Android (Sunmi).');
    await printer.openDeviceDrawer();
  },
};

/** Whether printouts of this device can reach a printer. */
export function canPrintHere(): boolean {
  return !environment.production || nativePlatform() !== 'web' || !!window.desktopApi?.printer;
}

/** People type "192.168.001.010" as it stands on the printer's own paper; sockets would read 010 as eight. */
function decimalIp(address: string): string {
  return isIpv4(address) ? address.split('.').map(Number).join('.') : address;
}

function send(request: EscPosPrintRequest): Promise<DeviceAnswer> {
  const printer = nativePrinter() ?? window.desktopApi?.printer;
  if (printer) return printer.print(request);
  if (!environment.production) return printInTerminal(request);
  return Promise.resolve({ ok: false, message: '', code: 'NOT_HERE' });
}

/** While developing in a browser, the local server shows the paper. */
async function printInTerminal(request: EscPosPrintRequest): Promise<DeviceAnswer> {
  const answer = await fetch(`${environment.apiUrl}/__local/print`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(request),
  });
  return answer.json();
}
