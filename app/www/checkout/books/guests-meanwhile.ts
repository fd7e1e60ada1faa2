import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { idsOnCheck } from '../../basket/saved-lines';
import { CheckIdentity, checkIdentity } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { countOf, getMergedUniqueIds } from '../../checks/line-flags';
import { DeskEvent } from '../../core/events/desk-event';
import { formatAppNumber } from '../../core/formats/app-number';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { ServerRecord, amountOf, recordOf, recordsOf, textOf } from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { Refusal, aboutMoney } from '../../core/requests/server-calls';
import { serverNow } from '../../core/session/server-clock';
import { TableService } from '../../tables/desks/table.service';
import { CheckHistory, isWholePayment, timeOf, untilLogged } from './check-history';

/** What was ordered while the last reading was on its way here, or the payment's own line on its way to the log. */
const ON_THE_WAY_MS = 5_000;

/** Shares of a line may differ by some cents from what they were. */
const ROUNDING = 0.05;

/** A check whose payment stands in the books. */
export interface PaidCheck {
  deskId: string;
  deskName: string;
  check: CheckIdentity | null;
  /** The lines that were on it when the payment left. */
  lines: readonly string[];
  /** What guests may pay of it by phone, all in all, before anything is paid twice. */
  mostByPhone: number;
  startedAt: number;
}

/**
 * Guests may order and pay by phone until the server has closed their check, and waiters may be taking orders at another
 * till. What was ordered while the payment was on its way goes with the check, and nobody has paid for it; what was paid
 * then was paid twice. Somebody has to know while the guests are still there.
 */
@Injectable({ providedIn: 'root' })
export class GuestsMeanwhile {
  private readonly history = inject(CheckHistory);
  private readonly tables = inject(TableService);
  private readonly retries = inject(Retries);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);

  /** To be called when the log has been told of the payment. Never fails. */
  async tellOf(paid: PaidCheck, { hasOrders = true, isSumKnown = false } = {}): Promise<void> {
    const { check } = paid;
    if (!check) return;
    // By the server's clock, which this device's may be far away from. A look may come much later, when somebody answers.
    const endedAt = serverNow();
    const took = Date.now() - paid.startedAt;
    const said = new Set<string>();
    const look = async (isLast: boolean) => {
      const log = await this.history.logOf(check);
      // The payment's own line came when it had ended, if it has come at all.
      const end = log.find(hasOrders ? isWholePayment : ({ action }) => action === 'desk.pay_some');
      const left = (end ? timeOf(end) : endedAt) - took - ON_THE_WAY_MS;
      const late = log.filter((event) => timeOf(event) > left);
      const twice = Math.max(0, Math.min(paidByPhone(late), paidByPhone(log) - paid.mostByPhone));
      this.tellPayments(paid, twice, said);
      if (!hasOrders || !(end || isLast)) return !!end;
      await this.tellOrders(paid, late, log, said);
      if (!isSumKnown && late.some(makesCheaper)) await this.tellSum(paid, check, twice, said);
      return !!end;
    };
    const isKnown = await this.untilAnswered(() => look(false));
    if (isKnown && !hasOrders) return;
    // A waiter who was ordering at another till writes it down once the server has answered there.
    await untilLogged();
    await this.untilAnswered(() => look(true));
  }

  /** A lost answer must not keep it from whoever could still speak with the guests. */
  private async untilAnswered(look: () => Promise<boolean>): Promise<boolean> {
    let answer = false;
    await this.retries.untilDone(async () => {
      answer = await look().catch((error: unknown) => {
        if (error instanceof Refusal) return true;
        throw error;
      });
    });
    return answer;
  }

  /** Those that stand on the table still are the next ones to be paid. */
  private async tellOrders(
    paid: PaidCheck,
    events: readonly DeskEvent[],
    log: readonly DeskEvent[],
    said: Set<string>,
  ): Promise<void> {
    const isMissingIn = (known: readonly string[]) => (line: ServerRecord) =>
      !known.includes(textOf(line['unique_id']));
    const late = events
      .filter(({ action }) => action === 'desk.add_item')
      .flatMap(({ data }) => recordsOf(recordOf(data)?.['items']))
      .filter((line) => amountOf(line['price']) > 0)
      .filter(isMissingIn([...paid.lines, ...goneFrom(log)]));
    const now = late.length ? await this.tables.getTable(paid.deskId, aboutMoney) : null;
    const unpaid = late.filter(isMissingIn(now ? idsOnCheck(now.adisyon) : []));
    if (!unpaid.length) return;
    const sum = unpaid.reduce((total, line) => total + amountOf(line['price']) * countOf(line), 0);
    const words = { desk: paid.deskName, items: namesOf(unpaid), amount: this.currency.format(sum) };
    this.tell(paid, 'ORDERED_MEANWHILE', words, said);
  }

  /** Other tills may give a discount, take something off or take a part of the money until the check is closed. */
  private async tellSum(
    paid: PaidCheck,
    check: CheckIdentity,
    twice: number,
    said: Set<string>,
  ): Promise<void> {
    const sums = await this.history.sumsOf(check);
    const more = sums ? sums.taken - twice - sums.owed : 0;
    if (!sums || more < ROUNDING) return;
    const money = (amount: number) => this.currency.format(amount);
    const words = {
      desk: paid.deskName,
      taken: money(sums.taken),
      owed: money(sums.owed),
      amount: money(more),
    };
    this.tell(paid, 'PAID_TOO_MUCH', words, said);
  }

  private tellPayments(paid: PaidCheck, twice: number, said: Set<string>): void {
    const words = { desk: paid.deskName, amount: this.currency.format(twice) };
    if (twice > 0.005) this.tell(paid, 'PAID_MEANWHILE', words, said);
  }

  /** What the second look adds takes the place of what was said before: nobody shall settle both sums. */
  private tell(
    { deskId, startedAt }: PaidCheck,
    key: string,
    params: Record<string, string>,
    said: Set<string>,
  ): void {
    const words = key + Object.values(params).join();
    if (said.has(words)) return;
    said.add(words);
    const options = { id: `${key}-${deskId}-${startedAt}`, duration: Infinity };
    this.toasts.always.warning(`PAY_TOAST.${key}`, params, options);
  }
}

/** As it is right before its payment leaves. */
export const paidCheckOf = (desk: Desk, startedAt: number): PaidCheck => ({
  deskId: desk._id,
  deskName: desk.name,
  check: checkIdentity(desk),
  lines: idsOnCheck(desk.adisyon),
  mostByPhone: paidOnlineOf(desk),
  startedAt,
});

export const paidOnlineOf = ({ adisyon }: Desk): number =>
  adisyon.online_pays.reduce((sum, { amount }) => sum + amount, 0);

/** "2× Pide, 1× Çay" */
export const namesOf = (lines: readonly ServerRecord[]): string =>
  lines.map((line) => `${formatAppNumber(countOf(line))}× ${textOf(line['name'])}`).join(', ');

const makesCheaper = (event: DeskEvent): boolean =>
  !isByPhone(event) &&
  ['pay_some', 'set_discount', 'delete_item', 'move', 'ikram_item', 'set_item_price'].includes(
    event.action.slice(5),
  );

const isByPhone = ({ data }: DeskEvent): boolean => recordOf(data)?.['source'] === 'qr_online';

/** The lines that somebody has taken off the check, or to another table. */
const goneFrom = (log: readonly DeskEvent[]): string[] =>
  log
    .filter(({ action }) => action === 'desk.delete_item' || action === 'desk.move')
    .map(({ data }) => recordOf(data) ?? {})
    .flatMap(({ item, items }) => (item ? [recordOf(item) ?? {}] : recordsOf(items)))
    .flatMap((line) => [textOf(line['unique_id']), ...getMergedUniqueIds(line)]);

/** What guests have paid from their phones. */
const paidByPhone = (events: readonly DeskEvent[]): number =>
  events
    .filter(isByPhone)
    .flatMap(({ data }) => Object.values(recordOf(recordOf(data)?.['pays']) ?? {}))
    .reduce<number>((sum, amount) => sum + amountOf(amount), 0);
