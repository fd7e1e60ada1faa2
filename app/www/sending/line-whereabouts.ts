import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { isSet, recordsOf, textOf } from '../core/records/server-record';
import { pauseFor } from '../core/requests/pause-for';
import { aboutMoney } from '../core/requests/server-calls';
import { TableService } from '../tables/desks/table.service';
import { ClosedChecks } from './closed-checks';
import type { KitchenTicket } from './kitchen-ticket';
import { OrderSearches, showsAny } from './order-searches';
import { PrintableOrderItem } from './printable-item';
import type { TicketWord } from './what-still-holds';

/** What became of lines whose check has left its table: either their guests sit at another one, or each has its own end. */
export type Whereabouts = Desk | EndOfLine;

/** Of an unknown one somebody has to ask. */
export type EndOfLine = (line: PrintableOrderItem) => 'paid' | 'voided' | 'unknown';

const nobodyKnows: EndOfLine = () => 'unknown';

export interface ChangeSearch {
  /** Fails when nobody answers. */
  look(): Promise<boolean>;
  /** The last look could not tell whether lines were voided whose check has left its table. */
  isUnclear: boolean;
}

/** Somebody who pays or moves at this very moment takes the check off its table first. */
const UNDER_WAY_MS = 1_500;
const LONGEST_MS = 15_000;

/**
 * A check that has left its table says nothing by that, and neither does its log, which may lack lines. Only one that stands
 * neither in the books nor on any other table was emptied: all that was on it is voided.
 */
@Injectable({ providedIn: 'root' })
export class LineWhereabouts {
  private readonly tables = inject(TableService);
  private readonly books = inject(ClosedChecks);
  private readonly searches = inject(OrderSearches);

  /** Finds out whether a change to lines was made. `isMade` hears of the desk at which their check stands now. */
  search(
    {
      desk_id,
      check,
      word,
      items,
    }: Pick<KitchenTicket, 'desk_id' | 'check' | 'items'> & { word?: TicketWord },
    isMade: (desk: Desk) => boolean,
  ): ChangeSearch {
    const search: ChangeSearch = {
      isUnclear: false,
      look: async () => {
        const desk = await this.tables.getTable(desk_id, aboutMoney);
        const isStanding = !!desk && sameCheck(checkIdentity(desk), check);
        const found = isStanding ? desk : check ? await this.of(check, items) : nobodyKnows;
        const end = typeof found === 'function' && word === 'cancel' ? found(items[0]) : '';
        search.isUnclear = end === 'unknown';
        return typeof found === 'function' ? end === 'voided' : isMade(found);
      },
    };
    return search;
  }

  /** A kitchen that waits for its ticket hears of it before all books are read. */
  of(check: CheckIdentity, items: readonly PrintableOrderItem[]): Promise<Whereabouts> {
    const tooLong = pauseFor(LONGEST_MS).then(() => nobodyKnows);
    return Promise.race([this.find(check, items).catch(() => nobodyKnows), tooLong]);
  }

  private async find(check: CheckIdentity, items: readonly PrintableOrderItem[]): Promise<Whereabouts> {
    const found = await this.look(check, items);
    if (found) return found;
    await pauseFor(UNDER_WAY_MS);
    return (await this.look(check, items)) ?? (() => 'voided');
  }

  private async look(
    check: CheckIdentity,
    items: readonly PrintableOrderItem[],
  ): Promise<Whereabouts | null> {
    const closed = await this.books.find(check);
    return inBooks(recordsOf(closed?.['items']), items) ?? this.elsewhere(check, items);
  }

  private async elsewhere(check: CheckIdentity, items: readonly PrintableOrderItem[]): Promise<Desk | null> {
    const ids = items.map(({ unique_id }) => unique_id);
    const moved = await this.searches.whereLinesMoved(check, ids).catch(() => null);
    if (moved) return moved;
    for (const desk of await this.tables.everyDesk()) {
      const { is_summary, total_price } = desk.adisyon;
      const whole = is_summary && total_price > 0 ? await this.tables.getTable(desk._id, aboutMoney) : desk;
      if (whole && showsAny(whole, ids)) return whole;
    }
    return null;
  }
}

/** The books name dishes, not lines: where the same one was paid and voided, nobody can tell which. */
function inBooks(
  closed: ReturnType<typeof recordsOf>,
  items: readonly PrintableOrderItem[],
): EndOfLine | null {
  const like = ({ name }: PrintableOrderItem) => closed.filter((line) => textOf(line['name']) === name);
  if (!items.some((item) => like(item).length)) return null;
  return (item) => {
    const ends = new Set(like(item).map(({ canceled }) => (isSet(canceled) ? 'voided' : 'paid')));
    const [end] = ends;
    return ends.size === 1 ? end : 'unknown';
  };
}
