import { Injectable, inject } from '@angular/core';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';

/** The server forgets it after a minute, should the till go away. */
const REPEAT_MS = 30_000;

/** Lets the server know that this till takes the money of a desk, so that no guest pays the same by phone. */
@Injectable({ providedIn: 'root' })
export class PosPaying {
  private readonly deskChanges = inject(DeskChangesService);
  private readonly locks = inject(DeskLockService);

  /** How much is going on at each desk. */
  private readonly tasks = new Map<string, number>();

  async during<T>(deskId: string, task: () => Promise<T>): Promise<T> {
    this.count(deskId, 1);
    let told = this.deskChanges.setPosPaying(deskId, true);
    const timer = setInterval(() => (told = this.deskChanges.setPosPaying(deskId, true)), REPEAT_MS);
    try {
      return await task();
    } finally {
      clearInterval(timer);
      this.count(deskId, -1);
      // One after the other: a slow yes must not overtake the no.
      void told.then(() => {
        if (!this.tasks.get(deskId)) void this.deskChanges.setPosPaying(deskId, false);
      });
    }
  }

  private count(deskId: string, change: number): void {
    const count = (this.tasks.get(deskId) ?? 0) + change;
    if (count) this.tasks.set(deskId, count);
    else this.tasks.delete(deskId);
    this.locks.notePaying(deskId, count > 0);
  }
}
