/*
 * Shows the business days of a summary and lets the user open one day at a time and print its
 * closing again. The open day lives in a two-way model, so the parent can hold it, while the id of
 * the closing being printed is a signal owned by ReportFigures. The other methods derive what the
 * template needs from a day's closings.
 */
import { ChangeDetectionStrategy, Component, inject, input, model } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { getCurrentLocale } from '../../core/languages/current-locale';
import { TranslatePipe } from '../../core/languages/translations';
import { DayEnd } from '../../day-end/day-end';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ReportFigures } from '../report-figures';
import { DayClosing, DayEntry, ReportsSummary } from '../report-records';
import { PaymentChipsComponent } from './payment-chips.component';

/** Each business day with what came in, and on a tap how, and who ended it. */
@Component({
  selector: 'app-daily-tab',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppDatePipe,
    AppNumberPipe,
    LineIconComponent,
    PaymentChipsComponent,
    TranslatePipe,
  ],
  templateUrl: './daily-tab.component.html',
  styleUrls: ['./report-table.css', './daily-tab.component.css'],
})
export class DailyTabComponent {
  private readonly dayEnd = inject(DayEnd);

  readonly summary = input.required<ReportsSummary>();
  /** The one whose details are open; '' for none. */
  readonly expandedDay = model.required<string>();

  protected readonly printingGunlukId = inject(ReportFigures).printingGunlukId;
  protected readonly fullDate = { day: 'numeric', month: 'long', year: 'numeric' } as const;
  protected readonly weekday = { weekday: 'long' } as const;

  protected toggleDayDetail({ date }: DayEntry): void {
    // Tapping the open day closes it; tapping another replaces it, so two days are never open
    // together.
    this.expandedDay.update((open) => (open === date ? '' : date));
  }

  protected dateName(date: string, options: Intl.DateTimeFormatOptions): string {
    // The added time makes the date parse as local midnight. A bare "2024-03-05" would be read as
    // UTC and show as 4 March west of Greenwich. Text that gives no valid date is returned
    // unchanged.
    const time = new Date(`${date}T00:00`);
    return isNaN(time.getTime()) ? date : new Intl.DateTimeFormat(getCurrentLocale(), options).format(time);
  }

  protected handovers({ closings }: DayEntry): DayClosing[] {
    // A closing with an amount of 0 still counts when somebody is named for it.
    return closings.filter(({ kasadevri, kasadevri_by }) => kasadevri || kasadevri_by);
  }

  protected handedOver({ closings }: DayEntry): number {
    return closings.reduce((sum, { kasadevri }) => sum + kasadevri, 0);
  }

  protected async printGunsonu({ gunluk_id }: DayClosing): Promise<void> {
    // One print at a time: '' means none is running, and a closing without an id cannot be
    // printed.
    if (!gunluk_id || this.printingGunlukId()) return;
    this.printingGunlukId.set(gunluk_id);
    await this.dayEnd.reprint(gunluk_id);
    this.printingGunlukId.set('');
  }
}
