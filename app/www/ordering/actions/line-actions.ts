import { Injectable, inject, signal } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { getMergedUniqueIds } from '../../checks/line-flags';
import { Checkout } from '../../checkout/checkout';
import { PendingPayments } from '../../checkout/stored-payments/pending-payments';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { PermissionService } from '../../core/permissions/permission.service';
import { withEntry } from '../../core/records/changed-copies';
import { textOf } from '../../core/records/server-record';
import { ApiErrorTranslatorService } from '../../core/requests/api-error-translator.service';
import { NoAnswer, Refusal, silently } from '../../core/requests/server-calls';
import { SessionOver } from '../../core/requests/server-failures';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { CHANGE_DONE, TicketPrinting } from '../../sending/ticket-printing';
import { holdsLines } from '../../tables/desks/desk-farewell';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { ActionFailure, AlreadyTold, ItemAction, offeredActions } from './item-actions';
import { LineDeletion } from './line-deletion';
import { LineNotes } from './line-notes';
import { LineOptions } from './line-options';
import { LinePrices } from './line-prices';
import { LineServing } from './line-serving';

/** Says whether the line has changed on the server. */
type Doer = (desk: Desk, line: BasketItem, note?: string) => Promise<boolean>;

/** They change what the check costs. */
const COSTING: ReadonlySet<ItemAction> = new Set(['ikram', 'extras_edit', 'price_change', 'sil']);

/**
 * What people do with a line of the open desk. One that was not sent yet changes here and travels with the next order; all
 * others change on the server, and the basket follows.
 */
@Injectable({ providedIn: 'root' })
export class LineActions {
  private readonly serving = inject(LineServing);
  private readonly notes = inject(LineNotes);
  private readonly prices = inject(LinePrices);
  private readonly options = inject(LineOptions);
  private readonly deletion = inject(LineDeletion);
  private readonly basket = inject(BasketService);
  private readonly tables = inject(TableService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly discount = inject(CheckDiscount);
  private readonly checkout = inject(Checkout);
  private readonly guard = inject(SaleGuard);
  private readonly pendingPayments = inject(PendingPayments);
  private readonly permissions = inject(PermissionService);
  private readonly printing = inject(TicketPrinting);
  private readonly settings = inject(RestSettingsService);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly toasts = inject(OrderToasts);

  private readonly doers: Record<ItemAction, Doer> = {
    mars: (desk, line) => this.serving.fire(desk, line),
    bekle: (desk, line) => this.serving.hold(desk, line),
    onden: (_, line) => this.serving.toggleFirst(line),
    reorder: (desk, line) => this.serving.reorder(desk, line),
    ikram: (desk, line) => this.prices.treat(desk, line),
    extras_edit: (desk, line) => this.options.edit(desk, line),
    note_add: (desk, line, note) => this.notes.add(desk, line, note),
    price_change: (desk, line) => this.prices.change(desk, line),
    sil: (desk, line) => this.deletion.delete(desk, line),
  };
  private readonly running = signal<ReadonlyMap<string, ItemAction>>(new Map());

  /** What is being done with the line: until it has ended, nothing else begins. */
  runningOn(line: BasketItem): ItemAction | undefined {
    return this.running().get(idOf(line));
  }

  offeredFor(line: BasketItem): ItemAction[] {
    const desk = this.tables.selectedTable();
    if (!desk) return [];
    return offeredActions(line, desk, {
      can: (right) => this.permissions.can(right),
      hasOptions: this.options.canEdit(line),
      isMother: this.isMother(line, desk),
      allowsPrice: this.prices.canChange(line),
    });
  }

  /** Also of a row that stands for several lines, one of which is a menu. */
  private isMother(line: BasketItem, { adisyon }: Desk): boolean {
    const ids = [line.unique_id, ...getMergedUniqueIds(line)].filter(Boolean);
    return [...this.basket.basketItems(), ...adisyon.items].some(({ parent }) =>
      ids.includes(textOf(parent)),
    );
  }

  /** Ends when all is done; the person has been told how it went. With a `note` nobody has to type one. */
  async runItemAction(action: ItemAction, line: BasketItem, note?: string): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (!desk || this.checkout.isPaying() || this.runningOn(line)) return;
    // Without its lines a check looks paid, and with another sum the payment that may still arrive is not what it costs.
    if (COSTING.has(action) && !line.new && this.pendingPayments.paymentOf(desk._id) === 'under way')
      return this.toasts.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
    this.mark(line, action);
    const { unheardChanges } = this.printing;
    try {
      const change = this.doers[action](desk, line, note);
      if (COSTING.has(action) || action === 'reorder') this.guard.waitFor(desk._id, change);
      if (!(await change)) return;
      // A ticket speaks for itself.
      const hasTicket =
        ['mars', 'bekle', 'reorder'].includes(action) && !this.settings.isReceiptPrintDisabled();
      const isHeard = unheardChanges === this.printing.unheardChanges;
      if (!hasTicket && isHeard) this.toasts.success(CHANGE_DONE);
      const now = await this.readAgain(desk);
      if (this.tables.getSelectedTable()?._id === desk._id) await this.discount.clearIfBasketEmpty();
      // Whoever did not wait has left a table with lines behind.
      else if (now && !holdsLines(now)) await this.leaving.leave(now);
    } catch (error) {
      this.explain(error);
      // The screen may show what is gone. Of a bad network the person has heard enough.
      this.tables.getTable(desk._id, silently).catch(() => undefined);
    } finally {
      this.mark(line, null);
    }
  }

  private mark(line: BasketItem, action: ItemAction | null): void {
    this.running.update((running) => withEntry(running, idOf(line), action));
  }

  private async readAgain({ _id }: Desk): Promise<Desk | null> {
    try {
      return await this.tables.getTable(_id, silently);
    } catch {
      this.toasts.warning('ORDERS_V2.ALERTS.TABLE_REFRESH_FAILED');
      return null;
    }
  }

  private explain(error: unknown): void {
    if (error instanceof SessionOver || error instanceof AlreadyTold) return;
    if (error instanceof NoAnswer) return this.toasts.error('ERRORS.NETWORK');
    if (error instanceof Refusal)
      return this.toasts.error(this.errors.toMessage(error, 'ORDERS_V2.CREATE_PAGE_HC.ACTION_NOT_COMPLETED'));
    if (error instanceof ActionFailure) return this.toasts.error(error.message);
    console.error('A line stays as it is:', error);
    this.toasts.error('ORDERS_V2.ALERTS.ACTION_FAILED');
  }
}

/** The same when the table is opened anew, while the last visit still waits for the server's word. */
const idOf = ({ unique_id, cart_item_id }: BasketItem): string => unique_id || cart_item_id;
