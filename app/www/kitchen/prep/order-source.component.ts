/*
 * Puts the origin of one order on a single line: an icon, the joined source text, which is cut off
 * when it is too long, and a tag if the order is paid.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { formatAppDate } from '../../core/formats/app-date';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PrepOrder } from './prep-order';

/** Where an order comes from, since when, and whether it is paid. */
@Component({
  selector: 'app-order-source',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <app-line-icon name="table" class="size-4" />
    <span class="min-w-0 flex-1 truncate">{{ source() }}</span>
    @if (order().paid) {
      <span class="tag">{{ 'ORDERS_PREP.PAID' | translate }}</span>
    }
  `,
  host: { class: 'text-muted flex min-w-0 items-center gap-1.5 text-sm' },
})
export class OrderSourceComponent {
  readonly order = input.required<PrepOrder>();

  protected readonly source = computed(() => {
    const { deskName, saloonName, createdAt } = this.order();
    // Empty parts leave before the join, so no separator stands alone: 'Masa 8' without a saloon
    // name gives the desk, one dot and the time.
    return [deskName, saloonName, formatAppDate(createdAt, 'time')].filter(Boolean).join(' · ');
  });
}
