/*
 * Shows one note of the selected check as a button and opens the window with the notes when it is
 * tapped. Both the note and the number of others are computed from the same list, so they change
 * together. With no notes the button is not drawn at all.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { DeskNoteModalComponent } from '../notes/desk-note-modal.component';
import { DeskNotes } from '../notes/desk-notes';

/** The newest note on the whole check, such as an allergy: it concerns every line below it. A tap shows all. */
@Component({
  selector: 'app-desk-note-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [DeskNoteModalComponent, LineIconComponent, TranslatePipe],
  template: `
    @if (latest(); as note) {
      <button
        type="button"
        class="border-line flex w-full gap-3 border-b px-4 py-2.5 text-start -outline-offset-3"
        (click)="isOpen.set(true)"
      >
        <app-line-icon name="note" />
        <span class="min-w-0">
          <span class="line-clamp-3 font-semibold">{{ note.text }}</span>
          <span class="text-muted block text-[0.9375rem]">
            {{ notes.getDeskNoteMeta(note) }}
            @if (others(); as count) {
              · {{ 'ORDERS_V2.DESK_NOTE.MORE_NOTES' | translate: { count } }}
            }
          </span>
        </span>
      </button>
    }
    @if (isOpen()) {
      <app-desk-note-modal (closed)="isOpen.set(false)" />
    }
  `,
  // An allergy stays in sight, however long the order grows.
  host: { class: 'bg-base-100 sticky top-0 z-1 block' },
})
export class DeskNoteCardComponent {
  protected readonly notes = inject(DeskNotes);

  /**
   * Takes the end of the list as the newest, so it depends on notes being in order of time.
   */
  protected readonly latest = computed(() => this.notes.activeDeskAdisyonNotes().at(-1));
  /**
   * Three notes give 2. A single one gives 0, which is falsy and hides the "more" text. The -1 of
   * an empty list is not shown, as the template reads this only inside the latest note's block.
   */
  protected readonly others = computed(() => this.notes.activeDeskAdisyonNotes().length - 1);
  protected readonly isOpen = signal(false);
}
