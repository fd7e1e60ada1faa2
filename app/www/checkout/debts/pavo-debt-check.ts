/*
 * Builds the sale data for a customer's debt, sends it to a local terminal and books the answer
 * against that debt. The debt stands in for a desk throughout, so the desk id in each request or
 * stored sale is the id of the debt.
 */
import { Injectable, inject } from '@angular/core';
import { CustomerGelirs } from '../../customer-book/customer-gelirs';
import { StoredPayment } from '../stored-payments/stored-payment';
import { GmpAnswer } from '../pavo/gmp-answer';
import { PavoLocalCheck, addressOf } from '../pavo/pavo-local-check';
import { GmpSaleData, PavoSaleBody } from '../pavo/pavo.service';
import { paymentsOf } from './debt-payments';

/** A debt that is paid on a terminal of the shop's own network. */
@Injectable({ providedIn: 'root' })
export class PavoDebtCheck extends PavoLocalCheck {
  override readonly kind = 'pavoDebt';
  private readonly gelirs = inject(CustomerGelirs);

  override prepare({ desk_id, pays, cari_user_id }: PavoSaleBody): Promise<GmpSaleData> {
    return this.pavo.gmpBuildCurrentSaleData({ gelir_cari_id: desk_id, pays, cari_user_id });
  }

  override sell(
    { orderNo, terminal }: StoredPayment,
    data: GmpSaleData,
    signal: AbortSignal,
  ): Promise<GmpAnswer> {
    return this.pavo.gmpCurrentSale(addressOf(terminal), orderNo, data, { signal });
  }

  /**
   * Without a stored customer id the question goes out with an empty one; a failed lookup rejects
   * rather than answering no.
   */
  isOwed(sale: StoredPayment): Promise<boolean> {
    return this.gelirs.isOwed(sale.cariUserId ?? '', sale.deskId, sale.adisyon.closed_at);
  }

  /**
   * Pays of { 2: 50 } are booked as method_index 2, amount 50. A missing confirmation leaves
   * sicil_no undefined and the other sale fields null.
   */
  override async record({ deskId, originalPays, confirmPayload, staff }: StoredPayment): Promise<void> {
    await this.pavo.gmpConfirmCari({
      gelir_cari_id: deskId,
      // A guest who pays in cash may have given more than the debt.
      payments: paymentsOf(originalPays),
      sicil_no: confirmPayload?.['sicil_no'],
      sale_number: confirmPayload?.['sale_number'] ?? null,
      sale_uid: confirmPayload?.['sale_uid'] ?? null,
      financial_documents: confirmPayload?.['financial_documents'] ?? null,
      closed_by: { name: staff || 'Pavo GMP' },
    });
  }
}
