import { pauseFor } from '../requests/pause-for';
import { keepOnDevice, readFromDevice } from '../storage/device-storage';

const LEASE = 15_000;
const GLANCE = 50;

type EndTurn = () => void;

/** Runs a task while no other window of this browser runs the one of the same name. */
export async function oneWindowAtATime<T>(name: string, task: () => Promise<T>): Promise<T> {
  const endTurn = await (navigator.locks ? lock(name) : takeTurn(name));
  try {
    return await task();
  } finally {
    endTurn();
  }
}

function lock(name: string): Promise<EndTurn> {
  return new Promise((begin) => {
    const hold = () => new Promise<void>((end) => begin(end));
    // With the site's storage blocked there are no locks, nor anything that windows could share.
    navigator.locks.request(name, hold).catch(() => begin(() => undefined));
  });
}

/**
 * Pages that come over plain HTTP have no browser locks, so their windows take turns through the storage that
 * they share. A window that closes in the middle of its turn holds up the others until its lease ends.
 */
async function takeTurn(name: string): Promise<EndTurn> {
  const key = `kavro_turn_${name}`;
  const me = Math.random().toString(36).slice(2);
  const holder = () => (readFromDevice(key) ?? '').split(' ');
  while (holder()[0] !== me) {
    const left = Number(holder()[1] ?? 0) - Date.now();
    // A clock that was set back would make it last for hours.
    if (left < 0 || left > LEASE) keepOnDevice(key, `${me} ${Date.now() + LEASE}`);
    // Of two windows that write at the same moment, the later one wins; both see it after a moment.
    await pauseFor(GLANCE);
  }
  return () => void (holder()[0] === me && keepOnDevice(key, null));
}
