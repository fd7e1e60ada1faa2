import { Injectable, inject } from '@angular/core';
import { CheckIdentity, sameCheck } from '../checks/check-identity';
import { adisyonNumbers } from '../core/events/desk-event';
import { ServerRecord, isSet, recordOf, recordsOf } from '../core/records/server-record';
import { timeIn } from '../core/records/server-time';
import { environment } from '../core/requests/environment';
import { ReportDays, findInReports } from '../core/requests/find-in-reports';
import { ServerCalls, aboutMoney } from '../core/requests/server-calls';

const PAGE = 100;

export interface BookSearch {
  /** Nobody waits any more. */
  signal?: AbortSignal;
  /** The older ones take a house with thousands of checks many questions. */
  lastDaysOnly?: boolean;
}

/** The books: checks that were paid. */
@Injectable({ providedIn: 'root' })
export class ClosedChecks {
  private readonly calls = inject(ServerCalls);

  /** Null for one that stands in no book yet. Fails when nobody answers. */
  find(check: CheckIdentity, { signal, lastDaysOnly }: BookSearch = {}): Promise<ServerRecord | null> {
    const isThis = (closed: ServerRecord) => sameCheck(check, identityOf(closed));
    const read = (data: unknown) => ({
      found: recordsOf(recordOf(data)?.['items']).find(isThis),
      hasMore: isSet(recordOf(data)?.['has_more']),
    });
    const ask = ({ from, to }: ReportDays, page: number) => {
      signal?.throwIfAborted();
      const params = { rest_id: this.calls.restId(), date_from: from, date_to: to, page, limit: PAGE };
      return this.calls.get(environment.get_reports_receipts_url, params, read, aboutMoney);
    };
    return findInReports(check.openedAt, ask, { lastDaysOnly });
  }
}

function identityOf(closed: ServerRecord): CheckIdentity | null {
  const { adisyonNumber: number } = adisyonNumbers({ adisyon: closed });
  return number ? { number, openedAt: timeIn(closed, 'opened_at') || 0 } : null;
}
