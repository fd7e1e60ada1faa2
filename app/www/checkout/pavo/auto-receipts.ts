import { Injectable, inject } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { PLATFORMS } from '../../checks/platforms/platforms';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { roundMoney } from '../../core/formats/round-money';
import { Translations } from '../../core/languages/translations';
import { amountOf, listOf, recordOf } from '../../core/records/server-record';
import { askAgain } from '../../core/requests/retries';
import { pauseFor } from '../../core/requests/pause-for';
import { httpStatus } from '../../core/requests/session-verdict';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { untilOnDisk } from '../../core/storage/journal';
import { RepeatedTask } from '../../core/time/repeated-task';
import { Toasts } from '../../core/toasts/toasts';
import { orderNoOf } from '../stored-payments/new-stored-payment';
import { autoReceiptPayIndex, autoReceiptTerminal } from './auto-receipt-choice';
import { AutoReceipt, readAutoReceipt } from './auto-receipt';
import { GMP_ERROR, GmpAnswer, gmpSaleStatus } from './gmp-answer';
import { gmpPaysFromSaleData } from './gmp-pays';
import { addressOf } from './pavo-local-check';
import { GmpReceiptRequest, GmpSaleData, PavoService } from './pavo.service';

/** A terminal needs a moment between two receipts. */
const SPACING_MS = 5_000;
const SALE_WAIT_MS = 90_000;
const ASK_EVERY_MS = 5_000;
const MOST_QUESTIONS = 12;
const SAVE_TRIES = 3;
const SAVE_PAUSE_MS = 2_000;
const FLUSH_EVERY_MS = 30_000;
/** Six hours of trying. A till that is switched off tries nothing, and forgets nothing. */
const MOST_PASSES = 720;
const WARNING = { duration: 15_000 };

/**
 * Has a terminal print the fiscal receipt of an order that nobody pays at the till. What the server has not heard of stands
 * on the device until it has.
 */
@Injectable({ providedIn: 'root' })
export class AutoReceipts implements SessionStore, DutyHeir {
  private readonly duties = inject(Duties).of('receipt', readAutoReceipt);
  private readonly pavo = inject(PavoService);
  private readonly storage = inject(TokenStorageService);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** One receipt after the other. */
  private queue: Promise<unknown> = Promise.resolve();
  /** By a clock that nobody moves. */
  private lastFinishedAt = -SPACING_MS;
  private readonly active = new Set<string>();
  /** What people know already of those that may be missing. */
  private readonly told = new Map<string, string>();
  private isFlushing = false;
  private readonly timer = new RepeatedTask(FLUSH_EVERY_MS, () => this.flush());

  sessionStarted(): void {
    this.timer.start();
    void this.flush();
  }

  backOnline(): void {
    void this.flush();
  }

  inherited(): void {
    void this.flush();
  }

  /** The business wants a receipt for such orders, and it is known how this one is paid. */
  wants(order: OnlineOrder): boolean {
    return this.planOf(order) !== null;
  }

  /**
   * Prints the receipt of the order whose table this is. Answers no when nothing was sent to the terminal: then it may be
   * tried again. The person hears of it either way.
   */
  issue(order: OnlineOrder, deskId: string): Promise<boolean> {
    const turn = this.queue.then(async () => {
      await pauseFor(this.lastFinishedAt + SPACING_MS - performance.now());
      return this.issueNow(order, deskId).finally(() => (this.lastFinishedAt = performance.now()));
    });
    this.queue = turn.catch((error: unknown) => console.error('Pavo otomatik fiş hatası', error));
    return turn;
  }

  private planOf(order: OnlineOrder) {
    if (!this.settings.isPavoEnabled()) return null;
    const terminal = autoReceiptTerminal(order.platform, this.storage.getRest()?.settings ?? {});
    if (!terminal) return null;
    const payIndex = autoReceiptPayIndex(order);
    if (payIndex === null)
      console.info('Pavo otomatik fiş: kapıda kartlı/bilinmeyen ödeme, fiş kesilmedi', order.code);
    return payIndex === null ? null : { terminal: addressOf(terminal), payIndex };
  }

  private async issueNow(order: OnlineOrder, deskId: string): Promise<boolean> {
    const plan = this.planOf(order);
    if (!plan) return false;
    const { terminal, payIndex } = plan;
    const label = `${PLATFORMS[order.platform].label} #${order.code}`;
    const body = { desk_id: deskId, pays: {}, pay_amount: null, auto_pay_index: payIndex };
    const build = () => this.pavo.gmpBuildSaleData(body, { silent: true });
    const data = await askAgain(build).catch(() => null);
    if (!data) {
      this.warn('FAILED', label);
      return false;
    }
    const id = orderNoOf({ _id: deskId });
    this.active.add(id);
    this.duties.keep({ id, deskId, label, terminal, payIndex, amount: amountIn(data) });
    try {
      const receipt = this.duties.find(id)!;
      await untilOnDisk();
      const printed = await this.print(receipt, data);
      if (printed) await this.save(printed);
      else if (printed === null) this.sayMissing(receipt);
    } finally {
      this.active.delete(id);
    }
    return true;
  }

  /**
   * The receipt with what the server needs to know; null when it is not printed, as far as anybody can tell, and undefined
   * when another window finds out.
   */
  private async print(receipt: AutoReceipt, data: GmpSaleData): Promise<AutoReceipt | null | undefined> {
    let said = await this.sell(receipt, data);
    if (isError(said, 'notPaired')) {
      // It refuses before it prints anything.
      await this.pavo.gmpPairing(receipt.terminal).catch(() => null);
      said = await this.sell(receipt, data);
    }
    let answer = said;
    let missing = 0;
    for (let asked = 0; ; asked++) {
      const printed = this.read(answer, receipt);
      if (printed !== undefined) return printed;
      if (asked === MOST_QUESTIONS) return null;
      await pauseFor(ASK_EVERY_MS);
      if (!this.duties.lookUp(receipt.id)) return undefined;
      answer = await this.ask(receipt);
      if (!isError(answer, 'notFound')) missing = 0;
      // Somebody else was paying on it.
      else if (isError(said, 'ongoing')) answer = said = await this.sell(receipt, data);
      // What got lost may still arrive.
      else if (said || ++missing === 2) return this.forget(receipt);
    }
  }

  /** Null when it was not printed; undefined as long as nobody knows, and it stays stored. */
  private read(answer: GmpAnswer | null, receipt: AutoReceipt): AutoReceipt | null | undefined {
    const status = gmpSaleStatus(answer, receipt.amount);
    if (status === 'completed') return this.printed(receipt, answer!);
    return status === 'failed' && !answer!.HasError ? this.forget(receipt) : undefined;
  }

  /** The next session goes on with it when this one has ended meanwhile. */
  private printed(receipt: AutoReceipt, answer: GmpAnswer): AutoReceipt {
    const payload = payloadOf(receipt, answer);
    return this.duties.change(receipt.id, { payload }) ?? { ...receipt, payload };
  }

  private forget({ id }: AutoReceipt): null {
    this.duties.end(id);
    return null;
  }

  private ask({ terminal, id }: AutoReceipt): Promise<GmpAnswer | null> {
    return this.pavo.gmpGetSaleResult(terminal, id).catch(() => null);
  }

  private sell({ terminal, id }: AutoReceipt, data: GmpSaleData): Promise<GmpAnswer | null> {
    return this.pavo.gmpSale(terminal, id, data, { waitMs: SALE_WAIT_MS }).catch(() => null);
  }

  private async save(receipt: AutoReceipt): Promise<void> {
    const { label } = receipt;
    for (let tries = 0; tries < SAVE_TRIES; tries++) {
      if (await this.saveOnce(receipt)) return void this.toasts.success(this.text('DONE', label));
      await pauseFor(SAVE_PAUSE_MS);
    }
    this.toasts.info(this.text('SAVE_DEFERRED', label), { duration: 8_000 });
  }

  private async saveOnce(receipt: AutoReceipt): Promise<boolean> {
    const isSaved = await this.pavo.gmpSaveReceipt(receipt.payload!).then(
      () => true,
      // It is saved already.
      (error: unknown) => httpStatus(error) === 409,
    );
    if (isSaved) this.duties.end(receipt.id);
    return isSaved;
  }

  private async flush(): Promise<void> {
    if (this.isFlushing || !this.storage.getAccessToken()) return;
    this.isFlushing = true;
    try {
      for (const { id } of this.duties.own()) {
        const receipt = this.active.has(id) ? undefined : this.duties.find(id);
        if (receipt) await this.settle(receipt);
      }
    } catch (error) {
      console.error('Pavo otomatik fiş hatası', error);
    } finally {
      this.isFlushing = false;
    }
  }

  private async settle(receipt: AutoReceipt): Promise<void> {
    const { label, payload, passes = 0 } = receipt;
    const left = payload ? !(await this.saveOnce(receipt)) && receipt : await this.findOut(receipt);
    if (!left) return;
    if (passes < MOST_PASSES) return void this.duties.change(left.id, { ...left, passes: passes + 1 });
    if (payload) this.warn('SAVE_FAILED', label);
    else this.sayMissing(receipt);
    this.duties.end(receipt.id);
  }

  /** The receipt as long as the terminal does not say whether it has printed it. */
  private async findOut(receipt: AutoReceipt): Promise<AutoReceipt | null> {
    const answer = await this.ask(receipt);
    const printed = this.read(answer, receipt);
    const notFoundCount = isError(answer, 'notFound') ? (receipt.notFoundCount ?? 0) + 1 : 0;
    if (printed === undefined && notFoundCount < 2) return { ...receipt, notFoundCount };
    if (printed) await this.save(printed);
    else {
      this.duties.end(receipt.id);
      this.sayMissing(receipt);
    }
    return null;
  }

  /** Whoever hears that it failed prints another one: one that is stored still may have been printed. */
  private sayMissing({ id, label }: AutoReceipt): void {
    const what = this.duties.find(id) ? 'IN_DOUBT' : 'FAILED';
    // Once, unless the page was reloaded since.
    if (this.told.get(id) !== what) this.warn(what, label);
    this.told.set(id, what);
  }

  private warn(what: 'FAILED' | 'IN_DOUBT' | 'SAVE_FAILED', label: string): void {
    this.toasts.warning(this.text(what, label), WARNING);
  }

  private text(what: string, label: string): string {
    return this.translations.text(`ORDERS_PAVO.AUTO_RECEIPT.${what}`, { label });
  }
}

const isError = (answer: GmpAnswer | null, error: keyof typeof GMP_ERROR): boolean =>
  !!answer?.HasError && answer.ErrorCode === GMP_ERROR[error];

const amountIn = ({ PaymentInformations, ExternalPayments }: GmpSaleData): number =>
  roundMoney(
    [PaymentInformations, ExternalPayments]
      .flatMap(listOf)
      .reduce<number>((sum, pay) => sum + amountOf(recordOf(pay)?.['Amount']), 0),
  );

function payloadOf(receipt: AutoReceipt, { Data }: GmpAnswer): GmpReceiptRequest {
  const { deskId, terminal, id, payIndex, amount } = receipt;
  const asked = { [payIndex]: amount };
  return {
    desk_id: deskId,
    ...terminal,
    order_no: id,
    pays: gmpPaysFromSaleData(Data, asked) ?? asked,
    sale_number: Data?.['SaleNumber'] ?? null,
    sale_uid: Data?.['SaleUid'] ?? null,
    financial_documents: Data?.['FinancialDocuments'] ?? null,
  };
}
