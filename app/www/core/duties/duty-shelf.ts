import { Signal, signal } from '@angular/core';
import { ServerRecord, recordOf, textOf } from '../records/server-record';
import { thisWindow } from '../session/window-life';
import { isKeptOnDevice, keepOnDevice, keysOnDevice, readJsonFromDevice } from '../storage/device-storage';
import { fillReserve, keepFromReserve } from '../storage/storage-reserve';

/** Something that is still to be done. What else it says is its kind's business. */
export interface Duty {
  readonly id: string;
  /** The window that looks after it, and its business. */
  readonly window: string;
  readonly rest: string;
}

export type NewDuty<T extends Duty> = Omit<T, 'window' | 'rest'>;

export const keyOf = (kind: string, id: string): string => `kavro_duty_${kind}_${id}`;

/** The duties of one kind. Each stands on the device under a key of its own, so that windows never write over each other. */
export class DutyShelf<T extends Duty> {
  private readonly mine = signal<readonly T[]>([]);
  /** Those that this window looks after. */
  readonly own: Signal<readonly T[]> = this.mine.asReadonly();

  constructor(
    private readonly kind: string,
    private readonly read: (stored: ServerRecord) => T | null,
    private readonly rest: () => string,
    private readonly mayUseReserve = false,
  ) {
    if (mayUseReserve) fillReserve();
  }

  /** Writes it down, in place of one with the same id. False when the device had no room, and it ends with this window. */
  keep(duty: NewDuty<T>): boolean {
    const own = { ...duty, window: thisWindow, rest: this.rest() } as T;
    this.mine.update((all) =>
      this.has(duty.id) ? all.map((one) => (one.id === duty.id ? own : one)) : [...all, own],
    );
    return this.write(own);
  }

  /** False for what ends with this window. */
  isKept(id: string): boolean {
    return isKeptOnDevice(keyOf(this.kind, id));
  }

  /** Undefined when it has ended, or another window has it by now: so before each step whoever carries it out asks here. */
  find(id: string): T | undefined {
    const own = this.mine().find((one) => one.id === id);
    if (own && this.isStillOwn(id)) return own;
    if (own) this.forget(id);
    return undefined;
  }

  /** The changed duty; undefined as above. What is learned after the end of a session is written down for the next one. */
  change(id: string, patch: Partial<NewDuty<T>>): T | undefined {
    const duty = this.find(id);
    if (!duty) this.leave(id, patch);
    if (!duty) return undefined;
    const changed = { ...duty, ...patch };
    this.mine.update((all) => all.map((one) => (one.id === id ? changed : one)));
    this.write(changed);
    return changed;
  }

  /** Changes those of all windows and sessions; with null a duty ends. The same one stays as it is. */
  revise(change: (duty: T) => T | null): void {
    for (const stored of storedDuties(this.kind)) {
      const duty = this.read(stored);
      const changed = duty && change(duty);
      if (changed === duty) continue;
      if (changed) this.write(changed);
      else keepOnDevice(keyOf(this.kind, stored.id), null);
      this.mine.update((all) => all.flatMap((one) => (one.id === stored.id ? (changed ?? []) : one)));
    }
  }

  /** It is done, or nobody needs it any more. One that another window has by now is that one's to end. */
  end(id: string): void {
    if (this.isStillOwn(id)) keepOnDevice(keyOf(this.kind, id), null);
    if (this.has(id)) this.forget(id);
    if (this.mayUseReserve) fillReserve();
  }

  /** The same also after the end of the session that began it, for what this window is at work on. */
  lookUp(id: string): T | undefined {
    const stored = this.stored(id);
    const own = stored?.['window'] === thisWindow ? this.read(stored) : null;
    return own ?? undefined;
  }

  /** Of every window of this browser, in this business. */
  everywhere(): T[] {
    return storedDuties(this.kind)
      .filter(({ rest }) => rest === this.rest())
      .map((stored) => this.read(stored))
      .filter((duty) => duty !== null);
  }

  /** Takes it from whichever window has it: somebody is at work on the same thing here. */
  take(id: string): T | undefined {
    const duty = this.find(id) ?? this.everywhere().find((one) => one.id === id);
    if (duty && !this.has(id)) this.keep(duty);
    return duty;
  }

  /** Takes those of the other windows as well: their session ends with this one's. Gives all. */
  seize(): readonly T[] {
    for (const duty of this.everywhere()) if (!this.has(duty.id)) this.keep(duty);
    return this.own();
  }

  /** The session that began it is over: what was learned since is written down for the next one. */
  leave(id: string, patch: Partial<NewDuty<T>>): void {
    const stored = this.stored(id);
    if (stored?.['window'] === thisWindow) this.write({ ...(stored as unknown as T), ...patch });
  }

  has(id: string): boolean {
    return this.mine().some((one) => one.id === id);
  }

  /** Reads what now belongs to this window; gives the ids of what could be read. */
  pickUp(ids: readonly string[]): string[] {
    const read = ids
      .filter((id) => !this.has(id) && this.isStillOwn(id))
      .map((id) => this.read(this.stored(id)!))
      .filter((duty) => duty !== null);
    this.mine.update((all) => [...all, ...read]);
    return read.map(({ id }) => id);
  }

  /** Another window has changed what stands under the key; null stands for everything. */
  heard(key: string | null): void {
    for (const { id } of this.mine())
      if ((key === null || key === keyOf(this.kind, id)) && !this.isStillOwn(id)) this.forget(id);
  }

  clear(): void {
    this.mine.set([]);
  }

  private write(duty: T): boolean {
    const keep = this.mayUseReserve ? keepFromReserve : keepOnDevice;
    return keep(keyOf(this.kind, duty.id), JSON.stringify(duty));
  }

  private isStillOwn(id: string): boolean {
    return this.stored(id)?.['window'] === thisWindow;
  }

  private stored(id: string): ServerRecord | null {
    return recordOf(readJsonFromDevice(keyOf(this.kind, id)));
  }

  private forget(id: string): void {
    this.mine.update((all) => all.filter((one) => one.id !== id));
  }
}

export function storedDuties(kind: string): (ServerRecord & Duty)[] {
  return keysOnDevice(keyOf(kind, ''))
    .map((key) => recordOf(readJsonFromDevice(key)))
    .filter((stored) => !!stored && !!textOf(stored['id'])) as (ServerRecord & Duty)[];
}
