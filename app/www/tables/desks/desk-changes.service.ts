import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { ApiErrorTranslatorService } from '../../core/requests/api-error-translator.service';
import { environment } from '../../core/requests/environment';
import { ApiResponse } from '../../core/session/session-records';
import { Toasts } from '../../core/toasts/toasts';
import { AdisyonNote, AdisyonNotes, buildAdisyonNotePatch } from '../../checks/adisyon-note';
import { KuverDetail } from '../../checks/kuver-detail';
import { TableCalls } from '../table-calls';

/** The small changes of a desk that the server has a call for. Only `moveDesk` speaks to the person itself. */
@Injectable({ providedIn: 'root' })
export class DeskChangesService {
  private readonly calls = inject(TableCalls);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly errors = inject(ApiErrorTranslatorService);

  patchDeskNote(deskId: string, { note, notes }: { note?: string; notes: readonly AdisyonNote[] }) {
    const patch = buildAdisyonNotePatch(notes);
    const body = { ...patch, note: note?.trim() || patch.note };
    return this.calls.patch<AdisyonNotes>(addressOf(deskId, 'note'), body);
  }

  addDeskAdisyonNote(deskId: string, note: AdisyonNote, notes: readonly AdisyonNote[]) {
    return this.patchDeskNote(deskId, { notes: [...notes, note] });
  }

  /** Takes the notes with the deleted one marked; none at all clears the check of notes. */
  deleteDeskAdisyonNote(deskId: string, notes: readonly AdisyonNote[]) {
    return this.patchDeskNote(deskId, { notes });
  }

  patchDeskKuver(
    deskId: string,
    kuver: number,
    kuver_detay: KuverDetail | object = {},
  ): Promise<ApiResponse> {
    return this.calls.patch(addressOf(deskId, 'kuver'), { kuver, kuver_detay });
  }

  /** Shows the desk's order on the pickup board as ready, or as not ready any more. */
  patchDeskSiparisEkraniReady(deskId: string, ready: boolean, by: string | null): Promise<ApiResponse> {
    const body = { hazirlandi: ready, hazirlandi_by: by || null };
    return this.calls.patch(addressOf(deskId, 'siparis_ekrani'), body);
  }

  mergeProducts(desk_id: string): Promise<ApiResponse> {
    return this.calls.post(environment.merge_products_url, { desk_id });
  }

  splitProducts(desk_id: string): Promise<ApiResponse> {
    return this.calls.post(environment.split_products_url, { desk_id });
  }

  async moveDesk(body: object): Promise<ApiResponse> {
    const failed = 'TABLE.TABLE_SERVICE.MOVE_DESK_FAILED';
    try {
      return await this.calls.change(environment.move_desk_url, body, this.translations.text(failed), {
        ownToast: true,
      });
    } catch (error) {
      this.toasts.error(this.errors.toMessage(error, failed));
      throw error;
    }
  }

  /** Empties a desk that is left without lines. */
  async clearTable(desk_id: string): Promise<ApiResponse> {
    if (!desk_id) throw new Error('Desk id not found');
    return this.calls.post(environment.clear_table_url, { desk_id });
  }

  /** Keeps guests from paying by themselves while a card terminal works on the desk. Nobody waits for this. */
  async setPosPaying(desk_id: string, active: boolean): Promise<void> {
    const body = { desk_id, rest_id: this.calls.restId(), active };
    await this.calls
      .post(`${environment.apiUrl}/table/pos_paying`, body, { silent: true })
      .catch(() => undefined);
  }

  /** What was paid on the desk's check so far; null when the server does not say. */
  async getDeskPayments(desk_id: string): Promise<unknown> {
    const answer = await this.calls.read(`${environment.apiUrl}/table/payments`, { desk_id });
    return (answer.status && answer.data) || null;
  }
}

const addressOf = (deskId: string, what: string): string =>
  `${environment.apiUrl}/order/desks/${encodeURIComponent(deskId.trim())}/${what}`;
