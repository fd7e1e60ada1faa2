import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../basket/order-toasts';
import { isActive } from '../checks/adisyon-item';
import { Desk } from '../checks/desk';
import { countOf, getItemKeyCandidates } from '../checks/line-flags';
import { DeskEvent } from '../core/events/desk-event';
import { EventsApiService } from '../core/events/events-api.service';
import { formatAppCurrency } from '../core/formats/app-number';
import { CurrencyStateService } from '../core/formats/currency-state.service';
import { ServerRecord, amountOf, listOf, recordOf, textOf } from '../core/records/server-record';
import { Refusal, silently } from '../core/requests/server-calls';
import { serverNow } from '../core/session/token-times';
import { TableService } from '../tables/desks/table.service';
import { Retries } from '../tables/retries';

/** The longest that a payment is on its way, and some more. */
const LATE_MS = 90_000;

/**
 * Guests may order by phone until the server has closed their check. What came while the payment was on its way goes with
 * the check, and nobody has paid for it: somebody has to know while the guests are still there.
 */
@Injectable({ providedIn: 'root' })
export class LateOrders {
  private readonly events = inject(EventsApiService);
  private readonly tables = inject(TableService);
  private readonly retries = inject(Retries);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService).currency;

  /** `paid` is the desk as it was read right before the payment. */
  async tellOf(paid: Desk): Promise<void> {
    const since = serverNow() * 1000 - LATE_MS;
    // A lost answer must not keep it from whoever could still ask the guests for the money.
    await this.retries.untilDone(() =>
      this.look(paid, since).catch((error: unknown) => {
        if (!(error instanceof Refusal)) throw error;
      }),
    );
  }

  private async look(paid: Desk, since: number): Promise<void> {
    const { adisyonNumber } = this.events.resolveAdisyonNumbers(paid);
    if (!adisyonNumber) return;
    const query = { action: 'desk.add_item', limit: 10 };
    const { items } = await this.events.fetchByAdisyon(adisyonNumber, query);
    const known = keysOn(paid);
    const late = items.filter(isByPhoneSince(since)).flatMap(linesOf).filter(isMissingIn(known));
    if (!late.length) return;
    const now = await this.tables.getTable(paid._id, silently);
    const unpaid = late.filter(isMissingIn(now ? keysOn(now) : new Set()));
    if (!unpaid.length) return;
    const sum = unpaid.reduce((total, line) => total + amountOf(line['price']) * countOf(line), 0);
    const params = {
      desk: paid.name,
      items: unpaid.map((line) => `${countOf(line)}× ${textOf(line['name'])}`).join(', '),
      amount: formatAppCurrency(sum, this.currency()),
    };
    this.toasts.always.warning('PAY_TOAST.ORDERED_MEANWHILE', params, { duration: Infinity });
  }
}

const keysOn = ({ adisyon }: Desk): ReadonlySet<string> =>
  new Set(adisyon.items.filter(isActive).flatMap(getItemKeyCandidates));

const isMissingIn = (known: ReadonlySet<string>) => (line: ServerRecord) =>
  !known.has(textOf(line['unique_id']));

const isByPhoneSince =
  (since: number) =>
  ({ date, data }: DeskEvent): boolean =>
    textOf(recordOf(data)?.['order_source']) !== '' && Date.parse(date ?? '') > since;

const linesOf = ({ data }: DeskEvent): ServerRecord[] =>
  listOf(recordOf(data)?.['items'])
    .map(recordOf)
    .filter((line) => line !== null);
