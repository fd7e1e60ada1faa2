import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { untilOnDisk } from '../../core/storage/journal';
import { ConfirmService } from '../../shell/window/confirm.service';
import { PendingPayments } from '../stored-payments/pending-payments';
import { KampoOperations } from './kampo-operations';
import { KampoBalance, KampoPendingOperation, deskOf, isRefundOver } from './kampo-records';
import { KampoService } from './kampo.service';

const text = (key: string): string => `ORDERS_PAVO.KAMPO_YENI.${key}`;

/** Money or a right that was taken from somebody, and whose check does not have it. */
@Injectable({ providedIn: 'root' })
export class KampoBalances {
  private readonly kampo = inject(KampoService);
  private readonly operations = inject(KampoOperations);
  private readonly pendingPayments = inject(PendingPayments);
  private readonly confirm = inject(ConfirmService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  /** Asks whether the money goes back. A no keeps it for the payment of this check. True when nothing is open any more. */
  async offerRefund(requestId: string): Promise<boolean> {
    const operation = this.operations.find(requestId);
    if (!operation?.odeme) return true;
    if (this.mayBeBooked(operation.desk_id)) return false;
    const [title, ...lines] = this.say('IADE_SORU', operation).split(/\n+/);
    const shallGoBack =
      operation.iade_bekliyor ||
      (await this.confirm.ask({
        title,
        text: lines.join('\n'),
        confirm: this.translations.text('COMMON.OK'),
      }));
    // While somebody was thinking another window may have booked it, or have begun to.
    const now = this.operations.find(requestId);
    if (!now) return true;
    if (now.yaziliyor !== operation.yaziliyor || this.mayBeBooked(operation.desk_id)) return false;
    if (shallGoBack) return this.refund(operation);
    this.kampo.log('pos.bakiye_iade_istenmedi', deskOf(operation), { request_id: requestId });
    this.toasts.always.info(this.say('DEVAM', operation));
    return false;
  }

  /** Somebody wants it to, and need not be asked. */
  async giveBack(requestId: string): Promise<void> {
    this.operations.change(requestId, { iade_bekliyor: true });
    await this.offerRefund(requestId);
  }

  /** Nobody has booked it, and it does not go back: it can still pay. */
  isWaiting({ kisi }: KampoBalance): boolean {
    const operation = this.operations.find(kisi.request_id);
    return !!operation && !operation.iade_bekliyor;
  }

  /** A device that has not said what became of a sale may have taken the rest. */
  mayBeBooked(deskId: string): boolean {
    return (
      this.pendingPayments.unsettled(deskId).length > 0 || this.pendingPayments.elsewhere(deskId).length > 0
    );
  }

  /**
   * Whoever has asked for it once must not get the money on a check as well: that is written down before. Who has read that
   * it failed is not told again by each further try.
   */
  async refund(operation: KampoPendingOperation, isRepeated = false): Promise<boolean> {
    const { request_id } = operation;
    this.operations.change(request_id, { iade_bekliyor: true });
    await untilOnDisk();
    const result = await this.kampo.iptal(request_id, 'kasa_odeme_tamamlanmadi', deskOf(operation));
    const { sonuc, reason, istekId: istek_id, mesaj: message } = result;
    this.kampo.log('pos.bakiye_iade', deskOf(operation), { request_id, sonuc, reason, istek_id });
    if (!isRefundOver(result)) {
      if (!isRepeated) this.toasts.always.error(message || this.say('IADE_OLMADI', operation));
      return false;
    }
    this.operations.remove(request_id);
    if (sonuc === 'tamam') this.toasts.always.success(this.say('IADE_EDILDI', operation));
    else this.toasts.always.error(message || this.say('IADE_OLMADI', operation), {}, { duration: Infinity });
    return true;
  }

  /** A right is somebody's too, though no money. */
  private say(key: string, { odeme, mod }: KampoPendingOperation): string {
    const name = text(`${mod === 'bakiye' ? 'BAKIYE' : 'HAK'}_${key}`);
    return this.translations.text(name, {
      tutar: this.currency.format(odeme?.tutar ?? 0),
      ad: odeme?.full_name ?? '',
    });
  }
}
