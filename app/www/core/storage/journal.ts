import { pauseFor } from '../requests/pause-for';

/** Where `localStorage` keeps the newest number beside its values: what has a higher one came later. */
const NEWEST = 'kavro_journal';
const ENTRIES = 'entries';
/** A restored `localStorage` is a minute old at most: nobody asks any more for what was removed so many entries ago. */
const REMEMBERED = 2_000;
/** More than anybody writes down in that time. */
const UNSEEN = 1_000_000;
const PATIENCE_MS = 1_000;
/** A disk that is busy after a power cut takes seconds to answer. */
const START_PATIENCE_MS = 5_000;
/** Within it each window sees what the others have stored. */
const SEEN_MS = 100;

interface Entry {
  key: string;
  number: number;
  /** Without one the key was removed. */
  text?: string;
  /** The number once more, of removals alone: so they are found when they are old. */
  removed?: number;
}

/** What the journal doesn't say yet. */
const unwritten = new Set<string>();
let connection: Promise<IDBDatabase> | null = null;
let writing: Promise<void> | null = null;
/** It has let somebody wait for nothing, and has written nothing since. */
let isSilent = false;

/**
 * Browsers bring `localStorage` to the disk when they like, up to a minute late. So the journal writes down at once what
 * stands there under the key by now. Nothing waits for it, and without it all goes on: `localStorage` has the value.
 */
export function writeDown(key: string): void {
  if (!hasJournal()) return;
  unwritten.add(key);
  writing ??= writeAll();
}

/** Ends when everything that was kept so far outlives a power cut, or after a second. */
export async function untilOnDisk(): Promise<void> {
  if (!writing || isSilent) return;
  isSilent = !(await inTime(writing));
}

/**
 * Gives `redo` what was kept and removed right before a power cut, and what the disk has lost. For the very start: later
 * on the pages have read, and changed, what is there.
 */
export async function findLost(redo: (key: string, text: string | null) => void): Promise<void> {
  if (!(await inTime(compare(redo), START_PATIENCE_MS))) passOver();
}

function hasJournal(): boolean {
  try {
    return !!globalThis.indexedDB;
  } catch {
    return false;
  }
}

const inTime = (work: Promise<unknown>, patienceMs = PATIENCE_MS): Promise<boolean> =>
  Promise.race([
    work.then(
      () => true,
      () => false,
    ),
    pauseFor(patienceMs).then(() => false),
  ]);

/** One transaction after the other, also those of other windows: the second of two restored ones finds nothing to do. */
async function compare(redo: (key: string, text: string | null) => void, upTo = 0): Promise<void> {
  const entries = await begin();
  const all = await answerTo<Entry[]>(entries.getAll());
  const last = Math.max(0, ...all.map(({ number }) => number));
  const stored = localStorage.getItem(NEWEST);
  // Somebody has emptied it, and wants nothing of it back.
  if (stored === null) {
    entries.clear();
    return localStorage.setItem(NEWEST, String(last));
  }
  const newest = Number(stored);
  const changed = all.filter(({ key, text = null }) => text !== localStorage.getItem(key));
  const lost = changed.filter(({ number }) => number > newest);
  // What another window stores right now is seen here a moment later: only what is missing still was lost.
  if (lost.length && !upTo) return pauseFor(SEEN_MS).then(() => compare(redo, last));
  if (newest < upTo) localStorage.setItem(NEWEST, String(upTo));
  for (const { key, number, text = null } of lost) if (number <= upTo) redo(key, text);
  // The journal has missed the others.
  const missed = changed.filter(({ number }) => number <= newest);
  if (missed.length) void pauseFor(SEEN_MS).then(() => missed.forEach(({ key }) => writeDown(key)));
}

/** The pages start without what was lost. Next time it would take the place of newer values. */
function passOver(): void {
  try {
    const newest = localStorage.getItem(NEWEST);
    if (newest !== null) localStorage.setItem(NEWEST, String(Number(newest) + UNSEEN));
  } catch {
    // A browser that stores nothing has lost nothing.
  }
}

async function writeAll(): Promise<void> {
  let failures = 0;
  // A tablet that has slept may have lost the connection: a new one helps.
  while (unwritten.size && failures < 2) {
    const keys = new Set<string>();
    try {
      await write(keys);
      failures = 0;
      isSilent = false;
    } catch {
      for (const key of keys) unwritten.add(key);
      disconnect();
      failures++;
    }
  }
  writing = null;
}

/** Takes the keys that are unwritten once it is this window's turn. */
async function write(keys: Set<string>): Promise<void> {
  const entries = await begin();
  const last = await answerTo(entries.index('number').openKeyCursor(null, 'prev'));
  const newest = localStorage.getItem(NEWEST);
  if (newest === null) entries.clear();
  let number = Math.max(Number(newest), Number(last?.key ?? 0));
  for (const key of unwritten) keys.add(key);
  unwritten.clear();
  // Before the journal has them: whatever is stored after this moment is newer than these entries, and comes with the number.
  localStorage.setItem(NEWEST, String(number + keys.size));
  for (const key of keys) {
    const text = localStorage.getItem(key);
    number++;
    entries.put(text === null ? { key, number, removed: number } : { key, number, text });
  }
  const old = entries.index('removed').getAllKeys(IDBKeyRange.upperBound(number - REMEMBERED));
  for (const key of await answerTo(old)) entries.delete(key);
  await endOf(entries.transaction);
}

async function begin(): Promise<IDBObjectStore> {
  connection ??= connect();
  const transaction = (await connection).transaction(ENTRIES, 'readwrite', { durability: 'strict' });
  return transaction.objectStore(ENTRIES);
}

async function connect(): Promise<IDBDatabase> {
  const request = indexedDB.open('kavro');
  request.onupgradeneeded = () => {
    const entries = request.result.createObjectStore(ENTRIES, { keyPath: 'key' });
    entries.createIndex('number', 'number');
    entries.createIndex('removed', 'removed');
  };
  const database = await answerTo(request);
  database.onclose = database.onversionchange = disconnect;
  return database;
}

function disconnect(): void {
  connection?.then(
    (database) => database.close(),
    () => undefined,
  );
  connection = null;
}

const answerTo = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((tell, fail) => {
    request.onsuccess = () => tell(request.result);
    request.onerror = () => fail(request.error);
  });

const endOf = (transaction: IDBTransaction): Promise<void> =>
  new Promise((tell, fail) => {
    transaction.oncomplete = () => tell();
    transaction.onabort = () => fail(transaction.error);
  });
