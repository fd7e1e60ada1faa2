import { ChangeDetectionStrategy, Component, effect, inject, input } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { DayRange } from '../day-range';
import { LatestAnswer } from '../latest-answer';
import { ProductSalesReport } from '../report-records';
import { ReportsService } from '../reports.service';

/** What was sold, and for how much. */
@Component({
  selector: 'app-products-tab',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, TranslatePipe],
  template: `
    <div class="card table">
      @if (sales.hasFailed()) {
        <div class="message" role="alert">
          {{ 'REPORTS.PAGE.PRODUCT_SALES_LOAD_ERROR' | translate }}
          <button type="button" class="btn" (click)="load(range())">
            {{ 'REPORTS.PAGE.RETRY_BUTTON' | translate }}
          </button>
        </div>
      } @else if (sales.isLoading() || !sales.value()?.products?.length) {
        <p class="message">
          {{ (sales.isLoading() ? 'REPORTS.PAGE.LOADING_PRODUCTS' : 'REPORTS.PAGE.NO_SALES') | translate }}
        </p>
      } @else if (sales.value(); as report) {
        <div class="row head">
          <span>{{ 'REPORTS.PAGE.COL_PRODUCT' | translate }}</span>
          <span class="text-end">{{ 'REPORTS.PAGE.COL_AVG_PRICE' | translate }}</span>
          <span class="text-end">{{ 'REPORTS.PAGE.COL_TOTAL_QTY' | translate }}</span>
          <span class="text-end">{{ 'REPORTS.PAGE.COL_TOTAL_PRICE' | translate }}</span>
        </div>
        @for (product of report.products; track product.name) {
          <div class="row">
            <span class="font-semibold">{{ product.name }}</span>
            <span class="figures text-end">{{ product.avg_price | appCurrency }}</span>
            <span class="figures text-end">{{ product.qty }}</span>
            <span class="figures text-end font-semibold">{{ product.amount | appCurrency }}</span>
          </div>
        }
        <div class="row foot">
          <span class="col-span-2">{{ 'REPORTS.PAGE.TOTAL' | translate }}</span>
          <span class="figures text-end">{{ report.total_qty }}</span>
          <span class="figures text-end">{{ report.total_amount | appCurrency }}</span>
        </div>
      }
    </div>
    <p class="text-muted mt-2 text-sm">{{ 'REPORTS.PAGE.PRODUCT_SALES_NOTE' | translate }}</p>
  `,
  styleUrl: './report-table.css',
  styles: `
    :host {
      --columns: 2fr 1fr 0.7fr 1fr;
    }
  `,
})
export class ProductsTabComponent {
  private readonly reports = inject(ReportsService);

  readonly range = input.required<DayRange>();
  protected readonly sales = new LatestAnswer<ProductSalesReport>();

  constructor() {
    effect(() => {
      const range = this.range();
      queueMicrotask(() => void this.load(range));
    });
  }

  protected load(range: DayRange): Promise<void> {
    return this.sales.ask(() => this.reports.fetchProductSales(range));
  }
}
