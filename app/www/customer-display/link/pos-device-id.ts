import { newId } from '../../core/records/new-id';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';

const KEY = 'pos_device_id';

/** By which the server knows this till among those of its business, and pairs displays with it. */
export function loadPosDeviceId(): string {
  const stored = readFromDevice(KEY)?.trim() ?? '';
  if (/^[\w-]{8,64}$/.test(stored)) return stored;
  const id = newId();
  keepOnDevice(KEY, id);
  return id;
}
