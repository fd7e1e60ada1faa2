/*
 * Turns the server's records of an ended day or of product sales into the bytes of a printed
 * receipt. Both exported builders look inside an optional wrapper, arrange figures and labels into
 * 48-character rows, and pass a heading and a body to paper, which prints the two in that order
 * and cuts. The figures of a day come ready from extractDailySummary, while the sales totals are
 * taken from the record itself and not added up from the product rows. No state is kept between
 * calls.
 */
import { roundMoney } from '../core/formats/round-money';
import { ServerRecord, listOf, numberOf, recordOf, textOf } from '../core/records/server-record';
import { environment } from '../core/requests/environment';
import { USUAL_ZONE } from '../core/settings/setting-choices';
import { Printout, receiptDateLocale, receiptText, toReceiptAscii } from '../devices/printing';
import { DailySummary, dayOf, extractDailySummary } from './day-summary';

/**
 * Characters on one line at normal size. A product row shares them out as 28 for the name, 8 for
 * the quantity and 12 for the amount, so a change to one width moves the others.
 */
const WIDTH = 48;
const SEPARATOR = '-'.repeat(WIDTH);
const QUANTITY = 8;
const AMOUNT = 12;

/** The receipt of an ended day, with the clock of the business's zone. */
export function buildDailyReportBytes(
  report: ServerRecord,
  business: string,
  timeZone: string = USUAL_ZONE,
): Uint8Array {
  const day = dayOf(report);
  // Without this record the lines for the closing time and the staff member drop out, and the rest
  // of the receipt still prints.
  const end = recordOf(day['end_of_day']);
  const closedBy = textOf(recordOf(end?.['closed_by'])?.['name']);
  return paper(
    [
      receiptText('DAILY_TITLE'),
      plain(business) || 'KAVRO POS',
      `${receiptText('DATE')}: ${dateText(day['date'])}`,
      ...(end?.['closed_at']
        ? [`${receiptText('DAILY_CLOSED_AT')}: ${timeText(end['closed_at'], timeZone)}`]
        : []),
      ...(closedBy ? [`${receiptText('DAILY_STAFF')}: ${plain(closedBy)}`] : []),
    ],
    dayLines(extractDailySummary(report)),
  );
}

function dayLines(day: DailySummary): string[] {
  // One positive figure is enough to print the whole block of accounts, zeros included. With none,
  // its closing separator goes too, so that two separators don't follow each other.
  const hasAccounts = [day.cariTotal, day.cariTahsilatTotal, day.cariCount, day.cariTahsilatCount].some(
    (figure) => figure > 0,
  );
  return [
    SEPARATOR,
    money(receiptText('DAILY_TOTAL_REVENUE'), day.totalRevenue),
    count(receiptText('DAILY_CHECK_COUNT'), day.adisyonCount),
    count(receiptText('DAILY_ITEM_COUNT'), day.itemsCount),
    ...(day.kuverKadin > 0 ? [count(receiptText('DAILY_WOMEN'), day.kuverKadin)] : []),
    ...(day.kuverErkek > 0 ? [count(receiptText('DAILY_MEN'), day.kuverErkek)] : []),
    ...(day.kuverCocuk > 0 ? [count(receiptText('DAILY_CHILDREN'), day.kuverCocuk)] : []),
    count(receiptText('DAILY_TOTAL_KUVER'), day.kuverCount),
    SEPARATOR,
    money(receiptText('DAILY_DISCOUNT_TOTAL'), day.discountTotal),
    money(receiptText('DAILY_CANCEL_TOTAL'), day.cancelTotal),
    money(receiptText('DAILY_EXPENSE_TOTAL'), day.expenseTotal),
    SEPARATOR,
    ...(day.cash > 0 ? [money(receiptText('DAILY_CASH'), day.cash)] : []),
    ...(day.cash > 0 && day.expenseTotal > 0
      ? [money(receiptText('DAILY_CASH_LEFT'), day.cash - day.expenseTotal)]
      : []),
    ...(day.creditCard > 0 ? [money(receiptText('DAILY_CREDIT_CARD'), day.creditCard)] : []),
    ...day.otherPayments.map(([label, amount]) => money(plain(label).toUpperCase(), amount)),
    money(receiptText('DAILY_COLLECTION_TOTAL'), day.collectionTotal),
    SEPARATOR,
    ...day.channels.map((channel) => money(`${plain(channel.label)} (${channel.count})`, channel.total)),
    ...(day.channels.length ? [SEPARATOR] : []),
    ...(hasAccounts
      ? [
          money(receiptText('DAILY_CARI_TOTAL'), day.cariTotal),
          money(receiptText('DAILY_CARI_COLLECTION'), day.cariTahsilatTotal),
          count(receiptText('DAILY_CARI_COUNT'), day.cariCount),
          count(receiptText('DAILY_CARI_COLLECTION_COUNT'), day.cariTahsilatCount),
          SEPARATOR,
        ]
      : []),
    receiptText('DAILY_FOOTER'),
  ];
}

/** What was sold between two days, such as "2026-03-31". */
export function buildProductSalesBytes(
  report: ServerRecord,
  business: string,
  { from, to }: { from: string; to: string },
): Uint8Array {
  // Some answers wrap the sales in "data"; otherwise the report itself is read.
  const sales = recordOf(report['data']) ?? report;
  // Names are cleaned before the filter, so a name with nothing printable in it becomes empty and
  // its row is dropped. productRow does no cleaning of its own and relies on this step.
  const products = listOf(sales['products'])
    .map(
      (product) =>
        ({ ...recordOf(product), name: plain(textOf(recordOf(product)?.['name'])) }) as ServerRecord,
    )
    .filter(({ name }) => name)
    .map((product) =>
      productRow(
        textOf(product['name']),
        quantityText(numberOf(product['qty']) ?? 0),
        moneyText(numberOf(product['amount']) ?? 0),
      ),
    );
  // The headings go through productRow like the products do, which keeps them above their columns.
  const heads = (['SALES_COL_ITEM', 'SALES_COL_QTY', 'SALES_COL_AMOUNT'] as const).map((key) =>
    receiptText(key),
  );
  // The date line needs both ends of the period. Equal ends print as one date, different ones as
  // "2026-03-01 - 2026-03-31".
  return paper(
    [
      receiptText('SALES_TITLE'),
      plain(business) || 'KAVRO POS',
      ...(from && to ? [`${receiptText('DATE')}: ${from === to ? from : `${from} - ${to}`}`] : []),
    ],
    [
      SEPARATOR,
      ...(products.length
        ? [productRow(heads[0], heads[1], heads[2]), SEPARATOR, ...products]
        : [receiptText('SALES_EMPTY')]),
      SEPARATOR,
      row(receiptText('SALES_TOTAL_QTY'), quantityText(numberOf(sales['total_qty']) ?? 0)),
      money(receiptText('SALES_TOTAL_AMOUNT'), numberOf(sales['total_amount']) ?? 0),
      SEPARATOR,
      receiptText('SALES_NOTE_CANCELS'),
      receiptText('SALES_NOTE_GROSS'),
    ],
  );
}

/**
 * The heading is centred as a block of its own, because the rows of the body are already padded to
 * their full width.
 */
function paper(heading: readonly string[], lines: readonly string[]): Uint8Array {
  const printout = new Printout(environment.escPosCodePage);
  printout.print(heading, { align: 'centre' });
  printout.print(lines);
  return printout.cut();
}

/**
 * An amount of 12.5 becomes "12.50", five characters, which leaves 43 for the label.
 */
const money = (label: string, amount: number): string => row(label, moneyText(amount));

/**
 * Counts print as whole numbers and not below zero: 2.6 gives "3" and -1 gives "0".
 */
const count = (label: string, amount: number): string => row(label, `${Math.max(0, Math.round(amount))}`);

/** The value ends at the edge and is never cut; the label gives way. */
function row(label: string, value: string): string {
  // The value "1234.50" takes 7 characters and leaves 41. A value longer than the line would make
  // this negative, so it stops at 0 and the label disappears.
  const room = Math.max(0, WIDTH - value.length);
  return plain(label).slice(0, room).padEnd(room) + value;
}

/**
 * Cutting comes before padding in each column, so a long name can't push the figures out of line
 * and the row stays at 48 characters.
 */
const productRow = (name: string, quantity: string, amount: string): string =>
  name.slice(0, WIDTH - QUANTITY - AMOUNT).padEnd(WIDTH - QUANTITY - AMOUNT) +
  quantity.slice(0, QUANTITY).padStart(QUANTITY) +
  amount.slice(0, AMOUNT).padStart(AMOUNT);

/**
 * Two decimals are kept even for whole amounts: 5 prints as "5.00".
 */
const moneyText = (amount: number): string => roundMoney(amount).toFixed(2);

/**
 * Rounds to hundredths and drops trailing zeros: 0.30000000000000004 prints as "0.3" and 2 as "2".
 */
const quantityText = (quantity: number): string => `${Math.round(quantity * 100) / 100}`;

/**
 * toReceiptAscii lets line breaks through, so they are folded into spaces here; one inside a name
 * would split its row.
 */
const plain = (text: string): string => toReceiptAscii(text).replace(/\s+/g, ' ').trim();

/** A day keeps its own date, whatever the clock says where the business is. */
const dateText = (value: unknown, options: Intl.DateTimeFormatOptions = {}): string => {
  // An empty value needs its own check, since new Date(null) is a valid date in 1970. The options
  // are spread last, so a time zone given by timeText replaces the usual one.
  const time = new Date(value as string);
  if (!value || isNaN(time.getTime())) return '-';
  return time.toLocaleDateString(receiptDateLocale(), { timeZone: USUAL_ZONE, ...options });
};

/**
 * toLocaleDateString also writes the time once hour and minute are asked for. The h23 cycle shows
 * midnight as 00.
 */
const timeText = (value: unknown, timeZone: string): string =>
  dateText(value, {
    timeZone,
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  });
