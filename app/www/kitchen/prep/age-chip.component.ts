/*
 * Shows how long one order has waited, in words and in colour. The minutes come from the order and
 * the queue's now(), and the level comes from the minutes, so text and colour cannot disagree.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PrepOrder } from './prep-order';
import { PrepQueue } from './prep-queue';
import { ageLevel, waitedMinutes } from './prep-times';

/** How long a guest has waited. */
@Component({
  selector: 'app-age-chip',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <app-line-icon name="clock" class="size-5" />
    {{
      minutes() ? ('ORDERS_PREP.ELAPSED' | translate: { n: minutes() }) : ('ORDERS_PREP.JUST_NOW' | translate)
    }}
  `,
  host: {
    class:
      'figures flex min-h-9 shrink-0 items-center gap-1.5 rounded-full px-3 font-semibold ' +
      'bg-base-200 text-muted data-[age=warn]:bg-warning data-[age=warn]:text-warning-content ' +
      'data-[age=late]:bg-error data-[age=late]:text-error-content',
    '[attr.data-age]': 'level()',
  },
})
export class AgeChipComponent {
  private readonly queue = inject(PrepQueue);

  readonly order = input.required<PrepOrder>();

  /**
   * The template tests this for truth, so 0 minutes reads as JUST_NOW and not as a count.
   */
  protected readonly minutes = computed(() => waitedMinutes(this.order(), this.queue.now()));
  /**
   * Goes to data-age on the host, where warn and late choose their colours; any other value leaves
   * the plain look.
   */
  protected readonly level = computed(() => ageLevel(this.minutes()));
}
