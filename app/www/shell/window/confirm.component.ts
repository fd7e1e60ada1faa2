/*
 * Opens a window while `ConfirmService` holds a question and sends the person's choice back to it.
 * Cancel and the window's own `closed` event answer no; only the confirm button answers yes. An
 * answer clears the question, which takes the window off the screen and settles the promise that
 * `ask` returned.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { ConfirmService } from './confirm.service';
import { WindowComponent } from './window.component';

/** Shows the question of `ConfirmService`; the root component holds the one instance. */
@Component({
  selector: 'app-confirm',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, WindowComponent],
  template: `
    @if (confirm.question(); as question) {
      <app-window width="27.5rem" [label]="question.title" (closed)="confirm.answer(false)">
        <div class="flex flex-col gap-2 p-6">
          <h2 class="text-xl font-bold">{{ question.title }}</h2>
          @if (question.text) {
            <p class="whitespace-pre-line text-muted">{{ question.text }}</p>
          }
          <div class="mt-4 grid grid-cols-2 gap-2">
            <button type="button" class="btn" (click)="confirm.answer(false)">
              {{ question.cancel ?? ('COMMON.CANCEL' | translate) }}
            </button>
            <!-- The second click of a double tap belongs to the first, which has raised the question. -->
            <button
              type="button"
              class="btn"
              [class]="question.danger ? 'btn-danger' : 'btn-primary'"
              (click)="$event.detail < 2 && confirm.answer(true)"
            >
              {{ question.confirm }}
            </button>
          </div>
        </div>
      </app-window>
    }
  `,
})
export class ConfirmComponent {
  /**
   * The confirm button reads the click's count: 0 comes from a keyboard and 1 from a single click,
   * so both pass, while 2 is the second click of a double one and is dropped. The question then
   * stays open.
   */
  protected readonly confirm = inject(ConfirmService);
}
