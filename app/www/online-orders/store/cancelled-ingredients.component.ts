/*
 * Shows a window with a text and two choices, and hands the answer to whoever opened it. It
 * changes no stock and keeps no state: the buttons only emit, and the parent does the work and
 * takes the window away.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Asks what becomes of the ingredients of an order that nobody will eat. */
@Component({
  selector: 'app-cancelled-ingredients',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, LineIconComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window persistent width="30rem" [label]="'ORDERS_V2.ONLINE_DESK_CANCEL.HEADER' | translate">
      <app-window-header
        [title]="'ORDERS_V2.ONLINE_DESK_CANCEL.HEADER' | translate"
        [centered]="false"
        [divider]="false"
      >
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <p class="px-4">{{ text() }}</p>
      <div class="grid grid-cols-2 gap-2 p-4">
        <button type="button" class="btn choice" (click)="confirmed.emit('inventory')">
          <app-line-icon name="refresh" />
          {{ 'ORDERS_V2.ONLINE_DESK_CANCEL.ADD_TO_INVENTORY' | translate }}
        </button>
        <button type="button" class="btn choice" (click)="confirmed.emit('waste')">
          <app-line-icon name="trash" />
          {{ 'ORDERS_V2.ONLINE_DESK_CANCEL.WRITE_OFF' | translate }}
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
  `,
})
export class CancelledIngredientsComponent {
  readonly text = input.required<string>();
  /**
   * The values are fixed words that the parent tells apart: 'inventory' for putting the
   * ingredients back, 'waste' for writing them off. Emitting one does not emit `closed` as well,
   * so the parent has to handle both outputs to end the window.
   */
  readonly confirmed = output<'inventory' | 'waste'>();
  /**
   * Comes from the close button alone and carries no choice, so neither of the two may be assumed
   * from it.
   */
  readonly closed = output<void>();
}
