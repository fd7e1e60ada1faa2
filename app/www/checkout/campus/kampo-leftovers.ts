import { Injectable, computed, effect, inject, untracked } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CAMPUS_BALANCE, CAMPUS_MEAL } from '../../checks/payment-methods';
import { DutyHeir } from '../../core/duties/duties';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { listOf, recordOf, textOf } from '../../core/records/server-record';
import { aboutMoney } from '../../core/requests/server-calls';
import { RepeatedTask } from '../../core/time/repeated-task';
import { TableService } from '../../tables/desks/table.service';
import { LiveDesks } from '../../tables/saloons/live-desks';
import { BookingWitnesses } from '../books/booking-witness';
import { CheckHistory } from '../books/check-history';
import { SaleGuard } from '../sale/sale-guard';
import { KampoBalances } from './kampo-balances';
import { KampoOperations } from './kampo-operations';
import { KampoPendingOperation, deskOf, isOpenResult } from './kampo-records';
import { identityOf, isSameAdisyon, kampoCheckOf } from './kampo-summary';
import { KampoService } from './kampo.service';

const EVERY_MS = 30_000;
/** By then nobody waits for a payment any more. */
const OLD_MS = 300_000;
/** Whoever has moved guests may write that down so much later. */
const LATE_LOG_MS = 90_000;

const text = (key: string): string => `ORDERS_PAVO.KAMPO_YENI.${key}`;

/**
 * Looks after what a campus was asked for when nobody stands at the till for it any more: gives up what nobody has answered
 * for, and names what was taken for a check that was closed without it.
 */
@Injectable({ providedIn: 'root' })
export class KampoLeftovers implements DutyHeir {
  private readonly kampo = inject(KampoService);
  private readonly operations = inject(KampoOperations);
  private readonly balances = inject(KampoBalances);
  private readonly history = inject(CheckHistory);
  private readonly witnesses = inject(BookingWitnesses);
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  private readonly timer = new RepeatedTask(EVERY_MS, () => this.settle());
  /** Since when people know of it. */
  private readonly told = new Map<string, number>();
  private settling = Promise.resolve();

  private readonly hasAny = computed(() => this.operations.own().length > 0);
  /** Those whose check is not at their table any more: nobody waits for the next round there. */
  private readonly withoutCheck = computed(() =>
    this.operations
      .own()
      .filter((operation) => {
        const now = operation.odeme && this.live.find(operation.desk_id);
        return now && !isSameAdisyon(operation, kampoCheckOf(now));
      })
      .map(({ request_id }) => request_id)
      .join(),
  );

  constructor() {
    effect(() => (this.hasAny() ? this.timer.start() : this.timer.stop()));
    effect(() => {
      if (this.withoutCheck()) untracked(() => void this.settle());
    });
  }

  inherited(): void {
    void this.settle();
  }

  /** Somebody has just been paid here, and reads once more what is left. */
  remind(): void {
    this.told.clear();
    void this.settle();
  }

  /** A running sale looks after what is left at its desk. */
  settle(): Promise<void> {
    this.settling = this.settling
      .then(() => this.settleAll())
      .catch((error: unknown) => console.error('What a campus has taken could not be settled:', error));
    return this.settling;
  }

  /** Nobody waits for it any more. False when the campus has not heard of that. */
  async giveUp(operation: KampoPendingOperation): Promise<boolean> {
    const { request_id } = operation;
    const result = await this.kampo.abandon(request_id, 'kasa_kuyruk', true, deskOf(operation));
    if (isOpenResult(result)) return false;
    this.operations.remove(request_id);
    return true;
  }

  /** What was taken for a check that is gone; somebody wants to pay the next one. */
  async settleEarlier(operation: KampoPendingOperation): Promise<void> {
    const { request_id, adisyon_no, odeme, mod, yaziliyor } = operation;
    const desk = deskOf(operation);
    const about = { request_id, adisyon_no, odeme_var: !!odeme };
    if (await this.isBookedOrOpen(operation)) return;
    if (odeme && mod === 'bakiye') return void (await this.balances.offerRefund(request_id));
    if (odeme && yaziliyor) {
      // Who was given a right back that stands in the books would eat for nothing: people have to look.
      this.kampo.log('pos.onceki_adisyon_hakki', desk, { ...about, sonuc: 'belirsiz' });
      this.operations.remove(request_id);
    } else {
      const result = await this.kampo.abandon(request_id, 'onceki_adisyon', true, desk);
      const { sonuc, istekId: istek_id } = result;
      this.kampo.log('pos.onceki_adisyon_hakki', desk, { ...about, sonuc, istek_id });
      if (!isOpenResult(result)) this.operations.remove(request_id);
    }
    if (odeme) this.toasts.always.warning(text('ONCEKI_ADISYON'));
  }

  private async settleAll(): Promise<void> {
    for (const { request_id } of this.operations.own()) {
      const operation = await this.leftover(request_id);
      if (operation?.odeme) await this.settleTaken(operation);
      else if (operation) {
        const isDue = operation.vazgec_bekliyor || !(Date.now() - operation.olusturma < OLD_MS);
        if (isDue) await this.giveUp(operation);
      }
    }
  }

  /** As it stands by now; null when it is settled, or a sale of its desk is running in any window of this device. */
  private async leftover(requestId: string): Promise<KampoPendingOperation | null> {
    const deskId = this.operations.find(requestId)?.desk_id;
    return !deskId || (await this.guard.isRunning(deskId)) ? null : this.operations.find(requestId);
  }

  private async settleTaken(operation: KampoPendingOperation): Promise<void> {
    const { request_id, adisyon_no, desk_id, iade_bekliyor } = operation;
    if (!adisyon_no || this.balances.mayBeBooked(desk_id)) return;
    if (iade_bekliyor) return void (await this.balances.refund(operation, true));
    const toldAt = this.told.get(request_id);
    if (toldAt && Date.now() - toldAt > LATE_LOG_MS) return;
    const now = await this.tables.getTable(desk_id, aboutMoney).catch(() => undefined);
    if (now === undefined || (now && isSameAdisyon(operation, kampoCheckOf(now)))) return;
    if (await this.hasMoved(operation)) {
      this.told.delete(request_id);
      return this.toasts.dismiss(request_id);
    }
    if (!toldAt && !(await this.isBookedOrOpen(operation))) this.sayUnused(operation);
  }

  /** The guests have taken along what somebody has paid for them. */
  private async hasMoved(operation: KampoPendingOperation): Promise<boolean> {
    const lines = listOf(operation.govde['sepet']).map((line) => textOf(recordOf(line)?.['key']));
    const now = await this.witnesses.whereWholeCheckMoved(identityOf(operation), lines);
    if (now)
      this.operations.change(operation.request_id, {
        desk_id: now._id,
        desk_name: now.name.trim(),
        ...kampoCheckOf(now),
      });
    return !!now;
  }

  /** Another till has closed the table without the right or the money that somebody had brought for it. */
  private sayUnused({ request_id, odeme, mod, desk_name }: KampoPendingOperation): void {
    if (!odeme || !this.operations.find(request_id)) return;
    this.told.set(request_id, Date.now());
    const words = { masa: desk_name, ad: odeme.full_name, tutar: this.currency.format(odeme.tutar) };
    const isMoney = mod === 'bakiye';
    const label = isMoney ? 'REPORTS.RECEIPT_DETAIL.KAMPO_IADE_ET' : text('HAK_IADE_ET');
    const onClick = () => void this.balances.giveBack(request_id);
    const action = { label: this.translations.text(label), onClick };
    const unused = text(isMoney ? 'BAKIYE_ACIK' : 'HAK_ACIK');
    this.toasts.always.warning(unused, words, { id: request_id, duration: Infinity, action });
  }

  /** A payment of a check that is gone may have come to the books all the same, with an answer that got lost. */
  private async isBookedOrOpen(operation: KampoPendingOperation): Promise<boolean> {
    const { desk_id, request_id: requestId, odeme, mod, yaziliyor } = operation;
    const check = identityOf(operation);
    if (!yaziliyor || !check) return false;
    const isPart = mod === 'indirim' || (mod === 'kapli' && odeme?.odeme_turu !== 'tam');
    const pays = { [(mod === 'bakiye' ? CAMPUS_BALANCE : CAMPUS_MEAL).index]: odeme?.tutar ?? 0 };
    const trace = mod === 'indirim' ? { rightId: requestId } : { pays, requestId };
    const endedBy = await this.history.endedBy(check, desk_id, trace, { isPart }).catch(() => undefined);
    if (endedBy === null) this.kampo.booked({ request_id: requestId });
    // As long as nobody answers, nothing is given back that may stand in the books.
    return typeof endedBy !== 'string';
  }
}
