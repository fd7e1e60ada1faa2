/*
 * Frames a question about one order: a title, a line that tells which order it is, a list to
 * choose one entry from, and a foot for the caller's own buttons. The caller supplies the choices
 * and holds the chosen id through a two-way binding; a press on an entry changes that id and does
 * nothing else. Going ahead is left to the projected content, and both ways of closing end in the
 * same output.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, model, output } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { shortCode } from '../../checks/platforms/order-codes';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { OrderTexts, brandOf } from '../order-texts';

/** A window that asks one thing about an order. Its content stands at the foot, with the button that goes ahead. */
@Component({
  selector: 'app-order-choice',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, LineIconComponent, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window width="27.5rem" [label]="title()" (closed)="closed.emit()">
      <app-window-header [title]="title()" [centered]="false">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <p class="text-muted flex gap-3 px-6 pt-4">
        <span class="min-w-0 flex-1 truncate">{{ about() }}</span>
        <b class="figures text-base-content">{{ texts.total(order()) }}</b>
      </p>
      <div class="min-h-0 flex-1 overflow-y-auto p-2" role="radiogroup" [attr.aria-label]="title()">
        @if (isLoading()) {
          <p class="grid min-h-28 place-items-center"><span class="spinner"></span></p>
        } @else {
          @for (choice of choices(); track choice.id) {
            <button
              type="button"
              role="radio"
              class="active:bg-base-200 aria-checked:bg-primary-tint aria-checked:text-primary flex min-h-14 w-full items-center gap-4 rounded-[calc(var(--radius-box)-0.25rem)] px-4 py-2 text-left font-semibold"
              [attr.aria-checked]="choice.id === value()"
              (click)="value.set(choice.id)"
            >
              <span class="min-w-0 flex-1 wrap-anywhere">{{ choice.text }}</span>
              @if (choice.id === value()) {
                <app-line-icon name="check" />
              }
            </button>
          } @empty {
            <p class="text-muted p-4 text-center">{{ none() }}</p>
          }
        }
      </div>
      <div class="border-line flex flex-col gap-2 border-t p-4"><ng-content /></div>
    </app-window>
  `,
})
export class OrderChoiceComponent {
  protected readonly texts = inject(OrderTexts);

  readonly order = input.required<OnlineOrder>();
  /**
   * Shown as it is, without the translate pipe, so it has to arrive translated; the same goes for
   * the choices and the text for none. It also names the window and the group for screen readers.
   */
  readonly title = input.required<string>();
  /**
   * The id is both what the list is tracked by and what is compared with the value, so it must be
   * unique: two entries with one id would both be marked.
   */
  readonly choices = input.required<readonly { id: string; text: string }[]>();
  /**
   * While true the spinner takes the place of the list, so the text for an empty list doesn't
   * flash up before the choices are there.
   */
  readonly isLoading = input(false);
  /** Said where there is nothing to choose from. */
  readonly none = input.required<string>();
  /**
   * An id that isn't among the choices marks nothing, which lets a caller start without a
   * selection.
   */
  readonly value = model.required<string>();
  /**
   * Carries no value: the choice is in the model, and closing doesn't confirm it.
   */
  readonly closed = output<void>();

  protected readonly about = computed(() =>
    [this.texts.customer(this.order()), brandOf(this.order()).label, `#${shortCode(this.order())}`].join(
      ' · ',
    ),
  );
}
