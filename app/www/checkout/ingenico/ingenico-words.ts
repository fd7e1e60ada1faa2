import { Injectable, inject } from '@angular/core';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { TextParams, Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { IngenicoTerminal } from '../../core/settings/payment-terminals';
import { Dialogs } from '../../shell/window/dialogs';
import { DeviceQuestionComponent } from './device-question.component';
import { IngenicoDeviceResult } from './device-result';
import { describeDeviceFailure } from './fiscal-errors';
import { IngenicoDeviceBusyError } from './ingenico-failures';
import { IngenicoService } from './ingenico.service';
import { IngenicoOpenReceipt, fromMinor } from './open-receipt';
import { formatReceiptDate, formatReceiptTime } from './receipt-moment';

export interface Question {
  title: string;
  /** Ready texts; empty ones are left out. */
  lines: readonly string[];
  /** Keys; without a no it only says something. */
  no: string;
  yes: string;
  /** It can be answered later. */
  mayWait?: boolean;
  /** Going ahead can't be undone. */
  danger?: boolean;
}

const of = (key: string): string => (key.includes('.') ? key : `ORDERS_V2.INGENICO.${key}`);

/** What is said and asked about Ingenico devices. Keys without a group are those of these devices. */
@Injectable({ providedIn: 'root' })
export class IngenicoWords {
  private readonly ingenico = inject(IngenicoService);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);
  private readonly dialogs = inject(Dialogs);

  text(key: string, params?: TextParams): string {
    return this.translations.text(of(key), params);
  }

  /** Devices count in hundredths. */
  money(minor: number): string {
    return this.currency.format(fromMinor(minor));
  }

  /** Null when the question went by itself, or can wait: nothing may change then. */
  async ask({ title, lines, no, yes, mayWait = false, danger = false }: Question): Promise<boolean | null> {
    const text = lines.filter(Boolean).join('\n\n');
    console.warn('[Ekran] Ingenico sorusu', title, text.replaceAll('\n', ' | '));
    const inputs = { title, text, yes: of(yes), no: no && of(no), mayWait, danger };
    const answer = await this.dialogs.open(DeviceQuestionComponent, inputs);
    console.warn('[Ekran] Ingenico sorusu yanıtı', title, answer === null ? '-' : answer ? yes : no);
    return answer;
  }

  /** Why the device did not do it. */
  reasonOf(result: IngenicoDeviceResult, receipt?: IngenicoOpenReceipt | null): string {
    const { cancelled, errcode: code } = result;
    const words = describeDeviceFailure(result, receipt);
    return words || this.text(cancelled ? 'ORDERS_V2.CREATE_PAGE_HC.SALE_ABORTED' : 'DEVICE_ERROR', { code });
  }

  /** The same where nothing was taken. */
  refusalOf(result: IngenicoDeviceResult, receipt: IngenicoOpenReceipt): string {
    const reason = this.reasonOf(result, receipt);
    const isAborted = result.cancelled && !describeDeviceFailure(result, receipt);
    return isAborted ? reason : this.text('NOT_CHARGED', { reason });
  }

  /** Why nobody has answered, or why nothing was sent. */
  silenceOf(terminal: IngenicoTerminal, error?: unknown): string {
    const busy = error instanceof IngenicoDeviceBusyError ? error : this.ingenico.deviceBusy(terminal);
    return busy ? this.busyText(busy) : this.text('DEVICE_UNREACHABLE', { url: terminal.ip });
  }

  busyText({ endpoint, sinceMs }: { endpoint: string; sinceMs: number }): string {
    const key = of(`STEP.${endpoint.toUpperCase()}`);
    const step = this.translations.has(key) ? this.translations.text(key) : endpoint;
    return this.text('DEVICE_BUSY_LOCAL', { step, sec: Math.max(1, Math.round(sinceMs / 1000)) });
  }

  /** Whose receipt it is: that of its table, else by its number. */
  nameOf({ FNo, ZNo }: IngenicoOpenReceipt, desk = ''): string {
    return desk || this.text('OPEN_RECEIPT_NO', { z: textOf(ZNo), f: textOf(FNo) });
  }

  /** Of one that blocks the device. */
  leftOpen({ FNo, ZNo, TotalReceiptAmount, TotalReceiptPayment }: IngenicoOpenReceipt): string {
    const total = this.money(TotalReceiptAmount);
    const receipt = this.text('LEFT_OPEN_RECEIPT', { z: textOf(ZNo), f: textOf(FNo), total });
    return `${receipt} ${this.text('LEFT_OPEN_NOT_PAID', { paid: this.money(TotalReceiptPayment) })}`;
  }

  /** What was charged on it, and below that which one it is. */
  describe(receipt: IngenicoOpenReceipt, desk = ''): string {
    const { szTicketDate, szTicketTime, totalNumberOfItems: n } = receipt;
    const { TotalReceiptAmount: total, TotalReceiptPayment: paid } = receipt;
    const amounts = {
      total: this.money(total),
      paid: this.money(paid),
      left: this.money(Math.max(0, total - paid)),
    };
    const facts = [
      desk && this.text('PAID_RECEIPT_DESK', { desk }),
      this.nameOf(receipt),
      `${formatReceiptDate(textOf(szTicketDate))} ${formatReceiptTime(textOf(szTicketTime))}`.trim(),
      textOf(n) && this.text('OPEN_RECEIPT_ITEMS', { n: Number(n) }),
    ];
    return `${this.text('OPEN_RECEIPT_AMOUNTS', amounts)}\n${facts.filter(Boolean).join(' · ')}`;
  }
}
