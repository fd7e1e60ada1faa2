import { Injectable, inject } from '@angular/core';
import { CheckDiscount } from '../../basket/check-discount';
import { isActive } from '../../checks/adisyon-item';
import { Desk } from '../../checks/desk';
import { CAMPUS_MEAL } from '../../checks/payment-methods';
import { roundMoney } from '../../core/formats/round-money';
import { recordOf } from '../../core/records/server-record';
import { Refusal, silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { OrderSending } from '../../sending/order-sending';
import { TableService } from '../../tables/desks/table.service';
import { BillPrinting } from '../bills/bill-printing';
import { BookingExtras, DeskPayments } from '../books/desk-payments';
import { PaysMap } from '../payment';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { KampoOperations } from './kampo-operations';
import { KampoCheck, KampoMealPayment, KampoRight } from './kampo-records';
import {
  KampoDeskSummary,
  isCovered,
  isSameAdisyon,
  kampoCheckOf,
  kampoRights,
  kampoSummary,
} from './kampo-summary';

/** What became of a right at the desk: it takes something off the check, pays a part of it, or all of it. */
export type KampoWritten = 'indirim' | 'parcali' | 'tam';

/** What the campus dialog may do with the desk that is being paid. Nothing of it fails. */
export interface KampoDialogHost {
  /** The desk as it is now, with everything sent; null when it cannot be paid. */
  sendAndRead(): Promise<KampoDeskSummary | null>;
  /** Both are for this check alone, and may be repeated: the server has each right once. */
  writeRight(right: KampoRight, check: Partial<KampoCheck>): Promise<KampoWritten | false>;
  payMeal(
    payment: KampoMealPayment,
    right: KampoRight,
    check: Partial<KampoCheck>,
  ): Promise<KampoWritten | false>;
  /** Closes a check of which the rights have left nothing to pay. */
  closeDesk(): Promise<boolean>;
}

/** The desk's side of the campus: writes rights on its check, and books meals as payments. */
@Injectable({ providedIn: 'root' })
export class KampoDeskHosts {
  private readonly guard = inject(SaleGuard);
  private readonly sending = inject(OrderSending);
  private readonly tables = inject(TableService);
  private readonly discount = inject(CheckDiscount);
  private readonly payments = inject(DeskPayments);
  private readonly bills = inject(BillPrinting);
  private readonly operations = inject(KampoOperations);
  private readonly settings = inject(RestSettingsService);

  of(permit: SalePermit, desk: Desk): KampoDialogHost {
    return {
      sendAndRead: () => {
        // After a payment of which nobody knew for a while people are at work here again.
        this.guard.enterPhase(permit, 'asking');
        return this.sendAndRead(desk);
      },
      writeRight: async (right, check) => {
        const now = await this.read(desk, check);
        return now ? this.writeRight(now, right) : false;
      },
      payMeal: async (payment, right, check) => {
        const now = await this.read(desk, check);
        return now ? this.payMeal(permit, now, payment, right) : false;
      },
      closeDesk: () => this.closeDesk(permit, desk),
    };
  }

  /** Sends what is new, and reads the desk right before anything is taken. */
  private async sendAndRead(desk: Desk): Promise<KampoDeskSummary | null> {
    if ((await this.sending.send(desk)) !== 'sent') return null;
    const now = await this.read(desk);
    return now && this.summaryOf(now);
  }

  private async writeRight(now: Desk, right: KampoRight): Promise<KampoWritten | false> {
    const { request_id, tutar } = right;
    const rights = kampoRights(now);
    if (rights.some((one) => one.request_id === request_id)) return 'indirim';
    // A part that was paid since has taken its share of the discount with it.
    const before = rights.length ? (now.adisyon.discount?.amount ?? 0) : 0;
    this.operations.change(request_id, { yaziliyor: Date.now() });
    const failure = await this.discount.spendMealRight(now, roundMoney(before + tutar), { right });
    if (failure instanceof Refusal) this.operations.change(request_id, { yaziliyor: undefined });
    return !failure && 'indirim';
  }

  private async payMeal(
    permit: SalePermit,
    now: Desk,
    { tutar, odeme_turu, esas, kisi_kaydi }: KampoMealPayment,
    { request_id, last_insert_id }: KampoRight,
  ): Promise<KampoWritten | false> {
    const pays = { [CAMPUS_MEAL.index]: tutar };
    const kisi = { ...recordOf(kisi_kaydi), request_id, ...(!!last_insert_id && { last_insert_id }) };
    const extras = { kampo_kisi: kisi, idempotency_key: request_id };
    // Somebody may have ordered since: a meal pays for no more than it is worth.
    const isWhole = odeme_turu === 'tam' && Math.abs(now.adisyon.remaining_total - tutar) < 0.005;
    if (isWhole) return (await this.payAll(permit, now, pays, extras)) && 'tam';
    if (!esas.key) return false;
    const part = { remaining: null, discount: null };
    if (!(await this.payments.payPartial(permit, now, pays, [esas.key], part, extras))) return false;
    const after = await this.read(now);
    return after && !after.adisyon.items.some(isActive) ? 'tam' : 'parcali';
  }

  private async closeDesk(permit: SalePermit, desk: Desk): Promise<boolean> {
    const now = await this.read(desk);
    if (!now) return false;
    const { rights, remaining } = this.summaryOf(now);
    return rights.length > 0 && isCovered(remaining) && this.payAll(permit, now, { [CAMPUS_MEAL.index]: 0 });
  }

  /** `now` is as it was read right before. */
  async payAll(permit: SalePermit, now: Desk, pays: PaysMap, extras?: BookingExtras): Promise<boolean> {
    const bill = this.bills.prepareClosingBill(now, await this.bills.paymentsBefore(now));
    const isPaid = await this.payments.payDesk(permit, now, pays, extras);
    this.bills.printPaid(bill, permit, isPaid);
    return isPaid;
  }

  private async read({ _id }: Desk, check: Partial<KampoCheck> = {}): Promise<Desk | null> {
    const now = await this.tables.getTable(_id, silently).catch(() => null);
    return now && check.adisyon_no && !isSameAdisyon(check, kampoCheckOf(now)) ? null : now;
  }

  private summaryOf(now: Desk): KampoDeskSummary {
    return kampoSummary(now, {
      isDirect: this.settings.isKampoDirectPaymentEnabled(),
      allowsBalanceCode: this.settings.isKampoBalanceCodeEnabled(),
    });
  }
}
