import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { Duty, NewDuty } from '../../core/duties/duty-shelf';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { ServerRecord, textOf } from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { untilOnDisk } from '../../core/storage/journal';
import { KampoResult, isRefundOver } from './kampo-records';
import { KampoService } from './kampo.service';

/** As managers and the campus read it. */
export const CANCEL_REASON = 'Pavo satış iptali';

/** What a closed check has taken from somebody's balance. Its id is the campus's number for that payment. */
export interface PaidFromBalance extends Duty {
  /** Of the closed check. */
  gelirId: string;
  deskName: string;
  ad: string;
  tutar: number;
}

/**
 * Gives a balance its part back when the card payment of a closed check is cancelled. It goes on until the campus has done
 * it or says why it won't.
 */
@Injectable({ providedIn: 'root' })
export class KampoRefunds implements DutyHeir {
  private readonly kampo = inject(KampoService);
  private readonly duties = inject(Duties).of('refund', readPaid);
  private readonly retries = inject(Retries);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);

  /** Whose failure people have read. */
  private readonly told = new Set<string>();

  /**
   * Written down before anything else happens. May be asked for as often as one likes: it goes back once. Answers what the
   * campus says first.
   */
  refund(paid: NewDuty<PaidFromBalance>): Promise<KampoResult> {
    this.told.delete(paid.id);
    if (this.duties.find(paid.id)) return this.ask(paid);
    this.duties.keep(paid);
    return new Promise((tell) => this.goOn(paid.id, tell));
  }

  inherited(ids: readonly string[]): void {
    for (const id of ids) this.goOn(id);
  }

  private goOn(id: string, tell?: (first: KampoResult) => void): void {
    const ask = async () => {
      const paid = this.duties.find(id);
      const answer = paid && (await this.ask(paid));
      if (answer) tell?.(answer);
      if (answer && !isRefundOver(answer)) throw new Error('The campus has not given it back yet');
    };
    void this.retries.untilDone(ask, () => !!this.duties.find(id));
  }

  /** Whoever has asked may be elsewhere when it fails. */
  private async ask({ id, gelirId, deskName, ad, tutar }: NewDuty<PaidFromBalance>): Promise<KampoResult> {
    await untilOnDisk();
    const answer = await this.kampo.iptal(id, CANCEL_REASON, { id: '', name: deskName }, gelirId);
    const isOver = isRefundOver(answer);
    if (isOver) this.duties.end(id);
    if (answer.sonuc === 'tamam') this.toasts.dismiss(id);
    else if (isOver || !this.told.has(id)) {
      this.told.add(id);
      const [masa, amount] = [deskName || '-', this.currency.format(tutar)];
      const words = { masa, ad: ad || '-', tutar: amount, neden: answer.mesaj };
      const options = { id, duration: Infinity, closeButton: true };
      this.toasts.always.warning(
        `ORDERS_PAVO.KAMPO_YENI.${isOver ? 'IADE_RED' : 'IADE_KALDI'}`,
        words,
        options,
      );
    }
    return answer;
  }
}

const readPaid = (stored: ServerRecord): PaidFromBalance | null =>
  textOf(stored['id']) ? (stored as unknown as PaidFromBalance) : null;
