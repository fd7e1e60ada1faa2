import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { Translations } from '../core/languages/translations';
import { serverNow } from '../core/session/server-clock';
import { ConfirmService } from '../shell/window/confirm.service';
import { TableService, ofVisit } from '../tables/desks/table.service';
import { BasketService, Tapped } from './basket.service';

/** So long a waiter may choose while the guests order by phone, which opens their check. */
const CHOOSING_MS = 300_000;
/** What was tapped so recently was not slept over. */
const AWAKE_MS = 60_000;

/** A till that has slept with products that are not sent may find other guests at its table. */
@Injectable({ providedIn: 'root' })
export class OtherGuests {
  private readonly basket = inject(BasketService);
  private readonly tables = inject(TableService);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);

  /** Somebody has said that new products belong to this check. */
  private readonly accepted = ofVisit<CheckIdentity | null>(null);

  /** The new products were begun so long ago that only the server knows who sits there. */
  mayHaveCome(): boolean {
    const first = this.basket.firstTapped();
    const age = first ? serverNow() - first.at : 0;
    // It can only be negative where the clock was put back meanwhile.
    return age > AWAKE_MS || age < 0;
  }

  /** The new products were begun for guests who have left this desk, which has just been read. */
  areAt(desk: Desk): boolean {
    const first = this.basket.firstTapped();
    const now = checkIdentity(desk);
    return !!first && areOthers(first, now) && !sameCheck(now, this.accepted());
  }

  /** Asks whether the new products are theirs all the same. If not, they stay in the basket. */
  async haveOrdered(desk: Desk): Promise<boolean> {
    const visit = this.tables.visit();
    const text = (key: string) =>
      this.translations.text(`ORDERS_V2.OTHER_GUESTS.${key}`, { desk: desk.name });
    const isTheirs = await this.confirm.ask({
      title: text('TITLE'),
      text: text('QUESTION'),
      confirm: text('YES'),
      cancel: text('NO'),
    });
    if (!isTheirs || visit !== this.tables.visit()) return false;
    this.accepted.set(checkIdentity(desk));
    return true;
  }
}

/**
 * A table without a check has no other guests yet. Clocks may be wrong: the time only tells where products were tapped before
 * there was a check.
 */
export const areOthers = ({ check, at }: Tapped, now: CheckIdentity | null): boolean =>
  !!now && (check ? !sameCheck(check, now) : now.openedAt - at > CHOOSING_MS);
