import { Injectable, inject } from '@angular/core';
import { CheckIdentity, sameCheck } from '../checks/check-identity';
import { adisyonNumbers } from '../core/events/desk-event';
import { ServerRecord, isSet, recordOf, recordsOf, textOf } from '../core/records/server-record';
import { timeIn } from '../core/records/server-time';
import { environment } from '../core/requests/environment';
import { ReportDays, ReportSearch, SearchOptions } from '../core/requests/report-search';
import { ServerCalls, aboutMoney } from '../core/requests/server-calls';

const PAGE = 100;

export interface BookSearch extends Pick<SearchOptions, 'lastDaysOnly'> {
  /** Nobody waits any more. */
  signal?: AbortSignal;
}

/** The books: checks that were paid. All questions fail when nobody answers. */
@Injectable({ providedIn: 'root' })
export class ClosedChecks {
  private readonly calls = inject(ServerCalls);
  private readonly search = inject(ReportSearch);

  /** Its latest record; null for one that stands in no book yet. */
  async find(check: CheckIdentity, options?: BookSearch): Promise<ServerRecord | null> {
    return (await this.read(check, options))[0] ?? null;
  }

  /** For whoever adds up what was paid: a check that was open when a day ended has a record in each, the latest first. */
  async findAll(check: CheckIdentity): Promise<ServerRecord[]> {
    const found = await this.read(check, { findsAll: true });
    // A sale that somebody closes meanwhile moves the others to the next page, where they stand again.
    const records = [
      ...new Map(found.map((closed) => [textOf(closed['gelir_id']) || closed, closed])).values(),
    ];
    // Without the time of its opening it may be any check of that number.
    const sure = records.filter((closed) => check.openedAt && identityOf(closed)?.openedAt);
    return sure.length ? sure : records.slice(0, 1);
  }

  private read(
    check: CheckIdentity,
    { signal, ...options }: BookSearch & SearchOptions = {},
  ): Promise<ServerRecord[]> {
    const isThis = (closed: ServerRecord) => sameCheck(check, identityOf(closed));
    const read = (data: unknown) => ({
      found: recordsOf(recordOf(data)?.['items']).filter(isThis),
      hasMore: isSet(recordOf(data)?.['has_more']),
    });
    const readPage = ({ from, to }: ReportDays, page: number) => {
      signal?.throwIfAborted();
      const params = { rest_id: this.calls.restId(), date_from: from, date_to: to, page, limit: PAGE };
      return this.calls.get(environment.get_reports_receipts_url, params, read, aboutMoney);
    };
    return this.search.find(check.openedAt, readPage, options);
  }
}

function identityOf(closed: ServerRecord): CheckIdentity | null {
  const { adisyonNumber: number } = adisyonNumbers({ adisyon: closed });
  return number ? { number, openedAt: timeIn(closed, 'opened_at') || 0 } : null;
}
