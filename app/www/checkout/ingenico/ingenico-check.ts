import { Injectable, inject } from '@angular/core';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { PaymentNotices } from '../stored-payments/payment-notices';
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
  private readonly notices = inject(PaymentNotices);
  private readonly currency = inject(CurrencyStateService);
  /** Sales whose people know that their receipt is not on the device any more. */
  private readonly gone = new Set<string>();

  inDoubt(): string {
    return 'ORDERS_V2.INGENICO.IN_DOUBT';
  }

  /** Nobody stands by: the device is left as it is, and only a receipt that is paid and surely this sale's counts. */
  async ask(sale: StoredPayment): Promise<DeviceWord> {
    const terminal = terminalOf(sale);
    const receipt = await this.ingenico.glance(terminal);
    if (!receipt) return { is: 'not known' };
    // '' when the server does not say.
    const owner = isReceiptOf(sale, receipt) ? await this.ingenico.ownerOf(terminal, receipt) : null;
    if (owner === sale.orderNo && isFullyPaid(receipt))
      return takenWord(detailsOf(sale).split, null, receipt);
    if (sale.charged && owner !== '' && owner !== sale.orderNo) this.sayGone(sale, sale.charged);
    return { is: 'not known' };
  }

  /** Another till has ended the receipt on which a part was paid: nobody shall wait for it. */
  private sayGone(sale: StoredPayment, charged: number): void {
    if (this.gone.has(sale.orderNo)) return;
    this.gone.add(sale.orderNo);
    const words = { desk: sale.deskName || '-', paid: this.currency.format(charged) };
    this.notices.sayMore(sale, 'ORDERS_V2.INGENICO.RECEIPT_GONE', words);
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
