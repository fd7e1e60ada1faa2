/*
 * Turns a recorded event of a desk into an entry that can be shown, with its kind, text keys,
 * amounts and detail lines. `toHistoryEntry` first reads what many events have in common, then
 * picks the function for the action from `TOLD_BY` and lays its answer over defaults. `aboutItems`
 * and `aboutMoney` hold what several of these functions share. The event's data is an untyped
 * record, so fields are read through helpers and often looked for in more than one place.
 */
import { formatAppNumber } from '../../core/formats/app-number';
import { TextParams } from '../../core/languages/translations';
import {
  ServerRecord,
  amountOf,
  firstPresent,
  numberOf,
  recordOf,
  textOf,
} from '../../core/records/server-record';
import { HistoryItemLine, extractHistoryItems, isDividerEvent } from './history-items';

/**
 * Coarser than the actions: paying all, paying some and paying on account are all `payment`, and
 * the title tells them apart.
 */
export type HistoryKind =
  | 'open'
  | 'add'
  | 'delete'
  | 'ikram'
  | 'price'
  | 'discount'
  | 'discount_remove'
  | 'kuver'
  | 'move'
  | 'payment'
  | 'refund'
  | 'other';

/** What somebody did at the desk, other than coming and going. */
export interface HistoryEntry {
  id: string;
  action: string;
  user: string;
  date: Date;
  deskName: string;
  kind: HistoryKind;
  titleKey: string;
  summary: string;
  summaryKey?: string;
  summaryParams?: TextParams;
  /**
   * Set for a discount by share, which then has no `amount`.
   */
  percent?: number;
  /**
   * Undefined instead of 0 when there is no sum to show; `paid` is 0 in that case.
   */
  amount?: number;
  /** The amount left the check. */
  negative?: boolean;
  /** Shown when the entry is opened. */
  lines: readonly HistoryDetailLine[];
  /** The products that it is about. */
  items: readonly HistoryItemLine[];
  /** The money that was taken. */
  paid: number;
}

/**
 * Either `label` has the text itself, or it is empty and `labelKey` names the translation.
 */
export interface HistoryDetailLine {
  label: string;
  /** The key of a label that is no name. */
  labelKey?: string;
  text?: string;
  amount?: number;
}

export interface DeskHistoryHelpers {
  paymentLabel(index: number): string;
  /** Several texts as one, as the reader's language counts things up. */
  list(texts: readonly string[]): string;
}

type Facts = Pick<HistoryEntry, 'id' | 'action' | 'user' | 'date' | 'deskName'>;

/**
 * What a function of `TOLD_BY` answers. It can't touch the facts, and gives its keys without the
 * prefix, which `toHistoryEntry` adds.
 */
interface Told extends Partial<Omit<HistoryEntry, keyof Facts | 'titleKey' | 'summaryKey'>> {
  kind: HistoryKind;
  /** The last parts of the keys. */
  title: string;
  words?: string;
}

interface Event extends Facts {
  data: ServerRecord;
  /** Of the event's `data`; empty when it has none. */
  discount: ServerRecord;
  items: readonly HistoryItemLine[];
  reason: string;
  helpers: DeskHistoryHelpers;
}

export function toHistoryEntry(facts: Facts, data: ServerRecord, helpers: DeskHistoryHelpers): HistoryEntry {
  const discount = recordOf(data['discount']) ?? {};
  // The first text that is not empty wins, the event's own reason before those of the discount.
  const reason = [data['reason'], discount['why'], discount['reason']].map(textOf).find(Boolean) ?? '';
  const items = extractHistoryItems(data, facts.action);
  const tell = TOLD_BY[facts.action] ?? otherwise;
  const { title, words, ...told } = tell({ ...facts, data, discount, items, reason, helpers });
  // A key that is told as undefined still replaces its default, so a function either leaves out
  // `summary`, `lines`, `items` and `paid` or gives them a real value.
  return {
    ...facts,
    summary: '',
    lines: [],
    items: [],
    paid: 0,
    ...told,
    titleKey: `ORDERS_V2.HISTORY.KIND.${title}`,
    summaryKey: words && `ORDERS_V2.HISTORY.${words}`,
  };
}

/**
 * An action without a function of its own is still listed, under its raw name.
 */
const otherwise = ({ action }: Event): Told => ({ kind: 'other', title: 'OTHER', summary: action });

/**
 * Looked up by the action's exact name. `Partial` makes a missing one undefined to the compiler,
 * which is why the caller needs `otherwise`.
 */
const TOLD_BY: Readonly<Partial<Record<string, (event: Event) => Told>>> = {
  'desk.create': (event) => {
    const told = { kind: 'open', title: 'OPEN', ...aboutItems(event) } as const;
    // The desk's total steps in only where no items are listed; items that come to 0 leave the
    // amount out.
    return {
      ...told,
      amount: told.amount ?? (event.items.length ? undefined : aboveZero(event.data['total_price'])),
    };
  },
  'desk.add_item': (event) => {
    const isByPhone = event.data['order_source'] === 'qr_menu';
    const code = isByPhone && textOf(event.data['order_code']);
    const about = aboutItems(event);
    // An order by phone with the code 12 and two teas reads "#12, Tea ×2"; a missing code or an
    // empty list leaves no stray comma.
    const summary = [code && `#${code}`, about.summary].filter(Boolean).join(', ');
    return { kind: 'add', title: isByPhone ? 'QR_ADD' : 'ADD', ...about, summary };
  },
  'desk.delete_item': (event) => {
    const about = aboutItems(event);
    const summary = [about.summary, event.reason].filter(Boolean).join(', ');
    return { kind: 'delete', title: 'DELETE', ...about, summary, negative: true };
  },
  'desk.ikram_item': (event) => ({ kind: 'ikram', title: 'IKRAM', ...aboutItems(event) }),
  'desk.set_item_price': ({ data, items }) => {
    // What the event says itself goes before what its item says.
    const told = { ...recordOf(data['item']), ...data };
    // Without a price in the record, that of the first item is taken.
    const price = firstPresent(told, 'price', 'new_price') ?? items[0]?.price;
    const before = firstPresent(told, 'old_price');
    return {
      kind: 'price',
      title: 'PRICE',
      summary: items[0]?.name ?? textOf(data['name']),
      amount: aboveZero(price),
      // A price of nothing at all is told here only.
      lines: aboveZero(before)
        ? [
            { label: '', labelKey: 'ORDERS_V2.HISTORY.OLD_PRICE', amount: amountOf(before) },
            { label: '', labelKey: 'ORDERS_V2.PRICE_SAVE.NEW_PRICE', amount: amountOf(price) },
          ]
        : [],
    };
  },
  'desk.set_discount': ({ data, discount, reason }) => {
    const isPercent = discount['type'] === 'percent';
    // The discount's `amount` is a share only when its type says so; otherwise it is money and
    // must not be read as a percentage.
    const share = [discount['yuzde'], data['discount_percent'], isPercent ? discount['amount'] : null];
    // The first value that is present ends the search, even a 0: with 0 in `yuzde` and 10 in
    // `discount_percent` there is no percentage, and the amount is told instead.
    const percent = aboveZero(share.find((value) => value !== null && value !== undefined));
    const amount = discount['type'] === 'amount' ? discount['amount'] : data['discount_amount'];
    return {
      kind: 'discount',
      title: 'DISCOUNT',
      summary: reason,
      words: exemptionKeyOf(data),
      percent,
      amount: percent ? undefined : aboveZero(amount),
      negative: true,
    };
  },
  'desk.remove_discount': ({ data }) => ({
    kind: 'discount_remove',
    title: 'DISCOUNT_REMOVE',
    words: exemptionKeyOf(data),
  }),
  'desk.kuver_updated': ({ data }) => {
    const counts = recordOf(data['kuver_detay']) ?? {};
    const guests = { WOMAN: counts['kadin'], MAN: counts['erkek'], CHILD: counts['cocuk'] };
    // Counts of 2, 1 and 0 make 3 people, with a line for each group, the 0 included. When all are
    // 0, the plain `kuver` number is told without lines.
    const total = Object.values(guests).reduce<number>((sum, count) => sum + amountOf(count), 0);
    const lines = Object.entries(guests).map(([who, count]) => ({
      label: '',
      labelKey: `KUVER.${who}`,
      text: String(amountOf(count)),
    }));
    return {
      kind: 'kuver',
      title: 'KUVER',
      words: 'PEOPLE',
      summaryParams: { count: total || amountOf(data['kuver']) },
      lines: total ? lines : [],
    };
  },
  'desk.move': ({ data, items, deskName }) => {
    // The name is looked for in the desk's record first, then in a flat field such as
    // `source_desk_name`.
    const nameOf = (desk: string) =>
      textOf(recordOf(data[desk])?.['name']) || textOf(data[`${desk}_desk_name`]);
    const from = nameOf('source') || deskName;
    const to = nameOf('target') || textOf(data['targetDeskName']);
    // Only an explicit false together with items counts as a part; an event that says nothing
    // about `all` is told as a whole move.
    const isPartial = data['all'] === false && items.length > 0;
    // With one name missing the route is the other name alone, without an arrow.
    return {
      kind: 'move',
      title: 'MOVE',
      words: isPartial ? 'MOVE_PARTIAL' : 'MOVE_ALL',
      summaryParams: { route: [from, to].filter(Boolean).join(' → '), count: items.length },
      lines: toHistoryLines(items),
    };
  },
  'desk.pay_all': (event) => ({ kind: 'payment', title: 'PAY_ALL', ...aboutMoney(event) }),
  'desk.pay_some': (event) => ({ kind: 'payment', title: 'PAY_SOME', ...aboutMoney(event) }),
  'desk.pay_partial': (event) => ({ kind: 'payment', title: 'PAY_SOME', ...aboutMoney(event) }),
  'desk.pay_cari': (event) => {
    const about = aboutMoney(event);
    // No method brought money: all that was owed went on the account.
    const check = recordOf(recordOf(event.data['desk'])?.['adisyon']) ?? {};
    const paid = about.paid || amountOf(firstPresent(check, 'remaining_total', 'total_price'));
    // `paid` and `amount` stand after the spread, because `about` brings its own, which are empty
    // when no method took money.
    return { kind: 'payment', title: 'PAY_CARI', ...about, paid, amount: paid || undefined };
  },
  'desk.online_refund': ({ data, reason }) => ({
    kind: 'refund',
    title: 'ONLINE_REFUND',
    summary: reason,
    amount: aboveZero(data['amount']),
    negative: true,
  }),
};

function aboutItems({ data, items, reason, helpers }: Event) {
  const lines = toHistoryLines(items);
  // Two teas at 15 and a toast at 45 make an amount of 75. The words for a divider are used only
  // when the event has no items to name.
  return {
    summary: helpers.list(items.map(nameWithCount)),
    words: !items.length && isDividerEvent(data) ? 'LINE_DIVIDER' : undefined,
    amount: aboveZero(items.reduce((sum, { price, count }) => sum + price * count, 0)),
    lines: reason ? [...lines, { label: '', labelKey: 'ORDERS_V2.HISTORY.REASON', text: reason }] : lines,
    items,
  };
}

function aboutMoney({ data, items, helpers }: Event) {
  const payments = paymentLinesOf(data['pays'], helpers);
  const told = firstPresent(data, 'payment_total', 'paid_total', 'amount');
  // The methods are added up first; a total from the record counts only when they come to 0.
  const paid = payments.reduce((sum, { amount }) => sum + amount, 0) || amountOf(told);
  // A single method gets no line of its own, as the summary and the amount already say the same.
  // Items are listed only for payments from `qr_online`.
  return {
    summary: helpers.list(payments.map(({ label }) => label)),
    amount: paid || undefined,
    paid,
    lines: [
      ...(payments.length > 1 ? payments : []),
      ...(data['source'] === 'qr_online' ? toHistoryLines(items) : []),
    ],
  };
}

function toHistoryLines(items: readonly HistoryItemLine[]): HistoryDetailLine[] {
  // An item with a note becomes two lines, the note right below its product.
  return items.flatMap((item) => [
    { label: nameWithCount(item), amount: aboveZero(item.price * item.count) },
    ...(item.note ? [{ label: '', labelKey: 'ORDERS_V2.HISTORY.NOTE', text: item.note }] : []),
  ]);
}

/** One line for each name: some methods have several numbers. */
function paymentLinesOf(
  pays: unknown,
  { paymentLabel }: DeskHistoryHelpers,
): { label: string; amount: number }[] {
  // Methods with the same label are added up: 30 and 20 under one name become a single line of 50,
  // at the place where the name first came.
  const amounts = new Map<string, number>();
  for (const [index, value] of Object.entries(recordOf(pays) ?? {})) {
    const amount = amountOf(value);
    // Keys that are no numbers and methods that took nothing are left out, so they appear neither
    // in the summary nor in the lines.
    if (numberOf(index) === null || !amount) continue;
    const label = paymentLabel(Number(index));
    amounts.set(label, (amounts.get(label) ?? 0) + amount);
  }
  return [...amounts].map(([label, amount]) => ({ label, amount }));
}

/**
 * The keys are in lower case, because the type is lowered before it is looked up.
 */
const EXEMPTIONS: Readonly<Partial<Record<string, string>>> = {
  diplomatik: 'DIPLOMATIC',
  tevkifat: 'WITHHOLDING',
  tevkifat_diplomatik: 'WITHHOLDING_DIPLOMATIC',
};

/** The desk beside the event names an exemption too, but an ordinary discount leaves that alone. */
function exemptionKeyOf(data: ServerRecord): string | undefined {
  const check = recordOf(recordOf(data['desk'])?.['adisyon']) ?? {};
  // The event's own discount goes before the one on the check.
  const discount = recordOf(data['discount']) ?? recordOf(check['discount']);
  // Read only when neither of them has a discount.
  const ofCheck = discount ? null : recordOf(check['diplomatik_discount'])?.['type'];
  // `data` is spread last, so a type on the event itself wins over the discount's.
  const type = firstPresent({ ...discount, ...data }, 'discount_type') ?? ofCheck;
  // A type that is not in the table gives undefined, and the entry then has no `summaryKey`.
  return EXEMPTIONS[textOf(type).toLowerCase()];
}

const nameWithCount = ({ name, count }: HistoryItemLine): string => `${name} ×${formatAppNumber(count)}`;

/**
 * Turns 0 into undefined, so that no empty sum is shown.
 */
const aboveZero = (value: unknown): number | undefined => amountOf(value) || undefined;
