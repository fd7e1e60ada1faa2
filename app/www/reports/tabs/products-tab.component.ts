/*
 * Shows the product sales of the chosen days as a table and prints them on the receipt printer. An
 * effect on the shared range in `figures` starts each load, and the retry button starts the same
 * `load` again. The answer goes into `sales`, which the template asks about failure and loading,
 * while `report` passes on just an answer that can be shown. Both the table and `print` read
 * `report`, so the paper carries the same figures as the screen.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { DayEnd } from '../../day-end/day-end';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LatestAnswer } from '../latest-answer';
import { ReportFigures } from '../report-figures';
import { ProductSalesReport } from '../report-records';
import { ReportsService } from '../reports.service';
import { ListStateComponent } from './list-state.component';
import { ReceiptPrinterService } from '../../devices/printing';

/** What was sold, and for how much. */
@Component({
  selector: 'app-products-tab',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, AppNumberPipe, LineIconComponent, ListStateComponent, TranslatePipe],
  template: `
    @if (canPrint() && report()) {
      <button type="button" class="btn mb-3 ms-auto flex" [disabled]="isPrinting()" (click)="print()">
        @if (isPrinting()) {
          <span class="spinner"></span>
        } @else {
          <app-line-icon class="size-5" name="printer" />
        }
        {{ 'REPORTS.PAGE.PRINT_PRODUCT_SALES' | translate }}
      </button>
    }
    <div class="card table">
      @if (sales.hasFailed()) {
        <app-list-state failure="REPORTS.PAGE.PRODUCT_SALES_LOAD_ERROR" (again)="load()" />
      } @else if (report(); as report) {
        <div class="row head">
          <span>{{ 'REPORTS.PAGE.COL_PRODUCT' | translate }}</span>
          <span class="price text-end">{{ 'REPORTS.PAGE.COL_AVG_PRICE' | translate }}</span>
          <span class="text-end">{{ 'REPORTS.PAGE.COL_TOTAL_QTY' | translate }}</span>
          <span class="text-end">{{ 'REPORTS.PAGE.COL_TOTAL_PRICE' | translate }}</span>
        </div>
        @for (product of report.products; track product.name) {
          <div class="row">
            <span class="font-semibold wrap-anywhere">{{ product.name }}</span>
            <span class="price figures text-end">{{ product.avg_price | appCurrency }}</span>
            <span class="figures text-end">{{ product.qty | appNumber }}</span>
            <span class="figures text-end font-semibold">{{ product.amount | appCurrency }}</span>
          </div>
        }
        <div class="row foot">
          <span>{{ 'REPORTS.PAGE.TOTAL' | translate }}</span>
          <span class="price"></span>
          <span class="figures text-end">{{ report.total_qty | appNumber }}</span>
          <span class="figures text-end">{{ report.total_amount | appCurrency }}</span>
        </div>
      } @else {
        <app-list-state
          [loading]="sales.isLoading() ? 'REPORTS.PAGE.LOADING_PRODUCTS' : ''"
          empty="REPORTS.PAGE.NO_SALES"
        />
      }
    </div>
    @if (report()) {
      <p class="text-muted mt-3 text-sm">{{ 'REPORTS.PAGE.PRODUCT_SALES_NOTE' | translate }}</p>
    }
  `,
  styleUrl: './report-table.css',
  styles: `
    :host {
      --columns: minmax(0, 2fr) 1fr 0.7fr 1fr;
    }

    @media (width < 40rem) {
      :host {
        --columns: minmax(0, 1fr) auto minmax(6rem, auto);
      }

      .price {
        display: none;
      }
    }
  `,
})
export class ProductsTabComponent {
  private readonly reports = inject(ReportsService);
  private readonly settings = inject(RestSettingsService);
  private readonly printer = inject(ReceiptPrinterService);
  private readonly dayEnd = inject(DayEnd);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly figures = inject(ReportFigures);

  protected readonly sales = new LatestAnswer<ProductSalesReport>();
  /** Never that of the days before: it would be printed as that of these. */
  protected readonly report = computed(() => {
    // A null here takes away the table, the note and the print button together, because all three
    // depend on `report`. `print` also stops on it.
    const sales = this.sales.isLoading() || this.sales.hasFailed() ? null : this.sales.value();
    // A report without products counts as no report: a length of 0 is falsy, so the template falls
    // through to its last branch and shows the text for no sales instead of a table with only a
    // total.
    return sales?.products.length ? sales : null;
  });
  /**
   * The signal is handed over uncalled and read in the template, so the button comes and goes when
   * the setting changes.
   */
  protected readonly canPrint = this.settings.shouldPrintGunsonuProductSales;
  protected readonly isPrinting = signal(false);

  constructor() {
    // Runs once at the start and again whenever the range changes, so nothing else has to ask for
    // the first load.
    effect(() => {
      // Read only to make the effect depend on it; the value is dropped, because `load` reads the
      // range again by itself.
      this.figures.range();
      // Without `untracked`, every signal read while `load` starts would become a dependency too,
      // and the effect could run again for changes that have nothing to do with the range.
      untracked(() => void this.load());
    });
  }

  protected load(): Promise<void> {
    // The range is read inside the callback and not handed in, so a retry after a failure asks for
    // the days chosen at that moment.
    return this.sales.ask(() => this.reports.fetchProductSales(this.figures.range()));
  }

  protected async print(): Promise<void> {
    // Taken once before anything is awaited: if the range changes while the printer works, this
    // print still has the figures it began with.
    const sales = this.report();
    if (!sales || this.isPrinting()) return;
    const say = (key: string) => this.translations.text(`REPORTS.PAGE.${key}`);
    // Asked before `isPrinting` is set, so this early return leaves no flag behind that would lock
    // the button.
    if (!this.printer.isThere()) {
      this.toasts.error(say('NO_RECEIPT_PRINTER'));
      return;
    }
    // Read in the same synchronous run as the report above, so the two belong together.
    const { from, to } = this.figures.range();
    this.isPrinting.set(true);
    try {
      // The dates in the report come first, and each end falls back on its own: with an empty
      // `date_from` and a filled `date_to`, the paper gets `from` of the range and `date_to` of
      // the report. `||` lets an empty text fall back as well, which `??` would not.
      const days = { from: sales.date_from || from, to: sales.date_to || to };
      // The copy is shallow: a field set on it does not reach the report on the screen, but the
      // `products` array is still shared.
      await this.dayEnd.printProductSales({ ...sales }, days);
      this.toasts.success(say('PRODUCT_SALES_PRINTED'));
    } catch (error) {
      console.warn('Ürün satış raporu basılamadı:', error);
      this.toasts.error(say('PRODUCT_SALES_PRINT_FAILED'));
    }
    // Reached after success and failure alike, since the catch does not throw again.
    this.isPrinting.set(false);
  }
}
