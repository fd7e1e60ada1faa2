import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { payableLines } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { PaymentEntry } from '../../checks/payments-record';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { ApiErrorTranslatorService } from '../../core/requests/api-error-translator.service';
import { Fate } from '../../core/requests/follow-write';
import { aboutMoney } from '../../core/requests/server-calls';
import { ToastOptions } from '../../core/toasts/toasts';
import { TableService } from '../../tables/desks/table.service';
import { BookingWitness } from './booking-witness';
import { namesOf } from './guests-meanwhile';
import { UnpaidNotices } from './unpaid-notices';

interface About {
  /** Whoever took the money may be at another table by now: then the message stays. */
  isLate: boolean;
  /** What is said where the server gives no reason. */
  failed: string;
  /** Those that were to be paid alone. */
  lines?: readonly string[];
}

/** Says why a payment does not stand in the books, once that is known. */
@Injectable({ providedIn: 'root' })
export class UnbookedPayments {
  private readonly tables = inject(TableService);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly unpaid = inject(UnpaidNotices);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  async tell(
    desk: Desk,
    end: Fate<unknown>,
    witness: BookingWitness,
    { isLate, failed, lines }: About,
  ): Promise<void> {
    const say = (text: string, options?: ToastOptions, params: Record<string, string> = {}) =>
      this.toasts.always.error(text, { desk: desk.name, ...params }, options);
    const sayUntilPaid = (text: string) =>
      isLate ? this.unpaid.say(desk, (options) => say(text, options), lines) : say(text);
    if (end.is === 'refused') return sayUntilPaid(this.errors.toMessage(end.refusal, failed));
    if (end.is === 'done') {
      const target = witness.movedTo();
      if (target) return say('PAY_TOAST.UNRECORDED_MOVED', { duration: Infinity }, { target });
      const name = witness.endedBy();
      const lasting = isLate ? { duration: Infinity } : undefined;
      return name ? say('PAY_TOAST.ENDED_BY', lasting, { name }) : say('PAY_TOAST.ENDED_WITHOUT', lasting);
    }
    const alike = witness.lookalikes();
    return alike.length ? this.tellAlike(desk, alike, lines) : sayUntilPaid('PAY_TOAST.NOT_ARRIVED');
  }

  /**
   * Two tills may take the same money for the same dishes, and one of the payments gets lost. Where nothing tells them apart,
   * the people who took them can.
   */
  private async tellAlike(
    desk: Desk,
    payments: readonly PaymentEntry[],
    lines?: readonly string[],
  ): Promise<void> {
    const now = await this.tables.getTable(desk._id, aboutMoney).catch(() => null);
    const open = now ? payableLines(now.adisyon).filter(({ amount }) => amount > 0) : [];
    const rest = open.length
      ? `${namesOf(open.map(({ line }) => line))} (${this.currency.format(now!.adisyon.remaining_total)})`
      : this.translations.text('PAY_TOAST.NOTHING_OPEN');
    const words = { desk: desk.name, payments: payments.map(this.describe).join('; '), rest };
    const show = (options: ToastOptions) =>
      this.toasts.always.warning('PAY_TOAST.LOOKS_ALIKE', words, options);
    this.unpaid.say(desk, show, lines);
  }

  private readonly describe = ({ total, methods, staff, by }: PaymentEntry): string =>
    [this.currency.format(total), methods.map(({ name }) => name).join(' + '), staff || by]
      .filter(Boolean)
      .join(' · ');
}
