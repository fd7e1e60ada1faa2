/*
 * Joins picked quick notes and typed text into one string and emits it. Picks and text live in two
 * signals, and a computed value joins them; that value decides both whether the button is enabled
 * and what is handed out. The note the line already has is only shown, so joining old and new is
 * up to the receiver. The window does not close itself after emitting.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { LayoutService } from '../../shell/layout/layout.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Puts a note for the kitchen together, from what staff write often and what they type. */
@Component({
  selector: 'app-item-note-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ArrowKeysDirective,
    CloseButtonComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    <app-window width="30rem" [label]="'ORDERS_V2.NOTE_MODAL.TITLE' | translate" (closed)="closed.emit()">
      <app-window-header [title]="name()" [centered]="false" [divider]="false">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <div class="flex flex-col gap-4 overflow-y-auto px-4 pb-4">
        @if (currentNote()) {
          <p class="text-muted flex gap-2 whitespace-pre-line">
            <app-line-icon name="note" />{{ currentNote() }}
          </p>
        }
        @if (quickNotes().length) {
          <div class="flex flex-wrap gap-2" appArrowKeys>
            @for (note of quickNotes(); track note) {
              <button
                type="button"
                class="chip"
                [attr.aria-pressed]="picked().includes(note)"
                (click)="togglePick(note)"
              >
                @if (picked().includes(note)) {
                  <app-line-icon class="size-5" name="check" />
                }
                {{ note }}
              </button>
            }
          </div>
        }
        <textarea
          #field
          class="input shrink-0"
          rows="3"
          enterkeyhint="done"
          [attr.data-autofocus]="layout.isSheet() ? null : true"
          [attr.aria-label]="placeholder() | translate"
          [placeholder]="placeholder() | translate"
          [value]="text()"
          (input)="text.set(field.value)"
          (keydown.enter)="$event.preventDefault(); submit()"
        ></textarea>
      </div>
      <div class="grid grid-cols-2 gap-2 px-4 pb-4">
        <button type="button" class="btn btn-large" (click)="closed.emit()">
          {{ 'COMMON.CANCEL' | translate }}
        </button>
        <button type="button" class="btn btn-primary btn-large" [disabled]="!result()" (click)="submit()">
          {{ 'COMMON.ADD' | translate }}
        </button>
      </div>
    </app-window>
  `,
})
export class ItemNoteModalComponent {
  /**
   * On a sheet the field does not ask for the focus: the attribute is then null, which takes it
   * off the element.
   */
  protected readonly layout = inject(LayoutService);

  readonly name = input.required<string>();
  /**
   * For reading only and not part of the result; the block is left out when it is empty.
   */
  readonly currentNote = input.required<string>();
  /**
   * The texts serve as their own keys, both in the list and among the picks, so they should
   * differ: two equal ones would be picked and dropped together.
   */
  readonly quickNotes = input.required<readonly string[]>();
  /** The key of what the field asks for. */
  readonly placeholder = input.required<string>();
  readonly confirmed = output<string>();
  readonly closed = output<void>();

  /** In the order in which they were picked. */
  protected readonly picked = signal<readonly string[]>([]);
  protected readonly text = signal('');
  /**
   * Picks come first, then the typed text, whatever was entered first. Picks 'no onion' and
   * 'spicy' with ' well done ' give 'no onion spicy well done'. Blank text is filtered out, so it
   * leaves no space at the end and cannot enable the button alone.
   */
  protected readonly result = computed(() =>
    [...this.picked(), this.text().trim()].filter(Boolean).join(' '),
  );

  protected togglePick(note: string): void {
    // A new array is made each time, since the signal would not notice a change inside the old
    // one. A note dropped and picked again moves to the end.
    this.picked.update((picked) =>
      picked.includes(note) ? picked.filter((each) => each !== note) : [...picked, note],
    );
  }

  protected submit(): void {
    // Enter in the field gets here past the disabled button, so an empty note is stopped once
    // more. Plain Enter submits instead of breaking the line; Shift+Enter does not match that
    // binding and still breaks it.
    if (this.result()) this.confirmed.emit(this.result());
  }
}
