import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { EventsApiService } from '../core/events/events-api.service';
import { Retries } from '../core/requests/retries';
import { aboutMoney } from '../core/requests/server-calls';
import { orNone } from '../core/requests/server-failures';
import { TableService } from '../tables/desks/table.service';
import { LineMoves, showsAny } from './line-moves';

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
  private readonly moves = inject(LineMoves);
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
        const moved = isThere ? null : await this.moves.deskOf(check, ids).catch(() => null);
        search.desk = moved ?? search.desk;
        return !!moved;
      },
      wasClosed: async () =>
        check ? !sameCheck(check, checkIdentity(search.desk)) : this.isInLog(deskId, ids),
    };
    return search;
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
