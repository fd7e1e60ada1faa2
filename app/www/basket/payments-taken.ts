import { Injectable, computed, effect, inject } from '@angular/core';
import { PaymentEntry, PaymentsRecord } from '../checks/payments-record';
import { Translations } from '../core/languages/translations';
import { RepeatedTask } from '../core/time/repeated-task';
import { DeskChangesService } from '../tables/desks/desk-changes.service';
import { TableService, ofVisit } from '../tables/desks/table.service';

/** The screen that opens comes first, and of several readings the last one. */
const SOON_MS = 100;

/** What was paid on the open desk so far: here, at another till or from a guest's phone. Follows the desk by itself. */
@Injectable({ providedIn: 'root' })
export class PaymentsTaken {
  private readonly tables = inject(TableService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly translations = inject(Translations);

  private readonly record = ofVisit<PaymentsRecord | null>(null);
  private asked = 0;
  private answered = 0;

  /** Null until the server has told. */
  readonly deskPayments = this.record.asReadonly();
  /** A guest is paying by phone right now. */
  readonly onlinePending = computed(() => this.record()?.online_pending ?? null);
  /** The guests share the check by themselves, each from the own phone. */
  readonly isSplitOnline = computed(
    () => this.record()?.payments.some(({ plan }) => plan?.kind === 'equal') ?? false,
  );

  constructor() {
    // Whatever pays a part of a check changes the desk as well, and every till reads it again.
    effect((onCleanup) => {
      if (!this.tables.visit() || !this.tables.linesAsked()) return;
      const timer = setTimeout(() => void this.loadDeskPayments(), SOON_MS);
      onCleanup(() => clearTimeout(timer));
    });
    effect((onCleanup) => {
      const pending = this.onlinePending();
      if (!pending) return;
      // Soon after the guest's time to pay is over, and again as long as the server does not say how it ended.
      const wait = Math.min(20_000, Math.max(2_000, pending.seconds_left * 1_000 + 1_500));
      const poll = new RepeatedTask(wait, () => this.loadDeskPayments());
      poll.start();
      onCleanup(() => poll.stop());
    });
  }

  /** Gives the newest that is known, also when the server does not answer in time. */
  async loadDeskPayments(waitMs = 10_000): Promise<PaymentsRecord | null> {
    const desk = this.tables.getSelectedTable();
    if (!desk) return null;
    const question = ++this.asked;
    const visit = this.tables.visit();
    const record = await this.deskChanges.getDeskPayments(desk._id, waitMs).catch(() => null);
    const isOpen = visit === this.tables.visit();
    if (record && isOpen && question > this.answered) {
      this.answered = question;
      this.record.set(record);
    }
    return record ?? (isOpen ? this.record() : null);
  }

  /** What a payment without lines was for. */
  deskPaymentPlanLabel({ plan }: Pick<PaymentEntry, 'plan'>): string {
    const text = (name: string, params?: { n: number }) =>
      this.translations.text(`ORDERS_V2.PAID_VIEW.${name}`, params);
    if (plan?.kind === 'equal')
      return plan.parts ? text('EQUAL_SPLIT_PARTS', { n: plan.parts }) : text('EQUAL_SPLIT');
    if (plan?.kind === 'all') return text('ALL');
    return (plan?.kind === 'items' && plan.text) || text('AMOUNT');
  }
}
