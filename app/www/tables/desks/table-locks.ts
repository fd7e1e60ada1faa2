import { Injectable, inject } from '@angular/core';
import { Duties } from '../../core/duties/duties';
import { newId } from '../../core/records/new-id';
import { thisWindow } from '../../core/session/window-life';
import { DeskDuty, dutyOf, lockOf, readDeskDuty } from './desk-duties';
import { Leaving } from './desk-farewell';
import { NO_LOCK, TableLock, holds, inherited } from './table-lock';

/** Stands for one wish about a desk. Whoever carries it out stops when the next one has come. */
export interface Turn {
  readonly deskId: string;
  readonly id: string;
}

/**
 * What this window knows of each desk's lock. As long as it wants something of a desk, that is written down on the device:
 * the server only knows whose name a desk is held in, and several tills may share a name.
 */
@Injectable({ providedIn: 'root' })
export class TableLocks {
  private readonly shelf = inject(Duties).of('desk', readDeskDuty);
  private readonly locks = new Map<string, TableLock>();
  private readonly turns = new Map<string, Turn>();

  of(deskId: string): TableLock {
    return this.locks.get(deskId) ?? NO_LOCK;
  }

  /** The wishes that are not fulfilled yet. */
  open(): Turn[] {
    return [...this.turns.values()];
  }

  turnOf(deskId: string): Turn | undefined {
    return this.turns.get(deskId);
  }

  /** Another window may have taken it over, when this one was frozen. */
  isCurrent(turn: Turn): boolean {
    return this.turns.get(turn.deskId) === turn && !!this.shelf.find(turn.id);
  }

  begin(deskId: string, lock: TableLock, id = this.idFor(deskId)): Turn {
    const turn = { deskId, id };
    this.turns.set(deskId, turn);
    this.locks.set(deskId, lock);
    this.shelf.keep(dutyOf(id, deskId, lock));
    return turn;
  }

  change(deskId: string, change: (lock: TableLock) => TableLock): void {
    const before = this.of(deskId);
    const lock = change(before);
    if (lock === before) return;
    this.locks.set(deskId, lock);
    const turn = this.turns.get(deskId);
    if (turn && this.isCurrent(turn)) this.shelf.keep(dutyOf(turn.id, deskId, lock));
  }

  /** Somebody has freed the desk of a payment that nobody knows enough of yet, perhaps before the pages were loaded anew. */
  wasFreed(deskId: string): boolean {
    return this.shelf.everywhere().some((duty) => duty.deskId === deskId && !!duty.isFreed);
  }

  /** Nothing is left to be done. What another till has said still counts, and so does that a payment must not hold the desk. */
  end({ deskId, id }: Turn): void {
    const { wish, seen } = this.of(deskId);
    const { other } = seen;
    if (wish?.payment)
      return this.change(deskId, (lock) => ({ ...lock, seen: { ...seen, own: null }, doubt: {} }));
    this.turns.delete(deskId);
    if (other) this.locks.set(deskId, { ...NO_LOCK, seen: { ...NO_LOCK.seen, other } });
    else this.locks.delete(deskId);
    this.shelf.end(id);
  }

  /** Takes up what a window that is gone has left behind. */
  inherit(id: string): Turn | undefined {
    const duty = this.shelf.find(id);
    if (!duty) return undefined;
    const { deskId } = duty;
    const known = this.turns.get(deskId);
    const lock = inherited(this.of(deskId), lockOf(duty), Date.now());
    if (known && holds(this.of(deskId))) {
      this.shelf.end(id);
      this.change(deskId, () => lock);
      return known;
    }
    if (known) this.shelf.end(known.id);
    return this.begin(deskId, lock, id);
  }

  /** Of every window of this browser. */
  seize(): Turn[] {
    for (const duty of this.shelf.seize())
      if (!this.turns.has(duty.deskId)) this.begin(duty.deskId, lockOf(duty), duty.id);
    return this.open();
  }

  /** The session is over, and the next one gives the desk back. */
  leaveToNext(deskId: string, how: Leaving): void {
    const patch: Partial<DeskDuty> = { how, isKept: false };
    this.shelf.leave(this.idFor(deskId), patch);
  }

  /** The session is over. What is left to be done stays written down. */
  stop(): void {
    this.turns.clear();
    this.locks.clear();
  }

  /** What another window has taken over stays that one's. */
  private idFor(deskId: string): string {
    const known = this.turns.get(deskId);
    return !known ? `${deskId} ${thisWindow}` : this.shelf.find(known.id) ? known.id : `${deskId} ${newId()}`;
  }
}
