import { CheckIdentity } from '../checks/check-identity';
import { Duty } from '../core/duties/duty-shelf';
import { ServerRecord, listOf, textOf } from '../core/records/server-record';
import { PrintableOrderItem } from './printable-item';

/** What is asked for lines that the kitchen has. */
export interface ChangeNews {
  /** To be fired or held back, the same once more, none any more, or with other options. */
  change: 'serve' | 'again' | 'cancel' | 'change';
  /** Words alone: several in a row make one ticket. */
  is_note?: boolean;
  status_title?: string;
  reason?: string;
  /** The lines that the check had before. */
  known?: readonly string[];
}

/** Lines of one order that the kitchen has not heard of, or a change to lines that it has. */
export interface UnheardOrder extends Duty, Partial<ChangeNews> {
  desk_id: string;
  desk_name: string;
  /** The check to which they were sent; null for the first order of a desk. */
  check: CheckIdentity | null;
  user: string;
  /** When they left for the server. */
  left: number;
  /**
   * What they wait for: the server's word, their printers, the money, or, after a failed print, a person. Only the last
   * two count as held, and only somebody's decision prints or drops them.
   */
  waits: 'server' | 'printer' | 'money' | 'person';
  /** A page ended long ago before it was printed: nobody knows whether the kitchen wants it still. */
  is_late?: boolean;
  /** People were told that it never arrived. When a check shows it all the same, it prints. */
  is_given_up?: boolean;
  /** Once the server has them they wait for the money. */
  until_paid: boolean;
  status_title: string;
  items: readonly PrintableOrderItem[];
  /** The printers that still have to print them; null for all. */
  printers: readonly string[] | null;
}

/** What cannot be read helps no kitchen. */
export const readTicket = (stored: ServerRecord): UnheardOrder | null =>
  textOf(stored['desk_id']) && listOf(stored['items']).length
    ? ({ check: null, ...stored } as unknown as UnheardOrder)
    : null;
