/*
 * Writes contact lists and single fields of the business, then merges what was accepted into the
 * stored record, from which `rest` and `contacts` are computed. A contact change reads the list
 * anew from the server, applies the caller's function and writes only if the outcome differs. Both
 * ways run through `save`, which turns an error into a message and `false`.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { toggled } from '../../core/records/changed-copies';
import { changedFields } from '../../core/records/same-record';
import { askAgain } from '../../core/requests/retries';
import { changeKept } from '../../core/records/change-kept';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { AuthService } from '../../core/session/auth.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { ContactKind, readContacts } from './business-fields';

type Fields = Record<string, unknown>;

const FAILED: Record<ContactKind, string> = {
  manager_email: 'SETTINGS.MANAGERS.SAVE_FAILED',
  telephone: 'SETTINGS.PHONE.SAVE_FAILED',
};

/**
 * Goes with each write, as `save` reports the failure itself.
 */
const ownToast = { ownToast: true };

/** Changes the business's own record as the server has it by now. What was not saved, the person has been told. */
@Injectable()
export class BusinessEditing {
  private readonly auth = inject(AuthService);
  private readonly failures = inject(FailureToasts);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);

  readonly rest = computed(() => this.storage.getRest());
  readonly contacts = {
    manager_email: computed(() => readContacts(this.rest(), 'manager_email')),
    telephone: computed(() => readContacts(this.rest(), 'telephone')),
  };
  /**
   * Kept by kind, so saving phones does not block the managers' list.
   */
  private readonly running = signal<ReadonlySet<string>>(new Set());

  isSaving(kind: ContactKind): boolean {
    return this.running().has(kind);
  }

  /** `change` gets the list of now; the same list back changes nothing. */
  async changeContacts(
    kind: ContactKind,
    change: (newest: readonly string[]) => readonly string[],
  ): Promise<boolean> {
    // A second change of the same kind is turned down without a request or a message. This also
    // ensures that the toggle below adds the kind and the last one removes it.
    if (this.isSaving(kind)) return false;
    this.running.update((running) => toggled(running, kind));
    const write = async (list: readonly string[]) => {
      const text = list.join(',');
      await (kind === 'telephone'
        ? this.settings.updatePhones(text, ownToast)
        : this.settings.updateManagers(text, ownToast));
      // Comes after the awaited write, so a refused list never reaches the stored record.
      this.show({ [kind]: text });
    };
    const isSaved = await this.save(FAILED[kind], () =>
      changeKept({
        read: async () => ({ list: readContacts((await this.auth.refreshCurrentUser()).rest ?? null, kind) }),
        // The copy is a new array each time, so only a comparison by content can find the list
        // unchanged.
        change: ({ list }) => changedFields({ list }, { list: [...change(list)] }),
        write: ({ list = [] }) => write(list),
      }),
    );
    this.running.update((running) => toggled(running, kind));
    return isSaved;
  }

  /** Sends these fields alone. */
  saveInfo(fields: Fields): Promise<boolean> {
    return this.save('SETTINGS.RESTAURANT.SAVE_FAILED', async () => {
      await this.settings.saveRestaurantInfo(fields, ownToast);
      this.show(fields);
    });
  }

  private async save(failed: string, send: () => Promise<void>): Promise<boolean> {
    try {
      // `askAgain` gets the function, not a running promise, so a new attempt can start from the
      // beginning, for contacts with a fresh read.
      await askAgain(send);
      return true;
    } catch (error) {
      this.failures.explain(failed, error);
      return false;
    }
  }

  /** What the server has taken. */
  private show(fields: Fields): void {
    const rest = this.rest();
    // Fields not named here keep their stored values; without a stored record nothing is kept.
    if (rest) this.storage.setRest({ ...rest, ...fields });
  }
}
