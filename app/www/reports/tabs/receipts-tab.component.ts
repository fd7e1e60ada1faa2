import { ChangeDetectionStrategy, Component, computed, effect, inject, input } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { roundMoney } from '../../core/formats/round-money';
import { TranslatePipe } from '../../core/languages/translations';
import { NearEndDirective } from '../../shell/lists/near-end.directive';
import { PagedList } from '../../shell/lists/paged-list';
import { DayRange, formatDateTime } from '../day-range';
import { receiptAmount, receiptState } from '../receipt-amount';
import { ReportReceipt } from '../report-receipt';
import { ReportsService } from '../reports.service';

const PAGE = 10;

/** The checks that were closed, the latest first. */
@Component({
  selector: 'app-receipts-tab',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, NearEndDirective, TranslatePipe],
  template: `
    <div class="card table">
      @if (list.failure()) {
        <div class="message" role="alert">
          {{ 'REPORTS.PAGE.RECEIPTS_LOAD_ERROR' | translate }}
          <button type="button" class="btn" (click)="list.ask(range())">
            {{ 'REPORTS.PAGE.RETRY' | translate }}
          </button>
        </div>
      } @else if (!list.rows().length) {
        <p class="message">
          {{ (list.isLoading() ? 'REPORTS.PAGE.LOADING_RECEIPTS' : 'REPORTS.PAGE.NO_RECEIPTS') | translate }}
        </p>
      } @else {
        <div class="rows" (appNearEnd)="list.more()">
          @for (row of list.rows(); track row.gelir_id) {
            <div class="row">
              <span class="flex flex-col">
                <span class="font-semibold">{{ row.desk_name }}</span>
                <span class="text-muted text-sm">{{ row.room_name }} · {{ row.number }}</span>
              </span>
              <span class="text-muted flex flex-col text-sm">
                <span
                  >{{ formatDateTime(row.opened_at) }} {{ row.opened_by && '(' + row.opened_by + ')' }}</span
                >
                <span
                  >{{ formatDateTime(row.closed_at) }} {{ row.closed_by && '(' + row.closed_by + ')' }}</span
                >
              </span>
              <span class="text-sm">
                @if (stateOf(row); as state) {
                  <span class="tag">{{ state | translate }}</span>
                  {{ row.cari_user_name }}
                } @else {
                  @for (pay of row.pays; track pay.index) {
                    <span class="block">{{ pay.label }} {{ pay.amount | appCurrency }}</span>
                  }
                }
              </span>
              <span class="figures text-end font-semibold">{{ amountOf(row) | appCurrency }}</span>
            </div>
          }
        </div>
        <div class="row foot">
          <span class="col-span-3">
            {{ 'REPORTS.PAGE.RECEIPTS_LOADED' | translate: { count: list.rows().length } }}
          </span>
          <span class="figures text-end">{{ total() | appCurrency }}</span>
        </div>
      }
    </div>
  `,
  styleUrl: './report-table.css',
  styles: `
    :host {
      --columns: 1fr 1.5fr 1.2fr auto;
    }
  `,
})
export class ReceiptsTabComponent {
  private readonly reports = inject(ReportsService);

  readonly range = input.required<DayRange>();

  protected readonly list = new PagedList<DayRange, ReportReceipt>(
    (range, skip) => this.reports.fetchReceipts(range, Math.floor(skip / PAGE) + 1, PAGE),
    ({ gelir_id }) => gelir_id,
  );
  protected readonly total = computed(() =>
    roundMoney(this.list.rows().reduce((sum, row) => sum + receiptAmount(row), 0)),
  );
  protected readonly amountOf = receiptAmount;
  protected readonly stateOf = receiptState;
  protected readonly formatDateTime = formatDateTime;

  constructor() {
    effect(() => {
      const range = this.range();
      queueMicrotask(() => void this.list.ask(range));
    });
  }
}
