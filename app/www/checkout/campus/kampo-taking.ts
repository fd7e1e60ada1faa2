import { Injectable, inject } from '@angular/core';
import { pauseFor } from '../../core/requests/pause-for';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { KampoBalances } from './kampo-balances';
import { KampoDialogHost, KampoWritten } from './kampo-desk-host';
import { KampoLeftovers } from './kampo-leftovers';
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
import { KampoDeskSummary, isCovered, mealPayBody } from './kampo-summary';
import { KampoService, newRequestId } from './kampo.service';

const DEADLINE_MS = 60_000;
const PAUSE_MS = 3_000;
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
  private readonly leftovers = inject(KampoLeftovers);
  private readonly storage = inject(TokenStorageService);

  async take(task: KampoTask, { kisi, bilet }: KampoIdentity, mod: KampoMode): Promise<KampoEnd> {
    task.enter('taking');
    const summary = await task.host.sendAndRead();
    if (!summary) return stopped('MASA_YOK');
    if (summary.otherDiscount !== 'none') return { is: 'stopped', message: discountObstacle(summary) };
    if (isCovered(summary.remaining)) return { is: 'covered', message: text('KARSILANDI_FAZLA') };
    // What nobody has answered for may be taken: it goes back before anybody pays once more.
    for (const one of this.operations.all())
      if (one.desk_id === summary.deskId && one.vazgec_bekliyor && !(await this.leftovers.giveUp(one)))
        return stopped('ULASILAMADI');
    const request_id = newRequestId();
    const operation = await this.operations.save({
      mod,
      desk_id: summary.deskId,
      desk_name: summary.deskName,
      ...(summary.adisyon_no && { adisyon_no: summary.adisyon_no, adisyon_acilis: summary.adisyon_acilis }),
      request_id,
      olusturma: Date.now(),
      kisi_ad: kisi.ad,
      ...(kisi.uni_id && { uni_id: kisi.uni_id }),
      kisi_turu: kisi.kisi_turu,
      govde: { request_id, bilet, ...mealPayBody(summary, mod) },
    });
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
    const taken = { odeme, vazgec_bekliyor: false };
    this.operations.change(request_id, taken);
    const { tutar, odeme_turu, dusulen, tekrar } = odeme;
    const about = { request_id, tutar, dusulen, odeme_turu, tekrar, istek_id };
    this.kampo.log('pos.odeme_tamam', deskOf(operation), about);
    return this.write(task, { ...operation, ...taken });
  }
}

/** Why no right goes beside the discount that is there. */
export const discountObstacle = ({ otherDiscount }: KampoDeskSummary): string =>
  text(otherDiscount === 'campus' ? 'ESKI_KAMPO' : 'DIGER_ISKONTO');
