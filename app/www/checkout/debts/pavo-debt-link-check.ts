import { Injectable, inject } from '@angular/core';
import { CustomerGelirs } from '../../customer-book/customer-gelirs';
import { StoredPayment } from '../stored-payments/stored-payment';
import { PavoLinkCheck } from '../pavo/pavo-link-check';
import { PavoLink, PavoLinkRequest, PavoLinkStatus } from '../pavo/pavo.service';
import { paymentsOf } from './debt-payments';

/** A debt that is paid on a terminal behind the cloud. The server books it by itself, or says that it could not. */
@Injectable({ providedIn: 'root' })
export class PavoDebtLinkCheck extends PavoLinkCheck {
  override readonly kind = 'pavoDebtLink';
  private readonly gelirs = inject(CustomerGelirs);

  override send({ target_serial_number, desk_id, pays, cari_user_id }: PavoLinkRequest): Promise<PavoLink> {
    const payments = paymentsOf(pays);
    const debt = { gelir_cari_id: desk_id, pays, cari_user_id, payments };
    return this.pavo.currentSaleLinkRequest({ target_serial_number, ...debt });
  }

  /** Who is asked about a payment tells of the money, not of the debt. */
  override async look(sale: StoredPayment): Promise<PavoLinkStatus | null> {
    const status = await super.look(sale);
    if (status?.state !== 'confirmed' || status.desk_closed !== null) return status;
    const isOwed = await this.isOwed(sale).catch(() => null);
    // What was paid before in another way was not paid with this money.
    return isOwed === null ? null : { ...status, desk_closed: !isOwed && sale.state.check !== 'over' };
  }

  isOwed(sale: StoredPayment): Promise<boolean> {
    return this.gelirs.isOwed(sale.cariUserId ?? '', sale.deskId, sale.adisyon.closed_at);
  }

  override async record({ deskId, originalPays, staff }: StoredPayment): Promise<void> {
    await this.gelirs.payGelir(deskId, paymentsOf(originalPays), staff);
  }
}
