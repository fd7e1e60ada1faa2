/*
 * Shows one contact list and lets a person add, delete and reorder its entries. Each change is
 * handed to `BusinessEditing` as a function of the newest list, so it applies to what the server
 * has by then and not to the rows on screen. A drag runs through `startDrag`, `dragOn` and `drop`
 * into `move`, which the keyboard reaches through `moveByKey`. While `move` saves, `reordered`
 * stands in for the stored list.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  computed,
  inject,
  input,
  signal,
  viewChildren,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SavedTextWindowComponent } from '../../shell/settings/saved-text-window.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { ConfirmService } from '../../shell/window/confirm.service';
import { BusinessEditing } from './business-editing';
import { ContactKind, moved } from './business-fields';

const words = {
  manager_email: {
    title: 'SETTINGS.RESTAURANT_PAGE.MANAGERS_TITLE',
    note: 'SETTINGS.RESTAURANT_PAGE.MANAGERS_NOTE',
    add: 'SETTINGS.RESTAURANT_PAGE.ADD_EMAIL',
    label: 'SETTINGS.MANAGERS.EMAIL_LABEL',
    icon: 'mail',
    type: 'email',
  },
  telephone: {
    title: 'SETTINGS.RESTAURANT_PAGE.PHONES_TITLE',
    note: 'SETTINGS.RESTAURANT_PAGE.PHONES_NOTE',
    add: 'SETTINGS.RESTAURANT_PAGE.ADD_PHONE',
    label: 'SETTINGS.PHONE.DESC',
    icon: 'phone',
    type: 'tel',
  },
} as const;

/** A row that is being dragged, and the place that it has reached. */
interface Drag {
  /**
   * `from` and `to` are row indexes; `start`, `by` and `height` are pixels.
   */
  from: number;
  to: number;
  start: number;
  by: number;
  height: number;
}

/** Where notices go, in the order in which they are sent. */
@Component({
  selector: 'app-contact-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    IconButtonComponent,
    LineIconComponent,
    SavedTextWindowComponent,
    SettingsGroupComponent,
    TranslatePipe,
  ],
  templateUrl: './contact-list.component.html',
  host: { class: 'block' },
})
export class ContactListComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly editing = inject(BusinessEditing);
  private readonly translations = inject(Translations);
  private readonly handles = viewChildren<ElementRef<HTMLElement>>('handle');

  readonly kind = input.required<ContactKind>();

  protected readonly words = computed(() => words[this.kind()]);
  protected readonly isSaving = computed(() => this.editing.isSaving(this.kind()));
  /** The new order, until it is saved. */
  private readonly reordered = signal<readonly string[] | null>(null);
  protected readonly entries = computed(() => this.reordered() ?? this.editing.contacts[this.kind()]());
  protected readonly isAdding = signal(false);
  protected readonly drag = signal<Drag | null>(null);

  /**
   * An empty entry gives false without a request. One that is already listed returns the same
   * list, so nothing is written and it still counts as added.
   */
  protected readonly add = async (entry: string): Promise<boolean> =>
    !!entry &&
    (await this.editing.changeContacts(this.kind(), (newest) =>
      newest.includes(entry) ? newest : [...newest, entry],
    ));

  protected async delete(entry: string): Promise<void> {
    const isSure = await this.confirm.ask({
      title: this.translations.text('SETTINGS.RESTAURANT_PAGE.DELETE_TITLE'),
      text: `${entry}\n${this.translations.text('SETTINGS.RESTAURANT_PAGE.DELETE_NOTE')}`,
      confirm: this.translations.text('COMMON.DELETE'),
      danger: true,
    });
    // Deletes by value, not by index, because rows may have moved while the question was open.
    if (isSure)
      await this.editing.changeContacts(this.kind(), (newest) => newest.filter((each) => each !== entry));
  }

  protected startDrag(event: PointerEvent, from: number): void {
    // `button` is 0 for the main mouse button and for touch; other buttons start no drag.
    if (this.isSaving() || event.button) return;
    const handle = event.currentTarget as HTMLElement;
    // Keeps the pointer's events coming to the handle when it leaves it during the drag.
    handle.setPointerCapture(event.pointerId);
    const height = handle.closest('li')!.offsetHeight;
    this.drag.set({ from, to: from, start: event.clientY, by: 0, height });
  }

  protected dragOn({ clientY }: PointerEvent): void {
    const last = this.entries().length - 1;
    this.drag.update((drag) => {
      if (!drag) return null;
      const by = clientY - drag.start;
      // Counts in heights of the dragged row: from row 1, 100 pixels at a height of 60 round to 2
      // rows, so row 3, held to 2 in a list of three.
      const to = Math.min(last, Math.max(0, drag.from + Math.round(by / drag.height)));
      return { ...drag, by, to };
    });
  }

  protected drop(): void {
    const drag = this.drag();
    this.drag.set(null);
    // `move` sets `reordered` before its first await, so the rows take the new order in the same
    // turn in which the drag ends.
    if (drag) void this.move(drag.from, drag.to);
  }

  /** How far a row has made way for the dragged one. */
  protected shiftOf(row: number): number {
    // Dragging row 0 to 2 moves rows 1 and 2 up by one height; dragging row 2 to 0 moves rows 0
    // and 1 down. The dragged row follows the pointer.
    const drag = this.drag();
    if (!drag) return 0;
    if (row === drag.from) return drag.by;
    if (row > drag.from && row <= drag.to) return -drag.height;
    return row < drag.from && row >= drag.to ? drag.height : 0;
  }

  protected async moveByKey(event: Event, from: number, to: number): Promise<void> {
    event.preventDefault();
    await this.move(from, to);
    // Focus follows the entry to its new row, or stays at `from` when `to` lies outside the list.
    this.handles()[this.entries()[to] === undefined ? from : to]?.nativeElement.focus();
  }

  private async move(from: number, to: number): Promise<void> {
    const entries = this.entries();
    const entry = entries[from];
    if (from === to || entries[to] === undefined || this.isSaving()) return;
    // The neighbour is looked up without the moved entry: in a, b, c, moving a to 1 finds c and
    // gives b, a, c. For the last place it is undefined, which means the end.
    const before = entries.filter((each) => each !== entry)[to];
    this.reordered.set(moved(entries, entry, before));
    // If the entry was deleted meanwhile, the newest list stays as it is and the entry is not
    // brought back.
    await this.editing.changeContacts(this.kind(), (newest) =>
      newest.includes(entry) ? moved(newest, entry, before) : newest,
    );
    // Cleared after a failure too, so the rows fall back to the stored order.
    this.reordered.set(null);
  }
}
