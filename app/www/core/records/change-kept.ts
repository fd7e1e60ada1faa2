import { sameRecord } from './same-record';

/** A record that several people change, and of which the server takes whole fields. */
interface Kept<T extends object> {
  read: () => Promise<T>;
  /** The fields that are to be written; none when all is so already. It is asked again, and must not add anything twice. */
  change: (newest: T) => Partial<T>;
  write: (changed: Partial<T>) => Promise<void>;
}

/**
 * Changes a record as the server has it now. Another till may have read a list in it before this write and have written over
 * it in the same moment: so it is looked up once, and the change made again. What is taken off later stays off.
 */
export async function changeKept<T extends object>({ read, change, write }: Kept<T>): Promise<void> {
  const changed = change(await read());
  if (!Object.keys(changed).length) return;
  await write(changed);
  const isWhole = (field: string) =>
    typeof changed[field as keyof T] === 'object' && changed[field as keyof T] !== null;
  const fields = Object.keys(changed).filter(isWhole) as (keyof T)[];
  const now = fields.length ? await read().catch(() => null) : null;
  if (!now || fields.every((field) => sameRecord(now[field], changed[field]))) return;
  const missing = Object.entries(lost(change, now)).filter(([field]) => fields.includes(field as keyof T));
  if (missing.length) await write(Object.fromEntries(missing) as Partial<T>);
}

/** A change that is not possible any more was: somebody else has gone on from it. */
function lost<T extends object>(change: (now: T) => Partial<T>, now: T): Partial<T> {
  try {
    return change(now);
  } catch {
    return {};
  }
}
