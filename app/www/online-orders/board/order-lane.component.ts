import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { whenIdle } from '../../core/loading/when-idle';
import { BoardFilter, BoardOrder, isGuestOrder, searchText } from './board-orders';
import { GuestCardComponent } from './guest-card.component';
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
  imports: [GuestCardComponent, OrderCardComponent],
  template: `
    @for (order of made(); track idOf(order)) {
      @if (isGuestOrder(order)) {
        <app-guest-card [order]="order" [now]="now()" [hidden]="!shown().has(order)" />
      } @else {
        <app-order-card [order]="order" [now]="now()" [hidden]="!shown().has(order)" />
      }
    }
  `,
  host: { class: 'contents' },
})
export class OrderLaneComponent {
  readonly orders = input.required<readonly BoardOrder[]>();
  /** Those that the person wants to see. */
  readonly found = input.required<ReadonlySet<BoardOrder>>();
  readonly filter = input.required<BoardFilter>();
  readonly now = input.required<number>();

  protected readonly isGuestOrder = isGuestOrder;
  protected readonly idOf = (order: BoardOrder) => (isGuestOrder(order) ? order.id : order.notificationId);

  private readonly count = signal(AT_FIRST);
  protected readonly made = computed(() => {
    const [orders, found, count] = [this.orders(), this.found(), this.count()];
    let missing = AT_FIRST;
    return orders.filter((order, i) => i < count || (found.has(order) && missing-- > 0));
  });

  /** After every letter of a search first those that are seen at once, then all. */
  private readonly room = linkedSignal({ source: this.filter, computation: () => AT_FIRST });
  protected readonly shown = computed(() => {
    const found = this.made().filter((order) => this.found().has(order));
    return new Set(found.slice(0, this.room()));
  });

  constructor() {
    effect((onCleanup) => {
      const room = this.room();
      if (room < this.made().length) onCleanup(whenIdle(() => this.room.set(3 * room)));
    });
    effect((onCleanup) => {
      const [orders, count] = [this.orders(), this.count()];
      if (count >= orders.length) return;
      const makeMore = () => {
        // So that the first letter of a search finds them ready.
        orders.slice(count, count + MORE).forEach(searchText);
        this.count.set(count + MORE);
      };
      onCleanup(whenIdle(makeMore));
    });
  }
}
