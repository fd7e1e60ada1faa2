import { DestroyRef, Injectable, InjectionToken, Injector, inject } from '@angular/core';
import { partIsMissing } from '../loading/missing-parts';
import { ServerRecord, recordOf, textOf } from '../records/server-record';
import { oneWindowAtATime } from '../session/one-window-at-a-time';
import { isPublicScreen, openedAt } from '../session/public-screens';
import { SessionStore } from '../session/session-stores';
import { TokenStorageService } from '../session/token-storage.service';
import { isWindowAlive, showLife, thisWindow, windowEnds } from '../session/window-life';
import { keepOnDevice, keysOnDevice, readJsonFromDevice } from '../storage/device-storage';
import { Duty, DutyShelf, keyOf, storedDuties } from './duty-shelf';

/** Whoever carries out the duties of a kind. */
export interface DutyHeir {
  /** These have no window any more, and are this one's from now on: they stand on its shelf already. */
  inherited(ids: readonly string[]): void;
}

/** A row of the table `duties.ts`. */
export interface DutyKind {
  /** Fetched once there is such a duty: its shelf says how a record is read. */
  load(injector: Injector): Promise<DutyHeir>;
  /** Nobody waits for these: they come after the first screens. */
  isPatient?: boolean;
  /** How the version before has kept them: an old tab may work on for days. */
  earlier?: EarlierDuties;
}

export interface EarlierDuties {
  /** What its keys begin with. */
  prefix: string;
  /**
   * What stands under such a key, each with its `id` and `window`; without a `rest` it is this business's. Few devices still
   * have any: code that only this needs is fetched then.
   */
  read(stored: ServerRecord, keyEnd: string): readonly ServerRecord[] | Promise<readonly ServerRecord[]>;
}

/** The kinds of the table, which names them itself. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface DutyNames {}

/** By the name of the kind; the application fills the table. */
export const DUTY_KINDS = new InjectionToken<Readonly<Record<string, DutyKind>>>('duties', {
  factory: () => ({}),
});

/** The lock screen, and often the tables behind it, have the line for themselves so long. */
const FIRST_SCREENS_MS = 3_000;
/** Other windows write many records in a row. */
const LOOK_AGAIN_MS = 1_000;

/**
 * What this device still owes, such as a ticket to print or a payment to find out about: written down before the request
 * that makes it necessary, and kept until it is done. Each duty belongs to a window. When that one is gone, another one of
 * the business has it within seconds, and the next page that opens where there is none.
 */
@Injectable({ providedIn: 'root' })
export class Duties implements SessionStore {
  private readonly injector = inject(Injector);
  private readonly kinds = inject(DUTY_KINDS);
  private readonly storage = inject(TokenStorageService);

  private readonly shelves = new Map<string, DutyShelf<Duty>>();
  private readonly watched = new Set<string>();
  private session: AbortController | null = null;
  private looksAgain: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    showLife();
    const hear = ({ key }: StorageEvent) => this.heard(key);
    addEventListener('storage', hear);
    inject(DestroyRef).onDestroy(() => {
      removeEventListener('storage', hear);
      this.sessionEnded();
    });
  }

  /**
   * Where one kind of duties is kept. `read` answers null for a damaged record, of which nothing is left to be done. On a
   * device without room only those with `mayUseReserve` are written down still.
   */
  of<T extends Duty>(
    kind: keyof DutyNames,
    read: (stored: ServerRecord) => T | null,
    { mayUseReserve = false } = {},
  ): DutyShelf<T> {
    let shelf = this.shelves.get(kind) as DutyShelf<T> | undefined;
    if (!shelf) {
      shelf = new DutyShelf(kind, read, () => this.storage.getRestId(), mayUseReserve);
      this.shelves.set(kind, shelf as unknown as DutyShelf<Duty>);
    }
    return shelf;
  }

  sessionStarted(): void {
    if (this.session || isPublicScreen(openedAt())) return;
    this.session = new AbortController();
    void this.takeOver();
  }

  /** The next session may be another business's. What stands on the device waits for this one. */
  sessionEnded(): void {
    this.session?.abort();
    this.session = null;
    this.watched.clear();
    clearTimeout(this.looksAgain);
    this.looksAgain = undefined;
    for (const shelf of this.shelves.values()) shelf.clear();
  }

  /** Takes what windows have left behind that are gone, and what this one has left in an earlier session: ends once it is taken up. */
  async takeOver(): Promise<void> {
    const { session } = this;
    if (!session) return;
    const taken = await oneWindowAtATime('duties', () => this.take(session.signal));
    await Promise.all(
      [...taken].map(([kind, ids]) => {
        const end = this.handOver(kind, ids, session.signal);
        return this.kinds[kind].isPatient ? undefined : end;
      }),
    );
  }

  private async take(signal: AbortSignal): Promise<ReadonlyMap<string, string[]>> {
    const rest = this.storage.getRestId();
    const taken = new Map<string, string[]>();
    if (!rest) return taken;
    const left = new Map([[thisWindow, true]]);
    const isLeft = async (window: string): Promise<boolean> => {
      if (!left.has(window)) left.set(window, !(await isWindowAlive(window)));
      if (!left.get(window)) this.watch(window, signal);
      return !!left.get(window);
    };
    for (const [kind, { earlier }] of Object.entries(this.kinds)) {
      // What can't be read now is looked for again the next time.
      if (earlier) await renew(kind, earlier, rest, isLeft).catch((error: unknown) => console.error(error));
      for (const { window } of storedDuties(kind)) await isLeft(window);
    }
    // The answers about windows took a moment, in which the session may have ended, and some duties as well.
    if (signal.aborted) return taken;
    for (const kind of Object.keys(this.kinds))
      for (const duty of storedDuties(kind)) {
        const isAtWork = duty.window === thisWindow && this.shelves.get(kind)?.has(duty.id);
        if (duty.rest !== rest || isAtWork || !left.get(duty.window)) continue;
        keepOnDevice(keyOf(kind, duty.id), JSON.stringify({ ...duty, window: thisWindow }));
        taken.set(kind, [...(taken.get(kind) ?? []), duty.id]);
      }
    return taken;
  }

  private async handOver(kind: string, ids: readonly string[], signal: AbortSignal): Promise<void> {
    const { isPatient, load } = this.kinds[kind];
    if (isPatient) await new Promise((done) => setTimeout(done, FIRST_SCREENS_MS));
    try {
      const heir = await load(this.injector);
      if (signal.aborted) return;
      const read = this.shelves.get(kind)?.pickUp(ids) ?? [];
      if (read.length) heir.inherited(read);
    } catch (error) {
      // They stay this window's, and its heir's. Somebody has to load the page anew.
      partIsMissing();
      console.error(`Nobody carries out what is left of "${kind}":`, error);
    }
  }

  private watch(window: string, signal: AbortSignal): void {
    if (this.watched.has(window)) return;
    this.watched.add(window);
    void windowEnds(window, signal).then(() => {
      this.watched.delete(window);
      if (!signal.aborted) void this.takeOver();
    });
  }

  /** Another window has written something down, or has taken something over. */
  private heard(key: string | null): void {
    for (const shelf of this.shelves.values()) shelf.heard(key);
    const isDuty = Object.entries(this.kinds).some(
      ([kind, { earlier }]) =>
        key?.startsWith(keyOf(kind, '')) || (earlier && key?.startsWith(earlier.prefix)),
    );
    if (!isDuty || !this.session) return;
    this.looksAgain ??= setTimeout(() => {
      this.looksAgain = undefined;
      void this.takeOver();
    }, LOOK_AGAIN_MS);
  }
}

/** Writes down anew what the version before has kept. */
async function renew(
  kind: string,
  { prefix, read }: EarlierDuties,
  rest: string,
  isLeft: (window: string) => Promise<boolean>,
): Promise<void> {
  for (const key of keysOnDevice(prefix)) {
    const stored = readJsonFromDevice(key);
    const records = await read(recordOf(stored) ?? { list: stored }, key.slice(prefix.length));
    const windows = [...new Set(records.map(({ window }) => textOf(window)))];
    if (!(await Promise.all(windows.map(isLeft))).every(Boolean)) continue;
    const areKept = records.map((record) =>
      keepOnDevice(keyOf(kind, textOf(record['id'])), JSON.stringify({ rest, ...record })),
    );
    if (areKept.every(Boolean)) keepOnDevice(key, null);
  }
}
