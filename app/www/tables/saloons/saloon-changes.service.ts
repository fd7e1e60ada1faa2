/*
 * Posts changes of saloons and desks, and turns each outcome into a toast and a settled promise.
 * The public methods trim and check their input and build the body; change() sends it, and
 * reasonOf() puts a failure into words. Input that is refused here rejects before anything is
 * sent, and without a toast. A failed call rejects as well, unless hasArrived finds that the
 * change was made after all.
 */
import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { ApiErrorTranslatorService } from '../../core/requests/api-error-translator.service';
import { environment } from '../../core/requests/environment';
import { NoAnswer, ServerCalls } from '../../core/requests/server-calls';
import { Toasts } from '../../core/toasts/toasts';

/** Makes, renames and removes saloons and desks. The person is told how it went; the caller reads the saloons anew. */
@Injectable({ providedIn: 'root' })
export class SaloonChangesService {
  private readonly calls = inject(ServerCalls);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly errors = inject(ApiErrorTranslatorService);

  async saveSaloon(
    { _id, name }: { _id?: string; name: string },
    hasArrived?: Circumstances['hasArrived'],
  ): Promise<void> {
    const rest = this.calls.restId();
    if (!name.trim()) throw new Error('Saloon name required');
    // Without an _id, or with an empty one, the key is left out altogether.
    const saloon = { ...(_id && { _id }), name: name.trim(), rest, rest_id: rest };
    await this.change(environment.save_saloon_url, { saloon }, 'SALOON_SAVE', { hasArrived });
  }

  async removeSaloon({ _id }: { _id: string }, hasArrived?: Circumstances['hasArrived']): Promise<void> {
    if (!_id.trim()) throw new Error('Saloon ID required');
    const body = { saloon_id: _id.trim() };
    await this.change(environment.remove_saloon_url, body, 'SALOON_DELETE', { hasArrived });
  }

  async saveDesk(
    desk: { _id?: string; name: string; saloon_id: string; temp?: boolean },
    hasArrived?: (failure: unknown) => Promise<boolean>,
  ): Promise<void> {
    const rest = this.calls.restId();
    const { _id, temp } = desk;
    // Trimmed before the check, so ' ' counts as empty and ' Masa 7 ' goes out as 'Masa 7'.
    const [name, saloon_id] = [desk.name.trim(), desk.saloon_id.trim()];
    if (!name || !saloon_id) throw new Error('Desk payload invalid');
    // temp is compared with undefined, so a false is sent too.
    const table = {
      ...(_id && { _id }),
      name,
      rest,
      rest_id: rest,
      room_id: saloon_id,
      ...(temp !== undefined && { temp }),
    };
    await this.change(environment.save_table_url, { saloon_id, table }, 'TABLE_SAVE', { hasArrived });
  }

  /** Whoever removes a desk by the way tries again, and speaks of no failure. */
  async removeDesk(
    { _id, saloon_id }: { _id: string; saloon_id: string },
    circumstances: Circumstances = {},
  ): Promise<void> {
    if (!_id.trim() || !saloon_id.trim()) throw new Error('Desk payload invalid');
    const body = { saloon_id: saloon_id.trim(), desk_id: _id.trim() };
    await this.change(environment.remove_table_url, body, 'TABLE_DELETE', circumstances);
  }

  private async change(
    url: string,
    body: object,
    what: string,
    { isByTheWay = false, hasArrived }: Circumstances = {},
  ): Promise<void> {
    // 'TABLE_SAVE' and 'FAILED' make SETTINGS.TABLE_SALOON.TOAST.TABLE_SAVE_FAILED, so a new
    // `what` needs a text for both outcomes.
    const toast = (outcome: string) =>
      this.translations.text(`SETTINGS.TABLE_SALOON.TOAST.${what}_${outcome}`);
    const rest_id = this.calls.restId();
    try {
      const options = { ownToast: true, silent: isByTheWay };
      await this.calls.post(url, { rest_id, ...body }, () => undefined, options);
    } catch (error) {
      // Without hasArrived, or when that look fails itself, the change counts as failed. Only a
      // true leaves the catch without throwing and goes on to the success toast.
      if (!(await hasArrived?.(error).catch(() => false))) {
        if (!isByTheWay) this.toasts.error(toast('FAILED'), { description: this.reasonOf(error) });
        throw error;
      }
    }
    if (!isByTheWay) this.toasts.success(toast('SUCCESS'));
  }

  /**
   * A reason that has a translation goes first; otherwise an error that is no NoAnswer counts as
   * the server's, and its message is shown as it stands.
   */
  private reasonOf(error: unknown): string {
    const key = this.errors.resolveKey(error);
    if (key) return this.translations.text(key);
    // A server in trouble may say why, too; a browser's own words are not for people.
    const isFromServer = !(error instanceof NoAnswer) || error.isServerTrouble;
    return isFromServer ? (error as Error).message : this.translations.text('ERRORS.NETWORK');
  }
}

interface Circumstances {
  /**
   * Holds back both toasts; a failure is still thrown to the caller.
   */
  isByTheWay?: boolean;
  /** Looks whether it was done although no answer came. */
  hasArrived?: (failure: unknown) => Promise<boolean>;
}
