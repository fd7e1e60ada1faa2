import { pauseFor } from '../requests/pause-for';

const LEASE = 15_000;
const GLANCE = 50;

/** Runs a task while no other window of this browser runs the one of the same name. */
export async function oneWindowAtATime<T>(name: string, task: () => Promise<T>): Promise<T> {
  return navigator.locks ? navigator.locks.request(name, task) : takeTurns(name, task);
}

/**
 * Pages that come over plain HTTP have no browser locks, so their windows take turns through the storage that
 * they share. A window that closes in the middle of its turn holds up the others until its lease ends.
 */
async function takeTurns<T>(name: string, task: () => Promise<T>): Promise<T> {
  const key = `kavro_turn_${name}`;
  const me = Math.random().toString(36).slice(2);
  const holder = () => (localStorage.getItem(key) ?? '').split(' ');
  while (holder()[0] !== me) {
    const left = Number(holder()[1] ?? 0) - Date.now();
    // A clock that was set back would make it last for hours.
    if (left < 0 || left > LEASE) localStorage.setItem(key, `${me} ${Date.now() + LEASE}`);
    // Of two windows that write at the same moment, the later one wins; both see it after a moment.
    await pauseFor(GLANCE);
  }
  try {
    return await task();
  } finally {
    if (holder()[0] === me) localStorage.removeItem(key);
  }
}
