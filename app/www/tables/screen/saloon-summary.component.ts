/*
 * Draws one saloon in brief: for a platform its logo, open orders and a warning, for a room its
 * taken desks as figures with a bar or as dots. busy_desk_count serves both, as taken desks in a
 * room and as open orders on a platform. What is shown is computed from the inputs, except for the
 * warning, which matches the platform keys against a shared list of troubles. The open orders also
 * look back at their previous value, so that a rise can be told from a first showing or a change
 * of saloon.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal } from '@angular/core';
import { OnlinePlatform, deskPlatformLabel, platformKeyOf } from '../../checks/platforms/platform-desk';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { TranslatePipe } from '../../core/languages/translations';
import { SaloonOccupancyStyle } from '../../core/settings/setting-choices';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { PlatformTroubles } from '../saloons/platform-troubles';
import { Saloon } from '../saloons/saloon';

const MOST_DOTS = 24;

interface OpenOrders {
  /** The platform's id. */
  of: string;
  count: number | null;
  /**
   * True when the count of the same platform went up from a known number.
   */
  hasRisen: boolean;
}

/** A saloon in a line: the room with how many of its desks are taken, the platform with its open orders. */
@Component({
  selector: 'app-saloon-summary',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, PlatformLogoComponent, TranslatePipe],
  template: `
    @for (platform of platforms(); track platform) {
      @if (platform) {
        <app-platform-logo class="logo" [name]="labelOf(platform)" [color]="colorOf(platform)" />
      } @else {
        <app-line-icon name="bag" class="logo unknown" />
      }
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
      @if (hasTrouble()) {
        <span class="trouble" [title]="'TABLES.SALOON_CONNECTION_PROBLEM' | translate">
          <app-line-icon name="warning" />
          <span class="sr-only">{{ 'TABLES.SALOON_CONNECTION_PROBLEM' | translate }}</span>
        </span>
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
  /** All saloons for which this one stands. */
  readonly together = input<readonly Saloon[]>();
  /** In lines one below the other, with the orders large. */
  readonly isCard = input(false);

  private readonly troubles = inject(PlatformTroubles).platforms;
  /** Each once; null for a platform that nobody knows. */
  protected readonly platforms = computed(() => {
    // Without `together` the saloon stands for itself. A room has no type and drops out here,
    // which leaves it with neither logo nor trouble.
    const saloons = (this.together() ?? [this.saloon()]).filter(({ type }) => type);
    return [...new Set(saloons.map(({ type }) => platformKeyOf(type)))];
  });
  protected readonly hasTrouble = computed(() =>
    this.platforms().some((platform) => platform && this.troubles().has(platform)),
  );
  protected readonly labelOf = deskPlatformLabel;
  /**
   * A key that PLATFORMS doesn't hold gets an empty colour instead of an error.
   */
  protected readonly colorOf = (platform: OnlinePlatform) =>
    PLATFORMS[platform as OrderPlatform]?.brandColor ?? '';

  /**
   * A missing or zero total gives 0, so nothing is divided by zero; 3 taken desks of 12 give 0.25.
   */
  protected readonly share = computed(() => {
    const { desk_count: total, busy_desk_count: busy } = this.saloon();
    return total ? (busy ?? 0) / total : 0;
  });
  /**
   * Rooms with more than 24 desks are drawn to scale: 15 of 60 taken is a share of 0.25, so 6 of
   * 24 dots are full. Rounding may hide a single guest table: 1 of 60 comes to 0.4 of a dot, hence
   * none.
   */
  protected readonly dots = computed(() => {
    const dots = Math.min(this.saloon().desk_count ?? 0, MOST_DOTS);
    return Array.from({ length: dots }, (_, i) => i < Math.round(this.share() * dots));
  });
  protected readonly openOrders = linkedSignal<Saloon, OpenOrders>({
    source: this.saloon,
    // From 2 to 3 under the same id has risen. From null to 3 has not, because an unknown count is
    // compared as Infinity, and neither has a first run or another id.
    computation: ({ _id: of, busy_desk_count: count }, before) => ({
      of,
      count,
      hasRisen: of === before?.value.of && (count ?? 0) > (before.value.count ?? Infinity),
    }),
    // hasRisen is left out on purpose of the result: a saloon read again with the same id and
    // count keeps the old object. The template tracks that object, so the number is not drawn anew
    // and doesn't pop again.
    equal: (a, b) => a.of === b.of && a.count === b.count,
  });
}
