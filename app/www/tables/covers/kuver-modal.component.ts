import { ChangeDetectionStrategy, Component, computed, input, linkedSignal, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { sameRecord } from '../../core/records/same-record';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { StepperComponent } from '../../shell/widgets/stepper.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { KuverAnswer, KuverDetail, ZERO_KUVER_DETAIL } from '../../checks/kuver-detail';

type Counter = keyof KuverDetail | 'toplam';

const LABELS: Record<Counter, string> = {
  toplam: 'KUVER.TOTAL_COVER',
  kadin: 'KUVER.WOMAN',
  erkek: 'KUVER.MAN',
  cocuk: 'KUVER.CHILD',
};

/**
 * Asks how many guests sit at a desk. It is open as long as the template has it:
 *
 *   <app-kuver-modal [deskName]="…" [kuver]="…" (confirmed)="open($event)" (closed)="asking.set(false)" />
 */
@Component({
  selector: 'app-kuver-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    LineIconComponent,
    StepperComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './kuver-modal.component.html',
})
export class KuverModalComponent {
  protected readonly labels = LABELS;

  readonly deskName = input('');
  /** The key of what is asked, where it is not simply the guests at the desk. */
  readonly question = input<string>();
  /** Counts women, men and children apart. */
  readonly detayli = input<boolean>();
  /** The guests counted so far. */
  readonly kuver = input(0);
  readonly kuverDetay = input<KuverDetail>();
  readonly confirmed = output<KuverAnswer>();
  /** Comes after every answer too. */
  readonly closed = output<void>();

  protected readonly counters = computed<Counter[]>(() =>
    this.detayli() ? ['kadin', 'erkek', 'cocuk'] : ['toplam'],
  );
  private readonly counted = computed<Record<Counter, number>>(
    () => {
      const { kadin, erkek, cocuk } = this.kuverDetay() ?? ZERO_KUVER_DETAIL;
      return { kadin, erkek, cocuk, toplam: this.kuver() || kadin + erkek + cocuk };
    },
    // A colleague may look into the same desk while its guests are being counted here.
    { equal: sameRecord },
  );
  protected readonly counts = linkedSignal(this.counted);
  protected readonly total = computed(() =>
    this.counters().reduce((total, counter) => total + this.counts()[counter], 0),
  );

  protected count(counter: Counter, guests: number): void {
    this.counts.update((counts) => ({ ...counts, [counter]: guests }));
  }

  protected confirm(): void {
    const { kadin, erkek, cocuk } = this.counts();
    const kuver_detay = this.detayli() ? { kadin, erkek, cocuk } : ZERO_KUVER_DETAIL;
    this.confirmed.emit({ kuver: this.total(), kuver_detay });
    this.closed.emit();
  }
}
