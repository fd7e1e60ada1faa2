import { Injectable, inject, linkedSignal, signal } from '@angular/core';
import { CANCEL_REASON, KampoRefunds } from '../../checkout/campus/kampo-refunds';
import { Confirmation } from '../../checkout/stored-payments/stored-payment';
import { PavoCancelCheck } from '../../checkout/pavo/pavo-cancel-check';
import { PendingPayments } from '../../checkout/stored-payments/pending-payments';
import { TextParams, Translations } from '../../core/languages/translations';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { textOf } from '../../core/records/server-record';
import { PavoTerminal } from '../../core/settings/payment-terminals';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { ManagerApproval } from '../../discounts/manager-approval';
import { ConfirmService } from '../../shell/window/confirm.service';
import { ReportReceipt } from '../report-receipt';

type Step = 'running' | 'done' | 'failed';

/** How far the cancelling of one sale is; the texts are for people. */
export interface Cancelling {
  sale?: Step;
  saleFailure?: string;
  /** What a campus purse had paid of it goes back too. */
  refund?: Step;
  refundFailure?: string;
}

/** Has a terminal give the money of a closed check back. It goes on when nobody looks at the check any more. */
@Injectable({ providedIn: 'root' })
export class SaleCancelling {
  private readonly settings = inject(RestSettingsService);
  private readonly approval = inject(ManagerApproval);
  private readonly confirm = inject(ConfirmService);
  private readonly terminal = inject(PavoCancelCheck);
  private readonly pending = inject(PendingPayments);
  private readonly refunds = inject(KampoRefunds);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);

  private readonly all = signal<ReadonlyMap<string, Cancelling>>(new Map());

  /** By `gelir_id`, whether the server has heard of it or not. */
  readonly cancelled = linkedSignal<readonly string[], ReadonlySet<string>>({
    source: () => {
      const here = [...this.all()].filter(([, { sale }]) => sale === 'done').map(([gelirId]) => gelirId);
      const stored = this.pending.list().filter((one) => one.kind === 'pavoCancel' && one.confirmPayload);
      return [...here, ...stored.map(({ orderNo }) => orderNo)];
    },
    // One that the server has heard of is stored no more; the lists on the screen are older than that.
    computation: (gelirIds, before) => new Set([...(before?.value ?? []), ...gelirIds]),
  }).asReadonly();

  stateOf(gelirId: string): Cancelling {
    return this.all().get(gelirId) ?? {};
  }

  /** Only a till for direct sales gives money back, and any till what a campus purse has helped to pay. */
  canCancel(receipt: ReportReceipt): boolean {
    const { pavo_payment: sale, pavo_canceled } = receipt;
    if (!sale || pavo_canceled || !(this.settings.isMarketEnabled() || purseOf(receipt))) return false;
    const isLocal = sale.type === 'gmp' || sale.payment_reference === 'gmp';
    return isLocal && !!this.terminalOf(receipt) && !!sale.order_no;
  }

  /** Resolves when the terminal has answered and the server was told. */
  async cancel(receipt: ReportReceipt): Promise<void> {
    const { gelir_id } = receipt;
    if (this.stateOf(gelir_id).sale === 'running') return;
    this.change(gelir_id, { sale: 'running', saleFailure: undefined });
    if (!(await this.isMeant(receipt))) return this.change(gelir_id, { sale: undefined });
    const { order_no } = receipt.pavo_payment!;
    const purse = purseOf(receipt);
    // Written down first: the page may be gone before the terminal has answered.
    const sale = await this.pending.addWithoutDesk({
      orderNo: gelir_id,
      kind: 'pavoCancel',
      terminal: this.terminalOf(receipt)!,
      details: {
        ...{ gelir_id, order_no },
        ...(purse && { purse: purse.request_id, purse_ad: purse.ad, purse_tutar: purse.bakiye_tutar }),
      },
      deskName: receipt.desk_name,
      payAmount: receipt.total_price,
    });
    const word = await this.terminal.cancel(sale);
    if (word.is === 'taken') return this.givenBack(receipt, word.confirmPayload);
    if (word.is === 'not taken') this.pending.remove(gelir_id);
    else this.pending.markInactive(gelir_id);
    // The guest may have the money by now: nobody shall give it back a second time.
    const failed = word.is === 'not taken' ? 'GMP_CANCEL_FAILED' : 'CANCEL_IN_DOUBT';
    const amount = this.currency.format(receipt.total_price);
    const saleFailure =
      word.message || this.translations.text(`REPORTS.RECEIPT_DETAIL.${failed}`, { amount });
    this.change(gelir_id, { sale: 'failed', saleFailure });
  }

  /** May be asked for as often as one likes: the campus gives it back once. */
  async refund(receipt: ReportReceipt): Promise<void> {
    const purse = purseOf(receipt);
    const { gelir_id, desk_name: deskName } = receipt;
    if (!purse || this.stateOf(gelir_id).refund === 'running') return;
    this.change(gelir_id, { refund: 'running', refundFailure: undefined });
    const { request_id: id, ad, bakiye_tutar: tutar } = purse;
    const answer = await this.refunds.refund({ id, gelirId: gelir_id, deskName, ad, tutar });
    if (answer.sonuc === 'tamam') return this.change(gelir_id, { refund: 'done' });
    const refundFailure = answer.mesaj || this.translations.text('REPORTS.RECEIPT_DETAIL.KAMPO_IADE_OLMADI');
    this.change(gelir_id, { refund: 'failed', refundFailure });
  }

  /** Whoever looks at the check again is not told of an old failure. */
  forgetFailures(gelirId: string): void {
    const { sale, refund } = this.stateOf(gelirId);
    const keep = (step?: Step) => (step === 'failed' ? undefined : step);
    this.change(gelirId, {
      sale: keep(sale),
      saleFailure: undefined,
      refund: keep(refund),
      refundFailure: undefined,
    });
  }

  private async givenBack(receipt: ReportReceipt, confirmPayload: Confirmation): Promise<void> {
    const { gelir_id, pavo_payment } = receipt;
    // The purse gets its part back from here, where the person sees it: that is written down before the sale forgets it.
    const refund = this.refund(receipt);
    const details = { gelir_id, order_no: pavo_payment!.order_no };
    this.pending.update(gelir_id, { confirmPayload, details });
    this.change(gelir_id, { sale: 'done' });
    await Promise.all([this.pending.tellServer(gelir_id), refund]);
  }

  /** A manager says so, or else whoever has tapped. */
  private isMeant({
    number,
    gelir_id,
    desk_name,
    total_price,
    pavo_payment,
  }: ReportReceipt): Promise<boolean> {
    const text = (key: string, words?: TextParams) => this.translations.text(key, words);
    if (!this.approval.isNeeded('pavo_iptal')) {
      const amount = this.currency.format(total_price);
      return this.confirm.ask({
        title: text('REPORTS.RECEIPT_DETAIL.PAVO_CANCEL'),
        text: text('REPORTS.RECEIPT_DETAIL.PAVO_CANCEL_CONFIRM', { amount }),
        confirm: text('REPORTS.RECEIPT_DETAIL.PAVO_CANCEL'),
        cancel: text('COMMON.BACK'),
        danger: true,
      });
    }
    return this.approval.ask({
      type: 'pavo_iptal',
      items: [{ name: `${text('REPORTS.PAGE.COL_RECEIPT')} #${number || gelir_id}`, count: 1 }],
      reason: `${CANCEL_REASON} — Fiş No: ${pavo_payment?.order_no || '-'}`,
      deskName: desk_name || number || '-',
    });
  }

  /** Old sales name the terminal by its serial number alone. */
  private terminalOf({ pavo_payment }: ReportReceipt): PavoTerminal | null {
    const { serial_no, gmp_ip } = pavo_payment!;
    const known = this.settings.getPavoTerminals().find(({ sicil_no }) => textOf(sicil_no) === serial_no);
    const gmp_id = gmp_ip || textOf(known?.gmp_id);
    return serial_no && gmp_id ? { sicil_no: serial_no, gmp_id } : null;
  }

  private change(gelirId: string, step: Cancelling): void {
    this.all.update((all) => new Map(all).set(gelirId, { ...all.get(gelirId), ...step }));
  }
}

/** What somebody's campus purse has paid of the check. */
export const purseOf = ({ kampo }: ReportReceipt) =>
  kampo?.request_id && kampo.bakiye_tutar > 0 ? kampo : null;
