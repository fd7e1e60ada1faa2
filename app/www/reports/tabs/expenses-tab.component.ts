/*
 * Loads the expenses for the chosen days, lists them and lets the user take one back after a
 * confirmation. The days come from ReportFigures and the rows from Expenses, so this component
 * itself holds no more than the id of the row being deleted. A failed load replaces the table only
 * while there are no rows; once there are some, the end of the list reports it. Nearing the end of
 * the rows asks for more.
 */
import { ChangeDetectionStrategy, Component, effect, inject, signal, untracked } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { NearEndDirective } from '../../shell/lists/near-end.directive';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Expenses } from '../expenses';
import { ReportFigures } from '../report-figures';
import { Gider } from '../report-records';
import { ListEndComponent } from './list-end.component';
import { ListStateComponent } from './list-state.component';

/** What was paid out of the till, the latest first. */
@Component({
  selector: 'app-expenses-tab',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppDatePipe,
    ListEndComponent,
    ListStateComponent,
    NearEndDirective,
    TranslatePipe,
  ],
  template: `
    <div class="card table">
      @if (expenses.list.failure() && !expenses.rows().length) {
        <app-list-state failure="REPORTS.PAGE.EXPENSES_LOAD_ERROR" (again)="expenses.load(figures.range())" />
      } @else if (!expenses.rows().length) {
        <app-list-state
          [loading]="expenses.list.isLoading() ? 'REPORTS.PAGE.LOADING_EXPENSES' : ''"
          empty="REPORTS.PAGE.NO_EXPENSES"
        />
      } @else {
        <div class="row head" aria-hidden="true">
          <span>{{ 'REPORTS.PAGE.COL_EXPENSE' | translate }}</span>
          <span>{{ 'REPORTS.PAGE.COL_DATE' | translate }}</span>
          <span>{{ 'REPORTS.PAGE.COL_STAFF' | translate }}</span>
          <span class="text-end">{{ 'REPORTS.PAGE.COL_AMOUNT' | translate }}</span>
        </div>
        <div class="rows" (appNearEnd)="expenses.list.more()">
          @for (row of expenses.rows(); track row._id) {
            <div class="row">
              <span class="what">
                @if (row.gider) {
                  <span class="text-sm font-semibold">{{ row.gider }}</span>
                }
                <span>{{ row.aciklama }}</span>
              </span>
              <span class="when">{{ row.created_at | appDate: 'longDateTime' }}</span>
              <span class="who">{{ row.user }}</span>
              <span class="amount figures">{{ row.fiyat | appCurrency }}</span>
              <button
                type="button"
                class="btn btn-quiet"
                [disabled]="deletingId() === row._id"
                (click)="delete(row)"
              >
                @if (deletingId() === row._id) {
                  <span class="spinner"></span>
                } @else {
                  {{ 'REPORTS.PAGE.CANCEL_EXPENSE' | translate }}
                }
              </button>
            </div>
          }
          <app-list-end [list]="expenses.list" failure="REPORTS.PAGE.EXPENSES_LOAD_ERROR" />
        </div>
        <div class="row foot">
          <span>
            {{ 'REPORTS.PAGE.EXPENSES_FOOTER' | translate: { count: expenses.rows().length } }}
          </span>
          <span class="figures text-end">{{ expenses.stats().total | appCurrency }}</span>
        </div>
      }
    </div>
  `,
  styleUrls: ['./report-table.css', './expenses-tab.component.css'],
})
export class ExpensesTabComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  protected readonly figures = inject(ReportFigures);
  protected readonly expenses = inject(Expenses);

  /**
   * '' means that no deletion is running. The row with this id shows a spinner and a disabled
   * button.
   */
  protected readonly deletingId = signal('');

  constructor() {
    // Loads once when the component starts and again whenever the range changes. Effects need an
    // injection context, which is why this stands in the constructor.
    effect(() => {
      // This read, outside `untracked`, is what ties the effect to the range.
      const range = this.figures.range();
      // Signals that `load` reads must not become triggers of this effect, or a change in the
      // list's own state could start the loading again. `void` marks the promise as deliberately
      // not awaited.
      untracked(() => void this.expenses.load(range));
    });
  }

  protected async delete(expense: Gider): Promise<void> {
    // Nothing is sent and no row is marked until the user has answered.
    const isSure = await this.confirm.ask({
      title: this.translations.text('REPORTS.PAGE.DELETE_EXPENSE_HEADER'),
      text: this.translations.text('REPORTS.PAGE.DELETE_EXPENSE_MESSAGE'),
      confirm: this.translations.text('REPORTS.PAGE.DELETE_EXPENSE_CONFIRM'),
      danger: true,
    });
    // `deletingId` is looked at after the answer, because another deletion may have begun while
    // the question stood open. There is room for one id, so a second deletion would overwrite the
    // first one's mark.
    if (!isSure || this.deletingId()) return;
    this.deletingId.set(expense._id);
    // The mark has to stay until this settles, so that the row's button cannot be pressed again in
    // the meantime.
    await this.expenses.delete(expense);
    this.deletingId.set('');
  }
}
