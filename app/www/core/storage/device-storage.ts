/** What this device keeps under the key; null when it keeps nothing, as in a browser that blocks storage. */
export function readFromDevice(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Keeps a text on this device, or forgets it with null. When the device cannot, the page goes on without. */
export function keepOnDevice(key: string, text: string | null): boolean {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
    return true;
  } catch (error) {
    console.warn(`The device could not store "${key}":`, error);
    return false;
  }
}
