import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { payableLines } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { PaymentEntry } from '../../checks/payments-record';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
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
    if (end.is === 'refused') {
      const reason = this.errors.toMessage(end.refusal, failed);
      if (!isLate) return say(reason);
      // By then another table may be open, and the server names none.
      const show = (options: ToastOptions) =>
        say(reason, { ...options, description: options.description ?? desk.name });
      return this.unpaid.say(desk, show, lines);
    }
    if (end.is === 'done') {
      const lasting = isLate || witness.movedTo() ? { duration: Infinity } : {};
      return this.toasts.always.error(...endWords(desk, witness), { id: endToast(desk), ...lasting });
    }
    const alike = witness.lookalikes();
    return alike.length ? this.tellAlike(desk, alike, lines) : sayUntilPaid('PAY_TOAST.NOT_ARRIVED');
  }

  /** The server has taken the payment after all, for the check whose end people have read about. */
  takeBack(desk: Desk): void {
    this.toasts.dismiss(endToast(desk));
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

/** The table's next guests have a message of their own. */
const endToast = ({ _id, adisyon }: Desk): string => `ended-${_id}-${textOf(adisyon['number'])}`;

/** Why a payment did not meet the check that it was for. */
function endWords({ name: desk }: Desk, witness: BookingWitness): [string, Record<string, string>] {
  const target = witness.movedTo();
  if (target) return ['PAY_TOAST.UNRECORDED_MOVED', { desk, target }];
  const name = witness.endedBy();
  return name ? ['PAY_TOAST.ENDED_BY', { desk, name }] : ['PAY_TOAST.ENDED_WITHOUT', { desk }];
}
