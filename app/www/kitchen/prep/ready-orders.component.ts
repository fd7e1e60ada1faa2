/*
 * Turns the given orders into rows with their items, the minutes left and the share of time left,
 * and splits these into orders on the board and orders that have left it. The times hang on the
 * queue's running clock, so an order changes sides without a new reading.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SettledTapsDirective } from '../../shell/gestures/settled-taps.directive';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { PrepOrder } from './prep-order';
import { PrepQueue } from './prep-queue';
import { dropRatio, dropsInMin, itemsLine } from './prep-times';

/** The orders that wait for their guests, each with the time that it stays on the board, and those that have left it. */
@Component({
  selector: 'app-ready-orders',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppDatePipe,
    IconButtonComponent,
    LineIconComponent,
    NgTemplateOutlet,
    SettledTapsDirective,
    TranslatePipe,
  ],
  templateUrl: './ready-orders.component.html',
  styleUrl: './ready-orders.component.css',
  host: { class: 'flex flex-col gap-2' },
})
export class ReadyOrdersComponent {
  /**
   * Comes from the screen around it, so both use the same list and clock.
   */
  protected readonly queue = inject(PrepQueue);

  readonly orders = input.required<readonly PrepOrder[]>();

  protected readonly rows = computed(() =>
    this.orders().map((order) => ({
      order,
      items: itemsLine(order),
      minutes: dropsInMin(order, this.queue.now()),
      ratio: dropRatio(order, this.queue.now(), this.queue.autoClearMin()),
    })),
  );
  /**
   * Minutes are rounded up, so an order with one second left still counts 1 and stays. Where the
   * time is unknown, `minutes` is null, which is not 0 either.
   */
  protected readonly onScreen = computed(() => this.rows().filter(({ minutes }) => minutes !== 0));
  protected readonly dropped = computed(() => this.rows().filter(({ minutes }) => minutes === 0));
  protected readonly isDroppedOpen = signal(false);
}
