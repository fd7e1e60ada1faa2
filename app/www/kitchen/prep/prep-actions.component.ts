/*
 * Offers three things for one order: marking it ready, printing its bill and removing it. The
 * buttons go to PrepQueue, and what is busy, printing or being asked is read back from there, so
 * nothing is kept here. Removing takes two steps: the trash button writes the order's id to
 * asksAbout, which opens the question, and only the button in that question calls removeOrder.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { PrepOrder } from './prep-order';
import { PrepQueue } from './prep-queue';

/** What the kitchen does with an order that it makes; before it goes from the screen, it is asked for. */
@Component({
  selector: 'app-prep-actions',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BusyButtonComponent, IconButtonComponent, TranslatePipe],
  template: `
    @if (isAsking()) {
      <div class="bg-base-200 rounded-field flex flex-col gap-3 p-3" role="alertdialog">
        <p>
          <b class="block font-semibold">{{ 'ORDERS_PREP.REMOVE_QUESTION' | translate }}</b>
          <span class="text-muted text-sm">{{ 'ORDERS_PREP.REMOVE_HINT' | translate }}</span>
        </p>
        <div class="grid grid-cols-2 gap-2">
          <button type="button" class="btn" [disabled]="isBusy()" (click)="queue.asksAbout.set('')">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <button
            type="button"
            class="btn btn-danger"
            [disabled]="isBusy()"
            (click)="queue.removeOrder(order())"
          >
            @if (isBusy()) {
              <span class="spinner size-5"></span>
            }
            {{ 'ORDERS_PREP.REMOVE' | translate }}
          </button>
        </div>
      </div>
    }
    <div class="flex items-center gap-2">
      <app-busy-button
        class="flex-1"
        type="button"
        look="btn-tint"
        [busy]="isBusy()"
        (click)="queue.toggleReady(order())"
      >
        {{ 'ORDERS_PREP.MARK_READY' | translate }}
      </app-busy-button>
      @if (queue.printingId() === order()._id) {
        <span class="spinner mx-2.5"></span>
      } @else {
        <app-icon-button
          icon="receipt"
          [label]="'ORDERS_PREP.PRINT_BILL' | translate"
          [disabled]="!!queue.printingId()"
          (pressed)="queue.printBill(order())"
        />
      }
      <app-icon-button
        icon="trash"
        [label]="'ORDERS_PREP.REMOVE' | translate"
        [disabled]="isBusy()"
        (pressed)="queue.asksAbout.set(order()._id)"
      />
    </div>
  `,
  host: { class: 'flex flex-col gap-3' },
})
export class PrepActionsComponent {
  /**
   * Shared by the actions of every order on the screen. While one bill prints, its own button
   * gives way to a spinner and the print buttons of the other orders are disabled.
   */
  protected readonly queue = inject(PrepQueue);

  readonly order = input.required<PrepOrder>();

  /**
   * Disables the trash button and both answers to the question, and makes the ready button look
   * busy. Printing doesn't depend on it, having printingId for itself.
   */
  protected readonly isBusy = computed(() => this.queue.isBusy(this.order()));
  /**
   * asksAbout holds a single id, so asking about a second order closes the question on the first.
   */
  protected readonly isAsking = computed(() => this.queue.asksAbout() === this.order()._id);
}
