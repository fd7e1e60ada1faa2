import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { AppCurrencyPipe } from '../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../core/formats/app-number.pipe';
import { TranslatePipe } from '../core/languages/translations';
import { PermissionService } from '../core/permissions/permission.service';
import { LineIconComponent } from '../shell/drawings/line-icon.component';
import { DateRangeComponent } from '../shell/widgets/date-range.component';
import { DayRange, PRESETS, Preset, isSameRange, presetRange, rangeLabel } from './day-range';
import { LatestAnswer } from './latest-answer';
import { ReportsSummary } from './report-records';
import { ReportsService } from './reports.service';
import { paymentTotalsOf, takenIn } from './room-totals';
import { DailyTabComponent } from './tabs/daily-tab.component';
import { ExpensesTabComponent } from './tabs/expenses-tab.component';
import { PaymentsTabComponent } from './tabs/payments-tab.component';
import { ProductsTabComponent } from './tabs/products-tab.component';
import { ReceiptsTabComponent } from './tabs/receipts-tab.component';

const TABS = [
  { key: 'daily', label: 'REPORTS.PAGE.TAB_DAILY', permission: 'gelirler' },
  { key: 'payments', label: 'REPORTS.PAGE.TAB_PAYMENTS', permission: 'gelirler' },
  { key: 'adisyonlar', label: 'REPORTS.PAGE.TAB_RECEIPTS', permission: 'rapor_kapanan_adisyonlar' },
  { key: 'urunler', label: 'REPORTS.PAGE.TAB_PRODUCTS', permission: 'gelirler' },
  { key: 'giderler', label: 'REPORTS.PAGE.TAB_EXPENSES', permission: 'giderler' },
] as const;

/** The figures of the business for a range of days. */
@Component({
  selector: 'app-reports',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    DailyTabComponent,
    DateRangeComponent,
    ExpensesTabComponent,
    LineIconComponent,
    PaymentsTabComponent,
    ProductsTabComponent,
    ReceiptsTabComponent,
    TranslatePipe,
  ],
  templateUrl: './reports.component.html',
  styleUrl: './reports.component.css',
})
export class ReportsComponent {
  private readonly reports = inject(ReportsService);
  private readonly permissions = inject(PermissionService);

  protected readonly range = signal<DayRange>(presetRange('today'));
  protected readonly summary = new LatestAnswer<ReportsSummary>();
  protected readonly selectedRooms = signal<ReadonlySet<string>>(new Set());
  protected readonly canViewRevenue = this.permissions.can$('gelirler');
  protected readonly tabs = computed(() => TABS.filter(({ permission }) => this.permissions.can(permission)));
  private readonly chosenTab = signal('');
  protected readonly activeTab = computed(
    () => (this.tabs().find(({ key }) => key === this.chosenTab()) ?? this.tabs()[0])?.key,
  );
  protected readonly label = computed(() => rangeLabel(this.range()));
  protected readonly calendar = computed(() => `${this.range().from}/${this.range().to}`);
  protected readonly revenue = computed(() => {
    const summary = this.summary.value();
    return summary ? takenIn(paymentTotalsOf(summary, this.selectedRooms())) : 0;
  });
  protected readonly presets = PRESETS;

  constructor() {
    void this.loadData();
  }

  /** The tabs follow the range: a new one, even with the same days, has them read again. */
  protected loadData(range = this.range()): Promise<void> {
    this.range.set({ ...range });
    return this.summary.ask(() => this.reports.fetchSummary(range));
  }

  protected choose(range: DayRange): void {
    this.selectedRooms.set(new Set());
    void this.loadData(range);
  }

  protected setPreset(preset: Preset): void {
    this.choose(presetRange(preset));
  }

  protected isPreset(preset: Preset): boolean {
    return isSameRange(presetRange(preset), this.range());
  }

  protected onCalendarChange(value: string): void {
    const [from, to] = value.split('/');
    if (from && to) this.choose({ from, to });
  }

  protected switchTab(key: string): void {
    this.chosenTab.set(key);
  }
}
