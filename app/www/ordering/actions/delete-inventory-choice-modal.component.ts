/*
 * Puts one question with two answers before a dish is deleted, and emits the chosen one as a fixed
 * word. A click on either button is the answer at once, with no further confirmation. The window
 * changes no stock and does not close itself; both are left to whoever opened it.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Asks whether the ingredients of a deleted dish are on the shelf again. */
@Component({
  selector: 'app-delete-inventory-choice-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, LineIconComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window width="27.5rem" [label]="'DELETE_INVENTORY.TITLE' | translate" (closed)="closed.emit()">
      <app-window-header
        [title]="name() || ('DELETE_INVENTORY.DELETE_PRODUCT' | translate)"
        [centered]="false"
        [divider]="false"
      >
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <p class="px-4">{{ 'DELETE_INVENTORY.DESC' | translate }}</p>
      <div class="grid grid-cols-2 gap-2 p-4">
        <button type="button" class="btn choice" (click)="confirmed.emit('envanter')">
          <app-line-icon name="refresh" />
          {{ 'DELETE_INVENTORY.ADD_TO_INVENTORY' | translate }}
          <small>{{ 'DELETE_INVENTORY.ADD_TO_INVENTORY_DESC' | translate }}</small>
        </button>
        <button type="button" class="btn choice" (click)="confirmed.emit('zayi')">
          <app-line-icon name="trash" />
          {{ 'DELETE_INVENTORY.WASTE' | translate }}
          <small>{{ 'DELETE_INVENTORY.WASTE_DESC' | translate }}</small>
        </button>
      </div>
    </app-window>
  `,
  styles: `
    .choice {
      flex-direction: column;
      gap: 0.375rem;
      padding-block: 1.25rem;
    }

    small {
      color: var(--color-muted);
      font-size: 0.875rem;
      font-weight: 400;
    }
  `,
})
export class DeleteInventoryChoiceModalComponent {
  /**
   * Has to be passed but may be empty; the title then falls back to the general wording.
   */
  readonly name = input.required<string>();
  /**
   * These words are the values handed on, whatever language the buttons are in: 'envanter' for
   * putting back into the inventory, 'zayi' for waste. A change here has to reach the buttons and
   * the receiver alike.
   */
  readonly confirmed = output<'envanter' | 'zayi'>();
  /**
   * Emitted without a choice, so the receiver can tell leaving the window from either answer.
   */
  readonly closed = output<void>();
}
