/*
 * Derives the payment figures from the summary and the set of chosen rooms. Both are signals, so a
 * toggled room or a new summary recomputes the rooms, their totals and the sum taken without
 * further calls.
 */
import { ChangeDetectionStrategy, Component, computed, input, model } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { Digits, formatAppPercent } from '../../core/formats/app-number';
import { TranslatePipe } from '../../core/languages/translations';
import { PaymentNamePipe } from '../payment-name.pipe';
import { ReportsSummary } from '../report-records';
import { paymentTotalsOf, takenIn } from '../room-totals';

/** How guests have paid, room by room and in all. */
@Component({
  selector: 'app-payments-tab',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, PaymentNamePipe, TranslatePipe],
  templateUrl: './payments-tab.component.html',
  styleUrls: ['./payment-colours.css', './payments-tab.component.css'],
})
export class PaymentsTabComponent {
  readonly summary = input.required<ReportsSummary>();
  /** None means all. */
  readonly selectedRooms = model.required<ReadonlySet<string>>();

  protected readonly allRooms = computed(() => this.summary().room_breakdown.map((room) => room.room_name));
  /**
   * An empty choice lets every room through, in step with `paymentTotalsOf`, which then takes the
   * server's own totals.
   */
  protected readonly rooms = computed(() =>
    this.summary().room_breakdown.filter(
      ({ room_name }) => !this.selectedRooms().size || this.selectedRooms().has(room_name),
    ),
  );
  protected readonly totals = computed(() => paymentTotalsOf(this.summary(), this.selectedRooms()));
  protected readonly taken = computed(() => takenIn(this.totals()));

  protected selectAllRooms(): void {
    this.selectedRooms.set(new Set());
  }

  protected toggleRoom(name: string): void {
    // Works on a copy: a signal compares by identity, so changing the same set would notify
    // nobody.
    const rooms = new Set(this.selectedRooms());
    // `delete` returns false when the name wasn't in the set, and then it is added.
    if (!rooms.delete(name)) rooms.add(name);
    this.selectedRooms.set(rooms);
  }

  protected share(part: number, whole: number, digits: Digits = '1.0-0'): string {
    // 30 of 120 gives 25; a whole of 0 gives 0 instead of a division by zero.
    return formatAppPercent(whole > 0 ? (100 * part) / whole : 0, digits);
  }
}
