/*
 * Adds words to a line's note, either handed in by the caller or typed in a dialog. They are
 * joined to the note as it stands now. An unsent line changes in the basket; a sent one changes on
 * the server, with a kitchen ticket when the comparison of before and after yields an item.
 */
import { Injectable, inject } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { isItemIkram, lineNoteOf } from '../../checks/line-flags';
import { readableNote } from '../../checks/readable-note';
import { textOf } from '../../core/records/server-record';
import { changeTicketItem } from '../../sending/item-changes';
import { Dialogs } from '../../shell/window/dialogs';
import { QuickNotes } from '../screen/quick-notes';
import { ItemNoteModalComponent } from './item-note-modal.component';
import { appendItemNote, isInNote } from './item-notes';
import { LineChanges } from './line-changes';

/** What a guest has wished for a line, in words. */
@Injectable({ providedIn: 'root' })
export class LineNotes {
  private readonly changes = inject(LineChanges);
  private readonly quickNotes = inject(QuickNotes);
  private readonly dialogs = inject(Dialogs);
  private readonly toasts = inject(OrderToasts);

  /**
   * Blank `text` opens the dialog, and an empty answer ends without a change. `false` after a
   * local change keeps the caller from announcing it a second time and reading the desk again.
   */
  async add(desk: Desk, line: BasketItem, text = ''): Promise<boolean> {
    const words = text.trim() || (await this.write(line));
    if (!words) return false;
    // Has to come after the dialog: a note built from the older `line` would overwrite what
    // another till wrote meanwhile.
    const before = this.changes.asItIsNow(line);
    const note = appendItemNote(lineNoteOf(before), words);
    if (line.new) {
      const customer_note = appendItemNote(textOf(line['customer_note']), words);
      this.changes.here(line, { note, customer_note });
      this.toasts.success('ORDERS_V2.ALERTS.NOTE_SAVED_LOCAL');
      return false;
    }
    const news = changeTicketItem(before, { ...before, note });
    await this.changes.onServer(desk, line, {
      method: 'PATCH',
      path: '/note',
      body: { note },
      // Another till may have written more behind it.
      hasHappened: (now) => textOf(now?.['note']).startsWith(note),
      ticket: news ? { word: 'note', items: () => [news] } : undefined,
    });
    return true;
  }

  /**
   * Quick notes that the line already has are not offered again. `add` appends the result, so it
   * must not repeat the current note.
   */
  private write(line: BasketItem): Promise<string | null> {
    const note = lineNoteOf(line);
    const quickNotes = this.quickNotes.productQuickNotes().map((quick) => quick.note);
    return this.dialogs.open(ItemNoteModalComponent, {
      name: line.name,
      currentNote: readableNote(note),
      quickNotes: quickNotes.filter((quick) => !isInNote(note, quick)),
      placeholder: isItemIkram(line) ? 'ORDERS_V2.NOTES.IKRAM_PLACEHOLDER' : 'ORDERS_V2.NOTES.PLACEHOLDER',
    });
  }
}
