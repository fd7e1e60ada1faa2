import { Injectable, inject } from '@angular/core';
import { ServerRecord } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { StoredPayment } from '../stored-payments/stored-payment';
import { DeviceToast } from '../stored-payments/device-toast';
import { SaleQuestions } from '../sale/sale-questions';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { IngenicoDeviceResult } from './device-result';
import { isReceiptOf, terminalOf } from './ingenico-details';
import { bridgeFailure } from './ingenico-failures';
import { IngenicoWords, Question } from './ingenico-words';
import { DevicePayment, IngenicoService } from './ingenico.service';
import { IngenicoOpenReceipt, isFullyPaid, isOpen, isPaid } from './open-receipt';

/** A sale that was handed to a device, and the person who waits for it. */
export interface IngenicoSaleContext {
  sale: StoredPayment;
  permit: SalePermit;
  toast: DeviceToast;
}

const READINGS = 4;
const READING_PAUSE_MS = 3_000;

/** What is done with the receipt of a sale, each step with its line in the server's log. None of them fails. */
@Injectable({ providedIn: 'root' })
export class IngenicoSteps {
  private readonly ingenico = inject(IngenicoService);
  private readonly words = inject(IngenicoWords);
  private readonly questions = inject(SaleQuestions);
  private readonly guard = inject(SaleGuard);

  /** Null when the device does not show its receipt. */
  async read(sale: StoredPayment): Promise<IngenicoOpenReceipt | null> {
    try {
      return await this.ingenico.openReceipt(terminalOf(sale));
    } catch (error) {
      this.log(sale, 'void', 'check_failed', { error: bridgeFailure(error) });
      return null;
    }
  }

  /** The same with patience: another till may be looking at the device, or a guest need a moment more. */
  async readUntil(
    sale: StoredPayment,
    isEnough: (receipt: IngenicoOpenReceipt) => boolean = () => true,
  ): Promise<IngenicoOpenReceipt | null> {
    let last: IngenicoOpenReceipt | null = null;
    for (let i = 0; i < READINGS; i++) {
      if (i) await pauseFor(READING_PAUSE_MS);
      last = (await this.read(sale)) ?? last;
      if (last && isEnough(last)) break;
    }
    return last;
  }

  /** Null when the receipt is void now; else why not. */
  async takeBack(sale: StoredPayment, open_receipt: IngenicoOpenReceipt): Promise<string | null> {
    const terminal = terminalOf(sale);
    try {
      const result = await this.ingenico.voidAll(terminal);
      this.log(sale, 'void', result.status ? 'voided' : 'void_failed', { open_receipt, result });
      return result.status ? null : this.words.reasonOf(result);
    } catch (error) {
      this.log(sale, 'void', 'void_failed', { open_receipt, error: bridgeFailure(error) });
      return this.words.silenceOf(terminal, error);
    }
  }

  /** Goes on with the receipt; without payments the device prints it. Null when it gave no answer. */
  async goOn(
    { sale, permit, toast }: IngenicoSaleContext,
    payments: readonly DevicePayment[],
  ): Promise<IngenicoDeviceResult | null> {
    this.guard.enterPhase(permit, 'device');
    toast.show('waiting', waitingText(payments));
    try {
      return await this.ingenico.paymentResume(terminalOf(sale), payments);
    } catch (error) {
      this.log(sale, 'resume', 'unknown', { error: bridgeFailure(error) });
      return null;
    }
  }

  ask({ permit, sale }: IngenicoSaleContext, question: Question): Promise<boolean | null> {
    return this.questions.ask(permit, sale.deskName, () => this.words.ask(question));
  }

  /** What the receipt says about the sale, where that decides how it goes on. */
  logReading(sale: StoredPayment, open_receipt: IngenicoOpenReceipt, result?: IngenicoDeviceResult): void {
    this.log(sale, 'void', verdictOn(sale, open_receipt), { open_receipt, result });
  }

  log(sale: StoredPayment, step: 'void' | 'resume' | undefined, outcome: string, more: ServerRecord): void {
    const { orderNo: order_no, deskId: desk_id } = sale;
    this.ingenico.logDeviceResult(terminalOf(sale), { order_no, desk_id, step, outcome, ...more });
  }
}

function verdictOn(sale: StoredPayment, receipt: IngenicoOpenReceipt): string {
  if (!isOpen(receipt)) return 'no_open_receipt';
  if (!isReceiptOf(sale, receipt)) return 'amount_mismatch';
  if (!isPaid(receipt)) return 'check_failed';
  return isFullyPaid(receipt) ? 'paid_full' : 'paid_partly';
}

/** What the guest is asked for. */
export function waitingText(payments: readonly DevicePayment[]): string {
  const isCard = payments.some(({ payment }) => payment === 'CARD' || payment === 'FOODCHECK');
  return `ORDERS_V2.CREATE_PAGE_HC.${isCard ? 'CARD_PROMPT' : 'PAYMENT_WAITING'}`;
}
