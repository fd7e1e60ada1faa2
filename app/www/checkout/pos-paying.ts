import { Injectable, inject } from '@angular/core';
import { DeskChangesService } from '../tables/desks/desk-changes.service';

/** The server forgets it after a minute, should the till go away. */
const REPEAT_MS = 30_000;

/** Lets the server know that this till takes the money of a desk, so that no guest pays the same by phone. */
@Injectable({ providedIn: 'root' })
export class PosPaying {
  private readonly deskChanges = inject(DeskChangesService);

  async during<T>(deskId: string, task: () => Promise<T>): Promise<T> {
    let told = this.deskChanges.setPosPaying(deskId, true);
    const timer = setInterval(() => (told = this.deskChanges.setPosPaying(deskId, true)), REPEAT_MS);
    try {
      return await task();
    } finally {
      clearInterval(timer);
      // One after the other: a slow yes must not overtake the no.
      void told.then(() => this.deskChanges.setPosPaying(deskId, false));
    }
  }
}
