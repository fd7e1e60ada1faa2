import { Injectable, computed, inject, signal } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { KuverAnswer } from '../../checks/kuver-detail';
import { PendingPayments } from '../../checkout/stored-payments/pending-payments';
import { silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { DiscountEntry } from '../../discounts/entry/discount-entry';
import { DeskLoyalty } from '../../discounts/loyalty/desk-loyalty';
import { LoyaltyCustomerModalComponent } from '../../discounts/loyalty/loyalty-customer-modal.component';
import { Dialogs } from '../../shell/window/dialogs';
import { KuverModalComponent } from '../../tables/covers/kuver-modal.component';
import { DeskActionsService } from '../../tables/desks/desk-actions.service';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { TableService } from '../../tables/desks/table.service';
import { LineAdding } from '../lines/line-adding';
import { MoveDeskModalComponent } from '../move/move-desk-modal.component';
import { DeskMoving } from '../move/desk-moving';
import { DeskNoteModalComponent } from '../notes/desk-note-modal.component';

export interface DeskAction {
  /** The key of its name. */
  name: string;
  count?: number;
  /** It was done. */
  isDone?: boolean;
  isBusy?: boolean;
  run(): unknown;
}

/** What can be done with the open desk as a whole, in the order in which it is offered. */
@Injectable({ providedIn: 'root' })
export class DeskActionList {
  private readonly tables = inject(TableService);
  private readonly deskActions = inject(DeskActionsService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly dialogs = inject(Dialogs);
  private readonly settings = inject(RestSettingsService);
  private readonly basket = inject(BasketService);
  private readonly adding = inject(LineAdding);
  private readonly pendingPayments = inject(PendingPayments);
  private readonly discount = inject(CheckDiscount);
  private readonly discountEntry = inject(DiscountEntry);
  private readonly loyalty = inject(DeskLoyalty);
  private readonly moving = inject(DeskMoving);
  private readonly toasts = inject(OrderToasts);

  private readonly isFetchingHistory = signal(false);

  readonly actions = computed<DeskAction[]>(() => [
    {
      name: 'TABLES.COVER',
      count: this.tables.selectedTable()?.adisyon.kuver,
      run: () => this.openKuverModal(),
    },
    ...(this.discount.canShowDiscountControls()
      ? [{ name: 'ORDERS_V2.BUTTONS.APPLY_DISCOUNT', run: () => this.openDiscountModal() }]
      : []),
    ...this.mergeSplit(),
    // In a market nobody sits at a table.
    ...(this.settings.isMarketEnabled()
      ? []
      : [{ name: 'ORDERS_V2.BUTTONS.MOVE', run: () => this.openMoveDeskFlow() }]),
    ...(this.loyalty.isEnabled()
      ? [
          {
            name: 'ORDERS_V2.BUTTONS.LOYALTY_CUSTOMER',
            isDone: this.loyalty.hasTel(),
            run: () => this.openLoyaltyCustomerModal(),
          },
        ]
      : []),
    {
      name: 'ORDERS_V2.BUTTONS.NOTE_PLUS',
      run: () => this.dialogs.open(DeskNoteModalComponent, {}),
    },
    {
      name: 'ORDERS_V2.BUTTONS.HISTORY',
      isBusy: this.isFetchingHistory(),
      run: () => this.openHistoryModal(),
    },
  ]);

  /** The guest of a check that is being paid stays too: stamps come with the payment, and a welcome gift changes its sum. */
  openLoyaltyCustomerModal(): unknown {
    const desk = this.tables.getSelectedTable();
    if (desk && this.pendingPayments.paymentOf(desk._id) === 'under way')
      return this.toasts.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
    return desk && this.dialogs.open(LoyaltyCustomerModalComponent, { desk });
  }

  /** Where like products stand in one row anyway, only a check that is merged already can be split. */
  private mergeSplit(): DeskAction[] {
    const isMerged = !!this.tables.selectedTable()?.adisyon.merged;
    if (!isMerged && this.settings.shouldMergeSameBasketProduct()) return [];
    const name = isMerged ? 'ORDERS_V2.BUTTONS.SPLIT' : 'ORDERS_V2.BUTTONS.MERGE';
    return [{ name, isBusy: this.adding.isMerging(), run: () => this.adding.mergeProduct() }];
  }

  /** What is being paid stays as it is. */
  private openDiscountModal(): unknown {
    const desk = this.tables.getSelectedTable();
    if (desk && this.pendingPayments.paymentOf(desk._id) === 'under way')
      return this.toasts.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
    return this.discountEntry.openDiscountModal();
  }

  private async openMoveDeskFlow(): Promise<void> {
    const desk = this.moving.deskToMove();
    if (desk) await this.dialogs.open(MoveDeskModalComponent, { desk });
  }

  /** Few look at it: it is fetched when somebody does. */
  private async openHistoryModal(): Promise<void> {
    const visit = this.tables.visit();
    this.isFetchingHistory.set(true);
    try {
      const { HistoryModalComponent } = await import('../history/history-modal.component').finally(() =>
        this.isFetchingHistory.set(false),
      );
      if (visit === this.tables.visit()) await this.dialogs.open(HistoryModalComponent, {});
    } catch (error) {
      console.error('The history could not be fetched:', error);
      this.toasts.error('ORDERS_V2.HISTORY.LOAD_FAILED');
    }
  }

  private async openKuverModal(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (!desk) return;
    const { kuver, kuver_detay: kuverDetay } = desk.adisyon;
    const detayli = this.deskActions.kuverDetayli();
    const inputs = { deskName: desk.name, detayli, kuver, kuverDetay };
    const guests = await this.dialogs.open(KuverModalComponent, inputs);
    if (guests) await this.count(desk, guests);
  }

  /** Guests at a table without an order are known to this till alone: the order takes them along, unless it has left. */
  private async count({ _id }: Desk, { kuver, kuver_detay }: KuverAnswer): Promise<void> {
    this.tables.patchSelectedTableAdisyon({ kuver, kuver_detay });
    if (this.basket.basketItems().every((line) => line.new && !line.is_under_way)) return;
    await this.deskChanges
      .patchDeskKuver(_id, kuver, kuver_detay)
      // The person has been told, and sees what the server knows.
      .catch(() => this.tables.refreshSelectedTable(silently))
      .catch(() => undefined);
  }
}
