import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { adisyonNoteAuthorLabel, adisyonNoteTimeLabel, visibleAdisyonNotes } from '../../checks/adisyon-note';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { TableService } from '../../tables/desks/table.service';

/** The newest note on the whole check, such as an allergy: it concerns every line below it. */
@Component({
  selector: 'app-desk-note-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    @if (note(); as note) {
      <section
        class="border-line flex gap-3 border-b px-4 py-2.5"
        [attr.aria-label]="'ORDERS_V2.DESK_NOTE.WINDOW_TITLE' | translate"
      >
        <app-line-icon name="note" />
        <div class="min-w-0">
          <p class="line-clamp-3 font-semibold">{{ note.text }}</p>
          <p class="text-muted text-[0.9375rem]">
            {{ note.about }}
            @if (note.others; as count) {
              · {{ 'ORDERS_V2.DESK_NOTE.MORE_NOTES' | translate: { count } }}
            }
          </p>
        </div>
      </section>
    }
  `,
  // An allergy stays in sight, however long the order grows.
  host: { class: 'bg-base-100 sticky top-0 z-1 block' },
})
export class DeskNoteCardComponent {
  private readonly tables = inject(TableService);
  private readonly translations = inject(Translations);

  protected readonly note = computed(() => {
    const notes = visibleAdisyonNotes(this.tables.selectedTable()?.adisyon.notes ?? []);
    const latest = notes.at(-1);
    if (!latest) return null;
    const time = adisyonNoteTimeLabel(latest.created_at, this.translations.language());
    const about = [adisyonNoteAuthorLabel(latest), time].filter(Boolean).join(', ');
    return { text: latest.text, about, others: notes.length - 1 };
  });
}
