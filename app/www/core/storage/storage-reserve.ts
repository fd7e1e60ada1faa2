import { keepOnDevice } from './device-storage';

const KEY = 'kavro_reserve';
/** In characters: room for dozens of payments, and little of what browsers give to a site. */
const SIZE = 100_000;

/** Keeps some room for what must not be lost, as long as there is any. */
export function fillReserve(): void {
  try {
    if (localStorage.getItem(KEY) === null) localStorage.setItem(KEY, ' '.repeat(SIZE));
  } catch {
    // Others have more to store: the next time there may be room.
  }
}

/** The same as `keepOnDevice`, also where only the reserve is left. */
export function keepFromReserve(key: string, text: string | null): boolean {
  if (keepOnDevice(key, text)) return true;
  try {
    if (localStorage.getItem(KEY) === null) return false;
    localStorage.removeItem(KEY);
  } catch {
    return false;
  }
  return keepOnDevice(key, text);
}

/** Whether this browser stores anything for this site: some allow it nothing at all. */
export function isStorageInUse(): boolean {
  try {
    return localStorage.length > 0;
  } catch {
    return false;
  }
}
