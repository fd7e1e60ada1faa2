import { Injectable, computed, inject } from '@angular/core';
import { BasketService } from '../basket/basket.service';
import { CheckDiscount } from '../basket/check-discount';
import { CheckTotals } from '../basket/check-totals';
import { OrderToasts } from '../basket/order-toasts';
import { isActive } from '../checks/adisyon-item';
import { Desk, byWhom } from '../checks/desk';
import { DiscountIntent, isInForce } from '../checks/discount';
import { CAMPUS_BALANCE } from '../checks/payment-methods';
import { isDemoId } from '../core/demo/demo-mode';
import { CurrencyStateService } from '../core/formats/currency-state.service';
import { PermissionService } from '../core/permissions/permission.service';
import { pauseFor } from '../core/requests/pause-for';
import { aboutMoney, silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { Dialogs } from '../shell/window/dialogs';
import { KuverModalComponent } from '../tables/covers/kuver-modal.component';
import { DeskActionsService } from '../tables/desks/desk-actions.service';
import { DeskLeavingService } from '../tables/desks/desk-leaving.service';
import { DeskLockService } from '../tables/desks/desk-lock.service';
import { PLATFORM_DESKS } from '../tables/desks/platform-desks';
import { TableService } from '../tables/desks/table.service';
import { AccountPayment } from './by-hand/account-payment';
import { KampoBalances } from './campus/kampo-balances';
import { KampoLeftovers } from './campus/kampo-leftovers';
import { KampoBalance } from './campus/kampo-records';
import { DeskPayments } from './books/desk-payments';
import { PaidDesks } from './stored-payments/paid-desks';
import { UnsettledSales } from './stored-payments/unsettled-sales';
import { OnlineCloseMethodModalComponent } from './online-close/online-close-method-modal.component';
import { OnlinePaymentOptionsService } from './methods/online-payment-options.service';
import { OrdersAfterDiscount } from './sale/orders-after-discount';
import { Payment, PaymentOutcome, RestOpen } from './payment';
import { PaymentMethodsService } from './methods/payment-methods.service';
import { CollectedShares } from './payment-modal/collected-shares';
import { PaymentModalComponent } from './payment-modal/payment-modal.component';
import { PAYMENT_ROADS, PaymentRoad } from './payment-roads';
import { MoneyInDoubt } from './sale/money-in-doubt';
import { PosPaying } from './sale/pos-paying';
import { SaleGuard, SalePermit, isInDoubt } from './sale/sale-guard';

/** From the tap that pays a desk to the free table. */
@Injectable({ providedIn: 'root' })
export class Checkout {
  private readonly roads = inject(PAYMENT_ROADS);
  private readonly account = inject(AccountPayment);
  private readonly payments = inject(DeskPayments);
  private readonly guard = inject(SaleGuard);
  private readonly inDoubt = inject(MoneyInDoubt);
  private readonly unsettled = inject(UnsettledSales);
  private readonly paidDesks = inject(PaidDesks);
  private readonly balances = inject(KampoBalances);
  private readonly leftovers = inject(KampoLeftovers);
  private readonly collected = inject(CollectedShares);
  private readonly storage = inject(TokenStorageService);
  private readonly options = inject(OnlinePaymentOptionsService);
  private readonly methods = inject(PaymentMethodsService);
  private readonly posPaying = inject(PosPaying);
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly totals = inject(CheckTotals);
  private readonly discount = inject(CheckDiscount);
  private readonly leaving = inject(DeskLeavingService);
  private readonly locks = inject(DeskLockService);
  private readonly deskActions = inject(DeskActionsService);
  private readonly laterOrders = inject(OrdersAfterDiscount);
  private readonly dialogs = inject(Dialogs);
  private readonly settings = inject(RestSettingsService);
  private readonly permissions = inject(PermissionService);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);
  private readonly platforms = inject(PLATFORM_DESKS);

  /** The open desk is being paid: no other payment begins, and its screen stays. */
  readonly isPaying = this.guard.saleBusy;

  /** How the open desk is closed when it holds the order of a platform. */
  readonly platformClosing = computed(() => {
    const desk = this.tables.selectedTable();
    return desk && this.options.closingOf(desk, this.totals.platformPaidPart());
  });

  /** One tap pays all that the open desk owes: `sum` is what the person has read. */
  async payByMethod(methodIndex: number, sum = this.totals.remainingTotal()): Promise<void> {
    const desk = this.tables.getSelectedTable();
    const pays = { [methodIndex]: sum };
    if (desk) await this.pay(desk, { from: 'quick', pays, sum, part: null, accountId: '' });
  }

  /** Guests of the open desk have given money here, and the payment window had to close. */
  hasCollected(): boolean {
    return this.permissions.can('masa_kapama') && this.collected.isWaiting(this.tables.getSelectedTable());
  }

  /** Asks what is paid and how: all of it, shares, single portions, any amount, or nothing now. */
  async openPaymentModal(balance?: KampoBalance): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (!desk || !this.mayTakeMoney(desk)) return;
    if (!this.methods.enabledPaymentMethods().length)
      return this.toasts.error('ORDERS_V2.ALERTS.NO_ACTIVE_PAYMENT_METHOD');
    if (!(await this.laterOrders.mayGoOn(desk))) return;
    // The check goes on changing while the window is open.
    const now = () => this.tables.getSelectedTable() ?? desk;
    let next: Payment | null = null;
    const pay = async (payment: Payment) => {
      if (this.roadFor(payment, now()).hasOwnWindow) {
        next = payment;
        return true;
      }
      return this.pay(now(), payment);
    };
    this.collected.windowOpened(desk._id);
    await this.posPaying.during(desk._id, () => this.dialogs.open(PaymentModalComponent, { pay, balance }));
    this.collected.windowClosed(desk._id);
    if (next) await this.pay(now(), next);
  }

  /** Another method than the one that the platform names. */
  async openOnlineCloseMethodModal(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    const closing = this.platformClosing();
    if (!desk || !closing || !this.mayTakeMoney(desk)) return;
    const amount = this.totals.remainingTotal();
    const index = await this.dialogs.open(OnlineCloseMethodModalComponent, {
      deskName: desk.name || '-',
      amount,
      platformPaidPart: this.totals.platformPaidPart(),
      closing,
    });
    if (index !== null) await this.payByMethod(index, amount);
  }

  /**
   * Answers whether the money is booked, as soon as that is known; the till goes where it goes next meanwhile. After a no
   * the person has been told why.
   */
  async pay(desk: Desk, payment: Payment, staff = this.storage.getStaffName()): Promise<boolean> {
    if (!this.mayTakeMoney(desk)) return false;
    if (isInDoubt(this.guard.phaseOf(desk._id))) {
      this.inDoubt.say(desk);
      return false;
    }
    if (!(await this.platforms.mayClose(desk))) return false;
    if (payment.accountId && !(await this.account.isApproved(payment))) return false;
    const visit = this.tables.visit();
    const complete = await this.countGuests(desk, payment);
    if (!complete) return false;
    // Support reads these lines when somebody asks where money has gone.
    const { from, pays, sum } = complete;
    console.info('[Odeme] ödeme isteği', desk._id, desk.name, from, pays, sum);
    const { promise: isPaid, resolve: tell } = Promise.withResolvers<boolean>();
    const take = async (permit: SalePermit) => {
      const outcome = await this.take(complete, permit, desk);
      if (typeof outcome === 'object') return outcome;
      tell(outcome !== 'kept');
      this.inDoubt.end(desk);
      if (this.guard.isBusy(desk._id)) this.guard.enterPhase(permit, 'leaving');
      await this.conclude(desk, outcome, visit);
      // Others may sit there by then.
      if (outcome === 'kept') void permit.late.promise.then(() => this.conclude(desk, 'part', visit));
      return outcome;
    };
    void this.guard
      .run(desk._id, take, staff)
      .then((outcome) => {
        console.info('[Odeme]', desk.name, outcome ?? 'zaten sürüyor, ikinci dokunuş yok sayıldı');
        if (outcome && typeof outcome === 'object') return this.payRest(desk, outcome);
        // Who has paid otherwise waits for no answer of a campus.
        if (outcome && outcome !== 'kept') this.leftovers.remind();
        return undefined;
      })
      .catch((error: unknown) => {
        console.error('A payment ended with a fault:', error);
        this.toasts.always.error('ERRORS.GENERIC');
      })
      .finally(() => tell(false));
    return isPaid;
  }

  /** A payment device may have taken the money for this desk before: whoever pays again would pay twice. */
  private async take(payment: Payment, permit: SalePermit, desk: Desk): Promise<PaymentOutcome | RestOpen> {
    const before = await this.unsettled.settle(permit, desk);
    if (before === 'unknown') return 'kept';
    if (before === 'booked') {
      const now = await this.tables.getTable(desk._id, aboutMoney).catch(() => undefined);
      if (now === undefined) return 'kept';
      if (!now?.adisyon.items.some(isActive)) return 'paid';
    }
    if (payment.balance && !this.balances.isWaiting(payment.balance)) {
      const amount = this.currency.format(this.totals.remainingTotal());
      this.toasts.always.warning('PAY_TOAST.SUM_CHANGED', { amount });
      return 'kept';
    }
    const roads = this.roads.filter((each) => each.takes(payment, desk));
    // What a campus has taken for this check comes first: its window asks for the rest.
    if (payment.discount && !roads[0].hasOwnWindow && !(await this.putOnCheck(payment.discount, desk)))
      return 'kept';
    for (const road of roads) {
      const outcome = await road.pay(payment, permit, desk);
      if (outcome) return outcome;
    }
    return 'kept';
  }

  /** It counts from the sum that the person has seen, and is nothing for the next guests of a table that others have closed. */
  private async putOnCheck(discount: DiscountIntent, desk: Desk): Promise<boolean> {
    if (isInForce(discount, this.discount.state())) return true;
    return !!(await this.payments.readAgain(desk)) && this.discount.applyDiscountIntent(discount);
  }

  private roadFor(payment: Payment, desk: Desk): PaymentRoad {
    return this.roads.find((each) => each.takes(payment, desk))!;
  }

  /** The campus has paid a part of the open desk. What it took from a balance is booked with the rest, or goes back. */
  private async payRest({ _id }: Desk, { balance }: RestOpen): Promise<void> {
    const { session } = this.storage;
    const desk = this.tables.getSelectedTable();
    if (desk?._id !== _id) {
      // Whoever pays the desk later goes on with it.
      if (balance) this.toasts.always.info('ORDERS_PAVO.KAMPO_YENI.BAKIYE_DEVAM');
      return;
    }
    if (balance && balance.tutar > this.totals.remainingTotal() - 0.005) {
      const { tutar: sum } = balance;
      const pays = { [CAMPUS_BALANCE.index]: sum };
      await this.pay(desk, { from: 'dialog', pays, sum, part: null, accountId: '', balance });
    } else await this.openPaymentModal(balance ?? undefined);
    // The sale ends with its answer.
    await pauseFor();
    const isOver = !this.guard.phaseOf(_id) && session === this.storage.session;
    if (balance && isOver) await this.balances.offerRefund(balance.kisi.request_id);
  }

  private async conclude(desk: Desk, outcome: PaymentOutcome, visit: number): Promise<void> {
    if (outcome === 'kept') return;
    if (outcome === 'paid') this.paidDesks.notePaid(desk._id);
    // While nobody knew whether the money was booked, somebody may have gone on working at the table.
    const isInUse =
      this.tables.getSelectedTable()?._id === desk._id &&
      (visit !== this.tables.visit() || this.basket.unsentItems().length > 0);
    if (outcome === 'paid' && !isInUse) return this.leaving.leave(desk, 'paid');
    const now = await this.tables.getTable(desk._id, silently).catch(() => null);
    // Others may have paid the other lines.
    if (now && !isInUse && !now.adisyon.items.some(isActive)) await this.leaving.leave(now, 'paid');
  }

  private mayTakeMoney({ _id }: Desk): boolean {
    const open = this.tables.getSelectedTable();
    if (isDemoId(_id)) this.toasts.info('THEME_EDITOR.DEMO_BLOCKED');
    else if (open?._id === _id && this.locks.isLost(open))
      this.toasts.always.error('TABLE_SKETCH.TOAST_TABLE_BUSY', byWhom(open));
    else if (this.permissions.can('masa_kapama')) return true;
    else this.toasts.error('COMMON.NO_PERMISSION');
    return false;
  }

  /** Asks who stays when some have paid. Whoever dismisses the question has not paid. */
  private async countGuests(desk: Desk, payment: Payment): Promise<Payment | null> {
    const { part } = payment;
    const { kuver, kuver_detay: kuverDetay } = desk.adisyon;
    if (!part || !kuver || !this.settings.shouldAskKuver()) return payment;
    const detayli = this.deskActions.kuverDetayli();
    const inputs = { deskName: desk.name, question: 'KUVER.WHO_STAYS', detayli, kuver, kuverDetay };
    const remaining = await this.dialogs.open(KuverModalComponent, inputs);
    return remaining && { ...payment, part: { ...part, remaining } };
  }
}
