import { Injectable, inject } from '@angular/core';
import { idsOnCheck } from '../basket/saved-lines';
import { CheckIdentity } from '../checks/check-identity';
import { CheckStep, isLeaving } from '../checks/check-log';
import { Desk } from '../checks/desk';
import { silently } from '../core/requests/server-calls';
import { TableService } from '../tables/desks/table.service';
import { CheckLogs } from './check-logs';

/** The check on which lines stood last. */
export interface LastCheck {
  ids: readonly string[];
  /** Null when the log does not say which one they have joined. */
  check: CheckIdentity | null;
  hasMoved: boolean;
  /** Somebody has taken money there that may have been for them. */
  mayBePaid: boolean;
}

/** Follows lines that were moved, alone or with all others, from check to check. All questions fail when nobody answers. */
@Injectable({ providedIn: 'root' })
export class LineMoves {
  private readonly tables = inject(TableService);
  private readonly logs = inject(CheckLogs);

  /** The table to which another till has moved one of these lines; null when none shows any. */
  async deskOf(check: CheckIdentity, ids: readonly string[]): Promise<Desk | null> {
    const found = await this.follow(check, ids);
    return Array.isArray(found) ? null : found;
  }

  /** The table that shows one of them by now, else where each has stood last. `since` is when they came to this check. */
  async follow(check: CheckIdentity, ids: readonly string[], since = 0): Promise<Desk | LastCheck[]> {
    const log = (await this.logs.logOf(check)).filter(({ time }) => !(time <= since)).toReversed();
    const ends: LastCheck[] = [];
    let left = ids;
    let hasMoved = since > 0;
    for (const step of log.filter(isLeaving)) {
      const gone = left.filter((id) => isAbout(step, id));
      if (!gone.length) continue;
      const desk = await this.tables.getTable(step.to, silently);
      if (desk && showsAny(desk, gone)) return desk;
      const joined = await this.logs.joinedBy(step);
      // To a free table a check goes with its number, and its log goes on.
      if (step.isWhole && (!joined || joined.number === check.number)) {
        hasMoved ||= !joined;
        continue;
      }
      left = left.filter((id) => !gone.includes(id));
      const last = { ids: gone, check: null, hasMoved: true, mayBePaid: true };
      const end = joined ? await this.follow(joined, gone, step.time) : [last];
      if (!Array.isArray(end)) return end;
      ends.push(...end);
    }
    const mayBePaid = log.some((step) => step.kind === 'paid' && left.some((id) => isAbout(step, id)));
    return left.length ? [...ends, { ids: left, check, hasMoved, mayBePaid }] : ends;
  }
}

/** Phones pay a sum and name no lines. */
const isAbout = ({ isWhole, lineIds }: CheckStep, id: string): boolean =>
  isWhole || !lineIds.length || lineIds.includes(id);

export function showsAny({ adisyon }: Desk, ids: readonly string[]): boolean {
  const known = new Set(idsOnCheck(adisyon));
  return ids.some((id) => known.has(id));
}
