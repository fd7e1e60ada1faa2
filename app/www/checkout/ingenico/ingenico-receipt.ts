import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { ServerFailure } from '../../core/requests/server-failures';
import { Dialogs } from '../../shell/window/dialogs';
import { DeviceWord, StoredPayment } from '../stored-payments/stored-payment';
import { PaymentNotices } from '../stored-payments/payment-notices';
import { paymentShelf } from '../stored-payments/payment-shelf';
import { PaymentMethodsService } from '../methods/payment-methods.service';
import { PaysList } from '../payment';
import { SaleQuestions } from '../sale/sale-questions';
import { IngenicoDeviceResult, isCompleted } from './device-result';
import { isDeviceBusyCode, isPaperOutCode, provesNothing } from './fiscal-errors';
import {
  allocate,
  detailsOf,
  isReceiptOf,
  openReceiptToast,
  takenWord,
  terminalOf,
} from './ingenico-details';
import { IngenicoResumeModalComponent } from './ingenico-resume-modal.component';
import { IngenicoSaleContext, IngenicoSteps } from './ingenico-steps';
import { IngenicoWords } from './ingenico-words';
import { DevicePayment, IngenicoService } from './ingenico.service';
import { IngenicoOpenReceipt, fromMinor, isFullyPaid, isOpen, isPaid, isSameReading } from './open-receipt';

const text = (key: string): string => `ORDERS_V2.CREATE_PAGE_HC.${key}`;

/**
 * Brings the receipt of a sale to its end whose device gave no clear answer, said no, or ran out of paper. Only an open
 * receipt says what was taken, and one on which something was paid is paid to its end or left alone. After "not known" the
 * sale stays written down, and the person knows.
 */
@Injectable({ providedIn: 'root' })
export class IngenicoReceipt {
  private readonly ingenico = inject(IngenicoService);
  private readonly steps = inject(IngenicoSteps);
  private readonly words = inject(IngenicoWords);
  private readonly payments = paymentShelf();
  private readonly notices = inject(PaymentNotices);
  private readonly questions = inject(SaleQuestions);
  private readonly methods = inject(PaymentMethodsService);
  private readonly dialogs = inject(Dialogs);
  private readonly toasts = inject(OrderToasts);

  /** Nobody knows how the sale has ended; `reason` is what little was heard. */
  async afterSilence(
    context: IngenicoSaleContext,
    reason: string,
    result?: IngenicoDeviceResult,
  ): Promise<DeviceWord> {
    const { sale, toast } = context;
    toast.show('checking', text('PAYMENT_STATUS_CHECKING'));
    const receipt = await this.steps.readUntil(sale, (now) => isReceiptOf(sale, now) && isPaid(now));
    toast.close();
    if (!receipt) return this.leaveUnknown(context, reason);
    this.steps.logReading(sale, receipt, result);
    if (!isReceiptOf(sale, receipt)) return this.askWhetherPrinted(context);
    // The device may still ask for the card.
    return isPaid(receipt) ? this.payRest(context, receipt, reason) : this.leaveUnknown(context, reason);
  }

  /** The device has said no. */
  async afterRefusal(context: IngenicoSaleContext, result: IngenicoDeviceResult): Promise<DeviceWord> {
    const { sale, toast } = context;
    if (isPaperOutCode(result.errcode)) return this.paperOut(context, result);
    if (provesNothing(result.errcode)) {
      const busy = isDeviceBusyCode(result.errcode) ? this.words.text('DEVICE_BUSY') : '';
      return this.afterSilence(context, [this.words.reasonOf(result), busy].join(' ').trim(), result);
    }
    toast.show('checking', text('PAYMENT_STATUS_CHECKING'));
    const receipt = await this.steps.readUntil(sale);
    const reason = this.words.reasonOf(result, receipt);
    toast.close();
    // Of several payments the first ones may have been taken.
    if (!receipt) return this.leaveUnknown(context, reason);
    const refusal = this.words.refusalOf(result, receipt);
    if (isReceiptOf(sale, receipt) && !isPaid(receipt)) return this.takeBack(context, receipt, refusal);
    this.steps.logReading(sale, receipt, result);
    if (isReceiptOf(sale, receipt)) return this.payRest(context, receipt, reason);
    if (!isOpen(receipt)) toast.failed(refusal);
    else await this.inform(context, 'LEFT_OPEN_TITLE', reason, this.words.text('LEFT_OPEN_OTHER_SALE'));
    return { is: 'not taken' };
  }

  /** Before the table of an earlier sale is paid again. Null when the person would rather wait. */
  async settle(context: IngenicoSaleContext): Promise<DeviceWord | null> {
    const receipt = await this.steps.read(context.sale);
    context.toast.close();
    if (!receipt) return { is: 'not known' };
    const word = await this.settleBy(context, receipt);
    return word.is === 'not known' ? null : word;
  }

  private async settleBy(context: IngenicoSaleContext, receipt: IngenicoOpenReceipt): Promise<DeviceWord> {
    const { sale } = context;
    // Another sale may have come to the same sum since.
    const isOurs =
      isReceiptOf(sale, receipt) &&
      ['', sale.orderNo].includes(await this.ingenico.ownerOf(terminalOf(sale), receipt));
    if (!isOurs) return this.askWhetherPrinted(context);
    if (isPaid(receipt)) return this.payRest(context, receipt, '');
    const shallVoid = await this.steps.ask(context, {
      title: this.words.text('OPEN_RECEIPT_TITLE'),
      lines: [this.words.text('OPEN_RECEIPT_MSG'), this.words.describe(receipt)],
      no: 'OPEN_RECEIPT_KEEP',
      yes: 'OPEN_RECEIPT_VOID',
    });
    if (!shallVoid) return { is: 'not known' };
    // Somebody may have paid on it meanwhile.
    const now = await this.steps.read(sale);
    if (!now) return this.postpone(context);
    return isSameReading(now, receipt) ? this.takeBack(context, receipt, '') : this.settleBy(context, now);
  }

  /** The receipt is open no more: the sale was completed, or given up. Only the paper tells. */
  private async askWhetherPrinted(
    context: IngenicoSaleContext,
    split: PaysList = detailsOf(context.sale).split,
    result: IngenicoDeviceResult | null = null,
  ): Promise<DeviceWord> {
    const { sale } = context;
    const isPrinted = await this.steps.ask(context, {
      title: this.words.text('UNCERTAIN_TITLE', { desk: sale.deskName || '-' }),
      lines: [this.words.text('NO_OPEN_RECEIPT_ASK', { amount: this.words.money(sale.payAmount * 100) })],
      no: 'NO_OPEN_RECEIPT_NO',
      yes: 'NO_OPEN_RECEIPT_YES',
      mayWait: true,
    });
    this.steps.log(sale, 'resume', isPrinted ? 'completed' : 'abandoned', { result });
    if (isPrinted) return takenWord(split, result);
    if (isPrinted === null) return this.postpone(context);
    if (sale.charged) {
      // Whoever has voided it was told to give the money back.
      const words = { desk: sale.deskName || '-', paid: this.words.money(sale.charged * 100) };
      const options = { duration: Infinity, closeButton: true };
      this.toasts.always.warning('ORDERS_V2.INGENICO.VOIDED_ELSEWHERE', words, options);
    } else this.toasts.always.info('ORDERS_V2.INGENICO.LEFT_OPEN_NONE');
    return { is: 'not taken' };
  }

  /** The device has taken a part: asks how the rest is paid until nothing is left. */
  private async payRest(
    context: IngenicoSaleContext,
    open: IngenicoOpenReceipt,
    why: string,
    split: PaysList = detailsOf(context.sale).split,
  ): Promise<DeviceWord> {
    const { sale, toast } = context;
    const details = detailsOf(sale);
    let receipt = open;
    let message = why;
    let taken = allocate(fromMinor(receipt.TotalReceiptPayment), split);
    while (!isFullyPaid(receipt)) {
      const { TotalReceiptPayment: paid } = receipt;
      const chosen = await this.askForRest(context, receipt, message);
      if (!chosen?.length) {
        this.steps.log(sale, 'resume', 'abandoned', { open_receipt: receipt, collected: taken });
        this.payments.change(sale.orderNo, { charged: fromMinor(paid) });
        const words = { desk: sale.deskName || '-', paid: this.words.money(paid) };
        this.notices.sayMore(sale, 'ORDERS_V2.INGENICO.RECEIPT_PAID_PARTLY', words);
        return { is: 'not known' };
      }
      let payments: readonly DevicePayment[];
      try {
        payments = await this.ingenico.paymentLines(chosen, details.ticket);
      } catch (error) {
        message =
          (error instanceof ServerFailure && error.message) || this.words.text(text('SALE_DATA_FAILED'));
        continue;
      }
      const whole = [...taken, ...chosen];
      // After a reload the device says how much it has taken, and this what for.
      this.payments.change(sale.orderNo, { details: { ...details, split: whole } });
      const result = await this.steps.goOn(context, payments);
      if (result && isCompleted(result)) {
        this.steps.log(sale, 'resume', 'completed', { result, collected: whole });
        return takenWord(whole, result);
      }
      if (result && isPaperOutCode(result.errcode)) return this.paperOut(context, result, whole);
      // Without an answer the guest may still be paying.
      const isNews = (now: IngenicoOpenReceipt) =>
        !!result || (isReceiptOf(sale, now) && now.TotalReceiptPayment > paid);
      const now = await this.steps.readUntil(sale, isNews);
      toast.close();
      if (!now) return this.leaveUnknown(context, result ? this.words.reasonOf(result) : '');
      if (!isReceiptOf(sale, now)) return this.askWhetherPrinted(context, whole, result);
      taken = [...taken, ...allocate(fromMinor(now.TotalReceiptPayment - paid), chosen)];
      message = result && !result.status ? this.words.reasonOf(result, now) : '';
      const outcome = result?.status ? 'still_open' : result?.cancelled ? 'cancelled' : 'failed';
      this.steps.log(sale, 'resume', outcome, { result, open_receipt: now, collected: taken });
      receipt = now;
    }
    return this.print(context, receipt, taken);
  }

  private askForRest(
    { sale, permit }: IngenicoSaleContext,
    { TotalReceiptAmount: total, TotalReceiptPayment: paid }: IngenicoOpenReceipt,
    message: string,
  ): Promise<PaysList | null> {
    const request = {
      deskName: sale.deskName,
      message,
      remaining: fromMinor(total - paid),
      paid: fromMinor(paid),
      group: detailsOf(sale).ticket === 'food' ? 'food' : 'other',
      methods: this.methods.enabledPaymentMethods().filter(({ isCardless }) => !isCardless),
    } as const;
    return this.questions.ask(permit, sale.deskName, () =>
      this.dialogs.open(IngenicoResumeModalComponent, { request }),
    );
  }

  /** All is paid. Whatever becomes of the paper: the money is there. */
  private async print(
    context: IngenicoSaleContext,
    receipt: IngenicoOpenReceipt,
    taken: PaysList,
  ): Promise<DeviceWord> {
    const result = await this.steps.goOn(context, []);
    context.toast.close();
    if (result && isPaperOutCode(result.errcode)) return this.paperOut(context, result, taken);
    const isDone = !!result && isCompleted(result);
    this.steps.log(context.sale, 'resume', isDone ? 'completed' : 'unknown', { result, collected: taken });
    // An answer that got lost may have been a yes.
    const now = isDone ? null : ((await this.steps.read(context.sale)) ?? receipt);
    if (now && isReceiptOf(context.sale, now))
      this.warn(context.sale, 'LEFT_OPEN_PAID_NOW', receipt, openReceiptToast(terminalOf(context.sale)));
    return takenWord(taken, isDone ? result : null, receipt);
  }

  private async paperOut(
    context: IngenicoSaleContext,
    result: IngenicoDeviceResult,
    split: PaysList = detailsOf(context.sale).split,
  ): Promise<DeviceWord> {
    const { sale, toast } = context;
    toast.close();
    for (;;) {
      const before = await this.steps.read(sale);
      const shallGoOn = await this.steps.ask(context, {
        title: this.words.text('PAPER_OUT_TITLE'),
        lines: [
          before ? this.words.describe(before) : this.words.silenceOf(terminalOf(sale)),
          this.words.text('PAPER_OUT_MSG'),
        ],
        no: 'PAPER_OUT_CANCEL',
        yes: 'PAPER_OUT_CONTINUE',
      });
      if (shallGoOn === null) return this.postpone(context);
      const receipt = await this.steps.read(sale);
      if (!receipt && shallGoOn) continue;
      if (!receipt) return this.leaveUnknown(context, this.words.silenceOf(terminalOf(sale)));
      if (!isReceiptOf(sale, receipt)) return this.askWhetherPrinted(context, split, result);
      if (shallGoOn && isFullyPaid(receipt)) return this.print(context, receipt, split);
      if (shallGoOn) return this.payRest(context, receipt, '', split);
      const end = await this.giveUp(context, receipt, split);
      if (end) return end;
    }
  }

  /** Takes a receipt back that can't be printed; what was paid on it is given back by hand. Null when nobody is sure. */
  private async giveUp(
    context: IngenicoSaleContext,
    receipt: IngenicoOpenReceipt,
    split: PaysList,
  ): Promise<DeviceWord | null> {
    const { sale, toast } = context;
    const hasMoney = isPaid(receipt);
    const paid = this.words.money(receipt.TotalReceiptPayment);
    const isSure =
      !hasMoney ||
      (await this.steps.ask(context, {
        title: this.words.text('PAPER_OUT_TITLE'),
        lines: [this.words.text('OPEN_RECEIPT_PAID_WARN', { paid })],
        no: 'OPEN_RECEIPT_KEEP',
        yes: 'PAPER_OUT_CANCEL',
        danger: true,
      }));
    if (!isSure) return isSure === null ? this.postpone(context) : null;
    // More may have been paid on it meanwhile, or another till has ended it: the question was about something else.
    const now = hasMoney ? await this.steps.read(sale) : receipt;
    if (!now || !isSameReading(now, receipt)) return null;
    const isVoid = (await this.steps.takeBack(sale, receipt)) === null;
    if (isVoid && !hasMoney) toast.failed(this.words.text('PAPER_OUT_CANCELLED'));
    else if (isVoid) this.warn(sale, 'GIVE_BACK', receipt);
    else
      this.warn(
        sale,
        hasMoney ? 'LEFT_OPEN_PAID_NOW' : 'RECEIPT_VOID_FAILED',
        receipt,
        openReceiptToast(terminalOf(sale)),
      );
    if (isVoid || !hasMoney) return { is: 'not taken' };
    return isFullyPaid(receipt) ? takenWord(split, null, receipt) : { is: 'not known' };
  }

  /** Nothing was paid on the receipt, and it would be in the way of the next sale. */
  private async takeBack(
    context: IngenicoSaleContext,
    open: IngenicoOpenReceipt,
    why: string,
  ): Promise<DeviceWord> {
    const { sale, toast } = context;
    let refusal = await this.steps.takeBack(sale, open);
    const voided = this.words.text('RECEIPT_VOIDED');
    if (refusal === null) {
      if (why) toast.failed(`${why} · ${voided}`);
      else this.toasts.always.success(voided);
      return { is: 'not taken' };
    }
    let receipt: IngenicoOpenReceipt | null = open;
    let reason = why || refusal;
    for (;;) {
      const shallTryAgain = await this.steps.ask(context, {
        title: this.words.text('LEFT_OPEN_TITLE', { desk: sale.deskName || '-' }),
        lines: [
          reason,
          receipt ? this.words.leftOpen(receipt) : this.words.text('LEFT_OPEN_UNKNOWN_RECEIPT'),
          this.words.text('LEFT_OPEN_DESK_KEPT'),
        ],
        no: 'LEFT_OPEN_OK',
        yes: 'LEFT_OPEN_RETRY',
      });
      if (!shallTryAgain) return shallTryAgain === null ? this.postpone(context) : { is: 'not taken' };
      receipt = await this.steps.read(sale);
      const isOurs = !!receipt && isReceiptOf(sale, receipt);
      if (receipt && !(isOurs && !isPaid(receipt))) {
        this.steps.logReading(sale, receipt);
        // Somebody has ended it on the device, or has paid there.
        return isOurs ? this.payRest(context, receipt, '') : this.askWhetherPrinted(context);
      }
      refusal = receipt ? await this.steps.takeBack(sale, receipt) : this.words.silenceOf(terminalOf(sale));
      if (refusal === null) {
        this.toasts.always.success(voided);
        return { is: 'not taken' };
      }
      reason = refusal;
    }
  }

  private async leaveUnknown(context: IngenicoSaleContext, reason: string): Promise<DeviceWord> {
    const desk = context.sale.deskName || '-';
    await this.inform(context, 'UNCERTAIN_TITLE', reason, this.words.text('UNCERTAIN_MSG', { desk }));
    return { is: 'not known' };
  }

  /** Nobody has answered: nothing changes, and whoever pays this table next is asked again. */
  private postpone({ sale }: IngenicoSaleContext): DeviceWord {
    this.notices.sayMore(sale, 'ORDERS_V2.INGENICO.RESULT_UNKNOWN', { desk: sale.deskName || '-' });
    return { is: 'not known' };
  }

  private async inform(context: IngenicoSaleContext, title: string, ...lines: string[]): Promise<void> {
    const desk = context.sale.deskName || '-';
    const heading = this.words.text(title, { desk });
    await this.steps.ask(context, { title: heading, lines, no: '', yes: 'LEFT_OPEN_OK' });
  }

  /** Until somebody has read it, or it is dismissed by its id. */
  private warn({ deskName }: StoredPayment, key: string, receipt: IngenicoOpenReceipt, id?: string): void {
    const desk = this.words.nameOf(receipt, deskName);
    const paid = this.words.money(receipt.TotalReceiptPayment);
    const options = { ...(id && { id }), duration: Infinity, closeButton: true };
    this.toasts.always.warning(`ORDERS_V2.INGENICO.${key}`, { desk, paid }, options);
  }
}
