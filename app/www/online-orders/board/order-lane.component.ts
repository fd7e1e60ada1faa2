import { ChangeDetectionStrategy, Component, computed, effect, input, signal } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { whenIdle } from '../../core/loading/when-idle';
import { OrderCardComponent } from './order-card.component';

/** As many as are seen at once. */
const AT_FIRST = 4;
const MORE = 2;

/**
 * The cards of a lane. To make one takes a slow till some milliseconds, so those out of sight follow while nobody waits, and
 * a search only hides what it doesn't find.
 */
@Component({
  selector: 'app-order-lane',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [OrderCardComponent],
  template: `
    @for (order of made(); track order.notificationId) {
      <app-order-card [order]="order" [now]="now()" [hidden]="!found().has(order)" />
    }
  `,
  host: { class: 'contents' },
})
export class OrderLaneComponent {
  readonly orders = input.required<readonly OnlineOrder[]>();
  /** Those that the person wants to see. */
  readonly found = input.required<ReadonlySet<OnlineOrder>>();
  readonly now = input.required<number>();

  private readonly count = signal(AT_FIRST);
  protected readonly made = computed(() => {
    const [orders, found, count] = [this.orders(), this.found(), this.count()];
    let missing = AT_FIRST;
    return orders.filter((order, i) => i < count || (found.has(order) && missing-- > 0));
  });

  constructor() {
    effect((onCleanup) => {
      if (this.count() < this.orders().length)
        onCleanup(whenIdle(() => this.count.update((count) => count + MORE)));
    });
  }
}
