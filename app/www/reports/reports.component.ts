/*
 * Shows the sums and tabs of the reports for a range of days, as far as the rights of whoever is
 * signed in allow. The range and its summary live in ReportFigures, which is provided here along
 * with the receipts and expenses, so that the screen and its tabs share one state that ends with
 * the screen. Choosing a preset or calendar days goes to ReportFigures, and the sums, label and
 * calendar follow from its signals. The constructor starts with today.
 */
import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { AppNumberPipe } from '../core/formats/app-number.pipe';
import { TranslatePipe } from '../core/languages/translations';
import { PermissionService } from '../core/permissions/permission.service';
import { LineIconComponent } from '../shell/drawings/line-icon.component';
import { LayoutService } from '../shell/layout/layout.service';
import { DateRangeComponent } from '../shell/widgets/date-range.component';
import { Dialogs } from '../shell/window/dialogs';
import { ClosedReceipts } from './closed-receipts';
import { PRESETS, Preset, isSameRange, presetRange, rangeLabel } from './day-range';
import { Expenses } from './expenses';
import { LargeAmountComponent } from './large-amount.component';
import { ReportFigures } from './report-figures';
import { paymentTotalsOf, takenIn } from './room-totals';
import { DailyTabComponent } from './tabs/daily-tab.component';
import { ExpenseWindowComponent } from './tabs/expense-window.component';
import { ExpensesTabComponent } from './tabs/expenses-tab.component';
import { ListStateComponent } from './tabs/list-state.component';
import { PaymentsTabComponent } from './tabs/payments-tab.component';
import { ProductsTabComponent } from './tabs/products-tab.component';
import { ReceiptsTabComponent } from './tabs/receipts-tab.component';

/**
 * The order counts: the first tab that somebody may see is the one that opens. Three of them hang
 * on the same right, so they come and go together.
 */
const TABS = [
  { key: 'daily', label: 'REPORTS.PAGE.TAB_DAILY', permission: 'gelirler' },
  { key: 'payments', label: 'REPORTS.PAGE.TAB_PAYMENTS', permission: 'gelirler' },
  { key: 'adisyonlar', label: 'REPORTS.PAGE.TAB_RECEIPTS', permission: 'rapor_kapanan_adisyonlar' },
  { key: 'urunler', label: 'REPORTS.PAGE.TAB_PRODUCTS', permission: 'gelirler' },
  { key: 'giderler', label: 'REPORTS.PAGE.TAB_EXPENSES', permission: 'giderler' },
] as const;

/**
 * An empty set means that no room was picked out, and so counts all of them.
 */
const ALL_ROOMS: ReadonlySet<string> = new Set();

/** The figures of the business for a range of days. */
@Component({
  selector: 'app-reports',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppNumberPipe,
    DailyTabComponent,
    DateRangeComponent,
    ExpensesTabComponent,
    LargeAmountComponent,
    LineIconComponent,
    ListStateComponent,
    PaymentsTabComponent,
    ProductsTabComponent,
    ReceiptsTabComponent,
    TranslatePipe,
  ],
  providers: [ClosedReceipts, Expenses, ReportFigures],
  templateUrl: './reports.component.html',
  styleUrl: './reports.component.css',
})
export class ReportsComponent {
  private readonly permissions = inject(PermissionService);
  private readonly dialogs = inject(Dialogs);
  private readonly expenses = inject(Expenses);
  private readonly figures = inject(ReportFigures);
  protected readonly layout = inject(LayoutService);

  protected readonly range = this.figures.range;
  protected readonly isUndated = this.figures.isUndated;
  protected readonly summary = this.figures.summary;
  protected readonly selectedRooms = signal<ReadonlySet<string>>(new Set());
  protected readonly expandedDay = signal('');
  private readonly canViewRevenue = this.permissions.can$('gelirler');
  protected readonly tabs = computed(() => TABS.filter(({ permission }) => this.permissions.can(permission)));
  private readonly chosenTab = signal('');
  /**
   * Falls back to the first permitted tab while nothing is chosen, or when the chosen one is no
   * longer permitted. It is undefined for somebody with no right to any tab.
   */
  protected readonly activeTab = computed(
    () => (this.tabs().find(({ key }) => key === this.chosenTab()) ?? this.tabs()[0])?.key,
  );

  /** On the other tabs nobody sees that some were chosen. */
  private readonly shownRooms = computed(() =>
    this.activeTab() === 'payments' ? this.selectedRooms() : ALL_ROOMS,
  );
  /** Nobody has paid yet. Expenses come before the first guest. */
  protected readonly isEmpty = computed(
    () => !this.summary.isLoading() && this.summary.value()?.total_adisyon === 0,
  );
  protected readonly canViewExpenses = this.permissions.can$('giderler');

  /** The first one is the largest. */
  protected readonly sums = computed((): { label: string; money?: number; count?: number }[] => {
    // Figures of the days before would stand under the new ones for good.
    if (this.activeTab() === 'giderler') {
      // A failure takes the sums away only while there are no rows; with rows on the screen their
      // sums stay.
      const hasFailed = this.expenses.list.failure() && !this.expenses.rows().length;
      if (hasFailed || this.isUndated()) return [];
      const { total, count, daily, days } = this.expenses.stats();
      return [
        { label: 'REPORTS.PAGE.TOTAL_EXPENSE', money: total },
        { label: 'REPORTS.PAGE.EXPENSE_COUNT', count },
        { label: 'REPORTS.PAGE.AVG_DAILY', money: daily },
        { label: 'REPORTS.PAGE.DAY_COUNT', count: days },
      ];
    }
    // Their places are kept while they load, so that nothing moves when they come.
    const summary = this.summary.value() ?? undefined;
    // While the summary loads the entries are returned with their labels but without values. After
    // a failure, or without the right to see revenue, there are none.
    const isAwaited = !!summary || this.summary.isLoading();
    if (!isAwaited || this.summary.hasFailed() || !this.canViewRevenue()) return [];
    // Only the revenue follows the chosen rooms; the other three are for the whole business. The
    // average leaves out what went on accounts: 1200 from 8 checks gives 150. With no checks it
    // divides by 1, so that the result is 0 and not NaN.
    return [
      {
        label: 'REPORTS.PAGE.TOTAL_REVENUE',
        money: summary && takenIn(paymentTotalsOf(summary, this.shownRooms())),
      },
      { label: 'REPORTS.PAGE.TOTAL_RECEIPTS', count: summary?.total_adisyon },
      {
        label: 'REPORTS.PAGE.AVG_RECEIPT',
        money: summary && summary.grand_total_excl_cari / (summary.total_adisyon || 1),
      },
      { label: 'REPORTS.PAGE.DAY_COUNT', count: summary?.daily_breakdown.length },
    ];
  });

  protected readonly label = computed(() => rangeLabel(this.range()));
  /**
   * The same form that onCalendarChange takes apart, such as "2026-03-01/2026-03-20". Both have to
   * change together.
   */
  protected readonly calendar = computed(() => `${this.range().from}/${this.range().to}`);
  /** Where there is room it always is; elsewhere until a range was chosen. */
  protected readonly isCalendarOpen = linkedSignal({
    // The source is a new array at each run, so any change of the range or the viewport resets
    // what was opened or closed by hand. Since ReportFigures copies the range on each load,
    // choosing the same days again also closes the calendar on a small screen.
    source: () => [this.range(), this.layout.isMobileViewport()] as const,
    computation: ([, isMobile]) => !isMobile,
  });
  protected readonly presets = PRESETS;

  constructor() {
    void this.figures.loadPreset('today');
  }

  /**
   * Goes through `again` and not `load`, because a preset may still be waiting for its date;
   * reading `range` then would bring days nobody asked for.
   */
  protected loadData(): Promise<void> {
    return this.figures.again();
  }

  protected setPreset(preset: Preset): void {
    // The rooms are known by name from the summary of the old days. One that is missing in the new
    // days would still filter the revenue, so the choice starts afresh.
    this.selectedRooms.set(new Set());
    void this.figures.loadPreset(preset);
  }

  /**
   * Compares days, not which button was pressed. Days picked in the calendar can match a preset
   * too, and on the first of a month both today and the month so far do.
   */
  protected isPreset(preset: Preset): boolean {
    return isSameRange(presetRange(preset), this.range());
  }

  protected onCalendarChange(value: string): void {
    const [from, to] = value.split('/');
    // With one end missing, as in "2026-03-01/", the range shown stays as it is.
    if (!from || !to) return;
    this.selectedRooms.set(new Set());
    void this.figures.load({ from, to });
  }

  protected switchTab(key: string): void {
    // Takes any key unchecked, since activeTab ignores one that isn't among the permitted tabs.
    this.chosenTab.set(key);
  }

  protected async addExpense(): Promise<void> {
    const added = await this.dialogs.open(ExpenseWindowComponent, {});
    // Whoever could not be told whether it was saved looks for it in the list.
    await (added ? this.expenses.add(added) : this.expenses.list.again());
  }
}
