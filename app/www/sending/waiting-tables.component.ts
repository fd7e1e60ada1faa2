/*
 * Lists tables with waiting dishes and lets a person print or drop the dishes of one table after
 * another. The parent gives the tables and a `decide` callback; an answer goes straight to that
 * callback, and the row then leaves a local copy of the list. When the last row has been answered
 * the window asks to be closed, just as it does when somebody puts the rest off. Rows without an
 * answer are not reported to `decide`.
 */
import { ChangeDetectionStrategy, Component, input, linkedSignal, output } from '@angular/core';
import { AppDatePipe } from '../core/formats/app-date.pipe';
import { TranslatePipe } from '../core/languages/translations';
import { WindowComponent } from '../shell/window/window.component';

/**
 * What one row shows, and what `decide` gets back whole, the same object that came in. `id` is the
 * key by which the list tracks its rows, so it has to differ between tables.
 */
export interface WaitingTable {
  id: string;
  name: string;
  dishes: string;
  since: number;
  /**
   * Not shown in the row; it travels with the table so that whoever decides knows which tickets
   * the answer is for.
   */
  tickets: readonly string[];
  /** Printers that did not print, and those that the settings don't have; '' for none. */
  silent: string;
  missing: string;
}

/** The same question where nobody has the tables open: it names what was ordered, and each has an answer of its own. */
@Component({
  selector: 'app-waiting-tables',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppDatePipe, TranslatePipe, WindowComponent],
  template: `
    <app-window width="40rem" [label]="'ORDERS_V2.ALERTS.HELD_TITLE' | translate" (closed)="closed.emit()">
      <div class="flex min-h-0 flex-col p-6">
        <h2 class="text-xl font-bold">{{ 'ORDERS_V2.ALERTS.HELD_TITLE' | translate }}</h2>
        <p class="mt-2">{{ 'ORDERS_V2.ALERTS.HELD_LIST' | translate }}</p>
        <ul class="mt-4 min-h-0 overflow-y-auto">
          @for (table of left(); track table.id) {
            <li
              class="border-line grid gap-x-4 gap-y-3 border-t py-4 tablet:grid-cols-[1fr_auto] tablet:items-center"
            >
              <div class="min-w-0">
                <p class="flex items-baseline gap-3">
                  <strong class="truncate text-lg">{{ table.name }}</strong>
                  <span class="text-muted figures">{{ table.since | appDate: 'time' }}</span>
                </p>
                <p class="line-clamp-3">{{ table.dishes }}</p>
                @if (table.silent; as printers) {
                  <p class="font-semibold">{{ 'ORDERS_V2.ALERTS.HELD_SILENT' | translate: { printers } }}</p>
                }
                @if (table.missing; as printers) {
                  <p class="font-semibold">
                    {{ 'ORDERS_V2.ALERTS.PRINTERS_MISSING' | translate: { printers } }}
                  </p>
                }
              </div>
              <div class="grid grid-cols-2 gap-2">
                <button type="button" class="btn" (click)="answer(table, false)">
                  {{ 'ORDERS_V2.ALERTS.HELD_DROP' | translate }}
                </button>
                <button type="button" class="btn btn-tint" (click)="answer(table, true)">
                  {{ 'ORDERS_V2.ALERTS.HELD_PRINT' | translate }}
                </button>
              </div>
            </li>
          }
        </ul>
        <button type="button" class="btn btn-large mt-4" (click)="closed.emit()">
          {{ 'ORDERS_V2.ALERTS.HELD_LATER' | translate }}
        </button>
      </div>
    </app-window>
  `,
})
export class WaitingTablesComponent {
  readonly tables = input.required<readonly WaitingTable[]>();
  /**
   * A function as an input and not an output: it is called at once with the row's own object. Its
   * result is not awaited, so the row goes before any work that it starts has ended.
   */
  readonly decide = input.required<(table: WaitingTable, shallStart: boolean) => void>();
  readonly closed = output<void>();

  /**
   * Starts as the parent's list and can be shortened here without touching it. When the parent
   * sets another array, this starts again from that one, and a table answered before comes back if
   * the new array still has it.
   */
  protected readonly left = linkedSignal(() => this.tables());

  /**
   * Of three tables the first answer leaves two and the window stays; the third leaves none, and
   * `closed` follows. A list that is empty from the start does not close by itself, since the
   * check runs after an answer.
   */
  protected answer(answered: WaitingTable, shallStart: boolean): void {
    this.decide()(answered, shallStart);
    // Compares objects, not ids: `answered` comes out of this same list, so exactly that row goes.
    // It comes after `decide`, so a callback that throws leaves the row in place to be answered
    // again.
    this.left.update((tables) => tables.filter((table) => table !== answered));
    if (!this.left().length) this.closed.emit();
  }
}
