import { Injectable, WritableSignal, computed, inject, signal } from '@angular/core';
import { readAdisyon } from '../checks/adisyon';
import { Totals, UnsavedFacts, checkTotals } from '../checks/check-totals';
import { Desk } from '../checks/desk';
import {
  DiscountIntent,
  DiscountState,
  Exemption,
  ExemptionType,
  NO_DISCOUNT,
  discountIntent,
  discountState,
  isExempt,
  isKampoDiscountReason,
  savedDiscount,
  toldFromExemption,
} from '../checks/discount';
import {
  DiscountContext,
  persistedDeskDiscount,
  persistedDiplomatikDiscount,
} from '../checks/discount-requests';
import { isDivider, isItemIkram, isPersistedItem } from '../checks/line-flags';
import { getPartialPayableUnitItems } from '../checks/payable-units';
import { EventsApiService } from '../core/events/events-api.service';
import { Translations } from '../core/languages/translations';
import { PermissionService } from '../core/permissions/permission.service';
import { recordOf, textOf } from '../core/records/server-record';
import { ApiErrorTranslatorService } from '../core/requests/api-error-translator.service';
import { Refusal } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { ConfirmService } from '../shell/window/confirm.service';
import { TableService, ofVisit } from '../tables/desks/table.service';
import { LiveDesks } from '../tables/saloons/live-desks';
import { BasketService } from './basket.service';
import { DiscountApiService, Failure } from './discount-api.service';
import { OrderToasts } from './order-toasts';

/** Entered here, and in force until a reading that was asked for from the moment `until` on. */
interface Entered<T> {
  value: T;
  until: WritableSignal<number>;
}

const NO_CHECK = readAdisyon(null);

/**
 * The discount and the VAT exemption of the open desk. They are those of its check, except for what was entered here and
 * is not saved yet.
 */
@Injectable({ providedIn: 'root' })
export class CheckDiscount {
  private readonly api = inject(DiscountApiService);
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);
  private readonly basket = inject(BasketService);
  private readonly toasts = inject(OrderToasts);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly events = inject(EventsApiService);

  private readonly enteredDiscount = ofVisit<Entered<DiscountState> | null>(null);
  private readonly enteredExemption = ofVisit<Entered<Exemption | null> | null>(null);
  private readonly check = computed(() => this.tables.selectedTable()?.adisyon ?? NO_CHECK);

  readonly state = computed(() => this.inForce(this.enteredDiscount(), savedDiscount(this.check())));
  readonly activeDiplomatikTevkifat = computed(() =>
    this.inForce(this.enteredExemption(), this.check().diplomatik_discount),
  );

  private readonly unsaved = computed<UnsavedFacts>(() => ({
    lines: this.basket.basketItems().filter((line) => line.new || line.sent_at !== undefined),
    discount: this.state(),
    exemption: this.activeDiplomatikTevkifat()?.type ?? null,
  }));

  /** What the desk costs, with the lines that its check does not have yet. */
  readonly totals = computed(() => checkTotals(this.check(), this.unsaved()));
  /** What of it can be paid portion by portion. */
  readonly payableUnits = computed(() => getPartialPayableUnitItems(this.check(), this.unsaved()));

  /** Where a platform has sold the first lines, only what was added to them can be discounted; null when nothing was. */
  readonly platformDiscountScope = computed(() => {
    const { delivery_platform, discount } = this.check();
    const platform = delivery_platform?.discount ?? null;
    const isAmount = (discount?.type ?? 'amount') === 'amount';
    const added = platform !== null && isAmount && checkTotals(this.check()).addedToPlatform;
    return added ? { added, platform } : null;
  });

  /** The discount as it would be saved now; null for none. */
  readonly intent = computed(() => discountIntent(this.state(), this.totals().discountOnCheck));

  readonly hasPersistedNormalDiscount = computed(() => !!this.check().discount?.amount);

  /** A meal right was spent on this check: it can't be given back, and no other discount goes beside it. */
  readonly hasKampoDiscount = computed(() =>
    [this.state().reason, textOf(this.check().discount?.['why'])].some(isKampoDiscountReason),
  );

  /** Some businesses give a treat or a discount, not both. A treat that was taken back counts as well. */
  readonly isDiscountBlockedByIkramSetting = computed(() => {
    const { items, merged_items } = this.check();
    return (
      this.settings.shouldBlockDiscountWhenAdisyonHasIkramItem() &&
      [...this.basket.basketItems(), ...items, ...merged_items].some(isItemIkram)
    );
  });

  readonly canShowDiscountControls = computed(
    () =>
      this.permissions.can('iskonto') && !this.isDiscountBlockedByIkramSetting() && !this.hasKampoDiscount(),
  );

  /** What the desk would cost with another discount and exemption. */
  totalsWith(discount: DiscountState, exemption: ExemptionType | null): Totals {
    return checkTotals(this.check(), { ...this.unsaved(), discount, exemption });
  }

  /** Travels with new lines. */
  getPersistedDeskDiscountPayload(): ReturnType<typeof persistedDeskDiscount> | null {
    const intent = this.intent();
    return intent && persistedDeskDiscount(intent, this.context());
  }

  /** Travels with new lines. */
  getPersistedDiplomatikDiscountPayload(): ReturnType<typeof persistedDiplomatikDiscount> | null {
    const exemption = this.activeDiplomatikTevkifat();
    return exemption && persistedDiplomatikDiscount(exemption, this.staff());
  }

  /** The server reckons discounts anew for the lines that came in. What it did not take goes with the next order. */
  async persistAfterOrder(desk: Desk): Promise<boolean> {
    if (!this.intent() && !this.activeDiplomatikTevkifat()) return true;
    const failure = await this.save(desk);
    this.readAgain(desk);
    return !failure;
  }

  /** False when it did not come into force; the person knows why. */
  async applyDiscountIntent(wanted: DiscountIntent): Promise<boolean> {
    const desk = this.tables.getSelectedTable();
    const intent = toldFromExemption(wanted);
    if (!desk) return false;
    const obstacle = this.isDiscountBlockedByIkramSetting()
      ? 'ORDERS_V2.ALERTS.DISCOUNT_BLOCKED_BY_IKRAM'
      : this.hasKampoDiscount() && 'ORDERS_PAVO.KAMPO.BLOCKS_MANUAL_DISCOUNT';
    if (obstacle) {
      this.toasts.warning(obstacle);
      return false;
    }
    const entered: Entered<unknown>[] = [];
    if (intent.value > 0) entered.push(enter(this.enteredDiscount, discountState(intent)));
    if (intent.category !== 'normal') {
      const { basketTotal: total_orj } = this.totals();
      const { category: type, reason } = intent;
      entered.push(
        enter(this.enteredExemption, { type, reason: reason ?? '', total_orj, total: 0, price: 0 }),
      );
    }
    // Somebody else may have closed the check meanwhile: its next guests get nothing off.
    if (intent.value > 0 && !this.intent()) {
      for (const { until } of entered) until.set(0);
      this.toasts.warning('ORDERS_V2.ALERTS.DISCOUNT_INVALID');
      return false;
    }
    return this.conclude(desk, entered, await this.save(desk), 'ORDERS_V2.ALERTS.DISCOUNT_APPLY_FAILED');
  }

  /** Takes the discount off; an exemption stays, and so does what a platform has given. */
  async clearDiscount(): Promise<boolean> {
    const desk = this.tables.getSelectedTable();
    if (!desk || (this.hasKampoDiscount() && !(await this.isSureToLoseMealRight()))) return false;
    const amount = this.platformDiscountScope()?.platform;
    if (amount) {
      const { reason } = this.state();
      return this.applyDiscountIntent({ category: 'normal', type: 'amount', value: amount, amount, reason });
    }
    const entered = enter(this.enteredDiscount, NO_DISCOUNT);
    const failure = await this.api.clearDiscount(desk);
    if (!failure) {
      this.settle(entered);
      this.track('desk.remove_discount', desk);
    }
    return this.conclude(desk, [entered], failure, 'ORDERS_V2.ALERTS.DISCOUNT_REMOVE_FAILED');
  }

  /** Puts the VAT back into the prices; a discount stays. */
  async clearTevkifatDiplomatikDiscount(): Promise<boolean> {
    const desk = this.tables.getSelectedTable();
    if (!desk || !this.activeDiplomatikTevkifat()) return false;
    if (!isExempt(desk.adisyon)) {
      this.enteredExemption.set(null);
      return true;
    }
    const entered = enter(this.enteredExemption, null);
    const failure = await this.api.clearTevkifatDiplomatik(desk);
    if (!failure) {
      this.settle(entered);
      await this.save(desk);
    }
    return this.conclude(desk, [entered], failure, 'ORDERS_V2.ALERTS.DISCOUNT_REMOVE_FAILED');
  }

  async clearAllDiscounts(): Promise<boolean> {
    if (this.state().value && !(await this.clearDiscount())) return false;
    return !this.activeDiplomatikTevkifat() || this.clearTevkifatDiplomatikDiscount();
  }

  /** A desk that is left without an order keeps no discount for its next guests. */
  async discardOnAbandon(desk: Desk): Promise<void> {
    if (!this.state().value && !desk.adisyon.discount) return;
    const failure = await this.api.clearDiscount(desk);
    if (failure) console.error('The discount stays on a table that was left:', desk.name, failure);
  }

  /** Whoever takes the last line off begins anew, unless a meal right was spent. */
  async clearIfBasketEmpty(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    const hasLines = this.basket
      .basketItems()
      .some((line) => !line.canceled && !line.deleted && !isDivider(line));
    if (!desk || hasLines || !this.state().value || this.hasKampoDiscount()) return;
    if (!this.hasPersistedNormalDiscount()) return this.enteredDiscount.set(null);
    const entered = enter(this.enteredDiscount, NO_DISCOUNT);
    const failure = await this.api.clearDiscount(desk);
    if (failure) entered.until.set(0);
    else this.settle(entered);
    this.readAgain(desk);
  }

  private async save(desk: Desk): Promise<Failure | null> {
    const [discount, exemption] = [this.enteredDiscount(), this.enteredExemption()];
    const [intent, context] = [this.intent(), this.context()];
    // It changes the prices of lines: a check without any gets it with the first order.
    const hasLines = this.basket.basketItems().some((line) => !line.canceled && isPersistedItem(line));
    const exempt = hasLines && this.activeDiplomatikTevkifat();
    if (exempt) {
      const failure = await this.api.applyTevkifatDiplomatik(desk, exempt, this.staff());
      if (failure) return failure;
      this.settle(exemption);
    }
    const failure = intent && (await this.api.applyDiscount(desk, intent, context));
    if (!intent || failure) return failure;
    if (discount?.until() === Infinity) this.track('desk.set_discount', desk, intent);
    this.settle(discount);
    return null;
  }

  /** From now on the readings of the server count. */
  private settle(entered: Entered<unknown> | null): void {
    entered?.until.set(this.live.ask());
  }

  private conclude(
    desk: Desk,
    entered: readonly Entered<unknown>[],
    failure: Failure | null,
    otherwise: string,
  ): boolean {
    if (failure) {
      for (const { until } of entered) until.set(0);
      const words =
        failure instanceof Refusal && (this.errors.resolveKey(failure) || failure.message || failure.reason);
      if (words) this.toasts.warning(words);
      else this.toasts.error(otherwise);
    }
    this.readAgain(desk);
    return !failure;
  }

  /** Nobody waits for it. The tile and the open check follow. */
  private readAgain(desk: Desk): void {
    this.tables.getTable(desk._id, { silent: true, ownToast: true }).catch(() => undefined);
  }

  private inForce<T>(entered: Entered<T> | null, saved: T): T {
    return entered && this.counts(entered) ? entered.value : saved;
  }

  private counts({ until }: Entered<unknown>): boolean {
    return this.tables.linesAsked() < until();
  }

  private context(): DiscountContext {
    const entered = this.enteredDiscount();
    // Whoever sends more lines has not given the discount that stands on the check.
    const giver = recordOf(this.check().discount?.['user'])?.['name'];
    const staff = entered && this.counts(entered) ? this.staff() : textOf(giver);
    return { staff, total: this.totals().netTotal };
  }

  private staff(): string {
    return this.storage.getPersonnel()?.email ?? '';
  }

  private isSureToLoseMealRight(): Promise<boolean> {
    const text = (key: string) => this.translations.text(key);
    return this.confirm.ask({
      title: text('ORDERS_PAVO.KAMPO.TITLE'),
      text: text('ORDERS_PAVO.KAMPO.CLEAR_CONFIRM_TEXT'),
      confirm: text('ORDERS_V2.DISCOUNT.REMOVE'),
      danger: true,
    });
  }

  private track(action: string, desk: Desk, intent?: DiscountIntent): void {
    const isPercent = intent?.type === 'percentage';
    const discount = intent && {
      type: isPercent ? 'percent' : 'amount',
      user: { name: this.staff() },
      amount: isPercent ? intent.value : intent.amount,
      why: intent.reason ?? undefined,
      yuzde: isPercent ? intent.value : undefined,
    };
    this.events.track(action, {
      deskId: desk._id,
      ...this.events.resolveAdisyonNumbers(desk),
      data: { desk_id: desk._id, desk_name: desk.name, desk, discount },
    });
  }
}

function enter<T>(into: WritableSignal<Entered<T> | null>, value: T): Entered<T> {
  const entered = { value, until: signal(Infinity) };
  into.set(entered);
  return entered;
}
