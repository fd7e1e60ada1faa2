import { Injectable, inject } from '@angular/core';
import { CheckIdentity } from '../checks/check-identity';
import { CheckLog, CheckStep, readCheckLog } from '../checks/check-log';
import { EventsApiService } from '../core/events/events-api.service';
import { pauseFor } from '../core/requests/pause-for';

const LOG_DELAY_MS = 1_500;
const PAGE = 100;
/** Nobody opens a check twice: a second opening is that of another one with the same number. */
const SAME_OPENING_MS = 60_000;

/** The log, in which tills and the server write down who did what. All questions fail when nobody answers. */
@Injectable({ providedIn: 'root' })
export class CheckLogs {
  private readonly events = inject(EventsApiService);

  /** All that was done to one very check by now: by its number, and since it was opened, for numbers begin anew each day. */
  async logOf(check: CheckIdentity): Promise<CheckLog> {
    const log: CheckStep[] = [];
    for (let page = 1; ; page++) {
      const query = { adisyon_number: check.number, limit: PAGE, page };
      const { items, hasNext } = await this.events.fetchByAdisyon(check.number, query);
      const own = readCheckLog(items).filter(({ time }) => !(time < check.openedAt));
      log.push(...own);
      if (!hasNext || own.length < items.length) break;
    }
    const next = log.findLastIndex(
      ({ kind, time }) => kind === 'opened' && time > check.openedAt + SAME_OPENING_MS,
    );
    return check.openedAt ? log.slice(next + 1) : log;
  }

  /** What was done at a table last, for whoever has never seen the check that was paid there. */
  async logAt(deskId: string): Promise<CheckLog> {
    return readCheckLog((await this.events.fetchByDesk(deskId, { limit: PAGE })).items);
  }
}

/** Tills write into the log a moment after the server has done something. */
export const untilLogged = (): Promise<unknown> => pauseFor(LOG_DELAY_MS);
