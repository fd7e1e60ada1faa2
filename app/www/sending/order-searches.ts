import { Injectable, inject } from '@angular/core';
import { idsOnCheck } from '../basket/saved-lines';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { readCheckLog } from '../checks/check-log';
import { Desk } from '../checks/desk';
import { EventsApiService } from '../core/events/events-api.service';
import { Retries } from '../core/requests/retries';
import { aboutMoney, silently } from '../core/requests/server-calls';
import { orNone } from '../core/requests/server-failures';
import { TableService } from '../tables/desks/table.service';

/** Finds out whether an order has arrived of which the server has not said so. */
export interface OrderSearch {
  /** As it was seen last. */
  desk: Desk | null;
  /** Whether its lines stand on the check. Fails when nobody answers. */
  look(): Promise<boolean>;
  /** Whether the check is gone, so that its desk can't tell any more. */
  wasClosed(): Promise<boolean>;
}

@Injectable({ providedIn: 'root' })
export class OrderSearches {
  private readonly tables = inject(TableService);
  private readonly events = inject(EventsApiService);
  private readonly retries = inject(Retries);

  /** `check` is the one to which the lines were sent; null when they were to open it. */
  begin(deskId: string, ids: readonly string[], check: CheckIdentity | null): OrderSearch {
    const search: OrderSearch = {
      desk: null,
      look: async () => {
        search.desk = await this.tables.getTable(deskId, aboutMoney);
        if (search.desk && showsAny(search.desk, ids)) return true;
        // Another till may have moved the guests, and their order with them.
        const isThere = !check || sameCheck(check, checkIdentity(search.desk));
        const moved = isThere ? null : await this.whereLinesMoved(check, ids).catch(() => null);
        search.desk = moved ?? search.desk;
        return !!moved;
      },
      wasClosed: async () =>
        check ? !sameCheck(check, checkIdentity(search.desk)) : this.isInLog(deskId, ids),
    };
    return search;
  }

  /** The desk to which another till has moved these lines, alone or with all others; null when nobody knows of any. */
  async whereLinesMoved({ number }: CheckIdentity, ids: readonly string[]): Promise<Desk | null> {
    const query = { adisyon_number: number, action: 'desk.move' };
    const { items } = await this.events.fetchByAdisyon(number, query);
    const targets = readCheckLog(items).map(({ to }) => to);
    for (const deskId of new Set(targets.filter(Boolean))) {
      const desk = await this.tables.getTable(deskId, silently);
      if (desk && showsAny(desk, ids)) return desk;
    }
    return null;
  }

  /** Of a check that an order has opened, and somebody has closed, the desk has never shown anything. */
  private async isInLog(deskId: string, ids: readonly string[]): Promise<boolean> {
    const page = await this.retries.untilAnswered(() => orNone(this.events.fetchByDesk(deskId)));
    // What was changed before it was sent stands in the log, too.
    const ofChecks = (page?.items ?? []).filter(({ action }) => /^desk\.(create|pay|move)/.test(action));
    const log = JSON.stringify(ofChecks);
    return ids.some((id) => log.includes(id));
  }
}

export function showsAny({ adisyon }: Desk, ids: readonly string[]): boolean {
  const known = new Set(idsOnCheck(adisyon));
  return ids.some((id) => known.has(id));
}
