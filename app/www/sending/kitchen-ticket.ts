import { CheckIdentity } from '../checks/check-identity';
import { LineRecord } from '../checks/line-record';
import { Duty } from '../core/duties/duty-shelf';
import { ServerRecord, isSet, listOf, textOf } from '../core/records/server-record';
import { timeIn } from '../core/records/server-time';
import { PrintableOrderItem, TicketKind } from './printable-item';
import { TicketStage, TicketState, isToMake } from './ticket-state';
import { TicketWord } from './what-still-holds';

/** What the kitchen hears of lines that it has. */
export interface ChangeNews {
  word: Exclude<TicketWord, 'cook'>;
  reason?: string;
  /** Of "again": the lines that the check had before. */
  known?: readonly string[];
}

/** Lines of one order that the kitchen has not heard of, or a change to lines that it has. */
export interface KitchenTicket extends Duty, TicketState, Pick<ChangeNews, 'reason' | 'known'> {
  desk_id: string;
  desk_name: string;
  /** The check to which they were sent; null for the first order of a desk. */
  check: CheckIdentity | null;
  user: string;
  /** When they left for the server, by its clock. */
  left: number;
  /** When the server has written the lines down. */
  ordered_at?: number;
  items: readonly PrintableOrderItem[];
  /** The printers that still have to print them; null for all. */
  printers: readonly string[] | null;
  /** Those that did not print it the last time. */
  failed?: readonly string[];
}

export const kindOf = ({ word }: Pick<TicketState, 'word'>): TicketKind =>
  isToMake(word) ? 'order' : word === 'cancel' ? 'cancel' : 'change';

/** What cannot be read helps no kitchen. */
export function readTicket(stored: ServerRecord): KitchenTicket | null {
  if (!textOf(stored['desk_id']) || !listOf(stored['items']).length) return null;
  const state = stored['stage'] ? {} : stateBefore(stored);
  return { check: null, ...stored, ...state } as unknown as KitchenTicket;
}

/** As the version before has written it down. */
function stateBefore(stored: ServerRecord): TicketState {
  const { waits, change, is_note, is_given_up, is_late, until_paid } = stored;
  const stages: Record<string, TicketStage> = {
    server: isSet(is_given_up) ? 'lost' : 'asked',
    printer: 'printing',
    money: 'unpaid',
  };
  return {
    stage: stages[textOf(waits)] ?? 'unprinted',
    word: isSet(is_note) ? 'note' : ((textOf(change) || 'cook') as TicketWord),
    then: isSet(until_paid) ? 'wait for money' : isSet(is_late) ? 'ask' : 'print',
  };
}

/** Two of the same dish are told apart by it. Nothing where the server does not say. */
export function orderedAt(
  items: readonly PrintableOrderItem[],
  lines: readonly LineRecord[] = [],
): Pick<KitchenTicket, 'ordered_at'> {
  const ids = idsOf(items);
  const times = lines
    .filter(({ unique_id }) => ids.includes(textOf(unique_id)))
    .map((line) => timeIn(line, '_created_at'));
  const ordered_at = times.find((time) => !Number.isNaN(time));
  return ordered_at === undefined ? {} : { ordered_at };
}

export const idsOf = (items: readonly PrintableOrderItem[]): string[] =>
  items.map(({ unique_id }) => unique_id);
