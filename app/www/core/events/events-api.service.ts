/*
 * Sends desk events to the server and reads them back page by page. Writing goes through track,
 * which fills in the business and the actor from the stored session and does not report failure to
 * its caller. Both readers share fetch, which builds the address and parameters and returns a
 * promise that can reject. Without a business id, nothing is written and reading gives an empty
 * page.
 */
import { Injectable, inject } from '@angular/core';
import { ServerRecord, listOf, recordOf } from '../records/server-record';
import { environment } from '../requests/environment';
import { ServerCalls, aboutMoney, silently } from '../requests/server-calls';
import { TokenStorageService } from '../session/token-storage.service';
import { AdisyonNumbers, DeskEvent, DeskEventDetails, adisyonNumbers, deskEvent } from './desk-event';

export interface DeskEventQuery {
  desk_id?: string;
  adisyon_number?: number | string;
  action?: string;
  user?: string;
  start_date?: string;
  end_date?: string;
  page?: number;
  limit?: number;
  sort?: 'asc' | 'desc';
}

export interface DeskEventPage {
  items: readonly DeskEvent[];
  hasNext: boolean;
}

/**
 * Only fields named here reach the server: one added to DeskEventQuery must be added here as well.
 */
const queryFields = [
  'desk_id',
  'adisyon_number',
  'action',
  'user',
  'start_date',
  'end_date',
  'page',
  'limit',
  'sort',
] as const;

/** Writes down who did what to which desk, and reads it back. Whoever reads shows that it takes time, or failed. */
@Injectable({ providedIn: 'root' })
export class EventsApiService {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);

  /** Nobody waits for this, and a line that does not reach the server is lost. */
  track(action: string, details: DeskEventDetails = {}): void {
    // The resolved name ends in 'system' at worst, so null here means a missing business or a
    // blank action.
    const event = deskEvent(this.storage.getRestId(), action, this.resolveUserName(details.user), details);
    if (!event) return;
    // The catch keeps a failed write from becoming an unhandled rejection, since track returns no
    // promise to its caller.
    this.calls
      .post(environment.events_url, event, () => undefined, silently)
      .catch((error: unknown) => console.error('Event log write failed:', event.action, error));
  }

  /** What was done with a desk. The log keeps the desk as it was then. */
  trackDesk(
    action: string,
    desk: { readonly _id: string; readonly name: string },
    data: ServerRecord,
    user?: string,
  ): void {
    // The caller's data is spread last, so its keys replace desk_id, desk_name or desk where they
    // coincide. An undefined user falls back to the stored names.
    this.track(action, {
      deskId: desk._id,
      ...this.resolveAdisyonNumbers(desk),
      user,
      data: { desk_id: desk._id, desk_name: desk.name, desk, ...data },
    });
  }

  fetchByAdisyon(adisyonNumber: number | string, query: DeskEventQuery = {}): Promise<DeskEventPage> {
    return this.fetch('adisyons', adisyonNumber, query);
  }

  fetchByDesk(deskId: string, query: DeskEventQuery = {}): Promise<DeskEventPage> {
    return this.fetch('desks', deskId, query);
  }

  resolveAdisyonNumbers(record: unknown): AdisyonNumbers {
    return adisyonNumbers(record);
  }

  /** The name under which something is recorded: the given one, the staff member's, the owner's. */
  resolveUserName(name?: string | null): string {
    // A signed-in staff member comes before the owner: with both stored and no name given, the
    // staff member's is recorded. A blank name counts as not given.
    const personnel = this.storage.getPersonnel();
    const user = this.storage.getUser();
    return (
      name?.trim() ||
      personnel?.name ||
      personnel?.full_name ||
      personnel?.email ||
      user?.full_name ||
      user?.email ||
      this.storage.getUserName() ||
      'system'
    );
  }

  private async fetch(
    of: 'adisyons' | 'desks',
    id: number | string,
    query: DeskEventQuery,
  ): Promise<DeskEventPage> {
    const restId = this.storage.getRestId();
    const wanted = String(id ?? '').trim();
    // Checked after conversion to text, so the number 0 is still asked for as '0'.
    if (!restId || !wanted) return { items: [], hasNext: false };
    const params: Record<string, string> = { rest_id: restId };
    for (const field of queryFields) {
      // The default order comes first in the spread, so a query's own 'asc' replaces it. Blank
      // values are left out, but page 0 is sent as '0'.
      const value = String({ sort: 'desc', ...query }[field] ?? '').trim();
      if (value) params[field] = value;
    }
    const url = `${environment.events_url}/${of}/${encodeURIComponent(wanted)}`;
    return this.calls.get(url, params, readPage, aboutMoney);
  }
}

/**
 * A reply that is no record is read as an empty one, so its hasNext is false.
 */
function readPage(data: unknown): DeskEventPage {
  const page = recordOf(data) ?? {};
  return {
    items: listOf(page['items']) as readonly DeskEvent[],
    hasNext: !!recordOf(page['pagination'])?.['has_next'],
  };
}
