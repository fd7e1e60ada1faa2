/*
 * Lists the lines of an order, each with its count and name and, where there is one, its note.
 * Counts pass through appNumber and notes through readableNote just for display; the items stay as
 * they came.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { readableNote } from '../../checks/readable-note';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PrepItem } from './prep-order';

/** What is to be made. A note changes the cooking, so it reads as clearly as the dish. */
@Component({
  selector: 'app-prep-items',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppNumberPipe, LineIconComponent],
  template: `
    @for (item of items(); track $index) {
      <li class="flex gap-2.5 leading-snug">
        <b class="figures min-w-4 font-bold">{{ item.count | appNumber }}</b>
        <span class="min-w-0 font-semibold wrap-anywhere">
          {{ item.name }}
          @if (item.note) {
            <span class="flex items-start gap-1.5 font-medium">
              <app-line-icon name="note" class="mt-0.5 size-4" />
              <span class="min-w-0">{{ readable(item.note) }}</span>
            </span>
          }
        </span>
      </li>
    }
  `,
  host: { class: 'flex flex-col gap-1', role: 'list' },
})
export class PrepItemsComponent {
  /**
   * Lines are tracked by position, because the same dish may stand on two of them, for instance
   * after guests paid for their teas separately.
   */
  readonly items = input.required<readonly PrepItem[]>();
  protected readonly readable = readableNote;
}
