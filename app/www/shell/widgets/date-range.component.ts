/*
 * Wraps the calendar-range element of cally, whose import registers the tags used in the template.
 * The chosen range travels both ways as one string: the calendar's change event writes the model,
 * and an effect turns the view to days set from outside.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterRenderEffect,
  input,
  model,
  viewChild,
} from '@angular/core';
import 'cally';
import { getCurrentLocale } from '../../core/languages/current-locale';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';

/** A calendar on which one chooses the first and the last day. */
@Component({
  selector: 'app-date-range',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <calendar-range
      #calendar
      [months]="months()"
      [locale]="locale"
      [firstDayOfWeek]="1"
      [formatWeekday]="'short'"
      [value]="value()"
      (change)="choose($event)"
    >
      <span slot="previous">
        <app-line-icon class="size-5" name="back" />
        <span class="sr-only">{{ 'DATE_RANGE.PREVIOUS' | translate }}</span>
      </span>
      <span slot="next">
        <app-line-icon class="size-5" name="forward" />
        <span class="sr-only">{{ 'DATE_RANGE.NEXT' | translate }}</span>
      </span>
      @if (months() === 1) {
        <calendar-heading slot="heading" month="long" year="numeric" />
      }
      <div class="months" [class.one]="months() === 1">
        <calendar-month />
        @if (months() === 2) {
          <calendar-month [offset]="1" />
        }
      </div>
    </calendar-range>
  `,
  styleUrl: './date-range.component.css',
  host: { class: 'block' },
})
export class DateRangeComponent {
  /** Both days and a slash between them, such as "2026-03-01/2026-03-31"; empty when none is chosen. */
  readonly value = model('');
  /**
   * With 1 the calendar gets a heading of its own; with 2 a second month, one ahead, stands beside
   * the first.
   */
  readonly months = input<1 | 2>(1);

  /**
   * Read once, when the component is created.
   */
  protected readonly locale = getCurrentLocale();
  private readonly calendar = viewChild.required<ElementRef<{ focusedDate: string }>>('calendar');

  constructor() {
    // Days that were chosen beside the calendar come into its view, whatever month somebody has turned to.
    afterRenderEffect(() => {
      // "2026-03-01/2026-03-31" gives 2026-03-31. An empty value gives no second part, and the
      // view stays where it is.
      const [, to] = this.value().split('/');
      // The last day decides which month is seen. Two months side by side are left alone.
      if (to && this.months() === 1) this.calendar().nativeElement.focusedDate = to;
    });
  }

  protected choose(change: Event): void {
    const range = (change.target as HTMLElement & { value: string }).value;
    const [from, to] = range.split('/');
    // Only a range with both ends reaches the model; an empty or half-finished one leaves the
    // earlier value standing.
    if (from && to) this.value.set(range);
  }
}
