import { Injectable, computed, inject, signal } from '@angular/core';
import { roundMoney } from '../core/formats/round-money';
import { PagedList } from '../shell/lists/paged-list';
import { DayRange } from './day-range';
import { PAGE, readByPages } from './read-by-pages';
import { takenFor } from './receipt-amount';
import { SaleCancelling } from './receipt/sale-cancelling';
import { ReportReceipt } from './report-receipt';
import { ReportsService } from './reports.service';

/** The closed checks of a range, the latest first. Belongs to the screen. */
@Injectable()
export class ClosedReceipts {
  private readonly reports = inject(ReportsService);
  private readonly cancelling = inject(SaleCancelling);
  private range: DayRange | null = null;

  /** Whose electronic document is on its way: one at a time, also while another tab is open. */
  readonly sendingId = signal('');

  readonly list = new PagedList<DayRange, ReportReceipt>(
    readByPages((range, page, limit) => this.reports.fetchReceipts(range, page, limit)),
    ({ gelir_id }) => gelir_id,
  );
  /** The server may hear later of a sale whose money a terminal has given back. */
  readonly rows = computed(() => {
    const cancelled = this.cancelling.cancelled();
    const rows = this.list.rows();
    if (!cancelled.size) return rows;
    return rows.map((row) => (cancelled.has(row.gelir_id) ? { ...row, pavo_canceled: true } : row));
  });
  /** As they are drawn. */
  readonly pages = computed(() =>
    Array.from({ length: Math.ceil(this.rows().length / PAGE) }, (_, i) =>
      this.rows().slice(i * PAGE, (i + 1) * PAGE),
    ),
  );
  readonly total = computed(() => roundMoney(this.rows().reduce((sum, row) => sum + takenFor(row), 0)));

  /** Whoever comes back from another tab finds the list as it was. */
  show(range: DayRange): void {
    if (range === this.range && this.rows().length) return;
    this.range = range;
    void this.list.ask(range);
  }
}
