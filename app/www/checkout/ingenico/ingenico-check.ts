import { Injectable, inject } from '@angular/core';
import { StoredPayment, StoredPaymentRequests, DeviceWord } from '../stored-payments/stored-payment';
import { DeviceToast } from '../stored-payments/device-toast';
import { SalePermit } from '../sale/sale-guard';
import { detailsOf, isReceiptOf, takenWord, terminalOf } from './ingenico-details';
import { IngenicoReceipt } from './ingenico-receipt';
import { IngenicoService } from './ingenico.service';
import { isFullyPaid } from './open-receipt';

/**
 * What a device and the server are asked about a stored sale. A device knows no order numbers: it shows its open receipt, and
 * nothing of one that is printed or void.
 */
@Injectable({ providedIn: 'root' })
export class IngenicoCheck implements StoredPaymentRequests {
  readonly forgets = true;
  private readonly ingenico = inject(IngenicoService);
  private readonly receipts = inject(IngenicoReceipt);

  inDoubt(): string {
    return 'ORDERS_V2.INGENICO.IN_DOUBT';
  }

  /** Nobody stands by: the device is left as it is, and only a receipt that is paid and surely this sale's counts. */
  async ask(sale: StoredPayment): Promise<DeviceWord> {
    const terminal = terminalOf(sale);
    const receipt = await this.ingenico.glance(terminal);
    const isTaken =
      !!receipt &&
      isReceiptOf(sale, receipt) &&
      isFullyPaid(receipt) &&
      (await this.ingenico.ownerOf(terminal, receipt)) === sale.orderNo;
    return isTaken ? takenWord(detailsOf(sale).split, null, receipt) : { is: 'not known' };
  }

  settle(sale: StoredPayment, permit: SalePermit, toast: DeviceToast): Promise<DeviceWord | null> {
    return this.receipts.settle({ sale, permit, toast });
  }

  async record(sale: StoredPayment, selected_unique_ids: readonly string[] | null): Promise<void> {
    const { deskId: desk_id, orderNo: order_no, terminal: device, confirmPayload, originalPays } = sale;
    const { kampo_kisi } = sale;
    await this.ingenico.confirm({
      ...{ desk_id, order_no, device, selected_unique_ids },
      pays: originalPays,
      ...confirmPayload,
      ...detailsOf(sale).extras,
      ...(kampo_kisi && { kampo_kisi }),
    });
  }
}
