/*
 * Shows a window with a small form for adding many tables, and closes it once they are added. The
 * typed values are not kept here: the fields write each change into the shared form object, and
 * the template reads them back from its signal. Submitting cancels the browser's own page load and
 * hands over to that object, whose answer decides whether the window goes.
 */
import { ChangeDetectionStrategy, Component, inject, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { WindowComponent } from '../../shell/window/window.component';
import { TABLE_SHAPES, TableShape } from '../floor/floor-catalogue';
import { BulkForm } from './bulk-form';

/** Adds many tables at once. */
@Component({
  selector: 'app-bulk-add',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, WindowComponent],
  template: `
    @let title = 'FLOOR_PLAN.BULK.TITLE' | translate;
    @let values = form.values();
    <app-window width="34rem" [label]="title" (closed)="closed.emit()">
      <form class="flex flex-col gap-4 p-6" (submit)="$event.preventDefault(); add()">
        <h2 class="text-xl font-bold">{{ title }}</h2>
        <p class="text-muted">{{ 'FLOOR_PLAN.BULK.DESC' | translate }}</p>
        <label class="field">
          <span class="field-label">{{ 'FLOOR_PLAN.EDITOR.SHAPE' | translate }}</span>
          <select #shape class="input" (change)="form.setBulkShape(shape.value)">
            @for (choice of shapes; track choice.shape) {
              <option [value]="choice.shape" [selected]="choice.shape === values.shape">
                {{ choice.label | translate }} ({{ choice.w }}×{{ choice.h }})
              </option>
            }
          </select>
        </label>
        <div class="tablet:grid-cols-3 grid grid-cols-2 items-end gap-3">
          <label class="field">
            <span class="field-label">{{ 'FLOOR_PLAN.BULK.COUNT' | translate }}</span>
            <input
              #count
              class="input"
              type="number"
              min="1"
              max="60"
              data-autofocus
              [value]="values.count"
              (change)="form.set({ count: +count.value })"
            />
          </label>
          <label class="field">
            <span class="field-label">{{ 'FLOOR_PLAN.BULK.SEATS' | translate }}</span>
            <input
              #seats
              class="input"
              type="number"
              min="1"
              max="20"
              [value]="values.seats"
              [disabled]="values.shape === 'stool'"
              (change)="form.set({ seats: +seats.value })"
            />
          </label>
          <label class="field">
            <span class="field-label">{{ 'FLOOR_PLAN.BULK.PREFIX' | translate }}</span>
            <input
              #prefix
              class="input"
              maxlength="20"
              autocomplete="off"
              [value]="values.prefix"
              (input)="form.set({ prefix: prefix.value })"
            />
          </label>
        </div>
        <div class="mt-2 grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" (click)="closed.emit()">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <button class="btn btn-primary btn-large">{{ 'FLOOR_PLAN.BULK.ADD' | translate }}</button>
        </div>
      </form>
    </app-window>
  `,
})
export class BulkAddComponent {
  /**
   * Neither this component nor the root provides the form, so something above it must. That is
   * also why the values outlive the window.
   */
  protected readonly form = inject(BulkForm);

  /**
   * Cancelling, closing the window and a successful adding all end here. The window does not
   * remove itself; whoever shows it has to.
   */
  readonly closed = output<void>();

  /**
   * The catalogue as a list for the select, with label and size next to each name. Object.entries
   * gives its keys as plain strings, hence the cast.
   */
  protected readonly shapes = Object.entries(TABLE_SHAPES).map(([shape, info]) => ({
    shape: shape as TableShape,
    ...info,
  }));

  /** Where there is no room at all, the window stays for another try. */
  protected add(): void {
    // The values are already in the form object, so nothing is passed along, and a false answer
    // leaves them as typed.
    if (this.form.bulkAdd()) this.closed.emit();
  }
}
