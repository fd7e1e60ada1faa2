import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../basket/order-toasts';
import { isActive } from '../checks/adisyon-item';
import { Desk } from '../checks/desk';
import { countOf, getItemKeyCandidates } from '../checks/line-flags';
import { DeskEvent } from '../core/events/desk-event';
import { EventsApiService } from '../core/events/events-api.service';
import { formatAppCurrency, formatAppNumber } from '../core/formats/app-number';
import { CurrencyStateService } from '../core/formats/currency-state.service';
import { ServerRecord, amountOf, recordOf, recordsOf, textOf } from '../core/records/server-record';
import { pauseFor } from '../core/requests/pause-for';
import { Refusal, silently } from '../core/requests/server-calls';
import { momentOf } from '../core/session/server-clock';
import { TableService } from '../tables/desks/table.service';
import { Retries } from '../tables/retries';

/** The longest that a payment is on its way, and some more. */
const LATE_MS = 90_000;
/** Until then nobody takes orders at the table: its screen waits for the payment. Clocks may differ by a second or two. */
const SCREEN_WAITS_MS = 3_000;
/** Tills write an order into the log a moment after the server has it. */
const LOG_DELAY_MS = 1_500;

/** For a payment that may take minutes. */
interface Since {
  /** What guests may pay by phone, all in all, before anything is paid twice. */
  mostByPhone?: number;
  startedAt?: number;
  /** False where somebody else tells of later orders. */
  hasOrders?: boolean;
}

/**
 * Guests may order and pay by phone until the server has closed their check, and where nobody knows what became of a
 * payment, waiters go on taking orders. What was ordered while the payment was on its way goes with the check, and nobody has
 * paid for it; what was paid then was paid twice. Somebody has to know while the guests are still there.
 */
@Injectable({ providedIn: 'root' })
export class GuestsMeanwhile {
  private readonly events = inject(EventsApiService);
  private readonly tables = inject(TableService);
  private readonly retries = inject(Retries);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService).currency;

  /** `paid` is the desk as it was read right before the payment of its whole check was booked. Never fails. */
  async tellOf(
    paid: Desk,
    { mostByPhone = paidOnlineOf(paid), startedAt = Date.now(), hasOrders = true }: Since = {},
  ): Promise<void> {
    const look = async () => {
      const { adisyonNumber } = this.events.resolveAdisyonNumbers(paid);
      if (!adisyonNumber) return;
      const { items } = await this.events.fetchByAdisyon(adisyonNumber, { limit: 50 });
      const late = items.filter(({ date }) => momentOf(date) > startedAt - LATE_MS);
      // What tills have ordered before they may have taken off again, or to another table.
      const isLateOrder = (event: DeskEvent) =>
        isOrder(event) && (isByPhone(event) || momentOf(event.date) > startedAt + SCREEN_WAITS_MS);
      if (hasOrders) await this.tellOrders(paid, late.filter(isLateOrder));
      this.tellPayments(paid, Math.min(paidBy(late), paidBy(items) - mostByPhone));
    };
    // A lost answer must not keep it from whoever could still speak with the guests.
    const lookUntilTold = () =>
      this.retries.untilDone(() =>
        look().catch((error: unknown) => {
          if (!(error instanceof Refusal)) throw error;
        }),
      );
    const mayHaveMore = hasOrders && Date.now() - startedAt > SCREEN_WAITS_MS;
    await lookUntilTold();
    if (!mayHaveMore) return;
    await pauseFor(LOG_DELAY_MS);
    await lookUntilTold();
  }

  /** Those that stand on the table still are the next ones to be paid. */
  private async tellOrders(paid: Desk, orders: readonly DeskEvent[]): Promise<void> {
    const late = orders
      .flatMap(linesOf)
      .filter((line) => amountOf(line['price']) > 0)
      .filter(isMissingIn(keysOn(paid)));
    const now = late.length ? await this.tables.getTable(paid._id, silently) : null;
    const unpaid = late.filter(isMissingIn(now ? keysOn(now) : new Set()));
    if (!unpaid.length) return;
    const items = unpaid
      .map((line) => `${formatAppNumber(countOf(line))}× ${textOf(line['name'])}`)
      .join(', ');
    const sum = unpaid.reduce((total, line) => total + amountOf(line['price']) * countOf(line), 0);
    this.tell('ORDERED_MEANWHILE', { desk: paid.name, items, amount: this.money(sum) });
  }

  private tellPayments(paid: Desk, twice: number): void {
    if (twice > 0.005) this.tell('PAID_MEANWHILE', { desk: paid.name, amount: this.money(twice) });
  }

  private tell(key: string, params: Record<string, string>): void {
    this.toasts.always.warning(`PAY_TOAST.${key}`, params, { duration: Infinity });
  }

  private money(amount: number): string {
    return formatAppCurrency(amount, this.currency());
  }
}

export const paidOnlineOf = ({ adisyon }: Desk): number =>
  adisyon.online_pays.reduce((sum, { amount }) => sum + amount, 0);

const keysOn = ({ adisyon }: Desk): ReadonlySet<string> =>
  new Set(adisyon.items.filter(isActive).flatMap(getItemKeyCandidates));

const isMissingIn = (known: ReadonlySet<string>) => (line: ServerRecord) =>
  !known.has(textOf(line['unique_id']));

const isOrder = ({ action }: DeskEvent): boolean => action === 'desk.add_item';

const isByPhone = ({ data }: DeskEvent): boolean => textOf(recordOf(data)?.['order_source']) !== '';

const linesOf = ({ data }: DeskEvent): ServerRecord[] => recordsOf(recordOf(data)?.['items']);

/** What guests have paid from their phones. */
const paidBy = (events: readonly DeskEvent[]): number =>
  events
    .map(({ data }) => recordOf(data))
    .filter((data) => data?.['source'] === 'qr_online')
    .flatMap((data) => Object.values(recordOf(data?.['pays']) ?? {}))
    .reduce<number>((sum, amount) => sum + amountOf(amount), 0);
