import { Injectable, inject } from '@angular/core';
import { textOf } from '../../core/records/server-record';
import {
  StoredPayment,
  StoredPaymentKind,
  StoredPaymentRequests,
  DeviceWord,
  isOfDebt,
} from '../stored-payments/stored-payment';
import { PavoLink, PavoLinkRequest, PavoLinkStatus, PavoService } from './pavo.service';

/** What the server is asked about a payment that it has sent to a terminal. It books such payments by itself. */
@Injectable({ providedIn: 'root' })
export class PavoLinkCheck implements StoredPaymentRequests {
  readonly kind: StoredPaymentKind = 'pavoLink';
  readonly onlyFrees = true;
  readonly abortsByName = true;
  protected readonly pavo = inject(PavoService);

  /** Has the terminal ask for the money. */
  send(body: PavoLinkRequest): Promise<PavoLink> {
    return this.pavo.paymentLinkRequest(body);
  }

  /** Null when nobody answers. */
  async look(sale: StoredPayment): Promise<PavoLinkStatus | null> {
    return this.pavo.linkStatus(linkOf(sale).payment_reference).catch(() => null);
  }

  /** Without its reference nobody can ask for it. */
  inDoubt(sale: StoredPayment): string | undefined {
    return linkOf(sale).payment_reference ? undefined : 'ORDERS_PAVO.PENDING_SALE_SERVICE.MAY_HAVE_ARRIVED';
  }

  async ask(sale: StoredPayment): Promise<DeviceWord> {
    // The answer that names the payment got lost. Whether the terminal asks for money can only be seen on it.
    if (!linkOf(sale).payment_reference)
      return { is: 'not known', question: 'ORDERS_V2.CREATE_PAGE_HC.PAVO_LINK_STILL_ASKING' };
    return wordOf(await this.look(sale), sale);
  }

  /** The money is in the books: what is left is to free the table. */
  async record(sale: StoredPayment): Promise<void> {
    await this.pavo.retryLinkClose(linkOf(sale).payment_reference);
  }

  async abort(sale: StoredPayment): Promise<boolean> {
    return this.pavo.cancelLinkRequest(linkOf(sale)).then(
      () => true,
      () => false,
    );
  }
}

export function wordOf(status: PavoLinkStatus | null, sale: StoredPayment): DeviceWord {
  const { payAmount, originalPays } = sale;
  if (status?.state === 'failed') return { is: 'not taken' };
  if (status?.state !== 'confirmed') return { is: 'not known', isOngoing: status !== null };
  const isRecorded = status.desk_closed !== false;
  if (Object.keys(status.pays).length)
    return { is: 'taken', confirmPayload: { pays: status.pays }, isRecorded };
  // Nothing had to be paid, or the server says at least that the check is closed. News of a debt may name no money.
  if (!payAmount || status.desk_closed || isOfDebt(sale))
    return { is: 'taken', confirmPayload: { pays: originalPays }, isRecorded };
  return { is: 'not taken' };
}

const linkOf = ({ details }: StoredPayment): PavoLink => ({
  payment_id: details['payment_id'],
  payment_reference: textOf(details['payment_reference']),
});
