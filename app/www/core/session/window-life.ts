import { newId } from '../records/new-id';

const NAME = 'kavro-window-';
const BEAT_MS = 5_000;
/** Browsers let the timers of a hidden window run once a minute only. */
const SILENT_MS = 90_000;

/** This window of the browser, from its loading to its end: a reload is a new one. */
export const thisWindow = newId();

/**
 * Whether a window of this browser still lives. What it has written down on the device is its own until then; after that
 * another one takes it over.
 */
export async function isWindowAlive(id: string): Promise<boolean> {
  if (id === thisWindow) return true;
  if (!navigator.locks) return Date.now() - Number(localStorage.getItem(NAME + id)) < SILENT_MS;
  const { held = [] } = await navigator.locks.query();
  return held.some(({ name }) => name === NAME + id);
}

let isShown = false;

/** A lock ends with its window, however that ends. Pages that come over plain HTTP have none, and leave a sign of life. */
export function showLife(): void {
  if (isShown) return;
  isShown = true;
  if (navigator.locks) {
    void navigator.locks.request(NAME + thisWindow, () => new Promise(() => undefined));
    return;
  }
  const beat = () => localStorage.setItem(NAME + thisWindow, String(Date.now()));
  beat();
  setInterval(beat, BEAT_MS);
  addEventListener('pagehide', () => localStorage.removeItem(NAME + thisWindow));
}
