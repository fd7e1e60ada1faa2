import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CAMPUS_BALANCE, CAMPUS_MEAL } from '../../checks/payment-methods';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { pauseFor } from '../../core/requests/pause-for';
import { aboutMoney } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { TableService } from '../../tables/desks/table.service';
import { CheckHistory } from '../books/check-history';
import { SaleGuard } from '../sale/sale-guard';
import { KampoBalances } from './kampo-balances';
import { KampoDialogHost, KampoWritten } from './kampo-desk-host';
import { KampoOperations } from './kampo-operations';
import {
  KampoBalance,
  KampoIdentity,
  KampoMealPayment,
  KampoMode,
  KampoPendingOperation,
  KampoRight,
  balanceOf,
  deskOf,
  isOpenResult,
  readMealPayment,
  rightOf,
} from './kampo-records';
import {
  KampoDeskSummary,
  identityOf,
  isCovered,
  isSameAdisyon,
  kampoCheckOf,
  mealPayBody,
} from './kampo-summary';
import { KampoService, newRequestId } from './kampo.service';

const DEADLINE_MS = 60_000;
const PAUSE_MS = 3_000;
/** By then nobody waits for a payment any more. */
const OLD_MS = 300_000;
const WRITES = 3;
const WRITE_PAUSE_MS = 2_000;

/** What the till does meanwhile. */
export type KampoWork = 'taking' | 'writing';

export interface KampoTask {
  host: KampoDialogHost;
  enter(work: KampoWork): void;
}

/** How it ended. `message` is a key, or the service's own words. */
export type KampoEnd =
  | { is: 'done'; written?: { right: KampoRight; urun: string; how: KampoWritten } }
  /** Money from a balance, for the payment window; with `isPart` it does not pay all. */
  | { is: 'balance'; balance: KampoBalance; isPart: boolean }
  | { is: 'refused' | 'covered'; title?: string; message: string }
  /** It goes no further now. With `isUnwritten` something was taken that did not reach the desk. */
  | { is: 'stopped'; title?: string; message: string; isUnwritten?: boolean };

const text = (key: string): string => `ORDERS_PAVO.KAMPO_YENI.${key}`;
const stopped = (key: string): KampoEnd => ({ is: 'stopped', message: text(key) });

/**
 * Takes a right or money off somebody, and brings it to the desk. Every payment is written down on this device before the
 * service is asked, and stays there until it stands on the check, was refused or is given up there too.
 */
@Injectable({ providedIn: 'root' })
export class KampoTaking {
  private readonly kampo = inject(KampoService);
  private readonly operations = inject(KampoOperations);
  private readonly balances = inject(KampoBalances);
  private readonly history = inject(CheckHistory);
  private readonly storage = inject(TokenStorageService);
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  async take(task: KampoTask, { kisi, bilet }: KampoIdentity, mod: KampoMode): Promise<KampoEnd> {
    task.enter('taking');
    const summary = await task.host.sendAndRead();
    if (!summary) return stopped('MASA_YOK');
    if (summary.otherDiscount !== 'none') return { is: 'stopped', message: discountObstacle(summary) };
    if (isCovered(summary.remaining)) return { is: 'covered', message: text('KARSILANDI_FAZLA') };
    // What nobody has answered for may be taken: it goes back before anybody pays once more.
    for (const one of this.operations.all())
      if (one.desk_id === summary.deskId && one.vazgec_bekliyor && !(await this.giveUp(one)))
        return stopped('ULASILAMADI');
    const request_id = newRequestId();
    const operation: KampoPendingOperation = {
      mod,
      rest: this.storage.getRestId(),
      desk_id: summary.deskId,
      desk_name: summary.deskName,
      ...(summary.adisyon_no && { adisyon_no: summary.adisyon_no, adisyon_acilis: summary.adisyon_acilis }),
      request_id,
      olusturma: Date.now(),
      kisi_ad: kisi.ad,
      ...(kisi.uni_id && { uni_id: kisi.uni_id }),
      kisi_turu: kisi.kisi_turu,
      govde: { request_id, bilet, ...mealPayBody(summary, mod) },
    };
    this.operations.save(operation);
    return this.askUntilAnswered(task, operation);
  }

  /** What an earlier opening of this check has left behind. */
  async recover(task: KampoTask, operation: KampoPendingOperation): Promise<KampoEnd> {
    const { request_id, mod, odeme, vazgec_bekliyor = false } = operation;
    const desk = deskOf(operation);
    this.kampo.log('pos.kurtarma', desk, { request_id, odeme_var: !!odeme, vazgec_bekliyor, mod });
    // Somebody wanted the money back, and the service did not answer.
    if (operation.iade_bekliyor)
      return (await this.balances.offerRefund(request_id)) ? { is: 'done' } : stopped('BAGLANTI');
    if (odeme) return this.write(task, operation);
    task.enter('taking');
    const result = await this.kampo.abandon(request_id, 'kasa_kurtarma', false, desk);
    const late = readMealPayment(result.veri?.['odeme']);
    if (result.sonuc === 'tamam' && late) return this.keepAndWrite(task, operation, late, result.istekId);
    if (result.sonuc === 'tekrar_dene') return this.askUntilAnswered(task, operation, 0);
    if (isOpenResult(result)) return stopped('BAGLANTI');
    this.operations.remove(request_id);
    return { is: 'done' };
  }

  /** What was taken for a check that is gone. */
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

  /** Gives up what nobody waits for any more, in the background. A running sale looks after what is left at its desk. */
  async giveUpForgotten(): Promise<void> {
    for (const { request_id } of this.operations.all()) {
      const operation = await this.leftover(request_id);
      if (!operation || operation.odeme) continue;
      const isDue = operation.vazgec_bekliyor || !(Date.now() - operation.olusturma < OLD_MS);
      if (isDue) await this.giveUp(operation);
    }
  }

  /** As it stands by now; null when it is settled, or a sale of its desk is running in any window of this device. */
  private async leftover(requestId: string): Promise<KampoPendingOperation | null> {
    const deskId = this.operations.find(requestId)?.desk_id;
    return !deskId || (await this.guard.isRunning(deskId)) ? null : this.operations.find(requestId);
  }

  private async giveUp(operation: KampoPendingOperation): Promise<boolean> {
    const { request_id } = operation;
    const result = await this.kampo.abandon(request_id, 'kasa_kuyruk', true, deskOf(operation));
    if (isOpenResult(result)) return false;
    this.operations.remove(request_id);
    return true;
  }

  /** Another till may have closed a table without the right or the money that somebody has brought for it. */
  async sayUnused(): Promise<void> {
    for (const { request_id } of this.operations.all()) {
      const operation = await this.leftover(request_id);
      if (!operation?.odeme || !operation.adisyon_no) continue;
      const { odeme, mod, desk_id, desk_name } = operation;
      if (this.balances.mayBeBooked(desk_id)) continue;
      if (operation.iade_bekliyor) {
        await this.balances.offerRefund(request_id);
        continue;
      }
      const now = await this.tables.getTable(desk_id, aboutMoney).catch(() => undefined);
      const isThere = now === undefined || (now && isSameAdisyon(operation, kampoCheckOf(now)));
      if (isThere || (await this.isBookedOrOpen(operation))) continue;
      const words = { masa: desk_name, ad: odeme.full_name, tutar: this.currency.format(odeme.tutar) };
      const isMoney = mod === 'bakiye';
      const label = isMoney ? 'REPORTS.RECEIPT_DETAIL.KAMPO_IADE_ET' : text('HAK_IADE_ET');
      const onClick = () => void this.balances.giveBack(request_id);
      const action = { label: this.translations.text(label), onClick };
      const unused = text(isMoney ? 'BAKIYE_ACIK' : 'HAK_ACIK');
      this.toasts.always.warning(unused, words, { id: request_id, duration: Infinity, action });
    }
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

  /** Brings to the desk what was taken. */
  async write({ host, enter }: KampoTask, operation: KampoPendingOperation): Promise<KampoEnd> {
    const { odeme, request_id, mod } = operation;
    if (!odeme) return stopped('YAZILAMADI');
    enter('writing');
    const desk = deskOf(operation);
    const { tutar, odeme_turu } = odeme;
    if (mod === 'bakiye') {
      const kalan = odeme['kalan_tutar'];
      this.kampo.log('pos.bakiye_odemesi', desk, { request_id, tutar, odeme_turu, kalan });
      return { is: 'balance', balance: balanceOf(operation, odeme), isPart: odeme_turu === 'kismi' };
    }
    const right = rightOf(operation, odeme);
    for (let attempt = 0; attempt < WRITES; attempt++) {
      if (attempt) await pauseFor(WRITE_PAUSE_MS);
      const how =
        mod === 'kapli'
          ? await host.payMeal(odeme, right, operation)
          : await host.writeRight(right, operation);
      if (!how) continue;
      this.operations.remove(request_id);
      this.kampo.log('pos.masaya_yazildi', desk, { request_id, tutar, sonuc: how });
      return { is: 'done', written: { right, urun: odeme.esas.name, how } };
    }
    this.kampo.log('pos.masaya_yazilamadi', desk, { request_id, tutar });
    return { is: 'stopped', message: text('YAZILAMADI'), isUnwritten: true };
  }

  /** Asks until the service has said yes or no. After a minute the guest pays otherwise, and the service hears of it. */
  private async askUntilAnswered(
    task: KampoTask,
    operation: KampoPendingOperation,
    morePasses = 1,
  ): Promise<KampoEnd> {
    task.enter('taking');
    const { request_id, govde: body } = operation;
    const desk = deskOf(operation);
    const { session } = this.storage;
    const end = performance.now() + DEADLINE_MS;
    let refusal: KampoEnd | null = null;
    for (;;) {
      const result = await this.kampo.mealPay(body, desk);
      const { sonuc, reason, istekId: istek_id, title, mesaj: message } = result;
      const odeme = sonuc === 'tamam' && readMealPayment(result.veri);
      if (odeme) return this.keepAndWrite(task, operation, odeme, istek_id);
      if (sonuc === 'red' || sonuc === 'vazgecildi') {
        this.kampo.log('pos.odeme_red', desk, { request_id, reason, istek_id });
        refusal = { is: 'refused', title, message: message || text('RED') };
        if (result.isShaky) break;
        this.operations.remove(request_id);
        return refusal;
      }
      // Who works here now may belong to another business. What is written down waits.
      if (session !== this.storage.session) return stopped('OTURUM');
      if (performance.now() >= end) break;
      await pauseFor(PAUSE_MS);
    }
    const result = await this.kampo.abandon(request_id, 'kasa_yanitsiz', false, desk);
    const { sonuc, istekId: istek_id } = result;
    this.kampo.log('pos.vazgec', desk, { request_id, sonuc, istek_id });
    const late = readMealPayment(result.veri?.['odeme']);
    if (sonuc === 'tamam' && late) return this.keepAndWrite(task, operation, late, istek_id);
    const isToTry = sonuc === 'tekrar_dene';
    if (isToTry && morePasses) return this.askUntilAnswered(task, operation, morePasses - 1);
    if (isToTry || isOpenResult(result)) this.operations.change(request_id, { vazgec_bekliyor: true });
    else this.operations.remove(request_id);
    return refusal ?? stopped('ULASILAMADI');
  }

  private keepAndWrite(
    task: KampoTask,
    operation: KampoPendingOperation,
    odeme: KampoMealPayment,
    istek_id?: string,
  ): Promise<KampoEnd> {
    const { request_id } = operation;
    const paid = { ...operation, odeme, vazgec_bekliyor: false };
    this.operations.save(paid);
    const { tutar, odeme_turu, dusulen, tekrar } = odeme;
    const about = { request_id, tutar, dusulen, odeme_turu, tekrar, istek_id };
    this.kampo.log('pos.odeme_tamam', deskOf(operation), about);
    return this.write(task, paid);
  }
}

/** Why no right goes beside the discount that is there. */
export const discountObstacle = ({ otherDiscount }: KampoDeskSummary): string =>
  text(otherDiscount === 'campus' ? 'ESKI_KAMPO' : 'DIGER_ISKONTO');
