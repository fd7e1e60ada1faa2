/*
 * Turns a count of collected stamps into a row of drawn ones, with a spoken label for the whole
 * card. The function at the end cleans the numbers and builds the list; template, label and style
 * variable all read that one list, and the loyalty screen uses the function to see whether there
 * is a card at all.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { CustomerDisplayStyle } from '../../../core/settings/customer-display-style';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';

const MOST_STAMPS = 20;
/** No two stamps of a hand stand equally straight. */
const STAMP_TILTS = [-9, 6, -3, 8, -6, 4, -8, 5, -4, 7];

/** The stamps that a guest has collected; the last one is the gift. */
@Component({
  selector: 'app-stamp-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent],
  template: `
    @for (stamp of stampList(); track $index) {
      <span
        class="stamp"
        [class.is-filled]="stamp.filled"
        [class.is-gift]="stamp.gift"
        [style.--tilt]="stamp.tilt + 'deg'"
        [style.--index]="$index"
      >
        @if (look() === 'canli') {
          <svg class="seal" viewBox="0 0 48 48"><circle cx="24" cy="24" r="20" /></svg>
        }
        @if (stamp.gift) {
          <app-line-icon name="gift" />
        } @else if (look() === 'canli' && stamp.filled) {
          <app-line-icon name="check" />
        }
      </span>
    }
  `,
  styleUrl: './stamp-card.component.css',
  host: {
    role: 'img',
    '[attr.aria-label]': "filled() + ' / ' + stampList().length",
    '[attr.data-look]': 'look()',
    '[class.is-animated]': 'animated()',
    '[style.--stamps]': 'stampList().length',
  },
})
export class StampCardComponent {
  readonly look = input.required<CustomerDisplayStyle>();
  readonly animated = input.required<boolean>();
  readonly stamps = input.required<{ filled: number; total: number }>();

  protected readonly stampList = computed(() => stampList(this.stamps()));
  /**
   * Counted from the drawn stamps, so 30 of 25 is read out as '20 / 20'.
   */
  protected readonly filled = computed(() => this.stampList().filter(({ filled }) => filled).length);
}

export function stampList(stamps: { filled: number; total: number } | undefined) {
  // What is missing or not a number becomes 0, fractions are cut and the rest is held between 0
  // and 20: 8.7 gives 8, -3 gives 0, 25 gives 20.
  const total = Math.min(MOST_STAMPS, Math.max(0, Math.floor(Number(stamps?.total) || 0)));
  // Needs no upper limit, since it is only compared with each position; 5 fills the positions 0 to
  // 4.
  const filled = Number(stamps?.filled) || 0;
  return Array.from({ length: total }, (_, i) => ({
    filled: i < filled,
    gift: i === total - 1,
    tilt: STAMP_TILTS[i % STAMP_TILTS.length]!,
  }));
}
