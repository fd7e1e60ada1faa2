import { Injectable, inject } from '@angular/core';
import { CheckIdentity } from '../../checks/check-identity';
import { Duties } from '../../core/duties/duties';
import { Duty, DutyShelf } from '../../core/duties/duty-shelf';
import { ServerRecord, listOf, textOf } from '../../core/records/server-record';
import type { What } from './primary-button';
import { Share } from './shares';

/** What guests have given in the payment window, up to now. Its id is the table's, as long as nobody else gives any there. */
export interface Collected extends Duty {
  /** Set once the id is another one. */
  deskId?: string;
  deskName: string;
  /** The table was made for this check, and goes with it. */
  isTemp?: boolean;
  /** Null before the first order has given the check its number. */
  check: CheckIdentity | null;
  shares: readonly Share[];
  what: What;
  people: number;
}

/** What guests have given, as this window looks after it. */
export const sharesShelf = (): DutyShelf<Collected> => inject(Duties).of('shares', readCollected);

/** Ends what guests have given once a payment that contains it stands in the books. */
@Injectable({ providedIn: 'root' })
export class BookedShares {
  private readonly shelf = sharesShelf();

  end(ids: readonly string[] = []): void {
    if (!ids.length) return;
    this.shelf.revise((collected) => {
      const shares = collected.shares.filter(({ id }) => !id || !ids.includes(id));
      if (shares.length === collected.shares.length) return collected;
      return shares.some(({ isLocked }) => !isLocked) ? { ...collected, shares } : null;
    });
  }
}

/** The version before has given the shares no ids. */
function readCollected(stored: ServerRecord): Collected | null {
  const shares = listOf(stored['shares']) as Share[];
  const withIds = shares.map((share, i) => ({ id: `${textOf(stored['id'])}-${i}`, ...share }));
  return shares.length ? ({ ...stored, shares: withIds } as unknown as Collected) : null;
}
