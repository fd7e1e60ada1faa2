import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';

/** A share as a ring, or the way from one table to another, on the ground of a main action. */
@Component({
  selector: 'app-summary-art',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppPercentPipe],
  templateUrl: './summary-art.component.html',
  styleUrl: './summary-art.component.css',
  host: { 'aria-hidden': 'true', '[class.is-arrived]': 'arrived()' },
})
export class SummaryArtComponent {
  readonly kind = input<'ratio' | 'route' | 'route-compact'>('ratio');
  readonly ratio = input(0);
  /** Says below the percentage what it is a share of. */
  readonly caption = input('');
  /** The way has an end. */
  readonly arrived = input(false);

  private readonly share = computed(() => Math.min(1, Math.max(0, this.ratio())));
  protected readonly percent = computed(() => Math.round(this.share() * 100));
  protected readonly ringOffset = computed(() => 1 - this.share());
  protected readonly ticks = Array.from({ length: 36 }, (_, i) => ({
    turn: `rotate(${i * 10} 100 100)`,
    from: i % 9 ? 8 : 12,
  }));
}
