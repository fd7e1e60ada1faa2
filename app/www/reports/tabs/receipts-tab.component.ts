/*
 * Lists the closed receipts of the chosen days, loads more as the end comes near, and opens one of
 * them in a window. An effect hands each new range to `ClosedReceipts`, whose rows, pages and
 * total the template draws. Only the id of the open receipt is kept here, and the receipt itself
 * is looked up in the rows. Corrections made in the window are written into that same list, so the
 * row and the window change together.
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
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { NoAnswer, Refusal } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { NearEndDirective } from '../../shell/lists/near-end.directive';
import { ClosedReceipts } from '../closed-receipts';
import { PAGE } from '../read-by-pages';
import { ReceiptWindowComponent } from '../receipt/receipt-window.component';
import { ReportFigures } from '../report-figures';
import { PaysUpdate } from '../report-records';
import { ReportsService } from '../reports.service';
import { ListEndComponent } from './list-end.component';
import { ListStateComponent } from './list-state.component';
import { ReceiptPageComponent } from './receipt-page.component';

/** In the order of the cells in `receipt-row.component.html`. */
const COLUMNS: readonly { title: string; width: string; isNumber?: true }[] = [
  { title: 'REPORTS.PAGE.COL_RECEIPT', width: '5.75rem' },
  { title: 'REPORTS.PAGE.COL_TABLE_ROOM', width: 'minmax(4.5rem, 0.8fr)' },
  { title: 'REPORTS.PAGE.COL_OPEN_CLOSE', width: '12.25rem' },
  { title: 'REPORTS.PAGE.COL_DURATION', width: '4.25rem', isNumber: true },
  { title: 'REPORTS.PAGE.COL_AMOUNT', width: '7rem', isNumber: true },
  { title: 'REPORTS.PAGE.COL_PAYMENTS', width: 'minmax(7rem, 1.2fr)' },
];

/** The checks that were closed, the latest first. */
@Component({
  selector: 'app-receipts-tab',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    ListEndComponent,
    ListStateComponent,
    NearEndDirective,
    ReceiptPageComponent,
    ReceiptWindowComponent,
    TranslatePipe,
  ],
  template: `
    <div class="card table">
      @if (list.failure() && !receipts.rows().length) {
        <app-list-state failure="REPORTS.PAGE.RECEIPTS_LOAD_ERROR" (again)="list.ask(figures.range())" />
      } @else if (!receipts.rows().length) {
        <app-list-state
          [loading]="list.isLoading() ? 'REPORTS.PAGE.LOADING_RECEIPTS' : ''"
          empty="REPORTS.PAGE.NO_RECEIPTS"
        />
      } @else {
        <div class="head" aria-hidden="true">
          <span>#</span>
          @for (column of columns; track column) {
            <span [class.text-end]="column.isNumber">{{ column.title | translate }}</span>
          }
        </div>
        <div class="rows" (appNearEnd)="list.more()">
          @for (page of receipts.pages(); track $index) {
            <app-receipt-page [rows]="page" [before]="$index * pageSize" (opened)="openedId.set($event)" />
          }
          <app-list-end [list]="list" failure="REPORTS.PAGE.RECEIPTS_LOAD_ERROR" />
        </div>
        <div class="row foot">
          <span>{{ 'REPORTS.PAGE.RECEIPTS_LOADED' | translate: { count: receipts.rows().length } }}</span>
          <span class="figures text-end">{{ receipts.total() | appCurrency }}</span>
        </div>
      }
    </div>
    @if (opened(); as receipt) {
      <app-receipt-detail-modal
        [receipt]="receipt"
        [showEAdisyon]="sendsEAdisyon()"
        [isSendingEAdisyon]="sendingId() === receipt.gelir_id"
        (eAdisyon)="sendEAdisyon(receipt.gelir_id)"
        (paysUpdated)="correct(receipt.gelir_id, $event)"
        (closed)="openedId.set('')"
      />
    }
  `,
  styleUrls: ['./report-table.css', './receipts-tab.component.css'],
  host: { '[style.--columns]': 'widths' },
})
export class ReceiptsTabComponent {
  private readonly reports = inject(ReportsService);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly failures = inject(FailureToasts);
  private readonly translations = inject(Translations);
  protected readonly figures = inject(ReportFigures);
  protected readonly receipts = inject(ClosedReceipts);
  protected readonly list = this.receipts.list;
  /**
   * Turns the index of a page into the number of rows above it: with 50 to a page, the third page
   * would have 2 * 50 = 100 before it. This holds as long as every page but the last is full.
   */
  protected readonly pageSize = PAGE;

  /**
   * An empty text means that no window is open.
   */
  protected readonly openedId = signal('');
  /**
   * Found by id on each change of the rows, so the window gets the new object after a correction.
   * When the rows no longer hold the id, as after a change of range, this is undefined and the
   * window goes away.
   */
  protected readonly opened = computed(() =>
    this.receipts.rows().find(({ gelir_id }) => gelir_id === this.openedId()),
  );
  protected readonly sendsEAdisyon = this.settings.isTicariOneEnabled;
  /**
   * Belongs to `ClosedReceipts` and holds the id of the receipt being sent, or an empty text. The
   * template compares it with the open receipt, so only that one shows as being sent.
   */
  protected readonly sendingId = this.receipts.sendingId;
  protected readonly columns = COLUMNS;
  /** Each row begins with its number and ends with an arrow. */
  protected readonly widths = ['2.5rem', ...COLUMNS.map(({ width }) => width), '1.25rem'].join(' ');

  constructor() {
    // Only the range is meant to start a new list.
    effect(() => {
      const range = this.figures.range();
      // `show` runs untracked, since any signal it read would otherwise start the list again, for
      // example when more rows arrive.
      untracked(() => this.receipts.show(range));
    });
  }

  protected correct(gelirId: string, update: PaysUpdate): void {
    // Makes a new object instead of changing the old one, because the computed values of the row
    // notice only a new reference. The fields of `update` win over those of the row. Nothing is
    // sent to the server from here.
    this.list.update(gelirId, (row) => ({ ...row, ...update }));
  }

  protected async sendEAdisyon(gelirId: string): Promise<void> {
    // One sending at a time for the whole list: while one receipt is on its way, a call for
    // another is dropped as well.
    if (this.sendingId()) return;
    // Set before the request is awaited, so a second click already finds it.
    this.sendingId.set(gelirId);
    try {
      await this.reports.createTicariOneEAdisyon(gelirId);
      this.toasts.success(this.translations.text('REPORTS.PAGE.E_ADISYON_SENT'));
    } catch (error) {
      // Ticari1 says itself what it misses.
      if (error instanceof Refusal && error.message) this.toasts.error(error.message);
      else {
        // Whoever sends it again may file the sale twice.
        const what = error instanceof NoAnswer ? 'UNKNOWN' : 'FAILED';
        // `NoAnswer` leaves open whether the document was made, so it gets the text ending in
        // `UNKNOWN`. Everything else gets `FAILED`, including a `Refusal` that came without a
        // message.
        this.failures.explain(`REPORTS.PAGE.E_ADISYON_${what}`, error);
      }
    }
    // Both outcomes end here, as the catch throws nothing on, and the next receipt can be sent.
    this.sendingId.set('');
  }
}
