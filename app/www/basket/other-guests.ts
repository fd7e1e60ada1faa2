import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { Translations } from '../core/languages/translations';
import { serverNow } from '../core/session/server-clock';
import { ConfirmService } from '../shell/window/confirm.service';
import { TableService } from '../tables/desks/table.service';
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

  /** The new products were begun so long ago that only the server knows who sits there. */
  mayHaveCome(): boolean {
    const first = this.basket.firstTapped();
    return !!first && serverNow() - first.at > AWAKE_MS;
  }

  /** The new products were begun for guests who have left this desk, which has just been read. */
  areAt(desk: Desk): boolean {
    const first = this.basket.firstTapped();
    return !!first && areOthers(first, checkIdentity(desk));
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
    this.basket.belongTo(checkIdentity(desk));
    return true;
  }
}

/** A table without a check has no other guests yet. Numbers begin anew each day. */
export const areOthers = ({ check, at }: Tapped, now: CheckIdentity | null): boolean =>
  !!now && ((!!check && check.number !== now.number) || now.openedAt - at > CHOOSING_MS);
