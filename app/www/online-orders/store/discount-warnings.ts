import { Injectable, effect, inject, untracked } from '@angular/core';
import { DiscountWindow } from '../../basket/discount-window';
import { checkIdentity, sameCheck } from '../../checks/check-identity';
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
  readonly desk: Desk;
  /** What people read; 0 while they are changing the discount. */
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
  private readonly window = inject(DiscountWindow);
  private readonly actions = inject(OrderActions);
  private readonly storage = inject(TokenStorageService);
  private readonly currency = inject(CurrencyStateService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** By desk. */
  private readonly told = new Map<string, Told>();

  constructor() {
    effect(() => {
      const { deskId, isOpen } = this.window.latest();
      untracked(() => (isOpen ? this.hide(deskId) : this.deskChanged(deskId)));
    });
  }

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
    const window = this.window.latest();
    const now = await this.tables.getTable(deskId, silently).catch(() => undefined);
    if (session !== this.storage.session) return;
    // Somebody may have put it right since the table was read.
    if (window !== this.window.latest()) return this.look(deskId);
    const before = this.told.get(deskId);
    // Without an answer, what is known stays.
    const desk = now === undefined ? before?.desk : now;
    if (desk === undefined) return;
    const isSame = !!before && sameCheck(checkIdentity(before.desk), checkIdentity(desk));
    if (!desk || !this.laterOrders.isDue(desk)) {
      this.told.delete(deskId);
      if (before) this.toasts.dismiss(toastAbout(deskId));
      return;
    }
    const isCovered = window.isOpen && window.deskId === deskId;
    const ordered = isCovered ? 0 : orderedAfterDiscount(desk.adisyon);
    if (isSame && (before.isClosed || before.ordered === ordered)) return;
    const told = { rest: this.storage.getRestId(), desk, ordered };
    this.told.set(deskId, told);
    if (ordered) this.tell(desk, ordered, () => this.told.set(deskId, { ...told, isClosed: true }));
  }

  private hide(deskId: string): void {
    const told = this.told.get(deskId);
    if (!told || told.isClosed) return;
    this.told.set(deskId, { ...told, ordered: 0 });
    this.toasts.dismiss(toastAbout(deskId));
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
