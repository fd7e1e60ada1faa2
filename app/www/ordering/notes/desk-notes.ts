/*
 * Adds notes to a desk's check and deletes them, and tells screens how far a change has come. Both
 * kinds of change run through `write`, which reads the desk's notes afresh, edits that list, sends
 * it whole and follows the request until its fate is known. Meanwhile the desk has an entry in
 * `running`, which `phaseOf` reads and which keeps a second change for the same desk out.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import {
  AdisyonNote,
  adisyonNoteAuthorLabel,
  adisyonNoteTimeLabel,
  createAdisyonNote,
  deleteAdisyonNote,
  visibleAdisyonNotes,
} from '../../checks/adisyon-note';
import { Desk } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { withEntry } from '../../core/records/changed-copies';
import { textOf } from '../../core/records/server-record';
import { ApiErrorTranslatorService } from '../../core/requests/api-error-translator.service';
import { askAgain } from '../../core/requests/retries';
import { followWrite } from '../../core/requests/follow-write';
import { silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { TableService } from '../../tables/desks/table.service';

/** Without a word of the server for so long, nobody waits for one any more. */
const GIVE_UP_MS = 600_000;

const words = {
  save: {
    done: 'ORDERS_V2.ALERTS.DESK_NOTE_SAVED',
    failed: 'ORDERS_V2.ALERTS.DESK_NOTE_SAVE_FAILED',
  },
  delete: {
    done: 'ORDERS_V2.ALERTS.DESK_NOTE_DELETED',
    failed: 'ORDERS_V2.ALERTS.DESK_NOTE_DELETE_FAILED',
  },
};

/** "unknown": the server has not said whether it took the change, and people need not wait any longer. */
type Phase = 'saving' | 'unknown';

/** The notes on the whole check of a desk. */
@Injectable({ providedIn: 'root' })
export class DeskNotes {
  private readonly tables = inject(TableService);
  private readonly changes = inject(DeskChangesService);
  private readonly storage = inject(TokenStorageService);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly translations = inject(Translations);
  private readonly toasts = inject(OrderToasts);

  /**
   * By desk id, so a slow request at one desk doesn't hold up notes at another.
   */
  private readonly running = signal<ReadonlyMap<string, Phase>>(new Map());

  /** Of the open desk, the oldest first. */
  readonly activeDeskAdisyonNotes = computed(() =>
    visibleAdisyonNotes(this.tables.selectedTable()?.adisyon.notes ?? []),
  );

  phaseOf(deskId: string): Phase | null {
    return this.running().get(deskId) ?? null;
  }

  /** Who wrote a note, and when. */
  getDeskNoteMeta(note: AdisyonNote): string {
    const time = adisyonNoteTimeLabel(note.created_at);
    return [adisyonNoteAuthorLabel(note), time].filter(Boolean).join(', ');
  }

  /** False when the note is not on the check; the person knows why. */
  add(desk: Desk, text: string): Promise<boolean> {
    const { name, email, _id, id } = this.storage.getPersonnel() ?? { email: '' };
    const note = createAdisyonNote({
      text,
      title: this.translations.text('ORDERS_V2.DESK_NOTE.TITLE'),
      createdBy: { id: textOf(_id) || textOf(id), name: textOf(name) || email },
    });
    // The note has its id before it is sent; by that id `write` later finds out whether the server
    // took it.
    return this.write(desk, 'save', note.id, (notes) => [...notes, note]);
  }

  remove(desk: Desk, id: string): Promise<boolean> {
    return this.write(desk, 'delete', id, (notes) => deleteAdisyonNote(notes, id).notes);
  }

  private async write(
    desk: Desk,
    change: keyof typeof words,
    id: string,
    edit: (notes: readonly AdisyonNote[]) => AdisyonNote[],
  ): Promise<boolean> {
    // "unknown" blocks as well as "saving". Nothing is awaited between this check and `enter`, so
    // two quick taps can't both get through; the second answers false without a toast.
    if (this.phaseOf(desk._id)) return false;
    this.enter(desk._id, 'saving');
    try {
      // The server keeps the whole list of whoever wrote last: a guest's own request must not get lost.
      const before = await askAgain(() => this.read(desk._id)).catch(() => null);
      // Null stands for a failed read. A check without notes gives an empty list, which is truthy
      // and goes on.
      if (!before) {
        this.toasts.error(words[change].failed);
        return false;
      }
      const write = this.changes.patchDeskNote(desk._id, edit(before));
      // A deleted note may still be in the list with its `deleted` mark, and counts as gone.
      const isThere = async () => (await this.read(desk._id)).some((note) => note.id === id && !note.deleted);
      // True when the server shows what was wanted: after a save the note is there, after a delete
      // it isn't (false === false).
      const look = async () => (await isThere()) === (change === 'save');
      const signal = AbortSignal.timeout(GIVE_UP_MS);
      const { fate, firstWord } = followWrite(write, look, { signal });
      // No word yet: the phase changes and people are told, but the wait for `fate` goes on and
      // the desk stays blocked.
      if (!(await firstWord)) {
        this.enter(desk._id, 'unknown');
        this.toasts.info('ORDERS_V2.ALERTS.DESK_NOTE_IN_DOUBT');
      }
      const end = await fate;
      if (end.is === 'dropped') return false;
      if (end.is !== 'done') {
        // A refusal is told in its own words where it has some; any other failure falls back to
        // the general text.
        const said = end.is === 'refused' && (this.errors.resolveKey(end.refusal) ?? end.refusal.message);
        this.toasts.error(said || words[change].failed);
        return false;
      }
      // Another desk may have been opened during the wait, and must not get this one's check.
      if (end.answer && this.tables.getSelectedTable()?._id === desk._id)
        this.tables.patchSelectedTableAdisyon({ ...end.answer });
      this.toasts.success(words[change].done);
      return true;
    } finally {
      // Runs after each return and after a throw; without it the desk would take no more notes.
      this.enter(desk._id, null);
    }
  }

  private async read(deskId: string): Promise<readonly AdisyonNote[]> {
    const now = await this.tables.getTable(deskId, silently);
    return now?.adisyon.notes ?? [];
  }

  private enter(deskId: string, phase: Phase | null): void {
    this.running.update((running) => withEntry(running, deskId, phase));
  }
}
