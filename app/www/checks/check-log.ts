import { DeskEvent, adisyonNumbers } from '../core/events/desk-event';
import { amountOf, listOf, numberOf, recordOf, recordsOf, textOf } from '../core/records/server-record';
import { readTime, utcTime } from '../core/records/server-time';
import { AdisyonItem, readAdisyonItem } from './adisyon-item';
import type { CheckIdentity } from './check-identity';
import { getMergedUniqueIds } from './line-flags';

/** What was done to a check, or at a table, the latest first. */
export type CheckLog = readonly CheckStep[];

/** One thing that somebody did. What the log does not say is '', 0 or empty. */
export interface CheckStep {
  kind: StepKind;
  /** In milliseconds; NaN when the log does not say. */
  time: number;
  /** Who did it. */
  by: string;
  deskId: string;
  checkNumber: number;
  /** All that stood on the check was paid or moved; a move that doesn't say is one of all. */
  isWhole: boolean;
  /** Done by a guest's phone, which pays a sum and names no lines. */
  isByPhone: boolean;
  /** The lines that it is about, as they were then. Payments know their ids alone. */
  lines: readonly AdisyonItem[];
  /** A merged line has those of all that it stands for. */
  lineIds: readonly string[];
  /** What one unit costs from then on, a treat nothing; null where the price stays. */
  newPrice: number | null;
  /** The tables between which guests or lines have moved. */
  from: string;
  to: string;
  /** What was paid, by the method's index. */
  pays: Readonly<Record<string, number>>;
  /** Under which the payment stands in the books. */
  gelirId: string;
  /** Of a device's sale. */
  orderNo: string;
  /** Of what a table's own terminal has taken. */
  tsmId: string;
}

export type StepKind =
  | 'opened'
  | 'ordered'
  | 'removed'
  | 'paid'
  | 'moved'
  /** Another price was typed, or the line is a treat. */
  | 'priced'
  /** Given or taken back. */
  | 'discounted'
  | 'other';

const KINDS: Readonly<Partial<Record<string, StepKind>>> = {
  'desk.create': 'opened',
  'desk.add_item': 'ordered',
  'desk.delete_item': 'removed',
  'desk.pay_all': 'paid',
  'desk.pay_cari': 'paid',
  'desk.pay_some': 'paid',
  'desk.pay_partial': 'paid',
  'desk.move': 'moved',
  'desk.set_item_price': 'priced',
  'desk.ikram_item': 'priced',
  'desk.set_discount': 'discounted',
  'desk.remove_discount': 'discounted',
};

export const readCheckLog = (events: readonly DeskEvent[]): CheckLog => events.map(readStep);

function readStep(event: DeskEvent): CheckStep {
  const { action, user, desk_id } = event;
  const data = recordOf(event.data) ?? {};
  const kind = KINDS[action] ?? 'other';
  // Beside the one line that a step is about, `items` are the whole check.
  const item = recordOf(data['item']);
  const lines = (kind === 'paid' ? [] : item ? [item] : recordsOf(data['items']))
    .map(readAdisyonItem)
    .filter((line) => line !== null);
  return {
    kind,
    time: timeOf(event),
    by: textOf(user),
    deskId: textOf(desk_id),
    checkNumber: adisyonNumbers(event).adisyonNumber ?? 0,
    isWhole:
      kind === 'moved' ? data['all'] !== false : action === 'desk.pay_all' || action === 'desk.pay_cari',
    isByPhone: data['source'] === 'qr_online',
    lines,
    lineIds: [
      ...lines.flatMap((line) => [line.unique_id, ...getMergedUniqueIds(line)]),
      ...listOf(data['selectedPartialPaymentItemKeys']).map(textOf),
    ].filter(Boolean),
    newPrice: numberOf(item?.['new_price']),
    from: textOf(recordOf(data['source'])?.['_id']),
    to: textOf(recordOf(data['target'])?.['_id']),
    pays: Object.fromEntries(
      Object.entries(recordOf(data['pays']) ?? {}).map(([method, sum]) => [method, amountOf(sum)]),
    ),
    gelirId: textOf(data['gelir_id']),
    orderNo: textOf(data['order_no']),
    tsmId: textOf(data['tsm_payment_id']),
  };
}

export const timeOf = ({ date }: DeskEvent): number => readTime(utcTime(date));

export const isWholePayment = ({ kind, isWhole }: CheckStep): boolean => kind === 'paid' && isWhole;

/** Some lines, paid at a till. */
export const isPartPayment = ({ kind, isWhole, isByPhone }: CheckStep): boolean =>
  kind === 'paid' && !isWhole && !isByPhone;

/** Guests or lines that go elsewhere. Those whose table others have joined read the same in their log. */
export const isLeaving = ({ kind, deskId, to }: CheckStep): boolean =>
  kind === 'moved' && !!to && deskId !== to;

/** The check on which a table's log has seen these lines last; null where it does not say when that was opened. */
export function checkInLog(log: CheckLog, ids: readonly string[]): CheckIdentity | null {
  const hasThem = ({ checkNumber, lineIds }: CheckStep) =>
    !!checkNumber && lineIds.some((id) => ids.includes(id));
  const last = log.findIndex(hasThem);
  if (last < 0) return null;
  const number = log[last].checkNumber;
  const opening = log.slice(last).find((step) => step.kind === 'opened' && step.checkNumber === number);
  return opening ? { number, openedAt: opening.time } : null;
}

/** A line as it was ordered, at what it costs by now. */
export function atLatestPrice(line: AdisyonItem, log: CheckLog): AdisyonItem {
  const changed = log.find(({ newPrice, lineIds }) => newPrice !== null && lineIds.includes(line.unique_id));
  return changed ? readAdisyonItem({ ...line, price: changed.newPrice }, line._order_item_index)! : line;
}

/**
 * Where the guests sit now who have changed tables with their whole check; '' when nobody says that they have. Those whose table
 * others have joined read the same in their log.
 */
export const movedTo = (log: CheckLog): string =>
  log.find(({ kind, isWhole }) => kind === 'moved' && isWhole)?.to ?? '';
