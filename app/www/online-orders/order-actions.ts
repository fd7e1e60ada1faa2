import { Injectable, inject, signal } from '@angular/core';
import { DeskStatus } from '../checks/desk';
import {
  CancelReason,
  OnlineOrder,
  OnlineOrderStatus,
  OrderStep,
  isOrderExpired,
  stepOf,
} from '../checks/platforms/online-order';
import { sumsWith } from '../checks/platforms/order-table';
import { CurrencyStateService } from '../core/formats/currency-state.service';
import { Translations } from '../core/languages/translations';
import { toggled } from '../core/records/changed-copies';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Toasts } from '../core/toasts/toasts';
import { PageBack } from '../ordering/screen/page-back';
import { ConfirmService } from '../shell/window/confirm.service';
import { DeskActionsService } from '../tables/desks/desk-actions.service';
import { TableService } from '../tables/desks/table.service';
import { OrderTickets } from './automations/order-tickets';
import { PlatformDesks } from './desks/platform-desks';
import { NextStep, nextStepOf } from './next-step';
import { OrderTexts } from './order-texts';
import { OnlineActionResult, OnlineOrdersService } from './store/online-orders.service';

/** The table opens meanwhile. */
const READING_MS = 12_000;

/**
 * What staff do with the order of a platform, wherever it is shown. The person is told what did not work; each answer says
 * whether it did.
 */
@Injectable({ providedIn: 'root' })
export class OrderActions {
  private readonly orders = inject(OnlineOrdersService);
  private readonly desks = inject(PlatformDesks);
  private readonly tickets = inject(OrderTickets);
  private readonly deskActions = inject(DeskActionsService);
  private readonly tables = inject(TableService);
  private readonly back = inject(PageBack);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  private readonly texts = inject(OrderTexts);
  private readonly currency = inject(CurrencyStateService);

  /** The ids of the orders whose table is being paid or opened, and of those whose receipt is on its way. */
  private readonly atWork = signal<ReadonlySet<string>>(new Set());
  private readonly printing = signal<ReadonlySet<string>>(new Set());

  isBusy({ notificationId }: OnlineOrder): boolean {
    return this.orders.isPending(notificationId) || this.atWork().has(notificationId);
  }

  isPrinting({ notificationId }: OnlineOrder): boolean {
    return this.printing().has(notificationId);
  }

  nextStep(order: OnlineOrder, step: OrderStep = stepOf(order)): NextStep | null {
    return nextStepOf(order, step, this.orders.canPrepare(order.platform));
  }

  /** Takes the next step, whichever that is; a table closes only after a question. */
  async advance(order: OnlineOrder): Promise<boolean> {
    if (this.isBusy(order)) return false;
    switch (this.nextStep(order)) {
      case 'accept':
        return this.accept(order);
      case 'prepare':
        return this.told(this.orders.prepare(order));
      case 'dispatch':
        return this.dispatch(order);
      case 'deliver':
        return (await this.isDelivered()) && this.deliver(order);
      case null:
        return false;
    }
  }

  /** Whoever takes the food along hears what the order itself does not say. */
  private async dispatch(order: OnlineOrder): Promise<boolean> {
    const table = this.desks.changedTable(order);
    if (!(await this.told(this.orders.dispatch(order)))) return false;
    void table.then((desk) => {
      const { toCollect } = sumsWith(desk, order);
      if (!desk || !toCollect) return;
      const due = this.translations.text('ORDER_DETAIL.DUE');
      this.toasts.info(`${this.texts.customer(order)} · ${due}: ${this.currency.format(toCollect)}`);
    });
    return true;
  }

  async accept(order: OnlineOrder): Promise<boolean> {
    if (!isOrderExpired(order)) return this.told(this.orders.accept(order));
    this.say('NOTIFICATIONS_WIDGET.TOAST_EXPIRED');
    return false;
  }

  reject(order: OnlineOrder, reason: CancelReason): Promise<boolean> {
    return this.told(this.orders.reject(order, reason));
  }

  /** The guest has the food: the order's table is paid, as the order says or with the chosen method, and is free again. */
  deliver(order: OnlineOrder, methodIndex?: number): Promise<boolean> {
    return this.alone(this.atWork, order, async () => {
      const result = await this.desks.deliverAndClose(order, methodIndex);
      if (result.ok) {
        const method = this.desks.methodLabel(methodIndex ?? this.desks.suggestedMethodIndex(order));
        const text = this.translations.text('NOTIFICATIONS_WIDGET.TOAST_DELIVERED_CLOSED', { method });
        this.toasts.success(text);
      } else if (result.deskId) {
        // Something was ordered on top of it, and is paid like at any other table; or the platform says that it ended otherwise.
        this.toasts.warning(result.message, { duration: READING_MS });
        await this.openDesk(result.deskId);
      } else this.toasts.error(result.message);
      return result.ok;
    });
  }

  print(order: OnlineOrder): Promise<boolean> {
    if (order.status === OnlineOrderStatus.pending) {
      this.say('NOTIFICATIONS_WIDGET.TOAST_APPROVE_FIRST');
      return Promise.resolve(false);
    }
    return this.alone(this.printing, order, async () => {
      const isPrinted = await this.tickets.printReceipt(order, await this.desks.changedTable(order));
      if (isPrinted) this.toasts.success(this.translations.text('ORDERS_V2.ALERTS.RECEIPT_PRINTED'));
      else this.say('NOTIFICATIONS_WIDGET.TOAST_PRINT_FAILED');
      return isPrinted;
    });
  }

  /** Shows the order's table on the order screen. */
  openTable(order: OnlineOrder): Promise<boolean> {
    return this.alone(this.atWork, order, async () => {
      const deskId = order.deskId || (await this.orders.openDesk(order));
      if (deskId) return this.openDesk(deskId);
      this.say('NOTIFICATIONS_WIDGET.TOAST_DESK_OPEN_FAILED');
      return false;
    });
  }

  /** Leaves the open table first, as Back does: what is unfinished there may keep the person. */
  async openDesk(deskId: string): Promise<boolean> {
    const isOpen = () => this.tables.getSelectedTable()?._id === deskId;
    if (isOpen()) return true;
    // A locked till shows who calls, but would hold the table and let go of it at once, and the call would be over.
    if (!this.storage.getPersonnel()) {
      this.toasts.info(this.translations.text('AUTH.PIN_EMPTY'));
      return false;
    }
    await this.back.pageBack();
    if (this.tables.getSelectedTable()) return false;
    await this.deskActions.open({ _id: deskId, status: DeskStatus.ordered });
    return isOpen();
  }

  private async told(step: Promise<OnlineActionResult>): Promise<boolean> {
    const { ok, message } = await step;
    if (!ok) this.toasts.error(message);
    return ok;
  }

  private isDelivered(): Promise<boolean> {
    const deliver = this.translations.text('ORDER.DELIVER');
    const text = this.translations.text('ORDER.DELIVER_CONFIRM');
    return this.confirm.ask({ title: deliver, text, confirm: deliver });
  }

  private say(key: string): void {
    this.toasts.error(this.translations.text(key));
  }

  /** A second tap changes nothing. */
  private async alone(
    running: typeof this.atWork,
    { notificationId }: OnlineOrder,
    work: () => Promise<boolean>,
  ): Promise<boolean> {
    if (running().has(notificationId)) return false;
    running.update((ids) => toggled(ids, notificationId));
    try {
      return await work();
    } finally {
      running.update((ids) => toggled(ids, notificationId));
    }
  }
}
