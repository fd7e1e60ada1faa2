import { Injectable, inject } from '@angular/core';
import { CheckIdentity, openedAt } from '../../checks/check-identity';
import { CheckLog, CheckStep, timeOf } from '../../checks/check-log';
import { Desk } from '../../checks/desk';
import { isKampoDiscountReason, readDiscount, readExemption } from '../../checks/discount';
import { DeskEvent, adisyonNumbers } from '../../core/events/desk-event';
import { DeskEventPage, EventsApiService } from '../../core/events/events-api.service';
import { ServerRecord, amountOf, isSet, recordOf, recordsOf, textOf } from '../../core/records/server-record';
import { CheckLogs, untilLogged } from '../../sending/check-logs';
import { ClosedChecks } from '../../sending/closed-checks';
import { PaysMap, sumOf } from '../payment';
import type { ClosedCheck } from './owed-at-end';

const PAGE = 100;

/** By what the log and the books know a payment. */
export interface PaymentTrace {
  /** Unless the server was never told of it. */
  pays?: PaysMap;
  /** The customer on whose account the check went. */
  accountId?: string;
  /** Of a device's sale. */
  orderNo?: string;
  /** Of a campus's payment. */
  requestId?: string;
  /** Of a meal right, which takes something off the check instead of paying it. */
  rightId?: string;
  /** Of one that a table's own terminal has taken. */
  tsmId?: string;
}

/**
 * What happened to one very check: by its number, and since it was opened, for numbers begin anew each day. Its table says
 * nothing: the guests may have changed it. All questions fail when nobody answers.
 */
@Injectable({ providedIn: 'root' })
export class CheckHistory {
  private readonly events = inject(EventsApiService);
  private readonly logs = inject(CheckLogs);
  private readonly books = inject(ClosedChecks);

  /**
   * Who has ended a check that is not open any more: null when the payment stands in the books, '' when it does not and nobody
   * says who it was. `deskId` is where it was to be paid: guests who came there with their check have not left.
   */
  async endedBy(
    check: CheckIdentity,
    deskId: string,
    payment: PaymentTrace,
    { isPart = false } = {},
  ): Promise<string | null> {
    await untilLogged();
    const log = await this.logs.logOf(check);
    if (log.some((step) => isAbout(step, payment))) return null;
    const by = endedIn(log, deskId);
    // Whoever has paid the rest came after those who had paid a part.
    if (by && !isPart) return by;
    const records = await this.books.findAll(check);
    return records.length && hasPayment(records, payment, log) ? null : by;
  }

  /** Whether the log names somebody by now who has ended the check. */
  async isEnded(check: CheckIdentity, deskId: string): Promise<boolean> {
    return !!endedIn(await this.logs.logOf(check), deskId);
  }

  /** A page of it for people to read, the latest first. */
  async page(desk: Desk, page: number): Promise<DeskEventPage> {
    const { adisyonNumber, adisyonOrderNumber } = adisyonNumbers(desk);
    const query = { adisyon_number: adisyonNumber || undefined, limit: PAGE, page };
    // The server takes the table for where somebody reads it.
    const told = adisyonOrderNumber
      ? this.events.fetchByAdisyon(adisyonOrderNumber, { desk_id: desk._id, ...query })
      : this.events.fetchByDesk(desk._id, query);
    const { items, hasNext } = await told;
    const own = items.filter((event) => !(timeOf(event) < openedAt(desk)));
    return { items: own, hasNext: hasNext && own.length === items.length };
  }

  /** What was done at the table of the check's first event before it had a number, under which the log could find it. */
  async before({ desk_id, date, adisyon_number }: DeskEvent): Promise<DeskEvent | undefined> {
    if (!desk_id || !date) return undefined;
    const { items } = await this.events.fetchByDesk(desk_id, { end_date: date, limit: 5 });
    return items.find((event) => event.adisyon_number !== adisyon_number);
  }

  /** Whether somebody has written down a device's sale: by its own number it is known, whatever stands on the table now. */
  async knowsSale(deskId: string, orderNo: string): Promise<boolean> {
    return (await this.logs.logAt(deskId)).some((step) => isAbout(step, { orderNo }));
  }

  /** The check as it was closed, with all that was paid before; null where it stands in no book yet. */
  async closed(check: CheckIdentity): Promise<ClosedCheck | null> {
    const records = await this.books.findAll(check);
    return records.length ? readClosedCheck(records) : null;
  }

  /** Whether an income that the server names belongs to this check. */
  async hasIncome(check: CheckIdentity, gelirId: string): Promise<boolean> {
    const records = gelirId ? await this.books.findAll(check) : [];
    return records.some(({ gelir_id }) => textOf(gelir_id) === gelirId);
  }
}

/** Who has paid the whole check, or has taken it away from this table; '' for nobody. */
function endedIn(log: CheckLog, deskId: string): string {
  const end = log.find(({ isWhole }) => isWhole);
  return end && (end.kind === 'paid' || end.to !== deskId) ? end.by : '';
}

/** Whoever has told the server of it has written its number down. */
const isAbout = (step: CheckStep, { orderNo, tsmId }: PaymentTrace): boolean =>
  (!!orderNo && step.orderNo === orderNo) || (!!tsmId && step.tsmId === tsmId);

/**
 * A closed check adds up how it was paid, in however many parts, though each business day has its own record of it. Those of
 * others stand in the log.
 */
function hasPayment(records: readonly ServerRecord[], payment: PaymentTrace, log: CheckLog): boolean {
  const { pays, accountId, orderNo, requestId, rightId, tsmId } = payment;
  if (rightId) return records.some((closed) => hasRight(closed, rightId));
  const isNamed = (field: string, key: string, id = '') =>
    !!id && records.some((closed) => textOf(recordOf(closed[field])?.[key]) === id);
  if (isNamed('pavo_payment', 'order_no', orderNo) || isNamed('kampo', 'request_id', requestId)) return true;
  if (tsmId) return records.some(({ has_tsm }) => isSet(has_tsm));
  if (!pays) return false;
  if (accountId) return records.some((closed) => isOwedBy(closed, accountId));
  const ofOthers = log.map((step) => step.pays);
  // Somebody has corrected how a part was paid, and only the sum is still the same.
  if (records.some(({ pays_updated_at }) => isSet(pays_updated_at)))
    return takenOf(records) - sumOfAll(ofOthers) > sumOf(pays) - 0.005;
  const paidByOthers = (method: string) => ofOthers.reduce((sum, others) => sum + (others[method] ?? 0), 0);
  return Object.entries(pays).every(
    ([method, amount]) => takenOf(records, method) - paidByOthers(method) > amount - 0.005,
  );
}

function isOwedBy({ cari_user_id, cari }: ServerRecord, accountId: string): boolean {
  const customer = textOf(cari_user_id);
  return customer ? customer === accountId : isSet(cari);
}

const sumOfAll = (list: readonly PaysMap[]): number => list.reduce((sum, pays) => sum + sumOf(pays), 0);

/** By one method, or by all. */
const takenOf = (records: readonly ServerRecord[], method?: string): number =>
  records
    .flatMap(({ pays }) => recordsOf(pays))
    .filter(({ index }) => method === undefined || textOf(index) === method)
    .reduce((sum, { amount }) => sum + amountOf(amount), 0);

const linkOf = ({ pavo_payment }: ServerRecord): string =>
  textOf(recordOf(pavo_payment)?.['payment_reference']);

/** What was given or taken off stands in the latest record, the first. */
const readClosedCheck = (records: readonly ServerRecord[]): ClosedCheck => ({
  taken: takenOf(records),
  link: textOf(records.map(linkOf).find(Boolean)),
  discount: readDiscount(records[0]['discount']),
  exemption: readExemption(records[0]['diplomatik_discount'], records[0]['discount'])?.type ?? null,
  lines: records
    .flatMap(({ items }) => recordsOf(items))
    .filter(({ canceled }) => !isSet(canceled))
    .map(({ name, price, count, ikram }) => ({
      name: textOf(name),
      price: amountOf(price),
      count: amountOf(count),
      isTreat: isSet(ikram),
    })),
});

/** Where the books don't say whose rights they were, it is taken for one of them: nobody eats for nothing. */
function hasRight(closed: ServerRecord, rightId: string): boolean {
  const discount = recordOf(closed['discount']);
  const rights = recordsOf(discount?.['kampo']);
  return rights.length
    ? rights.some(({ request_id }) => request_id === rightId)
    : isKampoDiscountReason(textOf(discount?.['why']));
}
