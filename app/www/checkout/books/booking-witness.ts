import { Injectable, inject } from '@angular/core';
import { idsOnCheck } from '../../basket/saved-lines';
import { isActive } from '../../checks/adisyon-item';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { PaymentEntry } from '../../checks/payments-record';
import { isOnlineOrderDesk } from '../../checks/platforms/platform-desk';
import { Fate } from '../../core/requests/follow-write';
import { aboutMoney } from '../../core/requests/server-calls';
import { CheckLogs, untilLogged } from '../../sending/check-logs';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { TableService } from '../../tables/desks/table.service';
import { CheckHistory, PaymentTrace } from './check-history';
import { CheckWhereabouts } from './check-whereabouts';
import { SentPart, isAlike, isOwn, linesSince } from './part-evidence';

/** Finds out whether a payment was booked whose answer never came. */
export interface BookingWitness {
  /** Whether it is over: booked, or impossible by now. Fails when nobody answers. */
  look(): Promise<boolean>;
  /** Who has ended the check instead, '' when nobody says so; null when this payment stands in the books. */
  endedBy(): string | null;
  /** Where the guests sit now who have gone with their whole check before it was paid; '' when they have not. */
  movedTo(): string;
  /** Payments of the same lines that may be this one, by all that the last look has shown. */
  lookalikes(): readonly PaymentEntry[];
  /** What the server would have answered: whoever has taken the same sum for the same lines reads in the log whose it was. */
  found(): { gelir_id: string } | null;
}

/** Where a payment went, and to which check. */
export interface PaidDesk {
  deskId: string;
  /** The desk was made for this check, and goes with it. */
  isTemp: boolean;
  /** Null where it has no number. */
  check: CheckIdentity | null;
}

export const paidDesk = (desk: Desk): PaidDesk => ({
  deskId: desk._id,
  isTemp: desk.temp || isOnlineOrderDesk(desk),
  check: checkIdentity(desk),
});

/** What became of a payment, once it is known. */
export function eventOf(
  fate: Exclude<Fate<unknown>, { is: 'dropped' }>,
  witness: Pick<BookingWitness, 'endedBy'>,
): 'booked' | 'over' | 'refused' | 'missing' {
  if (fate.is !== 'done') return fate.is;
  return witness.endedBy() === null ? 'booked' : 'over';
}

@Injectable({ providedIn: 'root' })
export class BookingWitnesses {
  private readonly tables = inject(TableService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly logs = inject(CheckLogs);
  private readonly history = inject(CheckHistory);
  private readonly whereabouts = inject(CheckWhereabouts);

  /** For a payment of the whole check. */
  ofWhole(desk: PaidDesk, payment: PaymentTrace): BookingWitness {
    const { deskId, check } = desk;
    let endedBy: string | null = null;
    let target = '';
    const look = async () => {
      if ((await this.read(desk))?.adisyon.items.some(isActive)) return false;
      endedBy = check && (await this.history.endedBy(check, deskId, payment));
      if (!check || endedBy === null) return true;
      const now = await this.whereabouts.afterMoves(check);
      // Whoever has moved them has not closed what others paid with them.
      if (now.is === 'closed') endedBy = now.by || endedBy;
      else target = now.desk.name;
      return true;
    };
    return { look, endedBy: () => endedBy, movedTo: () => target, lookalikes: () => [], found: () => null };
  }

  /** For a payment of some lines; `before` are the ids of those that the check had until then. The last lines end it. */
  ofPart(desk: PaidDesk, before: readonly string[], part: SentPart): BookingWitness {
    const { deskId, check } = desk;
    let endedBy: string | null = null;
    let lookalikes: readonly PaymentEntry[] = [];
    let found: { gelir_id: string } | null = null;
    const look = async () => {
      lookalikes = [];
      const now = (await this.read(desk)) ?? (await this.whereWholeCheckMoved(check, part.keys));
      if (!now) {
        endedBy = check && (await this.history.endedBy(check, deskId, part, { isPart: true }));
        return true;
      }
      const lines = linesSince(part, now.adisyon);
      if (lines === 'open') return false;
      const record = await this.deskChanges.getDeskPayments(now._id);
      if (!record) throw new Error('The server does not say what was paid');
      const isNew = ({ id, canceled }: PaymentEntry) => !before.includes(id) && !canceled;
      const alike = record.payments.filter((entry) => isNew(entry) && isAlike(part, entry));
      if (!alike.length) return false;
      // Whoever has had an answer has written down which payment was his.
      await untilLogged();
      const log = check ? await this.logs.logOf(check) : [];
      const ofOthers = new Set(log.map(({ gelirId }) => gelirId));
      lookalikes = alike.filter(({ id }) => !ofOthers.has(id));
      const own = lines === 'paid' && lookalikes.find((entry) => isOwn(part, entry));
      if (own) found = { gelir_id: own.id };
      return !!own;
    };
    return {
      look,
      endedBy: () => endedBy,
      movedTo: () => '',
      lookalikes: () => lookalikes,
      found: () => found,
    };
  }

  /** The table to which the guests have gone with their whole check, and these lines: they may have joined another one. */
  async whereWholeCheckMoved(check: CheckIdentity | null, keys: readonly string[]): Promise<Desk | null> {
    const now = check && (await this.whereabouts.afterMoves(check));
    if (!now || now.is === 'closed') return null;
    return idsOnCheck(now.desk.adisyon).some((id) => keys.includes(id)) ? now.desk : null;
  }

  /** The desk as long as it has the check; null when other guests sit there, or nobody. */
  private async read({ deskId, isTemp, check }: PaidDesk): Promise<Desk | null> {
    const now = await this.tables.getTable(deskId, aboutMoney);
    // Of a desk that is there for whoever comes a no says nothing about the money.
    if (!now && !isTemp) throw new Error('The server does not show the desk');
    return !check || sameCheck(check, checkIdentity(now)) ? now : null;
  }
}
