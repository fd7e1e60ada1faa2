import { ChangeDetectionStrategy, Component, effect, inject, input, signal } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { NearEndDirective } from '../../shell/lists/near-end.directive';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs.service';
import { DayRange } from '../day-range';
import { Expenses } from '../expenses';
import { Gider } from '../report-records';
import { ExpenseWindowComponent } from './expense-window.component';

/** What was paid out of the till, the latest first. */
@Component({
  selector: 'app-expenses-tab',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, AppDatePipe, LineIconComponent, NearEndDirective, TranslatePipe],
  providers: [Expenses],
  template: `
    @let stats = expenses.stats();
    <dl class="mb-4 flex flex-wrap items-end gap-x-8 gap-y-2">
      <div>
        <dt class="text-muted">{{ 'REPORTS.PAGE.TOTAL_EXPENSE' | translate }}</dt>
        <dd class="figures text-2xl font-bold">{{ stats.total | appCurrency }}</dd>
      </div>
      <div>
        <dt class="text-muted">{{ 'REPORTS.PAGE.EXPENSE_COUNT' | translate }}</dt>
        <dd class="figures text-xl font-bold">{{ stats.count }}</dd>
      </div>
      <div>
        <dt class="text-muted">{{ 'REPORTS.PAGE.AVG_DAILY' | translate }}</dt>
        <dd class="figures text-xl font-bold">{{ stats.daily | appCurrency }}</dd>
      </div>
      <div>
        <dt class="text-muted">{{ 'REPORTS.PAGE.DAY_COUNT' | translate }}</dt>
        <dd class="figures text-xl font-bold">{{ stats.days }}</dd>
      </div>
      <button type="button" class="btn btn-tint ms-auto" (click)="add()">
        <app-line-icon name="plus" class="size-5" />
        {{ 'REPORTS.PAGE.ADD_EXPENSE' | translate }}
      </button>
    </dl>
    <div class="card table">
      @if (expenses.list.failure()) {
        <div class="message" role="alert">
          {{ 'REPORTS.PAGE.EXPENSES_LOAD_ERROR' | translate }}
          <button type="button" class="btn" (click)="expenses.load(range())">
            {{ 'REPORTS.PAGE.RETRY' | translate }}
          </button>
        </div>
      } @else if (!expenses.rows().length) {
        <p class="message">
          {{
            (expenses.list.isLoading() ? 'REPORTS.PAGE.LOADING_EXPENSES' : 'REPORTS.PAGE.NO_EXPENSES')
              | translate
          }}
        </p>
      } @else {
        <div class="rows" (appNearEnd)="expenses.list.more()">
          @for (row of expenses.rows(); track row._id) {
            <div class="row">
              <span class="flex min-w-0 flex-col">
                <span class="text-sm font-semibold">{{ row.gider }}</span>
                <span class="wrap-anywhere">{{ row.aciklama }}</span>
              </span>
              <span class="text-muted flex flex-col text-sm">
                <span>{{ row.created_at | appDate: 'longDateTime' }}</span>
                <span class="wrap-anywhere">{{ row.user }}</span>
              </span>
              <span class="figures text-end font-semibold">{{ row.fiyat | appCurrency }}</span>
              <button
                type="button"
                class="btn btn-quiet text-error"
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
        </div>
        <div class="row foot">
          <span class="col-span-2">
            {{ 'REPORTS.PAGE.EXPENSES_FOOTER' | translate: { count: expenses.rows().length } }}
          </span>
          <span class="figures text-end">{{ stats.total | appCurrency }}</span>
        </div>
      }
    </div>
  `,
  styleUrl: './report-table.css',
  styles: `
    :host {
      --columns: 1.5fr 1fr auto auto;
    }
  `,
})
export class ExpensesTabComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  protected readonly expenses = inject(Expenses);

  readonly range = input.required<DayRange>();

  protected readonly deletingId = signal('');

  constructor() {
    effect(() => {
      const range = this.range();
      queueMicrotask(() => void this.expenses.load(range));
    });
  }

  protected async add(): Promise<void> {
    const added = await this.dialogs.open(ExpenseWindowComponent, {});
    if (added) await this.expenses.add(added);
  }

  protected async delete(expense: Gider): Promise<void> {
    const sure = await this.confirm.ask({
      title: this.translations.text('REPORTS.PAGE.DELETE_EXPENSE_HEADER'),
      text: this.translations.text('REPORTS.PAGE.DELETE_EXPENSE_MESSAGE'),
      confirm: this.translations.text('REPORTS.PAGE.DELETE_EXPENSE_CONFIRM'),
      danger: true,
    });
    if (!sure || this.deletingId()) return;
    this.deletingId.set(expense._id);
    // The person has read why it stayed.
    await this.expenses.delete(expense).catch(() => undefined);
    this.deletingId.set('');
  }
}
