/*
 * Shows the notes of the selected desk and lets staff add or delete them through `DeskNotes`,
 * which does the saving. The typed text and the ids being confirmed, deleted or expanded live
 * here, while the progress of a request is read from `DeskNotes` by desk. That progress blocks
 * both `submit` and `deleteNote`, so one does not start while the other runs. The lists are
 * shortened by computed signals that depend on the layout, the keyboard and what has been
 * unfolded.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  computed,
  inject,
  output,
  signal,
} from '@angular/core';
import { AdisyonNote } from '../../checks/adisyon-note';
import { TranslatePipe } from '../../core/languages/translations';
import { toggled } from '../../core/records/changed-copies';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { KeyboardStateService } from '../../shell/layout/keyboard-state.service';
import { LayoutService } from '../../shell/layout/layout.service';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { KeyboardDoneComponent } from '../../shell/widgets/keyboard-done.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { TableService } from '../../tables/desks/table.service';
import { QuickNotes } from '../screen/quick-notes';
import { DeskNotes } from './desk-notes';
import { isQuickNoteOn, toggleQuickNote } from './quick-note-text';

/**
 * Holds for typed text and quick notes alike.
 */
const MAX_LENGTH = 300;
/** Longer notes are cut until somebody wants to read them whole. */
const LONG_NOTE = 90;
const NOTES_IN_SHEET = 3;
const QUICK_NOTES_AT_FIRST = 5;

/** What concerns the whole check of the open desk, such as a birthday: to read, to write and to delete. */
@Component({
  selector: 'app-desk-note-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    CloseButtonComponent,
    EmptyStateComponent,
    IconButtonComponent,
    KeyboardDoneComponent,
    LineIconComponent,
    NgTemplateOutlet,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './desk-note-modal.component.html',
  styleUrls: ['../../shell/window/two-panes.css', './desk-note-modal.component.css'],
})
export class DeskNoteModalComponent {
  protected readonly layout = inject(LayoutService);
  protected readonly keyboard = inject(KeyboardStateService);
  protected readonly notes = inject(DeskNotes);
  private readonly window = inject(DestroyRef);
  /**
   * The signal itself, not its value: the window follows the selection, so each action reads the
   * desk once at its start and keeps it across the await.
   */
  protected readonly desk = inject(TableService).selectedTable;
  protected readonly quickNotes = inject(QuickNotes).deskQuickNotes;

  /** No ticket names what is written here: a kitchen reads the notes of its dishes. */
  protected readonly servesFood = inject(RestSettingsService).getSector() === 'restaurant';

  readonly closed = output<void>();

  protected readonly maxLength = MAX_LENGTH;
  protected readonly text = signal('');
  /**
   * Concerns only a `submit` of this very window. `phase` belongs to the desk, so it also tells of
   * a request that another window has begun.
   */
  protected readonly saving = signal(false);
  protected readonly confirmingId = signal('');
  protected readonly deletingId = signal('');
  /**
   * Holds ids rather than notes, so a note stays unfolded when the list is read anew with fresh
   * objects.
   */
  private readonly expandedIds = signal<ReadonlySet<string>>(new Set());
  protected readonly showAllNotes = signal(false);
  protected readonly showAllQuickNotes = signal(false);

  /** The newest first. */
  protected readonly activeNotes = computed(() => this.notes.activeDeskAdisyonNotes().toReversed());
  /**
   * Stays true after unfolding, unlike `hasMoreQuickNotes`, which turns false as soon as all are
   * shown.
   */
  protected readonly hasMoreNotes = computed(() => this.activeNotes().length > NOTES_IN_SHEET);
  protected readonly visibleNotes = computed(() =>
    this.layout.isSheet() && !this.showAllNotes()
      ? this.activeNotes().slice(0, NOTES_IN_SHEET)
      : this.activeNotes(),
  );
  protected readonly hasMoreQuickNotes = computed(
    () => !this.showAllQuickNotes() && this.quickNotes().length > QUICK_NOTES_AT_FIRST,
  );
  /**
   * Of 8 quick notes the first 5 are shown until the rest are asked for. In a sheet with the
   * keyboard open all 8 are there.
   */
  protected readonly visibleQuickNotes = computed(() =>
    // With the keyboard open they stand in one row that is pushed aside.
    this.hasMoreQuickNotes() && !(this.layout.isSheet() && this.keyboard.open())
      ? this.quickNotes().slice(0, QUICK_NOTES_AT_FIRST)
      : this.quickNotes(),
  );
  /**
   * Counts the text as typed, with spaces at its ends: 290 characters leave 10.
   */
  protected readonly remaining = computed(() => MAX_LENGTH - this.text().length);
  /**
   * Without a desk the lookup is made with an empty id.
   */
  private readonly phase = computed(() => this.notes.phaseOf(this.desk()?._id ?? ''));
  protected readonly isBusy = computed(() => this.phase() !== null);
  protected readonly canSubmit = computed(() => !!this.text().trim() && !this.isBusy());
  /** Whoever has waited long enough may go: the note looks after itself. */
  protected readonly mustStay = computed(() => this.phase() === 'saving');

  protected readonly isQuickNoteOn = isQuickNoteOn;

  /**
   * The cut is needed because this text does not come from typing: 295 characters and a quick note
   * of 20 would pass the limit, so the end of the quick note is lost.
   */
  protected toggleQuickNote(quickNote: string): void {
    this.text.update((text) => toggleQuickNote(text, quickNote).slice(0, MAX_LENGTH));
  }

  protected toggleExpanded(id: string): void {
    this.expandedIds.update((ids) => toggled(ids, id));
  }

  protected isExpanded(id: string): boolean {
    return this.expandedIds().has(id);
  }

  protected isLong({ text }: AdisyonNote): boolean {
    return text.length > LONG_NOTE;
  }

  protected isFromQr({ type }: AdisyonNote): boolean {
    return type === 'customer_request';
  }

  /**
   * Closes only after a successful save. On a failure the window stays open with the text in it,
   * ready for another attempt.
   */
  protected async submit(): Promise<void> {
    const desk = this.desk();
    if (!desk || !this.canSubmit()) return;
    this.saving.set(true);
    const isSaved = await this.notes.add(desk, this.text());
    this.saving.set(false);
    if (isSaved && !this.window.destroyed) this.closed.emit();
  }

  /**
   * A failed deletion leaves `confirmingId` set, so the question stays open and can be answered
   * again. `deletingId` is cleared either way.
   */
  protected async deleteNote({ id }: AdisyonNote): Promise<void> {
    const desk = this.desk();
    if (!desk || this.isBusy()) return;
    this.deletingId.set(id);
    if (await this.notes.remove(desk, id)) this.confirmingId.set('');
    this.deletingId.set('');
  }
}
