/*
 * Books a whole check to a customer's account instead of taking money. The road applies when the
 * payment names an account; isApproved gets a manager's consent where the business asks for it,
 * and pay then prepares the sale, readies the bill, books the debt and hands the bill to printing.
 * Whatever stops it on the way gives 'kept', and only a successful booking gives 'paid'.
 */
import { Injectable, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { customerName } from '../../customer-book/customer';
import { CustomerService } from '../../customer-book/customer.service';
import { formatReceiptMoney } from '../../devices/printing';
import { approvalItems } from '../../discounts/approval-draft';
import { ManagerApproval } from '../../discounts/manager-approval';
import { BillPrinting } from '../bills/bill-printing';
import { DeskPayments } from '../books/desk-payments';
import { isPlatformsMoney } from '../methods/card-terminals';
import { Payment, PaymentOutcome } from '../payment';
import type { PaymentRoad } from '../payment-roads';
import { SalePermit } from '../sale/sale-guard';
import { SalePreparation } from '../sale/sale-preparation';

/** No money now: a customer of the house owes the check, and pays at the end of the month. */
@Injectable({ providedIn: 'root' })
export class AccountPayment implements PaymentRoad {
  private readonly preparation = inject(SalePreparation);
  private readonly payments = inject(DeskPayments);
  private readonly bills = inject(BillPrinting);
  private readonly approval = inject(ManagerApproval);
  private readonly customers = inject(CustomerService);
  private readonly basket = inject(BasketService);
  private readonly translations = inject(Translations);
  private readonly toasts = inject(OrderToasts);

  /** Where the business wants that, a manager says yes before a customer owes the check. */
  async isApproved({ accountId, sum }: Payment): Promise<boolean> {
    if (!this.approval.isNeeded('cari')) return true;
    // A failed lookup does not stop the request: the manager is then asked with '-' as the name.
    const customer = await this.customers.fetchSingleCustomer(accountId).catch(() => null);
    const name = customer ? customerName(customer) : '-';
    const words = { name, amount: formatReceiptMoney(sum) };
    return this.approval.ask({
      type: 'cari',
      items: approvalItems(this.basket.basketItems()),
      isWholeCheck: true,
      reason: this.translations.text('ORDERS_V2.ALERTS.CARI_APPROVAL_REASON', words),
      customerName: name,
    });
  }

  takes({ accountId }: Payment): boolean {
    // An empty or missing id gives false. The method pay hands the id on without a check of its
    // own, so this has to hold first.
    return !!accountId;
  }

  async pay(payment: Payment, permit: SalePermit, desk: Desk): Promise<PaymentOutcome> {
    // The account is charged with the whole check, and the guest has paid the platform for it.
    if (isPlatformsMoney(desk)) {
      this.toasts.error('ORDERS_V2.ONLINE_CLOSE.NO_ACCOUNT');
      return 'kept';
    }
    // Started but not awaited: the preparation gets the promise itself, and the result is needed
    // only for the bill.
    const before = this.bills.paymentsBefore(desk);
    // From here on the prepared desk counts, not the one passed in. With null nothing is billed or
    // booked.
    const now = await this.preparation.prepare(desk, payment, { questions: before });
    if (!now) return 'kept';
    // Made ready before the booking, from the same desk that is booked next.
    const bill = this.bills.prepareClosingBill(now, await before);
    const isBooked = await this.payments.payCari(permit, now, payment.accountId);
    // Called after a failed booking too; isBooked tells the printing which case it is.
    this.bills.printPaid(bill, permit, isBooked);
    return isBooked ? 'paid' : 'kept';
  }
}
