import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { Translations } from '../core/languages/translations';
import { silently } from '../core/requests/server-calls';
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

  /** False when the new products belong to guests who have left: they stay in the basket. */
  async mayOrder(deskId: string): Promise<boolean> {
    const first = this.basket.firstTapped();
    if (!first || this.tables.getSelectedTable()?._id !== deskId) return true;
    const visit = this.tables.visit();
    const wasAsleep = serverNow() - first.at > AWAKE_MS;
    // Where nobody answers, the order finds out.
    if (wasAsleep) await this.tables.getTable(deskId, silently).catch(() => undefined);
    const desk = this.tables.getSelectedTable();
    const now = checkIdentity(desk);
    if (!desk || !areOthers(first, now)) return true;
    const text = (key: string) =>
      this.translations.text(`ORDERS_V2.OTHER_GUESTS.${key}`, { desk: desk.name });
    const isTheirs = await this.confirm.ask({
      title: text('TITLE'),
      text: text('QUESTION'),
      confirm: text('YES'),
      cancel: text('NO'),
    });
    if (!isTheirs || visit !== this.tables.visit()) return false;
    this.basket.belongTo(now);
    return true;
  }
}

/** A table without a check has no other guests yet. */
export function areOthers({ check, at }: Tapped, now: CheckIdentity | null): boolean {
  if (!now || sameCheck(check, now)) return false;
  return !!check || now.openedAt - at > CHOOSING_MS;
}
