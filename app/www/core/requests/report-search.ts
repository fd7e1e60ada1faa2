import { Injectable, inject } from '@angular/core';
import { recordOf, recordsOf, textOf } from '../records/server-record';
import { readTime } from '../records/server-time';
import { serverDay, serverNow } from '../session/server-clock';
import { environment } from './environment';
import { LONG_WAIT_MS, ServerCalls, aboutMoney } from './server-calls';

/** Both days are included. */
export interface ReportDays {
  from: string;
  to: string;
}

/** A business day that somebody has ended. It began on its date, which may lie weeks before. */
export interface EndedDay {
  id: string;
  date: string;
  /** In milliseconds. */
  endedAt: number;
}

export interface SearchOptions {
  /** The older ones take a house with thousands of checks many questions. */
  lastDaysOnly?: boolean;
  /** What belongs together may stand in the books of several days. Else the search stops at the first that it finds. */
  findsAll?: boolean;
}

type ReadPage<T> = (days: ReportDays, page: number) => Promise<{ found: readonly T[]; hasMore: boolean }>;

const DAY_MS = 86_400_000;
/** Longer no business day lasts. */
const YEAR = 366;

/** How many days ago a search begins and ends, the newest first. */
type Stretch = readonly [from: number, to: number];

/** This till's clock may be days late: what has happened since may lie in its future. */
const SINCE: Stretch = [3, -YEAR];
const OLDER: readonly Stretch[] = [
  [10, 4],
  [31, 11],
];
const DAY_ENDS: readonly Stretch[] = [
  [7, -YEAR],
  [31, 8],
  [YEAR, 32],
];

/**
 * Where the books have what happened at a moment. They list it under the date on which its business day began, and somebody may
 * have forgotten for weeks to end that. All questions fail when nobody answers.
 */
@Injectable({ providedIn: 'root' })
export class ReportSearch {
  private readonly calls = inject(ServerCalls);

  /** The last day that was ended before a moment, or until now; null where nobody has ended one for a year. */
  async lastEndedDay(before = Infinity): Promise<EndedDay | null> {
    const moment = Number.isFinite(before) ? before : serverNow();
    for (const stretch of DAY_ENDS) {
      const ended = (await this.endedDays(daysAround(moment, stretch))).filter(
        ({ endedAt }) => endedAt < before,
      );
      if (ended.length) return ended.reduce((last, day) => (day.endedAt > last.endedAt ? day : last));
    }
    return null;
  }

  /** All days whose books may have what happened at a moment, or happens now. */
  async daysSince(moment?: number): Promise<ReportDays> {
    const last = await this.lastEndedDay(moment);
    const { from, to } = daysAround(moment ?? serverNow(), [YEAR, -YEAR]);
    return { from: last?.date ?? from, to };
  }

  /**
   * Looks for what was there at a moment, page by page, the newest days first. Without a moment only the last days count: check
   * numbers begin anew each day.
   */
  async find<T>(
    moment: number,
    readPage: ReadPage<T>,
    { lastDaysOnly = false, findsAll = false }: SearchOptions = {},
  ): Promise<T[]> {
    const all: T[] = [];
    const isShort = lastDaysOnly || !moment;
    /** Whether there is nothing more to be found. */
    const read = async (days: ReportDays): Promise<boolean> => {
      for (let page = 1, hasMore = true; hasMore; page++) {
        const answer = await readPage(days, page);
        all.push(...answer.found);
        if (all.length && !findsAll) return true;
        hasMore = answer.hasMore;
      }
      return false;
    };
    let first = '';
    const firstDay = async () => (first ||= (await this.daysSince(moment)).from);

    for (const stretch of isShort ? [SINCE] : [SINCE, ...OLDER]) {
      const days = daysAround(moment || serverNow(), stretch);
      if (await read(days)) return all;
      if (all.length && !isShort && days.from <= (await firstDay())) return all;
    }
    if (isShort) return all;
    const { to } = daysAround(moment, [YEAR, 32]);
    if ((await firstDay()) <= to) await read({ from: first, to });
    return all;
  }

  private endedDays({ from, to }: ReportDays): Promise<EndedDay[]> {
    const params = { rest_id: this.calls.restId(), date_from: from, date_to: to };
    const read = (data: unknown) =>
      recordsOf(recordOf(data)?.['daily_breakdown']).flatMap(({ date, closings }) =>
        recordsOf(closings).map(({ gunluk_id, closed_at }) => ({
          id: textOf(gunluk_id),
          date: textOf(date),
          endedAt: readTime(closed_at),
        })),
      );
    const options = { ...aboutMoney, waitMs: LONG_WAIT_MS };
    return this.calls.get(environment.get_reports_summary_url, params, read, options);
  }
}

function daysAround(moment: number, [from, to]: Stretch): ReportDays {
  const away = (moment - serverNow()) / DAY_MS;
  return { from: serverDay(away - from), to: serverDay(away - to) };
}
