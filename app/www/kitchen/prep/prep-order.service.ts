import { Injectable, inject } from '@angular/core';
import { Desk, readDesk } from '../../checks/desk';
import { recordOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { CallOptions, ServerCalls } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { PrepOrder, PrepOrderList, readPrepOrder, readPrepOrders } from './prep-order';

const address = environment.prep_orders_url;

/** The queue of direct-sale orders, which the server fills and ages. Whoever changes something tells how it went. */
@Injectable({ providedIn: 'root' })
export class PrepOrderService {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);

  /** Cleared orders have left the pickup board. */
  listPrepOrders({ includeCleared = false, ...options }: { includeCleared?: boolean } & CallOptions = {}) {
    const params = { rest_id: this.calls.restId(), ...(includeCleared && { include_cleared: '1' }) };
    return this.calls.get<PrepOrderList>(address, params, readPrepOrders, options);
  }

  /** Gives the order as it is now, or null when the server does not say. */
  setReady(id: string, ready: boolean): Promise<PrepOrder | null> {
    const body = { hazir: ready, hazir_by: this.actor() };
    const read = (data: unknown) => readPrepOrder(recordOf(data)?.['order']);
    return this.calls.patch(addressOf(id, 'ready'), body, read, quiet);
  }

  /** Takes an order off the kitchen's screen and the board; the sale stays as it is. */
  removePrepOrder(id: string): Promise<void> {
    return this.calls.patch(addressOf(id, 'remove'), { kaldirildi_by: this.actor() }, () => undefined, quiet);
  }

  /** The order's check in the form of a desk; null when there is none. */
  getBill(id: string): Promise<Desk | null> {
    const read = (data: unknown) => readDesk({ _id: id, ...recordOf(data) });
    return this.calls.get(addressOf(id, 'bill'), { rest_id: this.calls.restId() }, read, quiet);
  }

  private actor(): string | null {
    return this.storage.getPersonnel()?.email || null;
  }
}

const quiet: CallOptions = { ownToast: true };

const addressOf = (id: string, what: string): string => `${address}/${encodeURIComponent(id.trim())}/${what}`;
