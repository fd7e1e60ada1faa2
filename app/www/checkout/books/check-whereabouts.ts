import { Injectable, inject } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { CheckIdentity, checkIdentity, openedAt, sameCheck } from '../../checks/check-identity';
import { CheckStep, isLeaving, isWholePayment } from '../../checks/check-log';
import { Desk } from '../../checks/desk';
import { Retries } from '../../core/requests/retries';
import { aboutMoney } from '../../core/requests/server-calls';
import { CheckLogs, untilLogged } from '../../sending/check-logs';
import { TableService } from '../../tables/desks/table.service';
import { LiveDesks } from '../../tables/saloons/live-desks';
import { PaidDesk } from './booking-witness';

export type Whereabouts =
  /** At this table, where its guests may have gone with it. */
  | { is: 'open'; desk: Desk }
  /** Its guests have joined those of this table, and pay with them. */
  | { is: 'joined'; desk: Desk }
  /** Nobody finds it open. `by` is '' when the log names nobody who has closed it: then this proves nothing. */
  | { is: 'closed'; by: string };

const LOOK_EVERY_MS = 5_000;
/** Where this till does not see the table, nobody tells it that the check has changed. */
const READ_EVERY_MS = 60_000;

/** Finds a check again that was open here a while ago. */
@Injectable({ providedIn: 'root' })
export class CheckWhereabouts {
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);
  private readonly logs = inject(CheckLogs);
  private readonly retries = inject(Retries);

  /** Null when nobody wants to know it any more. */
  async find(
    desk: PaidDesk & { check: CheckIdentity },
    isWanted: () => boolean,
  ): Promise<Whereabouts | null> {
    let now: Whereabouts | null = null;
    await this.retries.untilDone(async () => (now = await this.of(desk)), isWanted);
    return now;
  }

  /** Until another check, or none, seems to be at the table; now and then also without that. */
  async untilChanged(desk: Desk, isWanted: () => boolean): Promise<void> {
    const end = performance.now() + READ_EVERY_MS;
    const isSame = () => {
      const now = this.live.find(desk._id);
      return !now || sameCheck(checkIdentity(now), checkIdentity(desk));
    };
    while (isWanted() && isSame() && performance.now() < end) await this.retries.pause(LOOK_EVERY_MS);
  }

  /** Fails when nobody answers. */
  private async of({ deskId, isTemp, check }: PaidDesk & { check: CheckIdentity }): Promise<Whereabouts> {
    const now = await this.tables.getTable(deskId, aboutMoney);
    // Of a desk that is there for whoever comes a no says nothing about the check.
    if (!now && !isTemp) throw new Error('The server does not show the desk');
    if (isOpen(now) && isAt(now, check)) return { is: 'open', desk: now };
    return this.afterMoves(check);
  }

  /**
   * Where a check is that has left its table, in however many steps: only moves of whole checks count. `since` is when others
   * have joined it, who go on from there. Fails when nobody answers.
   */
  async afterMoves(check: CheckIdentity, since = 0): Promise<Whereabouts> {
    await untilLogged();
    const log = (await this.logs.logOf(check)).filter(({ time }) => !(time <= since));
    const move = log.find((step) => step.isWhole && isLeaving(step));
    const there = move ? await this.tables.getTable(move.to, aboutMoney) : null;
    if (isOpen(there) && isAt(there, check)) return { is: 'open', desk: there };
    // A device's payment may have left the rest open, which has moved since.
    const end = log.find((step) => step === move || isWholePayment(step));
    if (!move || end !== move) return { is: 'closed', by: end?.by ?? '' };
    const joined = await this.logs.joinedBy(move);
    if (!joined) return this.withOthers(move, there);
    if (sameCheck(joined, check)) return { is: 'closed', by: '' };
    if (isOpen(there) && isAt(there, joined)) return { is: 'joined', desk: there };
    // Those whom they have joined may have moved on with them.
    const last = await this.afterMoves(joined, move.time);
    return last.is === 'open' ? { is: 'joined', desk: last.desk } : last;
  }

  /** The log does not say whom they have joined: those who sat there before, if anybody. */
  private async withOthers(move: CheckStep, there: Desk | null): Promise<Whereabouts> {
    if (isOpen(there) && !(openedAt(there) > move.time)) return { is: 'joined', desk: there };
    return { is: 'closed', by: (await this.paidTogether(move))?.by ?? '' };
  }

  /** Those who have joined others stand in the log of their table alone, up to the next guests'. */
  private async paidTogether({ to: deskId, time }: CheckStep): Promise<CheckStep | undefined> {
    const isEnd = ({ kind, isWhole, to }: CheckStep) => kind === 'opened' || (isWhole && to !== deskId);
    const end = (await this.logs.logAt(deskId)).findLast((step) => step.time > time && isEnd(step));
    return end && isWholePayment(end) ? end : undefined;
  }
}

const isOpen = (desk: Desk | null): desk is Desk => !!desk?.adisyon.items.some(isActive);
const isAt = (desk: Desk, check: CheckIdentity): boolean => sameCheck(check, checkIdentity(desk));
