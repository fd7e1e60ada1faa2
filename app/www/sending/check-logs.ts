import { Injectable, inject } from '@angular/core';
import { CheckIdentity } from '../checks/check-identity';
import { CheckLog, CheckStep, readCheckLog } from '../checks/check-log';
import { DeskEventPage, EventsApiService } from '../core/events/events-api.service';
import { pauseFor } from '../core/requests/pause-for';

const LOG_DELAY_MS = 1_500;
const PAGE = 100;
/** Nobody opens a check twice: a second opening is that of another one with the same number. */
const SAME_OPENING_MS = 60_000;
/** A till writes a move into the logs of both tables, one after the other. */
const SAME_MOVE_MS = 5_000;

/** The log, in which tills and the server write down who did what. All questions fail when nobody answers. */
@Injectable({ providedIn: 'root' })
export class CheckLogs {
  private readonly events = inject(EventsApiService);

  /** All that was done to one very check by now: by its number, and since it was opened, for numbers begin anew each day. */
  async logOf(check: CheckIdentity): Promise<CheckLog> {
    const about = { adisyon_number: check.number };
    const log = await this.since(check.openedAt, (page) =>
      this.events.fetchByAdisyon(check.number, { ...about, ...page }),
    );
    const next = log.findLastIndex(
      ({ kind, time }) => kind === 'opened' && time > check.openedAt + SAME_OPENING_MS,
    );
    return check.openedAt ? log.slice(next + 1) : log;
  }

  /**
   * The check on which lines stand that were moved: the log of their new table names it, from the move on. Null when it does
   * not, or does not say when that check was opened.
   */
  async joinedBy(move: CheckStep): Promise<CheckIdentity | null> {
    const { from, to, time } = move;
    const log = await this.since(time - SAME_MOVE_MS, (page) => this.events.fetchByDesk(to, page));
    const isSame = (step: CheckStep) =>
      step.kind === 'moved' &&
      step.from === from &&
      step.to === to &&
      Math.abs(step.time - time) < SAME_MOVE_MS;
    const later = log.findLast((step) => step.checkNumber > 0 && step.time >= time);
    const joined = log.find(isSame) ?? (later?.kind === 'opened' ? undefined : later);
    if (!joined?.checkNumber) return null;
    const query = { adisyon_number: joined.checkNumber, action: 'desk.create', limit: PAGE };
    const { items } = await this.events.fetchByAdisyon(joined.checkNumber, query);
    const opening = readCheckLog(items).find((step) => step.time <= joined.time);
    return opening ? { number: joined.checkNumber, openedAt: opening.time } : null;
  }

  /** What was done at a table last, for whoever has never seen the check that was paid there. */
  async logAt(deskId: string): Promise<CheckLog> {
    return readCheckLog((await this.events.fetchByDesk(deskId, { limit: PAGE })).items);
  }

  /** Page by page, the latest first. */
  private async since(
    moment: number,
    read: (page: { limit: number; page: number }) => Promise<DeskEventPage>,
  ): Promise<CheckLog> {
    const log: CheckStep[] = [];
    for (let page = 1; ; page++) {
      const { items, hasNext } = await read({ limit: PAGE, page });
      const own = readCheckLog(items).filter(({ time }) => !(time < moment));
      log.push(...own);
      if (!hasNext || own.length < items.length) return log;
    }
  }
}

/** Tills write into the log a moment after the server has done something. */
export const untilLogged = (): Promise<unknown> => pauseFor(LOG_DELAY_MS);
