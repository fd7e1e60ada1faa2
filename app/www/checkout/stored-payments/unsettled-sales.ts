import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { checkIdentity } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { textOf } from '../../core/records/server-record';
import { MoneyInDoubt } from '../sale/money-in-doubt';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { SaleQuestions } from '../sale/sale-questions';
import { StoredPayment, DeviceWord, isOfDevice, isOverSale } from './stored-payment';
import { PaymentNotices } from './payment-notices';
import { DeviceToast, DeviceToasts } from './device-toast';
import { findOut } from './find-out';
import { PaymentProgress } from './payment-progress';
import { paymentShelf } from './payment-shelf';
import { PendingPayments } from './pending-payments';

/** While a person waits for the answer. */
const QUICK_MS = 8_000;

const EARLIER_SALE_TAKEN = 'ORDERS_V2.CREATE_PAGE_HC.EARLIER_SALE_TAKEN';

/** Whether a desk may be paid again. */
type Settled =
  /** The earlier payment stands in the books now, and the desk has to be read again. */
  | 'booked'
  | 'free'
  /** The person would rather wait, or has to. */
  | 'unknown';

/** Settles what is open of earlier payments of a desk while somebody waits to take a new one. */
@Injectable({ providedIn: 'root' })
export class UnsettledSales {
  private readonly pending = inject(PendingPayments);
  private readonly store = paymentShelf();
  private readonly progress = inject(PaymentProgress);
  private readonly inDoubt = inject(MoneyInDoubt);
  private readonly guard = inject(SaleGuard);
  private readonly questions = inject(SaleQuestions);
  private readonly notices = inject(PaymentNotices);
  private readonly deviceToasts = inject(DeviceToasts);
  private readonly toasts = inject(OrderToasts);

  /** Before a new payment of a desk: what became of an earlier one? */
  async settle(permit: SalePermit, desk: Desk): Promise<Settled> {
    for (const sale of this.pending.elsewhere(desk._id)) {
      const isTold = sale.state.money === 'told';
      if (!isTold) this.toasts.always.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
      const question = sale.confirmPayload && EARLIER_SALE_TAKEN;
      if (!isTold || !(await this.shallGoOn(permit, sale, question))) return 'unknown';
    }
    let hasBooked = false;
    for (const sale of this.pending.unsettled(desk._id, checkIdentity(desk))) {
      // Its guests have come with it, and somebody is at work on it where they sat before.
      const hasJustCome = sale.deskId !== desk._id;
      if (this.pending.isActive(sale.orderNo) || (hasJustCome && this.guard.phaseOf(sale.deskId))) {
        this.toasts.always.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
        return 'unknown';
      }
      this.pending.markActive(sale.orderNo);
      const end = await this.settleOne(permit, sale, desk).finally(() =>
        this.pending.markInactive(sale.orderNo),
      );
      if (end === 'unknown') return end;
      hasBooked ||= end === 'booked';
    }
    return hasBooked ? 'booked' : 'free';
  }

  private async settleOne(permit: SalePermit, sale: StoredPayment, desk: Desk): Promise<Settled> {
    if (!isOfDevice(sale)) {
      this.inDoubt.say(desk);
      return 'unknown';
    }
    const { orderNo, deskName, payAmount: amount } = sale;
    const toast = this.deviceToasts.open({ deskName, device: deviceName(sale), amount });
    toast.show('checking', 'ORDERS_V2.CREATE_PAGE_HC.PAYMENT_STATUS_CHECKING');
    const word = await this.askNow(permit, sale, toast);
    toast.close();
    this.guard.enterPhase(permit, 'saving');
    if (!word) return 'unknown';
    if (word.is === 'taken') {
      const outcome = await this.pending.book(permit, orderNo, desk, word, { toast, isFoundOut: true });
      return outcome === 'kept' ? this.settleTold(permit, orderNo) : 'booked';
    }
    if (word.is === 'not taken') {
      this.pending.remove(orderNo);
      return 'free';
    }
    const question = word.is === 'not known' ? word.question : undefined;
    if (!(await this.shallGoOn(permit, sale, question))) return 'unknown';
    if (question) this.pending.remove(orderNo);
    else this.pending.giveUp(orderNo);
    return 'free';
  }

  /** The money was taken, and people have to deal with it. What it paid may be open still, beside what was ordered since. */
  private async settleTold(permit: SalePermit, orderNo: string): Promise<Settled> {
    const sale = this.store.find(orderNo);
    if (sale?.state.money !== 'told') return 'unknown';
    const isFree = isOverSale(sale) || (await this.shallGoOn(permit, sale, EARLIER_SALE_TAKEN));
    return isFree ? 'free' : 'unknown';
  }

  private async shallGoOn(permit: SalePermit, sale: StoredPayment, question?: string): Promise<boolean> {
    const ask = () => this.notices.shallGoOn(sale, question);
    const shallGoOn = !!(await this.questions.ask(permit, sale.deskName, ask));
    this.guard.enterPhase(permit, 'saving');
    return shallGoOn;
  }

  private askNow(permit: SalePermit, sale: StoredPayment, toast: DeviceToast): Promise<DeviceWord | null> {
    const { confirmPayload } = sale;
    if (confirmPayload) return Promise.resolve({ is: 'taken', confirmPayload });
    const device = this.progress.requests(sale);
    if (device.settle) return device.settle(sale, permit, toast);
    return findOut(device, sale, { windowMs: QUICK_MS, shallStop: true });
  }
}

const deviceName = ({ terminal }: StoredPayment): string =>
  textOf(terminal['sicil_name']) || textOf(terminal['name']);
