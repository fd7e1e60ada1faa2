import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../basket/order-toasts';
import { Desk } from '../checks/desk';
import { isDeskPaidOnline, isPlatformOrderDesk } from '../checks/platforms/platform-desk';
import { BillPrinting } from './bills/bill-printing.service';
import { DeskPayments } from './desk-payments.service';
import { Payment, PaymentOutcome } from './payment';
import type { PaymentRoad } from './payment-roads';
import { Sale } from './sale-guard.service';
import { SalePreparation } from './sale-preparation.service';

/** No money now: a customer of the house owes the check, and pays at the end of the month. */
@Injectable({ providedIn: 'root' })
export class AccountPayment implements PaymentRoad {
  private readonly preparation = inject(SalePreparation);
  private readonly payments = inject(DeskPayments);
  private readonly bills = inject(BillPrinting);
  private readonly toasts = inject(OrderToasts);

  takes({ accountId }: Payment): boolean {
    return !!accountId;
  }

  async pay(payment: Payment, sale: Sale, desk: Desk): Promise<PaymentOutcome> {
    // The account is charged with the whole check, and the guest has paid the platform for it.
    if (isPlatformOrderDesk(desk) && isDeskPaidOnline(desk)) {
      this.toasts.error('ORDERS_V2.ONLINE_CLOSE.NO_ACCOUNT');
      return 'kept';
    }
    const now = await this.preparation.prepare(desk, payment);
    if (!now) return 'kept';
    const bill = await this.bills.prepareClosingBill(now);
    if (!(await this.payments.payCari(sale, now, payment.accountId))) return 'kept';
    void this.bills.print(bill);
    return 'paid';
  }
}
