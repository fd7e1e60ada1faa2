import { Injectable, inject } from '@angular/core';
import { CheckDiscount } from '../../basket/check-discount.service';
import { isActive } from '../../checks/adisyon-item';
import { Desk } from '../../checks/desk';
import { CAMPUS_MEAL } from '../../checks/payment-methods';
import { roundMoney } from '../../core/formats/round-money';
import { recordOf } from '../../core/records/server-record';
import { Refusal, silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { OrderSending } from '../../sending/order-sending.service';
import { TableService } from '../../tables/desks/table.service';
import { BillPrinting } from '../bills/bill-printing.service';
import { BookingExtras, DeskPayments } from '../desk-payments.service';
import { PaysMap } from '../payment';
import { Sale, SaleGuard } from '../sale-guard.service';
import { KampoOperations } from './kampo-operations.service';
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
  ozet(): Promise<KampoDeskSummary | null>;
  /** Both are for this check alone, and may be repeated: the server has each right once. */
  masayaYaz(right: KampoRight, check: Partial<KampoCheck>): Promise<KampoWritten | false>;
  kapliOde(
    payment: KampoMealPayment,
    right: KampoRight,
    check: Partial<KampoCheck>,
  ): Promise<KampoWritten | false>;
  /** Closes a check of which the rights have left nothing to pay. */
  masayiKapat(): Promise<boolean>;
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

  of(sale: Sale, desk: Desk): KampoDialogHost {
    return {
      ozet: () => {
        // After a payment of which nobody knew for a while people are at work here again.
        this.guard.enterPhase(sale, 'asking');
        return this.ozet(desk);
      },
      masayaYaz: async (right, check) => {
        const now = await this.read(desk, check);
        return now ? this.masayaYaz(now, right) : false;
      },
      kapliOde: async (payment, right, check) => {
        const now = await this.read(desk, check);
        return now ? this.kapliOde(sale, now, payment, right) : false;
      },
      masayiKapat: () => this.masayiKapat(sale, desk),
    };
  }

  /** Sends what is new, and reads the desk right before anything is taken. */
  private async ozet(desk: Desk): Promise<KampoDeskSummary | null> {
    if ((await this.sending.send(desk)) !== 'sent') return null;
    const now = await this.read(desk);
    return now && this.summaryOf(now);
  }

  private async masayaYaz(now: Desk, right: KampoRight): Promise<KampoWritten | false> {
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

  private async kapliOde(
    sale: Sale,
    now: Desk,
    { tutar, odeme_turu, esas, kisi_kaydi }: KampoMealPayment,
    { request_id, last_insert_id }: KampoRight,
  ): Promise<KampoWritten | false> {
    const pays = { [CAMPUS_MEAL.index]: tutar };
    const kisi = { ...recordOf(kisi_kaydi), request_id, ...(!!last_insert_id && { last_insert_id }) };
    const extras = { kampo_kisi: kisi, idempotency_key: request_id };
    // Somebody may have ordered since: a meal pays for no more than it is worth.
    const isWhole = odeme_turu === 'tam' && Math.abs(now.adisyon.remaining_total - tutar) < 0.005;
    if (isWhole) return (await this.payAll(sale, now, pays, extras)) && 'tam';
    if (!esas.key) return false;
    const part = { remaining: null, discount: null };
    if (!(await this.payments.payPartial(sale, now, pays, [esas.key], part, extras))) return false;
    const after = await this.read(now);
    return after && !after.adisyon.items.some(isActive) ? 'tam' : 'parcali';
  }

  private async masayiKapat(sale: Sale, desk: Desk): Promise<boolean> {
    const now = await this.read(desk);
    if (!now) return false;
    const { haklar, kalan } = this.summaryOf(now);
    return haklar.length > 0 && isCovered(kalan) && this.payAll(sale, now, { [CAMPUS_MEAL.index]: 0 });
  }

  /** `now` is as it was read right before. */
  async payAll(sale: Sale, now: Desk, pays: PaysMap, extras?: BookingExtras): Promise<boolean> {
    const bill = this.bills.prepareClosingBill(now, await this.bills.paymentsBefore(now));
    const isPaid = await this.payments.payDesk(sale, now, pays, extras);
    if (isPaid) void this.bills.print(bill);
    return isPaid;
  }

  private async read({ _id }: Desk, check: Partial<KampoCheck> = {}): Promise<Desk | null> {
    const now = await this.tables.getTable(_id, silently).catch(() => null);
    return now && check.adisyon_no && !isSameAdisyon(check, kampoCheckOf(now)) ? null : now;
  }

  private summaryOf(now: Desk): KampoDeskSummary {
    return kampoSummary(now, {
      isDirect: this.settings.isKampoDirectPaymentEnabled(),
      bakiyeKodu: this.settings.isKampoBalanceCodeEnabled(),
    });
  }
}
