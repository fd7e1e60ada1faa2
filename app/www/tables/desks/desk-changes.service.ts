import { Injectable, inject } from '@angular/core';
import {
  AdisyonNote,
  AdisyonNotes,
  buildAdisyonNotePatch,
  readAdisyonNotes,
} from '../../checks/adisyon-note';
import { Desk } from '../../checks/desk';
import { KuverDetail } from '../../checks/kuver-detail';
import { PaymentsRecord, readPaymentsRecord } from '../../checks/payments-record';
import { recordOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { LONG_WAIT_MS, ServerCalls, aboutMoney, silently } from '../../core/requests/server-calls';
import { holdsLines } from './desk-farewell';

/** Takes its time, and whoever asks for it tells how it went. */
const BIG_CHANGE = { ownToast: true, waitMs: LONG_WAIT_MS };

/** The small changes of a desk that the server has a call for. */
@Injectable({ providedIn: 'root' })
export class DeskChangesService {
  private readonly calls = inject(ServerCalls);

  /** Takes all notes of the check, deleted ones marked, and gives them as the server keeps them now. */
  patchDeskNote(deskId: string, notes: readonly AdisyonNote[]): Promise<AdisyonNotes> {
    const patch = buildAdisyonNotePatch(notes);
    const read = (data: unknown) => (recordOf(data)?.['notes'] ? readAdisyonNotes(recordOf(data)) : patch);
    return this.calls.patch(addressOf(deskId, 'note'), patch, read, { ownToast: true });
  }

  /** The guests have paid and gone; so do the notes about them. */
  async clearNotes(desk: Desk): Promise<void> {
    if (!desk.adisyon.note || holdsLines(desk)) return;
    await this.calls
      .patch(addressOf(desk._id, 'note'), { note: '', notes: [] }, nothing, silently)
      .catch(() => undefined); // The next guests' waiter sees them, and deletes them by hand.
  }

  patchDeskKuver(deskId: string, kuver: number, kuver_detay: KuverDetail | object = {}): Promise<void> {
    return this.calls.patch(addressOf(deskId, 'kuver'), { kuver, kuver_detay }, nothing);
  }

  /** Shows the desk's order on the pickup board as ready, or as not ready any more. */
  patchDeskSiparisEkraniReady(deskId: string, ready: boolean, by: string | null): Promise<void> {
    const body = { hazirlandi: ready, hazirlandi_by: by || null };
    return this.calls.patch(addressOf(deskId, 'siparis_ekrani'), body, nothing, { ownToast: true });
  }

  mergeProducts(desk_id: string): Promise<void> {
    return this.calls.post(environment.merge_products_url, { desk_id }, nothing, BIG_CHANGE);
  }

  splitProducts(desk_id: string): Promise<void> {
    return this.calls.post(environment.split_products_url, { desk_id }, nothing, BIG_CHANGE);
  }

  moveDesk(body: object): Promise<void> {
    return this.calls.post(environment.move_desk_url, body, nothing, BIG_CHANGE);
  }

  /** Empties a desk that is left without lines; the server refuses when somebody has ordered meanwhile. */
  async clearTable(desk_id: string): Promise<void> {
    if (!desk_id) throw new Error('Desk id not found');
    const options = { ownToast: true, silent: true };
    return this.calls.post(environment.clear_table_url, { desk_id }, nothing, options);
  }

  /** Keeps guests from paying by themselves while the till takes the money. Nobody waits for this. */
  async setPosPaying(desk_id: string, active: boolean): Promise<void> {
    try {
      const body = { desk_id, rest_id: this.calls.restId(), active };
      await this.calls.post(environment.pos_paying_url, body, nothing, silently);
    } catch {
      // The server forgets it by itself.
    }
  }

  /** Null when the server does not say. */
  getDeskPayments(desk_id: string, waitMs?: number): Promise<PaymentsRecord | null> {
    const options = { ...aboutMoney, waitMs };
    return this.calls.get(environment.desk_payments_url, { desk_id }, readPaymentsRecord, options);
  }
}

const nothing = (): void => undefined;

const addressOf = (deskId: string, what: string): string =>
  `${environment.order_desks_url}/${encodeURIComponent(deskId.trim())}/${what}`;
