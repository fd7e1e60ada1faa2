import { Injectable, inject } from '@angular/core';
import { PavoTerminal } from '../../core/settings/payment-terminals';
import { textOf } from '../../core/records/server-record';
import {
  Confirmation,
  StoredPayment,
  StoredPaymentKind,
  StoredPaymentRequests,
  DeviceWord,
} from '../stored-payments/stored-payment';
import { GMP_ERROR, GmpAnswer, gmpSaleStatus } from './gmp-answer';
import { gmpPaysFromSaleData, withoutChange } from './gmp-pays';
import { GmpConfirmRequest, GmpSaleData, GmpTerminal, PavoSaleBody, PavoService } from './pavo.service';

/** What a terminal on the shop's network and the server are asked about the sale of a check. */
@Injectable({ providedIn: 'root' })
export class PavoLocalCheck implements StoredPaymentRequests {
  readonly kind: StoredPaymentKind = 'pavo';
  protected readonly pavo = inject(PavoService);

  /** The fiscal sale, as the terminal wants it. */
  prepare(body: PavoSaleBody): Promise<GmpSaleData> {
    return this.pavo.gmpBuildSaleData(body);
  }

  /** Answers when the guest has paid, or has given it up. */
  sell({ orderNo, terminal }: StoredPayment, data: GmpSaleData, signal: AbortSignal): Promise<GmpAnswer> {
    return this.pavo.gmpSale(addressOf(terminal), orderNo, data, { signal });
  }

  async ask(sale: StoredPayment): Promise<DeviceWord> {
    const terminal = addressOf(sale.terminal);
    const result = () => this.pavo.gmpGetSaleResult(terminal, sale.orderNo).catch(() => null);
    const answer = await result();
    const isStranger = answer?.HasError && answer.ErrorCode === GMP_ERROR.notPaired;
    return this.wordOf(isStranger && (await this.pair(sale)) ? await result() : answer, sale);
  }

  /** What an answer says about the sale: an error proves nothing. With `isEnd` it is the answer to the sale itself. */
  wordOf(answer: GmpAnswer | null, sale: StoredPayment, { isEnd = false } = {}): DeviceWord {
    const status = gmpSaleStatus(answer, sale.payAmount);
    // Where nothing was to be paid, no payment is missing.
    const isFree = isEnd && !sale.payAmount && answer?.HasError === false && status !== 'failed';
    if (status === 'completed' || isFree)
      return { is: 'taken', confirmPayload: confirmationOf(sale, answer!) };
    if (status === 'failed' && !answer!.HasError) return { is: 'not taken' };
    if (status === 'not_found') return { is: 'not found' };
    return { is: 'not known', isOngoing: status === 'ongoing' };
  }

  async record(sale: StoredPayment, selectedIds: readonly string[] | null): Promise<void> {
    const body = {
      ...sale.confirmPayload,
      desk_id: sale.deskId,
      // A confirmation that was long on its way must not close the check of the next guests.
      ...(textOf(sale.adisyon.number) && { strict_adisyon: sale.adisyon }),
      selected_unique_ids: selectedIds,
    };
    await this.pavo.gmpConfirmPayment(body as unknown as GmpConfirmRequest);
  }

  async abort({ terminal }: StoredPayment): Promise<boolean> {
    const answer = await this.pavo.gmpAbortPayment(addressOf(terminal)).catch(() => null);
    return answer?.HasError === false;
  }

  /** A terminal knows its tills, and forgets them when it is set up anew. */
  async pair({ terminal }: Pick<StoredPayment, 'terminal'>): Promise<boolean> {
    const answer = await this.pavo.gmpPairing(addressOf(terminal)).catch(() => null);
    return answer?.HasError === false;
  }
}

export const addressOf = ({ gmp_id, sicil_no }: PavoTerminal): GmpTerminal => ({
  gmp_ip: textOf(gmp_id),
  sicil_no: textOf(sicil_no),
});

function confirmationOf(sale: StoredPayment, { Data }: GmpAnswer): Confirmation {
  const { terminal, orderNo, payAmount, originalPays, cariUserId } = sale;
  const { details, kampo_kisi } = sale;
  const { gmp_ip, sicil_no } = addressOf(terminal);
  const pays = gmpPaysFromSaleData(Data, originalPays);
  return {
    sicil_no,
    gmp_ip,
    order_no: orderNo,
    // A terminal may complete a sale without a list of its payments.
    pays: pays ? withoutChange(pays, payAmount) : originalPays,
    sale_number: Data?.['SaleNumber'] ?? null,
    sale_uid: Data?.['SaleUid'] ?? null,
    financial_documents: Data?.['FinancialDocuments'] ?? null,
    cari_user_id: cariUserId,
    remaining_kuver: null,
    remaining_kuver_detay: null,
    partial_discount: null,
    kampo_kisi: kampo_kisi ?? null,
    ...details,
  };
}
