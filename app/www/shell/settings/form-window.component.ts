/*
 * Puts projected fields into a form with a button that saves and, beside it, one that deletes or
 * cancels. Submitting and deleting both go through `run`, which awaits the parent's function and
 * emits `closed` only when the answer is true. Meanwhile `isSaving` disables the buttons and makes
 * the window persistent. When `remove` is given, its button takes the place of Cancel, so the
 * close button in the header is then the way out.
 */
import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { BusyButtonComponent } from '../widgets/busy-button.component';
import { CloseButtonComponent } from '../widgets/close-button.component';
import { focusWrongField } from '../widgets/focus-wrong-field';
import { WindowHeaderComponent } from '../widgets/window-header.component';
import { WindowComponent } from '../window/window.component';

/** A window around the fields of a form. It stays, with everything that was typed, until `save` says yes. */
@Component({
  selector: 'app-form-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BusyButtonComponent, CloseButtonComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window [label]="title()" [persistent]="isSaving()" (closed)="closed.emit()">
      <app-window-header [title]="title()">
        <app-close-button end [disabled]="isSaving()" (closed)="closed.emit()" />
      </app-window-header>
      <form class="flex flex-col gap-5 p-4" novalidate (submit)="submit($event)">
        <ng-content />
        @if (note()) {
          <p class="text-muted -mt-2 text-sm">{{ note() }}</p>
        }
        <div class="grid grid-cols-2 gap-2">
          @if (remove(); as remove) {
            <button
              type="button"
              class="btn btn-quiet btn-large text-error"
              [disabled]="isSaving()"
              (click)="run(remove)"
            >
              {{ 'COMMON.DELETE' | translate }}
            </button>
          } @else {
            <button type="button" class="btn btn-large" [disabled]="isSaving()" (click)="closed.emit()">
              {{ 'COMMON.CANCEL' | translate }}
            </button>
          }
          <app-busy-button [busy]="isSaving()" [disabled]="unchanged()">{{
            confirm() | translate
          }}</app-busy-button>
        </div>
      </form>
    </app-window>
  `,
})
export class FormWindowComponent {
  readonly title = input.required<string>();
  readonly note = input('');
  /** The key of the button that saves. */
  readonly confirm = input('COMMON.SAVE');
  /** Says whether the window has done its work. */
  readonly save = input.required<() => Promise<boolean>>();
  /** There is nothing to save. */
  readonly unchanged = input(false);
  /** Deletes what the form is about, and says the same. */
  readonly remove = input<() => Promise<boolean>>();
  readonly closed = output<void>();

  /**
   * Shared by saving and deleting, so that neither can start while the other is under way.
   */
  protected readonly isSaving = signal(false);

  protected async submit(event: Event): Promise<void> {
    // Without this the browser would send the form itself and load a new page.
    event.preventDefault();
    const form = event.target as HTMLElement;
    await this.run(this.save());
    // Runs after either answer, so also when `closed` has already been emitted.
    focusWrongField(form);
  }

  protected async run(act: () => Promise<boolean>): Promise<void> {
    // The flag is set before the first `await`, so of two quick calls the second one returns here
    // without calling `act`.
    if (this.isSaving()) return;
    this.isSaving.set(true);
    // A failure is to be answered with false: the buttons then work again and the window stays
    // open with what was typed.
    const isDone = await act();
    this.isSaving.set(false);
    if (isDone) this.closed.emit();
  }
}
