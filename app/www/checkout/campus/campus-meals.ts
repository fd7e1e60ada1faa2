/*
 * Takes campus meals for a desk through one of two windows. The newer one, KampoDialog, reports
 * its own end; the older one, KampoScan, calls back into this class to verify a code and then to
 * book what it is worth. A desk with something taken but not booked is claimed for other payment
 * methods too, so that these do not close the check without it. In the older way the desk is read
 * anew before each decision, because another till may have changed it in the meantime.
 */
import { Injectable, Injector, inject, runInInjectionContext } from '@angular/core';
import { CheckDiscount } from '../../basket/check-discount';
import { OrderToasts } from '../../basket/order-toasts';
import { isActive } from '../../checks/adisyon-item';
import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { isKampoDiscountReason, savedDiscount } from '../../checks/discount';
import { CAMPUS_MEAL } from '../../checks/payment-methods';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { roundMoney } from '../../core/formats/round-money';
import { Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { Payment, PaymentOutcome, RestOpen } from '../payment';
import type { PaymentRoad } from '../payment-roads';
import { PosPaying } from '../sale/pos-paying';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { SalePreparation } from '../sale/sale-preparation';
import { KampoDeskHosts } from './kampo-desk-host';
import { KampoDialog } from './kampo-dialog';
import { KampoIndirimModalComponent } from './kampo-indirim-modal.component';
import { KampoOperations } from './kampo-operations';
import { KampoPaymentService, KampoVerifyResult } from './kampo-payment.service';
import { KampoPendingOperation } from './kampo-records';
import { KampoScan, Verified } from './kampo-scan';
import { KampoScanPanelComponent } from './kampo-scan-panel.component';
import { isOfEarlierCheck, kampoCheckOf, kampoRights, resolveKampoKap } from './kampo-summary';
import { KampoService } from './kampo.service';

/**
 * Tries in all, the first included, so there are at most two pauses between them.
 */
const WRITES = 3;
const WRITE_PAUSE_MS = 2_000;

/** Meals that a campus pays for its people. */
@Injectable({ providedIn: 'root' })
export class CampusMeals implements PaymentRoad {
  private readonly injector = inject(Injector);
  private readonly hosts = inject(KampoDeskHosts);
  private readonly operations = inject(KampoOperations);
  private readonly kampo = inject(KampoService);
  private readonly older = inject(KampoPaymentService);
  private readonly discount = inject(CheckDiscount);
  private readonly tables = inject(TableService);
  private readonly preparation = inject(SalePreparation);
  private readonly posPaying = inject(PosPaying);
  private readonly guard = inject(SaleGuard);
  private readonly dialogs = inject(Dialogs);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  readonly hasOwnWindow = true;

  /** Also any other payment of a check for which the campus has taken something that nobody has booked yet. */
  takes({ pays, balance }: Payment, desk: Desk): boolean {
    // The campus method must stand alone: { 58: 100 } counts, { 58: 60, 0: 40 } does not, unless
    // something is unbooked. A payment with a balance of its own is left out of that second test,
    // or its still unbooked operation would claim it.
    const isCampus = Object.keys(pays).length === 1 && CAMPUS_MEAL.index in pays;
    return isCampus || (!balance && !!this.unbooked(desk));
  }

  async pay({ from, sum }: Payment, permit: SalePermit, desk: Desk): Promise<PaymentOutcome | RestOpen> {
    const left = this.unbooked(desk);
    if (from === 'tile' && left) {
      // The rest can only be asked for where the check is open.
      const key = left.mod === 'bakiye' ? 'BAKIYE_DEVAM' : 'YAZILAMADI';
      this.toasts.always.warning(`ORDERS_PAVO.KAMPO_YENI.${key}`);
      return 'kept';
    }
    if (await this.guard.isElsewhere(desk._id)) {
      this.toasts.always.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
      return 'kept';
    }
    this.guard.enterPhase(permit, 'asking');
    // Wider than `unbooked`: here an operation counts even when its money is going back. It keeps
    // the desk in the newer dialog although the setting is off, since scanOnce looks at neither
    // operations nor rights.
    const hasOperation = this.operations.all().some(({ desk_id }) => desk_id === desk._id);
    const isNew = this.settings.isKampoNewSystemEnabled() || hasOperation || kampoRights(desk).length > 0;
    return this.posPaying.during(desk._id, async () => {
      if (!(await this.preparation.mayTakeBesidePhones(desk))) return 'kept';
      return isNew ? this.openDialog(permit, desk) : this.scanOnce(permit, desk, sum);
    });
  }

  /** The campus has taken it for this very check. Money that goes back pays for nothing, whenever it arrives there. */
  private unbooked(desk: Desk): KampoPendingOperation | undefined {
    // A desk id outlives its guests, so an operation must also belong to the check that is open
    // now, or the next guests would be held up by it.
    const check = kampoCheckOf(desk);
    return this.operations
      .all()
      .find(
        (one) =>
          one.desk_id === desk._id && !!one.odeme && !one.iade_bekliyor && !isOfEarlierCheck(one, check),
      );
  }

  private async openDialog(permit: SalePermit, desk: Desk): Promise<PaymentOutcome | RestOpen> {
    // The dialog is made with `new`, so whatever it injects while being built needs this context.
    // Its outcome comes from `end`, not from what `open` returns.
    const dialog = runInInjectionContext(this.injector, () => new KampoDialog(this.hosts.of(permit, desk)));
    await this.dialogs.open(KampoIndirimModalComponent, { dialog });
    return dialog.end();
  }

  /** A campus that takes the right as soon as it sees the code. */
  private async scanOnce(permit: SalePermit, desk: Desk, amount: number): Promise<PaymentOutcome> {
    // The order goes out before the check is read, so that the discount is looked for on a check
    // that has these lines. If the read fails, the desk at hand is judged instead.
    if (!(await this.preparation.sendOrder(desk))) return 'kept';
    const obstacle = otherDiscountOn((await this.read(desk)) ?? desk);
    if (obstacle) {
      this.toasts.always.warning(obstacle);
      return 'kept';
    }
    const scan = runInInjectionContext(
      this.injector,
      () =>
        new KampoScan({
          amount,
          // The two steps of one scan: `verify` may use the right up, so `apply` has to bring
          // exactly that result onto the check.
          verify: (code) => this.verify(code, desk),
          apply: (verified) => this.apply(verified, permit, desk),
        }),
    );
    await this.dialogs.open(KampoScanPanelComponent, { scan });
    return scan.end();
  }

  private async verify(code: string, desk: Desk): Promise<KampoVerifyResult> {
    const now = (await this.read(desk)) ?? desk;
    // Another till may have given one while the guest was looking for the phone.
    const message = otherDiscountOn(now);
    // Answered before the campus is asked, so no right is used up. The reason is 'duplicate' for
    // either kind of discount; the message tells them apart.
    if (message) return { ok: false, reason: 'duplicate', title: '', message, fullName: '' };
    const lines = now.adisyon.items.filter(isActive);
    // The first line that has a count decides: null, 3, 2 gives 3. Only null is skipped, so a 0
    // would be taken too.
    const kap = lines.map(resolveKampoKap).find((count) => count !== null) ?? null;
    const about = {
      _id: this.storage.getRestId(),
      name: desk.name.trim(),
      rest_name: textOf(this.storage.getRest()?.name),
      personel: this.kampo.staffName(),
      items: lines.map(({ name, count, price }) => ({ name: name || 'Ürün', count, price })),
      order_number: desk._id,
    };
    return this.older.verify(code, about, this.settings.isKampoDirectPaymentEnabled() ? kap : null);
  }

  /** The right is gone already: the desk gets it, also when the first try fails. */
  private async apply(verified: Verified, permit: SalePermit, desk: Desk): Promise<PaymentOutcome | null> {
    // A failed read uses up a try just like a failed booking. Null comes back only after the last
    // one.
    for (let attempt = 0; attempt < WRITES; attempt++) {
      if (attempt) await pauseFor(WRITE_PAUSE_MS);
      // No falling back on the older desk here: the amount owed decides between closing the table
      // and a discount, so it must be fresh.
      const now = await this.read(desk);
      const outcome = now && (await this.book(verified, permit, now, attempt > 0));
      if (!outcome) continue;
      this.sayDone(verified, outcome);
      return outcome;
    }
    return null;
  }

  private async book(
    { discountAmount, discountReason: reason }: Verified,
    permit: SalePermit,
    now: Desk,
    isRepeated: boolean,
  ): Promise<PaymentOutcome | null> {
    const { remaining_total: owed } = now.adisyon;
    // When an earlier try has reached the check after all, the right does not pay the rest as well.
    const isOnCheck = isRepeated && textOf(now.adisyon.discount?.['why']) === reason;
    // Say 80 came off a check of 100 and the answer got lost: the second try finds 20 owed, which
    // 80 would cover, and the table would be closed as paid. Finding its own reason on the check
    // rules that out.
    const isDirect = this.settings.isKampoDirectPaymentEnabled() && !isOnCheck;
    // Half a cent of tolerance for rounding: with 70 owed, 69.996 covers it and 69.99 does not.
    // Only what is owed gets booked, so a right of 80 books 70.
    if (isDirect && owed > 0 && discountAmount > owed - 0.005)
      return (await this.hosts.payAll(permit, now, { [CAMPUS_MEAL.index]: owed })) ? 'paid' : null;
    // Capped by the basket and not by what is owed, so a repeat writes the same 80 again and not
    // the 20 that are left. A truthy answer from spendMealRight counts as a failed try.
    const amount = roundMoney(Math.min(discountAmount, checkTotals(now.adisyon).basketTotal));
    if (!amount || (await this.discount.spendMealRight(now, amount, { reason }))) return null;
    // The result is dropped, and a failed read turns into null, so it cannot make a written
    // discount look like a failure.
    await this.read(now);
    // The check has become smaller but is still open, so for the checkout nothing is paid yet.
    return 'kept';
  }

  private sayDone({ fullName, discountAmount }: Verified, outcome: PaymentOutcome): void {
    const text = (key: string) => this.translations.text(`ORDERS_PAVO.KAMPO.${key}`);
    const amount = this.currency.format(discountAmount);
    const what = outcome === 'paid' ? text('PAYMENT_APPLIED') : `${text('DISCOUNT_APPLIED')}: ${amount}`;
    this.toasts.always.success(`${fullName || text('VERIFIED')} — ${what}`);
  }

  private read({ _id }: Desk): Promise<Desk | null> {
    // Failure becomes null, and the callers decide: `verify` goes on with the desk it has, `apply`
    // tries again.
    return this.tables.getTable(_id, silently).catch(() => null);
  }
}

/** Why no right goes onto the check: it would take the place of the discount that is there. '' when nothing is. */
function otherDiscountOn({ adisyon }: Desk): string {
  // Asked first, because a campus discount is a discount as well and would otherwise get the
  // general message. A saved value of 0 counts as none.
  if (isKampoDiscountReason(textOf(adisyon.discount?.['why']))) return 'ORDERS_PAVO.KAMPO.ALREADY_APPLIED';
  return savedDiscount(adisyon).value ? 'ORDERS_PAVO.KAMPO_YENI.DIGER_ISKONTO' : '';
}
