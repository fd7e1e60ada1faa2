import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../basket/order-toasts';
import { payableLines } from '../checks/check-totals';
import { Desk } from '../checks/desk';
import { PaymentEntry } from '../checks/payments-record';
import { formatAppCurrency } from '../core/formats/app-number';
import { CurrencyStateService } from '../core/formats/currency-state.service';
import { Translations } from '../core/languages/translations';
import { aboutMoney } from '../core/requests/server-calls';
import { TableService } from '../tables/desks/table.service';
import { namesOf } from './guests-meanwhile.service';

/**
 * Two tills may take the same money for the same lines, and one of the payments gets lost. Where nothing tells them apart, the
 * people who took them can.
 */
@Injectable({ providedIn: 'root' })
export class Lookalikes {
  private readonly tables = inject(TableService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService).currency;

  /** Says which payments may be the one in doubt, and what is still open. */
  async tell(desk: Desk, payments: readonly PaymentEntry[]): Promise<void> {
    const now = await this.tables.getTable(desk._id, aboutMoney).catch(() => null);
    const open = now ? payableLines(now.adisyon).filter(({ amount }) => amount > 0) : [];
    const rest = open.length
      ? `${namesOf(open.map(({ line }) => line))} (${this.money(now!.adisyon.remaining_total)})`
      : this.translations.text('PAY_TOAST.NOTHING_OPEN');
    const words = { desk: desk.name, payments: payments.map(this.describe).join('; '), rest };
    this.toasts.always.warning('PAY_TOAST.LOOKS_ALIKE', words, { duration: Infinity });
  }

  private readonly describe = ({ total, methods, staff, by }: PaymentEntry): string =>
    [this.money(total), methods.map(({ name }) => name).join(' + '), staff || by].filter(Boolean).join(' · ');

  private money(amount: number): string {
    return formatAppCurrency(amount, this.currency());
  }
}
