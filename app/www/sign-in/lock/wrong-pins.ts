import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';

const KEY = 'kavro_wrong_pins';
/** As many as tired people need. */
const FREE_TRIES = 5;
const LONGEST_PAUSE_MS = 30_000;

/**
 * How long the next PIN has to wait. A machine tries all PINs of four digits within minutes, so the pause doubles with each
 * wrong one. The device counts, for all its windows: neither a reload nor a second one begins anew.
 */
export function pinPauseMs(): number {
  const [count, at] = wrongPins();
  if (count < FREE_TRIES) return 0;
  const gone = Date.now() - at;
  // A clock that was set back would make it last for hours.
  if (gone < 0) keep(count);
  const pause = Math.min(1000 * 2 ** (count - FREE_TRIES + 1), LONGEST_PAUSE_MS);
  return Math.max(0, pause - Math.max(0, gone));
}

export function noteWrongPin(): void {
  const [count] = wrongPins();
  keep(count + 1);
}

export function forgetWrongPins(): void {
  keepOnDevice(KEY, null);
}

const keep = (count: number) => keepOnDevice(KEY, `${count} ${Date.now()}`);

function wrongPins(): [count: number, at: number] {
  const [count, at] = (readFromDevice(KEY) ?? '').split(' ').map(Number);
  return [count || 0, at || 0];
}
