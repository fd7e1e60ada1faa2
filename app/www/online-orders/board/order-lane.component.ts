import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  input,
  linkedSignal,
  viewChild,
} from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { OrderCardComponent } from './order-card.component';

const STEP = 8;

/** The cards of a lane, more of them as one scrolls: hundreds at once would make every letter of a search wait. */
@Component({
  selector: 'app-order-lane',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [OrderCardComponent],
  template: `
    @for (order of shown(); track order.notificationId) {
      <app-order-card [order]="order" [now]="now()" />
    }
    @if (shown().length < orders().length) {
      <i #more class="h-px"></i>
    }
  `,
  host: { class: 'contents' },
})
export class OrderLaneComponent {
  readonly orders = input.required<readonly OnlineOrder[]>();
  readonly now = input.required<number>();
  /** What the person searches: its first answers stand at the top. */
  readonly search = input.required<string>();
  private readonly more = viewChild<ElementRef<HTMLElement>>('more');

  private readonly count = linkedSignal({ source: this.search, computation: () => STEP });
  protected readonly shown = computed(() => this.orders().slice(0, this.count()));

  constructor() {
    afterRenderEffect((onCleanup) => {
      this.shown(); // After each growth the end may still be near.
      const more = this.more()?.nativeElement;
      if (!more || !('IntersectionObserver' in globalThis)) return;
      const grow = () => this.count.update((count) => count + STEP);
      const observer = new IntersectionObserver(([{ isIntersecting }]) => isIntersecting && grow(), {
        rootMargin: '600px',
      });
      observer.observe(more);
      onCleanup(() => observer.disconnect());
    });
  }
}
