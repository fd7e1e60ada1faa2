import { Injectable, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { readAdisyon } from '../../checks/adisyon';
import { Desk, DeskStatus, byWhom } from '../../checks/desk';
import {
  deskOnlinePlatform,
  deskPlatformLabel,
  isOnlineOrderDesk,
} from '../../checks/platforms/platform-desk';
import { PendingPayments } from '../../checkout/stored-payments/pending-payments';
import { SaleGuard, SalePermit } from '../../checkout/sale/sale-guard';
import { isDemoId } from '../../core/demo/demo-mode';
import { EventsApiService } from '../../core/events/events-api.service';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { TextParams, Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { isSet } from '../../core/records/server-record';
import { ApiErrorTranslatorService } from '../../core/requests/api-error-translator.service';
import { followWrite } from '../../core/requests/follow-write';
import { silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { OrderSending } from '../../sending/order-sending';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { TableService } from '../../tables/desks/table.service';
import { Saloon } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { BasketView } from '../panel/basket-view';
import {
  MovePlan,
  hasMoved,
  moveDeskRequest,
  moveEventData,
  moveKeysOf,
  movableItems,
  overpaidByMove,
  paidToPlatform,
} from './desk-move';

/** Without a word of the server for so long, nobody waits for one any more. */
const GIVE_UP_MS = 600_000;

/** Guests change tables. Afterwards this till holds the table to which they went, and has let go of the other. */
@Injectable({ providedIn: 'root' })
export class DeskMoving {
  private readonly tables = inject(TableService);
  private readonly saloons = inject(SaloonService);
  private readonly changes = inject(DeskChangesService);
  private readonly locks = inject(DeskLockService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly basket = inject(BasketService);
  private readonly view = inject(BasketView);
  private readonly tickets = inject(KitchenTickets);
  private readonly sending = inject(OrderSending);
  private readonly guard = inject(SaleGuard);
  private readonly pendingPayments = inject(PendingPayments);
  private readonly events = inject(EventsApiService);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(RestSettingsService);
  private readonly confirm = inject(ConfirmService);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);
  private readonly toasts = inject(OrderToasts);

  private readonly underWay = new Set<string>();

  /** The open desk, when its guests may move now; otherwise the person knows why not. */
  deskToMove(): Desk | null {
    const desk = this.tables.getSelectedTable();
    const obstacle = desk && this.obstacleFor(desk);
    if (!obstacle) return desk;
    const [kind, text] = obstacle;
    this.toasts[kind](text, { desk: desk.name });
    return null;
  }

  /** Why nothing can go to a table; null when it can. */
  obstacleAt(target: Desk, saloon: Saloon): string | null {
    if (isOnlineOrderDesk(target) || isSet(target['online'])) return 'ORDERS_V2.ALERTS.ONLINE_TABLE_MOVE';
    if (isSet(saloon['tasinamaz'])) return 'ORDERS_V2.ALERTS.TARGET_TABLE_NOT_MOVABLE';
    // Whoever has it open may be taking its money.
    if (this.locks.isHeldElsewhere(target)) return 'TABLE_SKETCH.TOAST_TABLE_BUSY';
    return this.isBeingPaid(target) ? 'ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN' : null;
  }

  /** True when the guests have moved, as soon as that is known. After a no the person has been told why. */
  async move(plan: MovePlan): Promise<boolean> {
    const { _id } = plan.source;
    if (!(await this.mayBePaidTwice(plan)) || !(await this.mayBeOverpaid(plan))) return false;
    this.underWay.add(_id);
    try {
      // As long as nobody knows where the check stands, no money is taken for it.
      return (await this.guard.run(_id, (permit) => this.moveNow(plan, permit))) ?? false;
    } finally {
      this.underWay.delete(_id);
    }
  }

  /** Nobody at the new table knows that a platform has the money. */
  private async mayBePaidTwice(plan: MovePlan): Promise<boolean> {
    const paid = paidToPlatform(plan);
    if (!paid) return true;
    const platform = deskPlatformLabel(deskOnlinePlatform(plan.source)!);
    const amount = this.currency.format(paid);
    const text = (key: string) =>
      this.translations.text(`ORDERS_V2.ONLINE_CLOSE.${key}`, { platform, amount, desk: plan.target.name });
    return this.confirm.ask({
      title: text('MOVE_PAID'),
      text: text('MOVE_PAID_QUESTION'),
      confirm: this.translations.text('ORDERS_V2.BUTTONS.MOVE'),
    });
  }

  /** Guests may stay who have paid by phone for what goes: somebody would have to give them money back. */
  private async mayBeOverpaid(plan: MovePlan): Promise<boolean> {
    const overpaid = overpaidByMove(plan);
    if (!overpaid) return true;
    const words = { desk: plan.source.name, amount: this.currency.format(overpaid) };
    return this.confirm.ask({
      title: this.translations.text('ORDERS_V2.MOVE.OVERPAID', words),
      text: this.translations.text('ORDERS_V2.MOVE.OVERPAID_QUESTION'),
      confirm: this.translations.text('ORDERS_V2.BUTTONS.MOVE'),
    });
  }

  private async moveNow(chosen: MovePlan, permit: SalePermit): Promise<boolean> {
    const { source, target, all } = chosen;
    // Another till may have opened the table while this one was choosing.
    const answer = await this.tables.look(target._id, silently).catch(() => null);
    if (!answer) return this.refuse('ERRORS.NETWORK');
    if (!answer.now) return this.refuse('api.error.table_not_found');
    if (this.locks.isHeldElsewhere(answer.now))
      return this.refuse('TABLE_SKETCH.TOAST_TABLE_BUSY', byWhom(answer.now));
    if (this.isBeingPaid(target)) return this.refuse('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
    // Guests may have ordered by phone since.
    const plan = all ? { ...chosen, items: movableItems(this.basket.basketItems()) } : chosen;
    const write = this.changes.moveDesk(moveDeskRequest(plan, this.events.resolveUserName()));
    const signal = AbortSignal.timeout(GIVE_UP_MS);
    const { fate, firstWord } = followWrite(write, () => this.look(plan), { signal });
    if (!(await firstWord)) {
      this.guard.enterPhase(permit, 'moving');
      this.toasts.always.info('ORDERS_V2.ALERTS.MOVE_IN_DOUBT', { desk: source.name });
    }
    const end = await fate;
    if (end.is === 'dropped') return false;
    if (end.is !== 'done') {
      const refusal = end.is === 'refused' && end.refusal;
      return this.refuse(this.errors.toMessage(refusal, 'TABLE.TABLE_SERVICE.MOVE_DESK_FAILED'));
    }
    await this.follow(plan);
    this.toasts.always.success(
      all ? 'ORDERS_V2.ALERTS.TABLE_MOVE_SUCCESS' : 'ORDERS_V2.ALERTS.ITEMS_MOVE_SUCCESS',
      undefined,
      // On phones it lies over the name of the table that is open by now.
      { description: `${source.name} → ${target.name}` },
    );
    return true;
  }

  private obstacleFor(desk: Desk): ['error' | 'warning' | 'info', string] | null {
    const mayMove = this.permissions.can('tasima') || this.permissions.can('tasima_urun');
    if (!mayMove) return ['error', 'COMMON.NO_PERMISSION'];
    if (isDemoId(desk._id)) return ['info', 'THEME_EDITOR.DEMO_BLOCKED'];
    if (this.underWay.has(desk._id)) return ['info', 'ORDERS_V2.ALERTS.MOVE_IN_DOUBT'];
    if (this.isBeingPaid(desk)) return ['info', 'ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN'];
    // What arrives later would stay behind, on a table that its guests have left.
    if (this.sending.isInDoubt(desk._id)) return ['info', 'ORDERS_V2.ALERTS.ORDER_IN_DOUBT'];
    // The check may show the lines before the server has answered, and the kitchen waits for that.
    if (this.sending.isSending()) return ['info', 'ORDERS_V2.ALERTS.ORDER_BEING_SENT'];
    if (this.view.pendingOrderItemCount()) return ['warning', 'ORDERS_V2.ALERTS.COMPLETE_ORDER_BEFORE_MOVE'];
    const isKept = this.settings.shouldKeepPrintedDesks();
    const isPrinted = this.locks.statusBefore(desk) === DeskStatus.printed;
    return isKept && isPrinted ? ['error', 'ORDERS_V2.ALERTS.TABLE_NOT_MOVABLE'] : null;
  }

  /** A payment that nobody has answered yet may close the table with all that stands there by then. */
  private isBeingPaid({ _id }: Desk): boolean {
    return this.pendingPayments.paymentOf(_id) !== 'none';
  }

  private async look(plan: MovePlan): Promise<boolean> {
    const [from, to] = await Promise.all(
      [plan.source, plan.target].map(({ _id }) => this.tables.look(_id, silently)),
    );
    return !!to.now && hasMoved(plan, from.now, to.now);
  }

  /** Nothing from here on makes the move undone. */
  private async follow(plan: MovePlan): Promise<void> {
    const { source, target, all, items } = plan;
    this.tickets.moved(target, items.flatMap(moveKeysOf));
    // Without a word of the server somebody may have gone on taking orders here.
    const isOpen = this.tables.getSelectedTable()?._id === source._id && !this.view.pendingOrderItemCount();
    const opened =
      isOpen && (await this.tables.setSelectedTable(target._id, { ownToast: true }).catch(() => null));
    // Somebody may have locked the till meanwhile: nobody would ever let go of the table again.
    const now = opened && this.tables.getSelectedTable()?._id === opened._id ? opened : null;
    // Another till may have opened it while the answer was on its way.
    const isTaken = !!now && this.locks.isHeldElsewhere(now);
    if (now && !isTaken) this.locks.markDeskAsActiveForSession(now);
    this.track(plan, now || target);
    if (now && isTaken) {
      this.toasts.always.error('TABLE_SKETCH.TOAST_TABLE_BUSY', byWhom(now));
      await this.leaving.leave(now);
    }
    const left = await this.tables.getTable(source._id, silently).catch(() => null);
    // When the other table did not open, this one is still on the screen: the till goes back to the tables.
    if (isOpen) await this.leaving.leave(left ?? (all ? { ...source, adisyon: readAdisyon(null) } : source));
    void this.saloons.refreshSelectedSaloonSilently();
  }

  /** Both checks tell of it, unless the guests took theirs along. */
  private track(plan: MovePlan, now: Desk): void {
    const [from, to] = [plan.source, now].map((desk) => this.events.resolveAdisyonNumbers(desk));
    const data = moveEventData(plan);
    this.events.track('desk.move', { deskId: plan.source._id, ...from, data });
    const isOther = to.adisyonNumber !== undefined && to.adisyonNumber !== from.adisyonNumber;
    if (isOther) this.events.track('desk.move', { deskId: now._id, ...to, data });
  }

  private refuse(text: string, params?: TextParams): false {
    this.toasts.always.error(text, params);
    return false;
  }
}
