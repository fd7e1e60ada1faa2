import { Injectable, inject } from '@angular/core';
import { amountOf, textOf } from '../../core/records/server-record';
import { MAY_WAIT_AT_TERMINAL_MS } from '../../core/requests/may-arrive';
import { KampoRefunds } from '../campus/kampo-refunds';
import { StoredPayment, StoredPaymentRequests, DeviceWord } from '../stored-payments/stored-payment';
import { findOut } from '../stored-payments/find-out';
import { GMP_ERROR, GmpAnswer, gmpSaleStatus, gmpStatusId } from './gmp-answer';
import { PavoLocalCheck, addressOf } from './pavo-local-check';
import { PavoService } from './pavo.service';

/** The terminal has given the money back. */
const CANCELLED_STATUS_IDS: ReadonlySet<number> = new Set([11, 13, 15, 16, 17]);
/** While a person waits. */
const FIND_OUT_MS = 8_000;

/**
 * What a terminal on the shop's network and the server are asked about a closed check whose money goes back. Here "taken"
 * says that the guest has it again.
 */
@Injectable({ providedIn: 'root' })
export class PavoCancelCheck implements StoredPaymentRequests {
  private readonly pavo = inject(PavoService);
  private readonly local = inject(PavoLocalCheck);
  private readonly refunds = inject(KampoRefunds);

  /** `message` is the terminal's own, when it refuses. */
  async cancel(sale: StoredPayment): Promise<DeviceWord & { message?: string }> {
    const cancel = () => this.pavo.gmpCancelSale(addressOf(sale.terminal), orderNoOf(sale)).catch(() => null);
    const first = await cancel();
    const isStranger = first?.HasError && first.ErrorCode === GMP_ERROR.notPaired;
    const answer = isStranger && (await this.local.pair(sale)) ? await cancel() : first;
    if (answer && isCancelled(answer)) return cancelled(sale);
    if (!answer || (answer.HasError && answer.ErrorCode === GMP_ERROR.unknown))
      return findOut(this, sale, { windowMs: FIND_OUT_MS });
    // It refuses what it has done before.
    const now = await this.ask(sale);
    return now.is === 'taken' ? now : { is: 'not taken', message: answer.Message };
  }

  async ask(sale: StoredPayment): Promise<DeviceWord> {
    const answer = await this.pavo
      .gmpGetSaleResult(addressOf(sale.terminal), orderNoOf(sale))
      .catch(() => null);
    if (answer && isCancelled(answer)) return cancelled(sale);
    const isOld = Date.now() - sale.createdAt > MAY_WAIT_AT_TERMINAL_MS;
    return { is: isOld && gmpSaleStatus(answer) === 'completed' ? 'not taken' : 'not known' };
  }

  async record({ details, deskName }: StoredPayment): Promise<void> {
    const gelirId = textOf(details['gelir_id']);
    await this.pavo.markSaleCanceled(gelirId);
    // Nobody has seen the cancellation succeed, so nobody has given a campus purse its part back.
    const id = textOf(details['purse']);
    const [ad, tutar] = [textOf(details['purse_ad']), amountOf(details['purse_tutar'])];
    if (id) await this.refunds.refund({ id, gelirId, deskName, ad, tutar });
  }
}

const orderNoOf = ({ details }: StoredPayment): string => textOf(details['order_no']);

const isCancelled = ({ HasError, Data }: GmpAnswer): boolean =>
  !HasError && CANCELLED_STATUS_IDS.has(gmpStatusId(Data));

const cancelled = ({ details }: StoredPayment): DeviceWord => ({
  is: 'taken',
  confirmPayload: { ...details, pays: {} },
});
