import { Injectable, inject } from '@angular/core';
import { Duties } from '../../core/duties/duties';
import { NewDuty } from '../../core/duties/duty-shelf';
import { ServerRecord, textOf } from '../../core/records/server-record';
import { readFromDevice } from '../../core/storage/device-storage';
import { untilOnDisk } from '../../core/storage/journal';
import { Toasts } from '../../core/toasts/toasts';
import { SALE_KEY } from '../sale/sale-guard';
import { KampoPendingOperation, readOperation } from './kampo-records';

/**
 * Campus payments that are not settled. Whoever is at work at their desk takes them over, in whatever window they were
 * asked for: so they stand here by the number under which the campus knows them.
 */
@Injectable({ providedIn: 'root' })
export class KampoOperations {
  private readonly duties = inject(Duties).of('campus', readOperation);
  private readonly toasts = inject(Toasts);

  /** Those that this window looks after. */
  readonly own = this.duties.own;

  /** Of every window, the oldest first. */
  all(): KampoPendingOperation[] {
    return this.duties.everywhere().sort((one, other) => one.olusturma - other.olusturma);
  }

  find(requestId: string): KampoPendingOperation | null {
    return this.all().find(({ request_id }) => request_id === requestId) ?? null;
  }

  async save(operation: Omit<NewDuty<KampoPendingOperation>, 'id'>): Promise<KampoPendingOperation> {
    const id = operation.request_id;
    this.duties.keep({ ...operation, id });
    const saved = this.duties.find(id)!;
    await untilOnDisk();
    return saved;
  }

  /** Changes one that is not settled yet. */
  change(requestId: string, patch: Partial<NewDuty<KampoPendingOperation>>): void {
    this.duties.take(requestId);
    this.duties.change(requestId, patch);
  }

  /** It is settled, and so is what a lasting message says of it. */
  remove(requestId: string): void {
    this.duties.take(requestId);
    this.duties.end(requestId);
    this.toasts.dismiss(requestId);
  }
}

/** The version before has kept all in one record. Which window works on one it has written down for the sale of the desk. */
export const readEarlierOperations = (stored: ServerRecord): ServerRecord[] =>
  Object.values(stored)
    .map(readOperation)
    .filter((operation) => operation !== null)
    .map((operation) => ({
      ...operation,
      id: operation.request_id,
      window: textOf(readFromDevice(SALE_KEY + operation.desk_id)),
    }));
