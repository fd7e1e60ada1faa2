import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';

const KEY = 'kavro_wrong_pins';
/** As many as tired people need. */
const FREE_TRIES = 5;
const LONGEST_PAUSE_MS = 30_000;
/** One is forgotten in each such time. A right PIN is no proof: whoever has one may be guessing the manager's. */
const FORGOTTEN_AFTER_MS = 60_000;

interface WrongPins {
  count: number;
  /** When the last one was typed. */
  at: number;
  /** When one was forgotten last, or the first one was typed. */
  since: number;
}

/**
 * How long the next PIN has to wait. A machine tries all PINs of four digits within minutes, so the pause doubles with each
 * wrong one. The device counts, for all its windows: neither a reload nor a second one begins anew.
 */
export function pinPauseMs(): number {
  const { count, at } = wrongPins();
  if (count < FREE_TRIES) return 0;
  const pause = Math.min(1000 * 2 ** (count - FREE_TRIES + 1), LONGEST_PAUSE_MS);
  return Math.max(0, pause - (Date.now() - at));
}

/** Gives back what takes it back, for one that turns out to be the beginning of a longer PIN. */
export function noteWrongPin(): () => void {
  const before = wrongPins();
  const now = Date.now();
  keep({ count: before.count + 1, at: now, since: before.count ? before.since : now });
  return () => {
    const { count, at, since } = wrongPins();
    // Another window may have counted one meanwhile.
    keep({ count: Math.max(0, count - 1), at: at === now ? before.at : at, since });
  };
}

const keep = ({ count, at, since }: WrongPins) => keepOnDevice(KEY, count ? `${count} ${at} ${since}` : null);

function wrongPins(): WrongPins {
  const [count = 0, at = 0, since = at] = (readFromDevice(KEY) ?? '').split(' ').map(Number);
  const now = Date.now();
  if (at > now || since > now) {
    // The clock was set back, and the pause would last for hours.
    const anew = { count, at: now, since: now };
    keep(anew);
    return anew;
  }
  const forgotten = Math.floor((now - since) / FORGOTTEN_AFTER_MS);
  return { count: Math.max(0, count - forgotten), at, since: since + forgotten * FORGOTTEN_AFTER_MS };
}
