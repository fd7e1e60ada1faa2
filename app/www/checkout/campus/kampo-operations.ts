import { Injectable, inject } from '@angular/core';
import { recordOf } from '../../core/records/server-record';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { keepOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';
import { Toasts } from '../../core/toasts/toasts';
import { KampoPendingOperation, readOperation } from './kampo-records';

const KEY = 'kampo_indirim_bekleyen';

type Operations = Readonly<Record<string, KampoPendingOperation>>;

/**
 * Campus payments that are not settled, as this device has written them down: one for each desk, and those of its earlier
 * checks that nobody could settle. Every change reads and writes the whole in one go, so that no flow loses another's.
 */
@Injectable({ providedIn: 'root' })
export class KampoOperations {
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);

  /** Those of the business that works here now: another one's server knows neither their desks nor their checks. */
  all(): KampoPendingOperation[] {
    const here = this.storage.getRestId();
    return Object.values(read()).filter(({ rest = here }) => rest === here);
  }

  find(requestId: string): KampoPendingOperation | null {
    return this.all().find(({ request_id }) => request_id === requestId) ?? null;
  }

  /** An earlier one of the desk that is still open stays beside it. */
  save(operation: KampoPendingOperation): void {
    const { desk_id, request_id } = operation;
    const all = read();
    const at = Object.keys(all).find((key) => all[key].request_id === request_id) ?? desk_id;
    const before = all[at];
    const isOther = before && before.request_id !== request_id;
    write({ ...all, ...(isOther && { [`${desk_id}/${before.request_id}`]: before }), [at]: operation });
  }

  /** Changes one that is not settled yet. */
  change(requestId: string, patch: Partial<KampoPendingOperation>): KampoPendingOperation | null {
    const operation = this.find(requestId);
    if (!operation) return null;
    const changed = { ...operation, ...patch };
    this.save(changed);
    return changed;
  }

  /** It is settled, and so is what a lasting message says of it. */
  remove(requestId: string): void {
    const all = Object.entries(read());
    const left = all.filter(([, { request_id }]) => request_id !== requestId);
    if (left.length < all.length) write(Object.fromEntries(left));
    this.toasts.dismiss(requestId);
  }
}

function read(): Operations {
  const stored = recordOf(readJsonFromDevice(KEY)) ?? {};
  const operations = Object.entries(stored).map(([key, value]) => [key, readOperation(value)] as const);
  return Object.fromEntries(operations.filter(([, operation]) => operation)) as Operations;
}

const write = (operations: Operations): unknown => keepOnDevice(KEY, JSON.stringify(operations));
