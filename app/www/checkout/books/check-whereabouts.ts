import { Injectable, inject } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { CheckIdentity, checkIdentity, openedAt, sameCheck } from '../../checks/check-identity';
import { CheckStep, isWholePayment, movedTo } from '../../checks/check-log';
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
    await untilLogged();
    const log = await this.logs.logOf(check);
    const target = movedTo(log);
    const there = target ? await this.tables.getTable(target, aboutMoney) : null;
    // Whoever has gone back and forth finds other guests there by now.
    if (isOpen(there) && isAt(there, check)) return { is: 'open', desk: there };
    const payment = log.find(isWholePayment);
    const move = log.find(({ kind }) => kind === 'moved');
    // Those whom they have joined sat there before.
    const isJoint = isOpen(there) && target !== deskId && !!move && !(openedAt(there) > move.time);
    if (isJoint && !payment) return { is: 'joined', desk: there };
    const end = payment ?? (target && move ? await this.paidTogether(target, move) : undefined);
    return { is: 'closed', by: end?.by ?? '' };
  }

  /** Those who have joined others stand in the log of their table alone, up to the next guests'. */
  private async paidTogether(deskId: string, move: CheckStep): Promise<CheckStep | undefined> {
    const isEnd = ({ kind, isWhole, to }: CheckStep) => kind === 'opened' || (isWhole && to !== deskId);
    const end = (await this.logs.logAt(deskId)).findLast((step) => step.time > move.time && isEnd(step));
    return end && isWholePayment(end) ? end : undefined;
  }
}

const isOpen = (desk: Desk | null): desk is Desk => !!desk?.adisyon.items.some(isActive);
const isAt = (desk: Desk, check: CheckIdentity): boolean => sameCheck(check, checkIdentity(desk));
