import { Injectable, inject } from '@angular/core';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import { orderedAfterDiscount } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { savedDiscount } from '../../checks/discount';
import { OrdersAfterDiscount } from '../../checkout/sale/orders-after-discount';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { TableService } from '../../tables/desks/table.service';
import { OrderActions } from '../order-actions';

interface Told {
  readonly rest: string;
  readonly check: CheckIdentity | null;
  readonly ordered: number;
  readonly isClosed?: boolean;
}

/**
 * What guests order by phone after an amount off costs them nothing. They may pay by phone as well, and then no till would ask
 * before they have gone: so people read it as soon as it is ordered.
 */
@Injectable({ providedIn: 'root' })
export class DiscountWarnings {
  private readonly laterOrders = inject(OrdersAfterDiscount);
  private readonly tables = inject(TableService);
  private readonly actions = inject(OrderActions);
  private readonly storage = inject(TokenStorageService);
  private readonly currency = inject(CurrencyStateService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** By desk. */
  private readonly told = new Map<string, Told>();

  /** Something has changed there. */
  deskChanged(deskId: string): void {
    if (this.told.has(deskId)) void this.look(deskId);
  }

  /** Nobody has told this till what changed meanwhile. */
  lookAgain(): void {
    const rest = this.storage.getRestId();
    for (const [deskId, told] of this.told) if (told.rest === rest) void this.look(deskId);
  }

  async look(deskId: string): Promise<void> {
    const { session } = this.storage;
    const desk = await this.tables.getTable(deskId, silently).catch(() => undefined);
    // Without an answer, what is known stays.
    if (desk === undefined || session !== this.storage.session) return;
    const check = checkIdentity(desk);
    const before = this.told.get(deskId);
    const isSame = !!before && sameCheck(before.check, check);
    if (!desk || !this.laterOrders.isDue(desk)) {
      this.told.delete(deskId);
      if (before) this.toasts.dismiss(toastAbout(deskId));
      return;
    }
    const ordered = orderedAfterDiscount(desk.adisyon);
    if (isSame && (before.isClosed || before.ordered === ordered)) return;
    const now = { rest: this.storage.getRestId(), check, ordered };
    this.told.set(deskId, now);
    this.tell(desk, ordered, () => this.told.set(deskId, { ...now, isClosed: true }));
  }

  private tell({ _id, name: desk, adisyon }: Desk, ordered: number, onDismiss: () => void): void {
    const total = this.currency.format(savedDiscount(adisyon).fixedTotal ?? 0);
    const words = { desk, ordered: this.currency.format(ordered), total };
    const text = (key: string) => this.translations.text(`ORDERS_V2.ORDERED_SINCE.${key}`, words);
    const onClick = (tap?: Event) => {
      // It is true until somebody has changed the discount.
      tap?.preventDefault();
      void this.actions.openDesk(_id);
    };
    this.toasts.warning(text('TITLE'), {
      id: toastAbout(_id),
      description: text('TEXT'),
      action: { label: this.translations.text('QR_REQUESTS.GO_TO_DESK'), onClick },
      ...{ duration: Infinity, closeButton: true, onDismiss },
    });
  }
}

const toastAbout = (deskId: string): string => `after-discount-${deskId}`;
