import { Injectable, inject } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { CheckIdentity, checkIdentity, openedAt, sameCheck } from '../../checks/check-identity';
import { isWholePayment, movedTo } from '../../checks/check-log';
import { Desk } from '../../checks/desk';
import { aboutMoney } from '../../core/requests/server-calls';
import { CheckLogs, untilLogged } from '../../sending/check-logs';
import { TableService } from '../../tables/desks/table.service';
import { PaidDesk } from '../books/booking-witness';

export type Whereabouts =
  /** At this table, where its guests may have gone with it. */
  | { is: 'open'; desk: Desk }
  /** Its guests have joined those of this table, and pay with them. */
  | { is: 'joined'; desk: Desk }
  /** `by` is '' when nobody says who it was. */
  | { is: 'closed'; by: string };

/** Finds a check again that was open here a while ago. */
@Injectable({ providedIn: 'root' })
export class CheckWhereabouts {
  private readonly tables = inject(TableService);
  private readonly logs = inject(CheckLogs);

  /** Fails when nobody answers. */
  async of({ deskId, isTemp, check }: PaidDesk & { check: CheckIdentity }): Promise<Whereabouts> {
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
    return { is: 'closed', by: payment?.by ?? '' };
  }
}

const isOpen = (desk: Desk | null): desk is Desk => !!desk?.adisyon.items.some(isActive);
const isAt = (desk: Desk, check: CheckIdentity): boolean => sameCheck(check, checkIdentity(desk));
