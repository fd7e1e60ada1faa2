import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { ServerRecord, isSet, recordsOf, textOf } from '../core/records/server-record';
import { pauseFor } from '../core/requests/pause-for';
import { aboutMoney } from '../core/requests/server-calls';
import { TableService } from '../tables/desks/table.service';
import { BookSearch, ClosedChecks } from './closed-checks';
import { KitchenTicket, idsOf } from './kitchen-ticket';
import { LastCheck, LineMoves, showsAny } from './line-moves';
import { PrintableOrderItem } from './printable-item';
import type { TicketWord } from './what-still-holds';

/** What became of lines whose check has left its table: either their guests sit at another one, or each has its own end. */
export type Whereabouts = Desk | EndOfLine;

/** Of an unknown one somebody has to ask. */
export type EndOfLine = (line: Pick<PrintableOrderItem, 'unique_id'>) => End;

type End = 'paid' | 'voided' | 'unknown';
type Line = Pick<PrintableOrderItem, 'unique_id' | 'name'>;

const nobodyKnows: EndOfLine = () => 'unknown';

export interface ChangeSearch {
  /** Fails when nobody answers. */
  look(): Promise<boolean>;
  /** The last look could not tell whether lines were voided whose check has left its table. */
  isUnclear: boolean;
}

interface Wait {
  /** The table at which their check still stands, without them: they are taken to be there unless they have moved. */
  at?: Desk | null;
  /** Whoever asks waits no longer. */
  longestMs?: number;
}

/** Somebody who pays or moves at this very moment takes the check off its table first. */
const UNDER_WAY_MS = 1_500;
const LONGEST_MS = 15_000;

/**
 * A check that has left its table says nothing by that, and neither does its log, which may lack lines. Only where books, tables
 * and log show neither a payment nor a move was it emptied: all that was on it is voided.
 */
@Injectable({ providedIn: 'root' })
export class LineWhereabouts {
  private readonly tables = inject(TableService);
  private readonly books = inject(ClosedChecks);
  private readonly moves = inject(LineMoves);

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
        const at = desk && sameCheck(checkIdentity(desk), check) ? desk : null;
        // What was ordered once more stands where the first one stood, wherever that has gone.
        const isThere = !!at && (!check || word === 'again' || showsAny(at, idsOf(items)));
        const found = isThere ? at : check ? await this.of(check, items, { at }) : nobodyKnows;
        const end = typeof found === 'function' && word === 'cancel' ? found(items[0]) : '';
        search.isUnclear = end === 'unknown';
        return typeof found === 'function' ? end === 'voided' : isMade(found);
      },
    };
    return search;
  }

  /** A kitchen that waits for its ticket hears of it before all books are read. */
  async of(
    check: CheckIdentity,
    lines: readonly Line[],
    { at = null, longestMs = LONGEST_MS }: Wait = {},
  ): Promise<Whereabouts> {
    const over = new AbortController();
    const tooLong = pauseFor(longestMs, over.signal).then(() => nobodyKnows);
    try {
      return await Promise.race([this.find(check, lines, at, over.signal).catch(() => nobodyKnows), tooLong]);
    } finally {
      // What one of them has found, the others need not look for.
      over.abort();
    }
  }

  private async find(
    check: CheckIdentity,
    lines: readonly Line[],
    at: Desk | null,
    signal: AbortSignal,
  ): Promise<Whereabouts> {
    const early = await this.look(check, lines, { at, signal, lastDaysOnly: true });
    if (early.found) return early.found;
    await pauseFor(UNDER_WAY_MS, signal);
    const last = await this.look(check, lines, { at, signal });
    return last.found ?? last.otherwise;
  }

  private async look(
    check: CheckIdentity,
    lines: readonly Line[],
    { at, ...options }: BookSearch & { at: Desk | null; signal: AbortSignal },
  ): Promise<{ found: Whereabouts | null; otherwise: Whereabouts }> {
    options.signal.throwIfAborted();
    const ids = lines.map(({ unique_id }) => unique_id);
    const unsure: LastCheck = { ids, check, hasMoved: true, mayBePaid: true };
    const last = await this.moves.follow(check, ids).catch(() => [unsure]);
    if (!Array.isArray(last)) return { found: last, otherwise: last };
    const away = last.filter(({ hasMoved }) => hasMoved || !at);
    const isUnsure = (id: string) =>
      away.some((one) => one.ids.includes(id) && (one.hasMoved || one.mayBePaid));
    const otherwise: Whereabouts =
      at && !away.length ? at : ({ unique_id }) => (isUnsure(unique_id) ? 'unknown' : 'voided');
    const searches = away.length
      ? [this.onTables(ids, options.signal), this.inBooks(away, lines, options)]
      : [];
    return { found: await firstFound<Whereabouts>(searches), otherwise };
  }

  /** The first table of all that shows one of these lines. Null only where every one was read; fails otherwise. */
  async onTables(ids: readonly string[], signal?: AbortSignal): Promise<Desk | null> {
    for (const desk of await this.tables.everyDesk()) {
      signal?.throwIfAborted();
      const { is_summary, total_price } = desk.adisyon;
      const whole = is_summary && total_price > 0 ? await this.tables.getTable(desk._id, aboutMoney) : desk;
      if (whole && showsAny(whole, ids)) return whole;
    }
    return null;
  }

  private async inBooks(
    last: readonly LastCheck[],
    lines: readonly Line[],
    options: BookSearch,
  ): Promise<EndOfLine | null> {
    const ends = new Map<string, End>();
    for (const { check, ids } of last) {
      const closed = check && (await this.books.find(check, options));
      const own = lines.filter(({ unique_id }) => ids.includes(unique_id));
      for (const line of own) {
        const end = endIn(recordsOf(closed?.['items']), line);
        if (end) ends.set(line.unique_id, end);
      }
    }
    return ends.size ? ({ unique_id }) => ends.get(unique_id) ?? 'unknown' : null;
  }
}

/** The books name dishes, not lines: where the same one was paid and voided, nobody can tell which. */
function endIn(closed: readonly ServerRecord[], { name }: Line): End | null {
  const like = closed.filter((line) => textOf(line['name']) === name);
  const ends = new Set(like.map(({ canceled }) => (isSet(canceled) ? 'voided' : 'paid')));
  const [end] = ends;
  return ends.size > 1 ? 'unknown' : (end ?? null);
}

/** Null when all are through without; fails when one of them could not tell. */
function firstFound<T>(searches: readonly Promise<T | null>[]): Promise<T | null> {
  return new Promise((resolve, reject) => {
    for (const search of searches) search.then((found) => found && resolve(found)).catch(() => undefined);
    const allOver = Promise.allSettled(searches).then(() => Promise.all(searches));
    allOver.then(() => resolve(null), reject);
  });
}
