import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { KampoResult } from './kampo-records';
import { KampoService } from './kampo.service';

/** As managers and the campus read it. */
export const CANCEL_REASON = 'Pavo satış iptali';

/** What a closed check has taken from somebody's balance. */
export interface PaidFromBalance {
  requestId: string;
  /** Of the closed check. */
  gelirId: string;
  deskName: string;
  ad: string;
  tutar: number;
}

/** Gives a balance its part back when the card payment of a closed check is cancelled. */
@Injectable({ providedIn: 'root' })
export class KampoRefunds {
  private readonly kampo = inject(KampoService);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);

  /** May be asked for as often as one likes: it goes back once. Whoever has asked may be elsewhere when it fails. */
  async refund({ requestId, gelirId, deskName, ad, tutar }: PaidFromBalance): Promise<KampoResult> {
    const desk = { id: '', name: deskName };
    const answer = await this.kampo.iptal(requestId, CANCEL_REASON, desk, gelirId);
    if (answer.sonuc === 'tamam') this.toasts.dismiss(requestId);
    else {
      const words = { masa: deskName || '-', ad: ad || '-', tutar: this.currency.format(tutar) };
      const options = { id: requestId, duration: Infinity, closeButton: true };
      this.toasts.always.warning('ORDERS_PAVO.KAMPO_YENI.IADE_KALDI', words, options);
    }
    return answer;
  }
}
