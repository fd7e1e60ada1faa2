import { Injectable, inject, signal } from '@angular/core';
import { DayRange, presetRange } from './day-range';
import { LatestAnswer } from './latest-answer';
import { ReportsSummary } from './report-records';
import { ReportsService } from './reports.service';

/** The days that are shown, and their sums. Belongs to the screen. */
@Injectable()
export class ReportFigures {
  private readonly reports = inject(ReportsService);
  private readonly chosen = signal<DayRange>(presetRange('today'));

  /** A new one, even with the same days, has every list read again. */
  readonly range = this.chosen.asReadonly();
  readonly summary = new LatestAnswer<ReportsSummary>();
  /** The ended day whose receipt is on its way to the printer: one at a time, also after the sums were read again. */
  readonly printingGunlukId = signal('');

  load(range: DayRange): Promise<void> {
    this.chosen.set({ ...range });
    return this.summary.ask(this.read);
  }

  /** Something was corrected on this screen, and the sums with it. */
  corrected(): Promise<void> {
    return this.summary.again(this.read);
  }

  private readonly read = () => this.reports.fetchSummary(this.range());
}
