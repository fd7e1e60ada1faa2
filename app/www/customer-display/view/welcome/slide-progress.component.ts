/*
 * Draws a counter and one bar per slide from its inputs alone, keeping no state and running no
 * clock of its own. The caller moves the index on, and the bars and the counter follow. The
 * duration goes to the styles as a custom property in milliseconds.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { CustomerDisplayStyle } from '../../../core/settings/customer-display-style';
import { SlideReference } from '../display-slide';

/** Which of the slides is shown, and how long a picture still stays. */
@Component({
  selector: 'app-slide-progress',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <p class="counter">
      <span>{{ slideNo() }}</span> / {{ slideTotal() }}
    </p>
    <div class="bars">
      @for (slide of slides(); track $index) {
        <span
          class="bar"
          [class.is-done]="$index < slideIndex()"
          [class.is-current]="$index === slideIndex()"
          [class.is-timed]="slide.kind === 'image'"
        ></span>
      }
    </div>
  `,
  styleUrl: './slide-progress.component.css',
  host: {
    'aria-hidden': 'true',
    '[attr.data-look]': 'look()',
    '[class.is-animated]': 'animated()',
    '[class.is-bare]': 'bare()',
    '[style.--slide-time]': "slideDurationMs() + 'ms'",
  },
})
export class SlideProgressComponent {
  readonly look = input.required<CustomerDisplayStyle>();
  readonly animated = input.required<boolean>();
  readonly bare = input.required<boolean>();
  readonly slides = input.required<readonly SlideReference[]>();
  readonly slideIndex = input.required<number>();
  readonly slideDurationMs = input.required<number>();

  /**
   * The index counts from 0 and people count from 1: index 0 of 12 slides reads 01 / 12.
   */
  protected readonly slideNo = computed(() => twoDigits(this.slideIndex() + 1));
  protected readonly slideTotal = computed(() => twoDigits(this.slides().length));
}

/**
 * Pads to two digits and cuts nothing: 3 gives 03, 120 stays 120.
 */
const twoDigits = (number: number) => String(number).padStart(2, '0');
