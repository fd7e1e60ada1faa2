/*
 * Shows the chosen days on a button and opens a window with a calendar to change them. The range
 * is one string shared with the parent in both directions, empty when nothing is narrowed. Picking
 * and clearing both go through choose(), while closing the window leaves the range as it was.
 */
import { ChangeDetectionStrategy, Component, computed, inject, model, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { DateRangeComponent } from '../../shell/widgets/date-range.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Narrows a list to some days. */
@Component({
  selector: 'app-day-range-filter',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    DateRangeComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    @let title = 'CUSTOMER_DETAIL.PAGE.DATE_RANGE' | translate;
    <button
      type="button"
      class="btn figures"
      aria-haspopup="dialog"
      [class.btn-tint]="range()"
      (click)="isOpen.set(true)"
    >
      <app-line-icon name="calendar" class="size-5" />
      {{ label() || title }}
    </button>
    @if (isOpen()) {
      <app-window width="44rem" [label]="title" (closed)="isOpen.set(false)">
        <app-window-header [title]="title" [centered]="false">
          <button end type="button" class="btn btn-quiet" [disabled]="!range()" (click)="choose('')">
            {{ 'CUSTOMERS.CLEAR' | translate }}
          </button>
          <app-close-button end (closed)="isOpen.set(false)" />
        </app-window-header>
        <app-date-range
          class="p-4"
          [months]="layout.isSheet() ? 1 : 2"
          [value]="range()"
          (valueChange)="choose($event)"
        />
      </app-window>
    }
  `,
})
export class DayRangeFilterComponent {
  protected readonly layout = inject(LayoutService);
  /** As `DateRangeComponent` has it. */
  readonly range = model.required<string>();

  /**
   * Window and calendar exist only while this is true, so each opening starts from the current
   * range.
   */
  protected readonly isOpen = signal(false);
  /**
   * Turns both days from YYYY-MM-DD into DD.MM.YYYY and puts a dash between them. An empty range
   * passes through as an empty string, and the button then shows its title instead.
   */
  protected readonly label = computed(() =>
    this.range()
      .split('/')
      .map((day) => day.split('-').reverse().join('.'))
      .join(' - '),
  );

  /**
   * Takes the empty string as well, which lifts the limit. Setting the model also informs the
   * parent, and the window closes after either choice.
   */
  protected choose(range: string): void {
    this.range.set(range);
    this.isOpen.set(false);
  }
}
