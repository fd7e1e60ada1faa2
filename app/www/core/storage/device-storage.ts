import { writeDown } from './journal';

/** What the device had no room for, or would not take: it counts until this window closes. */
const unsaved = new Map<string, string | null>();

/** What this device keeps under the key; null when it keeps nothing. */
export function readFromDevice(key: string): string | null {
  const text = unsaved.get(key);
  if (text !== undefined) return text;
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** The same for what was kept as JSON; null also for what was cut off in the middle. */
export function readJsonFromDevice(key: string): unknown {
  try {
    return JSON.parse(readFromDevice(key) ?? 'null');
  } catch {
    return null;
  }
}

/** Keeps a text on this device, or forgets it with null. False when it will be gone with this window. */
export function keepOnDevice(key: string, text: string | null): boolean {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
    unsaved.delete(key);
    writeDown(key);
    return true;
  } catch (error) {
    console.warn(`The device could not store "${key}":`, error);
    unsaved.set(key, text);
    return false;
  }
}

export const isKeptOnDevice = (key: string): boolean => !unsaved.has(key);

/** The keys that begin like this, of everything that this device keeps. */
export function keysOnDevice(prefix: string): string[] {
  const kept = new Set(unsaved.keys());
  try {
    for (const key of Object.keys(localStorage)) kept.add(key);
  } catch {
    // What this window alone knows of is all there is.
  }
  return [...kept].filter((key) => key.startsWith(prefix) && unsaved.get(key) !== null);
}
