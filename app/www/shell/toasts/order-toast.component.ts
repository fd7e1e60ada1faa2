/*
 * Shows one order and hands the person's answer to callbacks that the order itself carries; its
 * methods don't alter the order. A new state arrives through the `toast` input, and the mark, the
 * open details and the choice of a reason follow from it. The surrounding card reads `isRejecting`
 * to stay open meanwhile.
 */
import { ChangeDetectionStrategy, Component, computed, input, linkedSignal, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { LineIconName } from '../drawings/line-icons';
import { PlatformLogoComponent } from '../drawings/platform-logo.component';
import { HoldButtonComponent } from '../widgets/hold-button.component';
import type { OrderToast } from './order-toast';

const marks: Readonly<Record<OrderToast['state'], LineIconName | ''>> = {
  pending: '',
  accepted: 'check',
  rejected: 'close',
  cancelled: 'close',
  expired: 'clock',
};

/** One order that has come in: who it is from, what it is, and the two answers to it. */
@Component({
  selector: 'app-order-toast',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [HoldButtonComponent, LineIconComponent, PlatformLogoComponent, TranslatePipe],
  templateUrl: './order-toast.component.html',
  styleUrl: './order-toast.component.css',
  host: { '[attr.data-state]': 'toast().state' },
})
export class OrderToastComponent {
  readonly toast = input.required<OrderToast>();
  readonly isExpanded = input(false);

  private readonly state = computed(() => this.toast().state);
  protected readonly mark = computed(() => marks[this.state()]);
  protected readonly hasMore = computed(() => this.state() === 'pending');
  /** What the person chose holds until the order moves on. */
  protected readonly isOpen = linkedSignal(() => this.hasMore() && this.isExpanded());
  /**
   * No method clears this when the order stops being pending, which is why `isRejecting` asks for
   * `hasMore` too.
   */
  protected readonly choosing = signal(false);
  /** The person is saying why. */
  readonly isRejecting = computed(() => this.choosing() && this.hasMore());

  protected chooseReason(): void {
    this.choosing.set(true);
    this.toast().askForReasons?.();
  }

  protected choose(reasonId: string): void {
    // The choice ends before the caller hears of it, and also when the order brings no `reject`.
    this.choosing.set(false);
    this.toast().reject?.(reasonId);
  }
}
