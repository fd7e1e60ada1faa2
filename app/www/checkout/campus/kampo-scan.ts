import { computed, inject, signal } from '@angular/core';
import { CardReaderService } from '../../shell/scanner/card-reader.service';
import { PaymentOutcome } from '../payment';
import { readErrorKey } from './kampo-dialog';
import { KampoVerifyResult } from './kampo-payment.service';

export type Verified = Extract<KampoVerifyResult, { ok: true }>;

/** Nothing is wrong with the till: the person cannot pay like this. */
const WARNINGS = [
  'qr_invalid',
  'insufficient_balance',
  'no_food_right',
  'duplicate',
  'user_not_found',
  'left_institution',
  'student_not_allowed',
];

export interface KampoScanError {
  title?: string;
  message: string;
  reason?: string;
  fullName?: string;
}

/** What the desk does with a code that was read: asks whose it is, and books what it is worth. */
export interface KampoScanDesk {
  amount: number;
  verify(code: string): Promise<KampoVerifyResult>;
  /** Null when the desk did not take it. */
  apply(verified: Verified): Promise<PaymentOutcome | null>;
}

/** One code for one check, as campuses of the older kind have it. To be made where services are injected. */
export class KampoScan {
  private readonly reader = inject(CardReaderService);
  private work: Promise<unknown> = Promise.resolve();

  readonly isOpen = signal(true);
  readonly kampoStep = signal<'intro' | 'reading'>('intro');
  readonly kampoError = signal<KampoScanError | null>(null);
  readonly kampoErrorIsWarning = computed(() => WARNINGS.includes(this.kampoError()?.reason ?? ''));
  outcome: PaymentOutcome = 'kept';

  constructor(readonly desk: KampoScanDesk) {}

  kampoScanAndVerify(): Promise<void> {
    if (this.kampoStep() === 'reading') return Promise.resolve();
    const work = this.scan();
    this.work = work.catch(() => undefined);
    return work;
  }

  close(): void {
    if (this.kampoStep() !== 'reading') this.isOpen.set(false);
  }

  /** The window has gone: ends when nothing is under way any more. */
  async end(): Promise<PaymentOutcome> {
    this.isOpen.set(false);
    await this.work;
    return this.outcome;
  }

  private async scan(): Promise<void> {
    this.kampoStep.set('reading');
    this.kampoError.set(null);
    const code = await this.reader.scanQr().catch((error: Error) => error);
    if (code instanceof Error) return this.fail({ message: readErrorKey(code) });
    const result = await this.desk.verify(code);
    if (!result.ok) return this.fail(result);
    const outcome = await this.desk.apply(result).catch(() => null);
    if (outcome === null) return this.fail({ message: 'ORDERS_PAVO.KAMPO.DISCOUNT_APPLY_FAILED' });
    this.outcome = outcome;
    this.isOpen.set(false);
  }

  private fail(error: KampoScanError): void {
    this.kampoError.set(error);
    this.kampoStep.set('intro');
  }
}
