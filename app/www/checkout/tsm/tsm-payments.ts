import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { checkIdentity } from '../../checks/check-identity';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { pauseFor } from '../../core/requests/pause-for';
import { Refusal, ServerCalls, aboutMoney } from '../../core/requests/server-calls';
import { ServerFailure, SessionOver } from '../../core/requests/server-failures';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { TableService } from '../../tables/desks/table.service';
import { LiveDesks } from '../../tables/saloons/live-desks';
import { MoneyInDoubt } from '../sale/money-in-doubt';
import { PosPaying } from '../sale/pos-paying';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { TsmAttempt, TsmBooking } from './tsm-booking';
import { TsmPayment, readTsmPayment, settledTsmPayments } from './tsm-payment';
import { TsmReceipt, readTsmReceipt } from './tsm-receipt';

const FIRST_PAUSE_MS = 2_000;
const LONGEST_PAUSE_MS = 10_000;
const MOST_REFUSALS = 5;
/** So long people wait at the till. */
const PATIENCE_MS = 5_000;

/**
 * Payments that guests make at a card terminal without any till (TSM). All tills hear of each; the first one closes the
 * table with it. The server books one payment once, however often it is told: so a till goes on until it has an answer.
 */
@Injectable({ providedIn: 'root' })
export class TsmPayments implements DutyHeir {
  private readonly duties = inject(Duties).of('tsm', readTsmPayment);
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly booking = inject(TsmBooking);
  private readonly guard = inject(SaleGuard);
  private readonly inDoubt = inject(MoneyInDoubt);
  private readonly posPaying = inject(PosPaying);
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  /** By payment: the end of what is being done with it. */
  private readonly ends = new Map<string, Promise<void>>();

  /** "tsm_payment_created" */
  async created(payload: unknown): Promise<void> {
    const notice = recordOf(payload);
    const id = textOf(notice?.['tsm_payment_id']);
    if (!id) return console.warn('A payment without an id was announced');
    // All windows of this browser hear of it.
    if (settledTsmPayments.has(id) || this.duties.everywhere().some((one) => one.id === id)) return;
    const desk = this.shown(textOf(notice?.['desk_id']));
    this.duties.keep({ id, heardAt: Date.now(), amount: 0, ...desk });
    await this.settle(id);
  }

  inherited(ids: readonly string[]): void {
    for (const id of ids) {
      const payment = this.duties.find(id);
      if (payment?.isTold) this.handOver(payment);
      else void this.settle(id);
    }
  }

  /** One after the other: where somebody signs out and in again, the first try ends with its session. */
  private settle(id: string): Promise<void> {
    const end = (this.ends.get(id) ?? Promise.resolve())
      .then(() => this.trySettling(id))
      .finally(() => {
        if (this.ends.get(id) === end) this.ends.delete(id);
      });
    this.ends.set(id, end);
    return end;
  }

  private async trySettling(id: string): Promise<void> {
    try {
      await this.bring(id);
    } catch (error) {
      console.error('Failed to process tsm_payment_created', id, error);
      // The next session goes on.
      if (error instanceof SessionOver) return;
      const payment = this.duties.find(id);
      // Without a receipt nobody knows of any money.
      if (payment?.amount) this.handOver(payment);
      else this.duties.end(id);
    }
  }

  private async bring(id: string): Promise<void> {
    const found = this.duties.find(id);
    if (!found || found.isTold) return;
    const payment = { ...found };
    const receipt = await this.persist(() => this.getById(id));
    if (receipt.deskId && receipt.deskId !== payment.deskId)
      Object.assign(payment, this.shown(receipt.deskId));
    payment.amount = receipt.amount;
    if (!this.duties.change(id, payment)) return;
    if (!payment.deskId) throw new Error('TSM payment desk_id is missing.');

    const attempt: TsmAttempt = { payment, receipt, visit: this.tables.visit() };
    const book = () =>
      this.guard
        .runNext(payment.deskId, (permit) => this.takeTurn(permit, attempt))
        .catch((error: unknown) => {
          if (!(error instanceof Refusal) || error instanceof SessionOver) throw error;
          return false;
        });
    const hasMoved = async () =>
      attempt.isClosed && (await this.persist(() => this.booking.moveWithGuests(attempt)));
    const isBooked = (await book()) || ((await hasMoved()) && (await book()));
    if (isBooked || (await this.persist(() => this.booking.isInBooks(attempt)))) {
      settledTsmPayments.add(id);
      this.duties.end(id);
    } else this.handOver(payment);
  }

  private getById(tsm_payment_id: string): Promise<TsmReceipt> {
    return this.calls.get(
      environment.get_tsm_payment_url,
      { tsm_payment_id },
      (data, { whole }) => readTsmReceipt(data ?? whole['receipt'] ?? whole),
      aboutMoney,
    );
  }

  /** People need not wait at the till for long, but nobody takes the money of this table again meanwhile. */
  private async takeTurn(permit: SalePermit, attempt: TsmAttempt): Promise<boolean> {
    const { deskId: _id, deskName } = attempt.payment;
    const desk = { _id, name: deskName || '-' };
    const end = Promise.withResolvers<void>();
    const timer = setTimeout(() => {
      this.guard.enterPhase(permit, 'unknown');
      this.inDoubt.say(desk);
      void this.posPaying.during(_id, () => end.promise);
    }, PATIENCE_MS);
    try {
      return await this.persist(() => this.booking.book(permit, attempt));
    } finally {
      clearTimeout(timer);
      end.resolve();
    }
  }

  /** The money is taken, whatever the network does. Only a no that stays one ends it, or the end of the session. */
  private async persist<T>(task: () => Promise<T>): Promise<T> {
    const { session } = this.storage;
    let refusals = 0;
    for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(2 * pause, LONGEST_PAUSE_MS)) {
      if (session !== this.storage.session) throw new SessionOver();
      try {
        return await task();
      } catch (error) {
        if (error instanceof Refusal) refusals++;
        const isFinal = !(error instanceof ServerFailure) || error instanceof SessionOver;
        if (isFinal || refusals === MOST_REFUSALS) throw error;
        console.warn('[TSM PAYMENT] not yet:', error);
      }
      await pauseFor(pause);
    }
  }

  /** Charged, and not in the books: people have to find out what the guests have paid. */
  private handOver(payment: TsmPayment): void {
    const { id, deskName, amount } = payment;
    this.duties.change(id, { isTold: true });
    const words = { desk: deskName || '-', amount: this.currency.format(amount) };
    const action = { label: this.translations.text('COMMON.OK'), onClick: () => this.duties.end(id) };
    const toast = { id: `tsm-${id}`, duration: Infinity, action };
    this.toasts.always.warning('PAY_TOAST.TERMINAL_NOT_BOOKED', words, toast);
  }

  private shown(deskId: string): Pick<TsmPayment, 'deskId' | 'deskName' | 'shownCheck'> {
    const desk = this.live.find(deskId) ?? null;
    return { deskId, deskName: desk?.name ?? '', shownCheck: checkIdentity(desk) ?? undefined };
  }
}
