/*
 * Reads the loosely shaped record of an ended day into a DailySummary with a number for each
 * figure. extractDailySummary unwraps the day, finds the nested records or falls back to the day
 * itself, and lets paymentsOf and channelsOf work out the lists. The amount collected is added up
 * from the payments here, so it agrees with the payment lines shown beside it. extractDailyDate
 * stands apart and finds only the calendar day. The functions hold no state and leave the record
 * as it was.
 */
import { PAYMENT_METHODS } from '../checks/payment-methods';
import { ServerRecord, numberOf, recordOf, textOf } from '../core/records/server-record';
import { receiptText } from '../devices/printing';

/** The figures of an ended day. */
export interface DailySummary {
  /**
   * Holds the collected sum when the record gives no total or a total of zero.
   */
  totalRevenue: number;
  adisyonCount: number;
  itemsCount: number;
  kuverCount: number;
  kuverKadin: number;
  kuverErkek: number;
  kuverCocuk: number;
  discountTotal: number;
  cancelTotal: number;
  expenseTotal: number;
  cash: number;
  creditCard: number;
  /**
   * The sum of cash, creditCard and all of otherPayments, not a figure from the server.
   */
  collectionTotal: number;
  /** What came in neither in cash nor by card, the most first. */
  otherPayments: readonly (readonly [label: string, amount: number])[];
  /**
   * Only channels with a positive count or total, in the order of the record.
   */
  channels: readonly { label: string; count: number; total: number }[];
  cariTotal: number;
  cariTahsilatTotal: number;
  cariCount: number;
  cariTahsilatCount: number;
}

/** The record of a day, which some answers wrap. */
export const dayOf = (report: ServerRecord): ServerRecord => recordOf(report['daily']) ?? report;

export function extractDailySummary(report: ServerRecord): DailySummary {
  const day = dayOf(report);
  // Each group of figures may sit in a record of its own or directly on the day, so each is looked
  // up with its own fallback.
  const summary = recordOf(day['summary']) ?? day;
  const accounts = recordOf(day['customer_accounts']) ?? day;
  const covers = recordOf(day['kuver_detay']) ?? recordOf(summary['kuver_detay']) ?? {};
  // A missing or unreadable figure counts as 0, which spares the receipt any checks for null.
  const amount = (record: ServerRecord, field: string) => numberOf(record[field]) ?? 0;
  const count = (record: ServerRecord, field: string) => Math.round(amount(record, field));

  const payments = paymentsOf(day);
  const { cash, creditCard, others } = payments;
  const collectionTotal = [cash, creditCard, ...others.values()].reduce((sum, each) => sum + each, 0);
  // With no total, 300 in cash and 200 by card give a revenue of 500.
  return {
    totalRevenue: amount(summary, 'total') || collectionTotal,
    adisyonCount: count(summary, 'adisyon_count'),
    itemsCount: count(summary, 'items_count'),
    kuverCount: count(summary, 'kuver_count'),
    kuverKadin: count(covers, 'kadin'),
    kuverErkek: count(covers, 'erkek'),
    kuverCocuk: count(covers, 'cocuk'),
    discountTotal: amount(summary, 'discount_total'),
    cancelTotal: amount(summary, 'iptal_total'),
    expenseTotal: amount(summary, 'gider_total'),
    cash,
    creditCard,
    collectionTotal,
    otherPayments: [...others].sort(([, one], [, other]) => other - one),
    channels: channelsOf(day),
    cariTotal: amount(accounts, 'cari_total'),
    cariTahsilatTotal: amount(accounts, 'cari_tahsilat_total'),
    cariCount: count(accounts, 'cari_count'),
    cariTahsilatCount: count(accounts, 'cari_tahsilat_count'),
  };
}

/**
 * Splits the payments into cash, card and the rest by label. The indexed list is read first, and
 * the named list after it can replace an entry in the rest.
 */
function paymentsOf(day: ServerRecord) {
  // Keys arrive as strings and become numbers; those that aren't whole numbers are dropped. Going
  // through them in ascending order also settles the order of other payments with equal amounts,
  // as the later sort is stable.
  const byIndex = new Map(
    positive(recordOf(day['payments']) ?? recordOf(day['pays']))
      .map(([index, amount]) => [Number(index), amount] as const)
      .filter(([index]) => Number.isInteger(index))
      .sort(([one], [other]) => one - other),
  );
  // The server may name one way to pay in both lists: the later entry counts.
  const others = new Map<string, number>();
  // Several methods may count as cash or as card, so their amounts add up here.
  const sums = { cash: 0, card: 0 };
  for (const [index, amount] of byIndex) {
    // An index that the list of methods doesn't know still prints, under a label with its number,
    // so its money isn't lost from the sum.
    const { countsAs, label = receiptText('DAILY_PAYMENT_N', { n: index }) } = PAYMENT_METHODS[index] ?? {};
    if (countsAs) sums[countsAs] += amount;
    else others.set(label, amount);
  }
  // A known key takes the label of its method. That shared label is what lets this entry replace
  // the indexed one instead of counting the money twice.
  for (const [key, amount] of positive(recordOf(day['ex_pays'])))
    others.set(
      PAYMENT_METHODS.find((method) => method.key === key)?.label ?? humanizePaymentKey(key),
      amount,
    );
  return { cash: sums.cash, creditCard: sums.card, others };
}

/**
 * Zero, negative and unreadable amounts go here, before any merging, so an empty entry in the
 * named list can't overwrite a real one.
 */
const positive = (amounts: ServerRecord | null): [string, number][] =>
  Object.entries(amounts ?? {})
    .map(([key, amount]): [string, number] => [key, numberOf(amount) ?? 0])
    .filter(([, amount]) => amount > 0);

/**
 * A channel with a total of 120 but no count stays; one with neither is left out.
 */
const channelsOf = (day: ServerRecord): DailySummary['channels'] =>
  Object.entries(recordOf(day['channels']) ?? {})
    .map(([key, channel]) => ({
      label: humanizePaymentKey(key).toUpperCase(),
      count: Math.round(numberOf(recordOf(channel)?.['count']) ?? 0),
      total: numberOf(recordOf(channel)?.['total']) ?? 0,
    }))
    .filter(({ count, total }) => count > 0 || total > 0);

/** "yemek_ceki" becomes "Yemek Ceki". */
const humanizePaymentKey = (key: string): string =>
  key
    .split(/[\s_]+/)
    .filter(Boolean)
    .map((word) => word[0].toUpperCase() + word.slice(1).toLowerCase())
    .join(' ') || 'DIGER';

/** The calendar day of an ended day, such as "2026-03-31"; '' when the record does not say. */
export function extractDailyDate(report: ServerRecord): string {
  const date = dayOf(report)['date'];
  // Takes the day as written, without converting zones: "2026-03-31T22:30:00Z" stays "2026-03-31".
  const day = /^\d{4}-\d\d-\d\d/.exec(textOf(date))?.[0];
  if (day) return day;
  const time = new Date(date as string | number);
  // Other forms are parsed and read in the device's time zone. The Swedish locale writes dates as
  // year-month-day, the same form as above.
  return date && !isNaN(time.getTime()) ? time.toLocaleDateString('sv-SE') : '';
}
