import { Injectable, computed, inject, signal } from '@angular/core';
import { AuthRefreshService } from '../core/session/auth-refresh.service';
import { isTimeKnown } from '../core/session/server-clock';
import { DayRange, Preset, presetRange } from './day-range';
import { LatestAnswer } from './latest-answer';
import { ReportsSummary } from './report-records';
import { ReportsService } from './reports.service';

/** The days that are shown, and their sums. Belongs to the screen. */
@Injectable()
export class ReportFigures {
  private readonly reports = inject(ReportsService);
  private readonly renewal = inject(AuthRefreshService);
  private readonly chosen = signal<DayRange>(presetRange('today'));
  /** What was asked for last, if its days are not known yet. */
  private readonly undated = signal<Preset | null>(null);

  /** A new one, even with the same days, has every list read again. */
  readonly range = this.chosen.asReadonly();
  /** Which day is today, only the server knows: nothing is read of the days that are shown. */
  readonly isUndated = computed(() => this.undated() !== null);
  readonly summary = new LatestAnswer<ReportsSummary>();
  /** The ended day whose receipt is on its way to the printer: one at a time, also after the sums were read again. */
  readonly printingGunlukId = signal('');

  load(range: DayRange): Promise<void> {
    this.undated.set(null);
    this.chosen.set({ ...range });
    return this.summary.ask(this.read);
  }

  async loadPreset(preset: Preset): Promise<void> {
    if (this.isDayKnown()) return this.load(presetRange(preset));
    this.undated.set(preset);
    await this.summary.ask(() => this.renewal.learnTime().then(() => null));
    const isKnown = !this.summary.hasFailed() || this.isDayKnown();
    if (this.undated() === preset && isKnown) await this.load(presetRange(preset));
  }

  /** Reads the same once more. */
  again(): Promise<void> {
    const undated = this.undated();
    return undated ? this.loadPreset(undated) : this.load(this.range());
  }

  /** Something was corrected on this screen, and the sums with it. */
  corrected(): Promise<void> {
    return this.summary.again(this.read);
  }

  /** No token will tell the time in a session that can't be renewed: while it works, the time known here has to do. */
  private isDayKnown(): boolean {
    return isTimeKnown() || this.renewal.isSpent;
  }

  private readonly read = () => this.reports.fetchSummary(this.range());
}
