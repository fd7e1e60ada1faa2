import { ChangeDetectionStrategy, Component, computed, input, linkedSignal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { SaloonOccupancyStyle } from '../../core/settings/setting-choices';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { Saloon } from '../saloons/saloon';

const MOST_DOTS = 24;

interface OpenOrders {
  /** The platform's id. */
  of: string;
  count: number | null;
  hasRisen: boolean;
}

/** A saloon in a line: the room with how many of its desks are taken, the platform with its open orders. */
@Component({
  selector: 'app-saloon-summary',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    @if (saloon().type) {
      <app-line-icon name="bag" class="platform" />
    }
    <span class="name">{{ saloon().name }}</span>
    @if (saloon().type) {
      <!-- A new element pops in anew. -->
      @for (orders of [openOrders()]; track orders) {
        @if (orders.count !== null) {
          <span class="orders figures" [class.none]="!orders.count" [class.risen]="orders.hasRisen">
            {{ orders.count }}
          </span>
          <span class="unit" [class.sr-only]="!isCard()">{{
            'TABLES.SALOON_OPEN_SHORT' | translate: { count: orders.count }
          }}</span>
        }
      }
    } @else if (saloon().desk_count; as total) {
      @switch (occupancyStyle()) {
        @case ('line') {
          <span class="taken figures">{{ saloon().busy_desk_count ?? 0 }}/{{ total }}</span>
          <span class="line" [style.--taken]="share()"></span>
        }
        @case ('dots') {
          <span class="dots">
            @for (isTaken of dots(); track $index) {
              <i [class.full]="isTaken"></i>
            }
          </span>
        }
      }
      @if (occupancyStyle() !== 'off') {
        <span class="sr-only">
          ,
          {{
            'TABLES.SALOON_OCCUPANCY'
              | translate: { busy: saloon().busy_desk_count ?? 0, total, count: total }
          }}
        </span>
      }
    }
  `,
  styleUrl: './saloon-summary.component.css',
  host: { '[class.in-lines]': 'isCard()' },
})
export class SaloonSummaryComponent {
  readonly saloon = input.required<Saloon>();
  readonly occupancyStyle = input<SaloonOccupancyStyle>('line');
  /** In lines one below the other, with the orders large. */
  readonly isCard = input(false);

  protected readonly share = computed(() => {
    const { desk_count: total, busy_desk_count: busy } = this.saloon();
    return total ? (busy ?? 0) / total : 0;
  });
  protected readonly dots = computed(() => {
    const dots = Math.min(this.saloon().desk_count ?? 0, MOST_DOTS);
    return Array.from({ length: dots }, (_, i) => i < Math.round(this.share() * dots));
  });
  protected readonly openOrders = linkedSignal<Saloon, OpenOrders>({
    source: this.saloon,
    computation: ({ _id: of, busy_desk_count: count }, before) => ({
      of,
      count,
      hasRisen: of === before?.value.of && (count ?? 0) > (before.value.count ?? Infinity),
    }),
    equal: (a, b) => a.of === b.of && a.count === b.count,
  });
}
