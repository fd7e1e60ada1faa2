import { listOf, recordOf, textOf } from '../../core/records/server-record';
import { IngenicoTerminal } from '../../core/settings/payment-terminals';

/** A device as its bridge lists it. */
export interface BridgeDevice {
  /** In small letters. */
  id: string;
  /** The same as the bridge writes it. */
  name: string;
  serial: string;
  isDefault: boolean;
  /** It works on a request. */
  isBusy: boolean;
}

export type IngenicoDeviceCheck =
  | { ok: true }
  | {
      ok: false;
      /** An old bridge can choose no device, so that a receipt might come out of another one. */
      reason: 'unreachable' | 'old_bridge' | 'unknown_device' | 'mismatch';
      /** The device that answered, or what the bridge says. */
      detail: string;
    };

/** Null when the bridge lists none. */
export function readBridgeDevices(answer: unknown): BridgeDevice[] | null {
  const devices = recordOf(answer)?.['devices'];
  if (!Array.isArray(devices)) return null;
  return listOf(devices).map((device) => {
    const { id, serial, isDefault, bussy } = recordOf(device) ?? {};
    const name = textOf(id);
    return {
      id: name.toLowerCase(),
      name,
      serial: textOf(serial),
      isDefault: isDefault === true,
      isBusy: bussy === true,
    };
  });
}

/** The one that the terminal means: its own, or the default one. */
export function deviceOf(
  { device = '' }: IngenicoTerminal,
  devices: readonly BridgeDevice[],
): BridgeDevice | undefined {
  const wanted = device.trim().toLowerCase();
  return devices.find(({ id, isDefault }) => (wanted ? id === wanted : isDefault));
}

export function checkDeviceList(
  terminal: IngenicoTerminal,
  devices: readonly BridgeDevice[] | null,
): IngenicoDeviceCheck {
  if (!devices) return { ok: false, reason: 'old_bridge', detail: '' };
  if (deviceOf(terminal, devices)) return { ok: true };
  return { ok: false, reason: 'unknown_device', detail: textOf(terminal.device) };
}

/** The bridge does not know the device that it was asked for. */
const UNKNOWN_DEVICE_CODES = [0xffff0001, 0xffff0002];

/** Whether an answer comes from the terminal's own device. */
export function checkDeviceAnswer({ device = '' }: IngenicoTerminal, answer: unknown): IngenicoDeviceCheck {
  const wanted = device.trim();
  if (!wanted) return { ok: true };
  const said = recordOf(answer) ?? {};
  if (said['status'] === false && UNKNOWN_DEVICE_CODES.includes(Number(said['errcode'])))
    return { ok: false, reason: 'unknown_device', detail: textOf(said['err_desc']) };
  const other = textOf(said['device']);
  if (!other) return { ok: false, reason: 'old_bridge', detail: '' };
  if (other.toLowerCase() === wanted.toLowerCase()) return { ok: true };
  return { ok: false, reason: 'mismatch', detail: other };
}
