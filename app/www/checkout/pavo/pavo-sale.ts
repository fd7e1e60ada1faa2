/*
 * Decides whether a payment belongs on a Pavo terminal and carries it through. `pay` lets the
 * person pick a terminal, makes sure of the invoice, prepares the desk, and hands the sale to the
 * local or the link road. The phase is 'asking' while the person chooses and 'saving' afterwards.
 * The closing bill is prepared before the sale and printed when the payment is booked.
 */
import { Injectable, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { ON_ACCOUNT } from '../../checks/payment-methods';
import { isLocalPavoTerminal } from '../../core/settings/payment-terminals';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { BillPrinting } from '../bills/bill-printing';
import { hasItsReceipt, isCardless, isPaidByPhone, isTakenElsewhere } from '../methods/card-terminals';
import { ArmedInvoice } from '../invoice/armed-invoice';
import { Payment, PaymentOutcome, isLastPayment } from '../payment';
import type { PaymentRoad } from '../payment-roads';
import { PosPaying } from '../sale/pos-paying';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { SalePreparation } from '../sale/sale-preparation';
import { PaidDesks } from '../stored-payments/paid-desks';
import { PavoLinkSale } from './pavo-link-sale';
import { PavoLocalSale } from './pavo-local-sale';
import { PavoTerminalPicker } from './pavo-terminal-picker';

/** Money that a Pavo terminal takes, with the receipt that it prints. */
@Injectable({ providedIn: 'root' })
export class PavoSale implements PaymentRoad {
  private readonly picker = inject(PavoTerminalPicker);
  private readonly local = inject(PavoLocalSale);
  private readonly link = inject(PavoLinkSale);
  private readonly invoices = inject(ArmedInvoice);
  private readonly preparation = inject(SalePreparation);
  private readonly posPaying = inject(PosPaying);
  private readonly guard = inject(SaleGuard);
  private readonly bills = inject(BillPrinting);
  private readonly paidDesks = inject(PaidDesks);
  private readonly settings = inject(RestSettingsService);

  takes(payment: Payment, desk: Desk): boolean {
    if (!this.settings.isPavoEnabled() || payment.from === 'tile') return false;
    if (isTakenElsewhere(desk)) return false;
    // Payments on a customer's account are decided by this setting alone; the checks for phone and
    // receipt below are not reached.
    if (payment.accountId) return this.settings.shouldRouteCariPaymentToPavo();
    if (isPaidByPhone(payment, desk) || hasItsReceipt(payment, desk)) return false;
    // A quick payment is taken even if it has no card part.
    return payment.from === 'quick' || !isCardless(payment);
  }

  async pay(asked: Payment, permit: SalePermit, desk: Desk): Promise<PaymentOutcome | null> {
    const { accountId, part, sum } = asked;
    // What a customer owes is a payment too.
    const payment = accountId ? { ...asked, pays: { [ON_ACCOUNT.index]: sum } } : asked;
    this.guard.enterPhase(permit, 'asking');
    const terminal = await this.picker.open({ partialOnly: !!part, pays: payment.pays, desk });
    // Undefined gives the payment back with null, so this road has no outcome for it. Another
    // empty choice ends below as 'kept'.
    if (terminal === undefined) {
      this.guard.enterPhase(permit, 'saving');
      return null;
    }
    if (!terminal || !(await this.invoices.ensureInvoiceForFaturaLimit(sum, { accountId }))) return 'kept';
    const invoice = this.invoices.pendingInvoice();
    this.guard.enterPhase(permit, 'saving');
    return this.posPaying.during(desk._id, async () => {
      const ready = await this.preparation.prepareForDevice(desk, payment, { untilPaid: !accountId });
      if (!ready) return 'kept';
      // Use `now` from here on, as preparing may have brought a newer state than `desk`.
      const { now, paidBefore } = ready;
      // It was printed since the desk was read here.
      if (hasItsReceipt(payment, now)) return null;
      // Prepared before the sale, while the desk still shows what is to be paid; earlier payments
      // of a desk that stays open get no bill.
      const bill = isLastPayment(payment, now) ? this.bills.prepareClosingBill(now, paidBefore) : null;
      const road = isLocalPavoTerminal(terminal) ? this.local : this.link;
      const outcome = await road.pay(payment, permit, now, { terminal, invoice });
      const print = () => void this.bills.print(bill);
      // A kept payment may still be booked later, so its bill waits for that.
      if (outcome === 'kept') this.paidDesks.printOnceBooked(now._id, print);
      else print();
      return outcome;
    });
  }
}
