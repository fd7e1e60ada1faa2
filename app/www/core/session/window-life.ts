import { newId } from '../records/new-id';
import { pauseFor } from '../requests/pause-for';
import { keepOnDevice, readFromDevice } from '../storage/device-storage';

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
  const locks = await navigator.locks?.query().catch(() => null);
  // One that has just opened may still wait for its lock. Those who wait for its end ask for a shared one.
  const isHolder = ({ name, mode }: LockInfo) => name === NAME + id && mode === 'exclusive';
  if (locks) return [...(locks.held ?? []), ...(locks.pending ?? [])].some(isHolder);
  return Date.now() - Number(readFromDevice(NAME + id)) < SILENT_MS;
}

/** Waits until another window has gone, or nobody waits for that any more. */
export async function windowEnds(id: string, signal: AbortSignal): Promise<void> {
  const request = navigator.locks?.request(NAME + id, { mode: 'shared', signal }, () => undefined);
  const isOver = await request?.then(
    () => true,
    () => signal.aborted,
  );
  while (!isOver && !signal.aborted && (await isWindowAlive(id))) await pauseFor(BEAT_MS, signal);
}

let isShown = false;

/** A lock ends with its window, however that ends. */
export function showLife(): void {
  if (isShown) return;
  isShown = true;
  // A page that comes back from where the browser had frozen it may have lost its duties to another one.
  addEventListener('pageshow', ({ persisted }) => persisted && location.reload());
  if (!navigator.locks) return leaveSigns();
  navigator.locks.request(NAME + thisWindow, () => new Promise(() => undefined)).catch(leaveSigns);
}

/** Pages that come over plain HTTP have no locks, and none has any whose site may not store anything. */
function leaveSigns(): void {
  const beat = () => {
    try {
      localStorage.setItem(NAME + thisWindow, String(Date.now()));
    } catch {
      // What this window cannot write down, no other one takes over.
    }
  };
  beat();
  setInterval(beat, BEAT_MS);
  addEventListener('pagehide', () => keepOnDevice(NAME + thisWindow, null));
}
