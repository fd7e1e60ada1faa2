/*
 * Puts one question about a desk's waiting dishes into a window and hands the answer to the
 * parent; it keeps no state and starts no printing itself. The desk's name and the number of
 * dishes go into the translated text. An answer leaves through `confirmed` and a dismissal through
 * `closed`, so the parent can tell "drop them" from "not decided".
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../core/languages/translations';
import { WindowComponent } from '../shell/window/window.component';

/** Asks whether the kitchen shall prepare what it has no ticket for. Whoever dismisses the question stays at the table. */
@Component({
  selector: 'app-waiting-dishes',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, WindowComponent],
  template: `
    <app-window width="27.5rem" [label]="'ORDERS_V2.ALERTS.HELD_TITLE' | translate" (closed)="closed.emit()">
      <div class="flex flex-col gap-2 p-6">
        <h2 class="text-xl font-bold">{{ 'ORDERS_V2.ALERTS.HELD_TITLE' | translate }}</h2>
        <p>{{ 'ORDERS_V2.ALERTS.HELD_TEXT' | translate: { desk: deskName(), count: count() } }}</p>
        <div class="mt-4 grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" (click)="confirmed.emit(false)">
            {{ 'ORDERS_V2.ALERTS.HELD_DROP' | translate }}
          </button>
          <button type="button" class="btn btn-primary btn-large" (click)="confirmed.emit(true)">
            {{ 'ORDERS_V2.ALERTS.HELD_PRINT' | translate }}
          </button>
        </div>
      </div>
    </app-window>
  `,
})
export class WaitingDishesComponent {
  readonly deskName = input.required<string>();
  readonly count = input.required<number>();
  /**
   * True from the print button, false from the drop button. Neither button emits `closed` as well,
   * so a parent that wants the window gone after an answer has to act on this output too.
   */
  readonly confirmed = output<boolean>();
  readonly closed = output<void>();
}
