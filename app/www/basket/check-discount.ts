import { Injectable, computed, inject } from '@angular/core';
import { readAdisyon } from '../checks/adisyon';
import { Totals, UnsavedFacts, checkTotals, orderedAfterDiscount } from '../checks/check-totals';
import { Desk } from '../checks/desk';
import {
  DiscountIntent,
  DiscountState,
  Exemption,
  ExemptionType,
  KAMPO_DISCOUNT_REASON,
  NO_DISCOUNT,
  discountGivenHere,
  discountIntent,
  discountState,
  isExempt,
  isKampoDiscountReason,
  readDiscount,
  savedDiscount,
  toldFromExemption,
  underOtherExemption,
} from '../checks/discount';
import {
  DiscountContext,
  discountToLog,
  persistedDeskDiscount,
  persistedDiplomatikDiscount,
} from '../checks/discount-requests';
import { isDivider, isItemIkram, isPersistedItem } from '../checks/line-flags';
import { currentLineTotal } from '../checks/line-totals';
import { getPartialPayableUnitItems } from '../checks/payable-units';
import { EventsApiService } from '../core/events/events-api.service';
import { roundMoney } from '../core/formats/round-money';
import { Translations } from '../core/languages/translations';
import { PermissionService } from '../core/permissions/permission.service';
import { ServerRecord, recordOf, textOf } from '../core/records/server-record';
import { ApiErrorTranslatorService } from '../core/requests/api-error-translator.service';
import { Refusal, silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { ConfirmService } from '../shell/window/confirm.service';
import { TableService, ofVisit } from '../tables/desks/table.service';
import { BasketItem } from './basket-item';
import { BasketService } from './basket.service';
import { DiscountApiService, Failure } from './discount-api.service';
import { EnteredHere, Entry } from './entered-here';
import { OrderToasts } from './order-toasts';

/** What is not named stays as it is. */
interface Change {
  discount?: DiscountState;
  exemption?: Exemption | null;
}

type Saving = () => Promise<Failure | null>;

const NO_CHECK = readAdisyon(null);

/**
 * The discount and the VAT exemption of the open desk. They are those of its check, except for what was entered here and
 * is not saved yet.
 */
@Injectable({ providedIn: 'root' })
export class CheckDiscount {
  private readonly api = inject(DiscountApiService);
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly toasts = inject(OrderToasts);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly events = inject(EventsApiService);

  private readonly enteredDiscount = new EnteredHere<DiscountState>();
  private readonly enteredExemption = new EnteredHere<Exemption | null>();
  private readonly check = computed(() => this.tables.selectedTable()?.adisyon ?? NO_CHECK);

  readonly state = computed(() => this.enteredDiscount.over(savedDiscount(this.check())));
  readonly activeDiplomatikTevkifat = computed(() =>
    this.enteredExemption.over(this.check().diplomatik_discount),
  );

  private readonly exemptionType = computed(() => this.activeDiplomatikTevkifat()?.type ?? null);

  private readonly unsavedLines = computed(() =>
    this.basket.basketItems().filter((line) => line.new || line.sent_at !== undefined),
  );
  private readonly unsaved = computed<UnsavedFacts>(() => ({
    lines: this.unsavedLines(),
    discount: this.state(),
    exemption: this.exemptionType(),
  }));

  /** What the check did not have yet when the discount was given. */
  private readonly linesThen = ofVisit<readonly BasketItem[]>([]);
  /** What of it is still missing there. The new total covers it, at no more than it cost then. */
  private readonly covered = computed(() => {
    const then = new Map(this.linesThen().map((line) => [line.unique_id, line]));
    return this.unsavedLines()
      .filter(({ unique_id }) => then.has(unique_id))
      .map((line) => cheaper(then.get(line.unique_id)!, line));
  });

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
  readonly intent = computed(() => this.intentWith(this.unsavedLines()));

  /** A meal right was spent on this check: it can't be given back, and no other discount goes beside it. */
  readonly hasKampoDiscount = computed(() =>
    [this.state().reason, textOf(this.check().discount?.['why'])].some(isKampoDiscountReason),
  );

  /** Some businesses give a treat or a discount, not both. A treat that was taken back counts as well. */
  private readonly isDiscountBlockedByIkramSetting = computed(() => {
    const { items, merged_items } = this.check();
    return (
      this.settings.shouldBlockDiscountWhenAdisyonHasIkramItem() &&
      [...this.basket.basketItems(), ...items, ...merged_items].some(isItemIkram)
    );
  });

  /** Why nobody can give a discount now; '' when somebody can. */
  private readonly obstacle = computed(() => {
    if (this.isDiscountBlockedByIkramSetting()) return 'ORDERS_V2.ALERTS.DISCOUNT_BLOCKED_BY_IKRAM';
    return this.hasKampoDiscount() ? 'ORDERS_PAVO.KAMPO.BLOCKS_MANUAL_DISCOUNT' : '';
  });

  /** A person has given one here, and may take it back whatever was treated since. */
  private readonly canTakeBack = computed(() => {
    if (this.hasKampoDiscount()) return false;
    const { delivery_platform: platform } = this.check();
    if (!platform) return this.state().value > 0 || !!this.activeDiplomatikTevkifat();
    return !!this.platformDiscountScope() && discountGivenHere(this.state(), platform) > 0;
  });

  readonly canGive = computed(() => this.permissions.can('iskonto') && !this.obstacle());
  /** For whatever gives discounts and takes them back. */
  readonly canShowDiscountControls = computed(
    () => this.canGive() || (this.permissions.can('iskonto') && this.canTakeBack()),
  );

  /** Before money is taken: what the check has already need not be saved again. */
  readonly needsSaving = computed(
    () => !!this.enteredDiscount.now()?.isNew() || !!this.activeDiplomatikTevkifat(),
  );

  /** What the desk would cost with another discount and exemption. */
  totalsWith(discount: DiscountState, exemption: ExemptionType | null): Totals {
    return checkTotals(this.check(), { ...this.unsaved(), discount, exemption });
  }

  /** The check's own discount and one on what is left of it, as the one amount that both take off. */
  withExtra({ amount, reason }: DiscountIntent): DiscountIntent {
    const { discountOnCheck } = this.totals();
    const before = this.state();
    const value = roundMoney(discountOnCheck + amount);
    const given = roundMoney((before.fixedTotal ? before.given : discountOnCheck) + amount);
    const reasons = new Set([before.reason, reason ?? ''].filter(Boolean));
    return {
      category: 'normal',
      type: 'amount',
      value,
      amount: value,
      given,
      reason: [...reasons].join(' — '),
    };
  }

  /** Travels with new lines. */
  getPersistedDeskDiscountPayload(): ReturnType<typeof persistedDeskDiscount> | null {
    const intent = this.intent();
    return intent && persistedDeskDiscount(intent, this.context());
  }

  /** Travels with new lines. */
  getPersistedDiplomatikDiscountPayload(): ReturnType<typeof persistedDiplomatikDiscount> | null {
    const exemption = this.activeDiplomatikTevkifat();
    return exemption && persistedDiplomatikDiscount(exemption, this.storage.getStaffName());
  }

  /** The server reckons discounts anew for the lines that came in. What it did not take goes with the next order. */
  async persistAfterOrder(desk: Desk): Promise<boolean> {
    if (!this.intent() && !this.activeDiplomatikTevkifat()) return true;
    const failure = await this.save(desk, true);
    this.readAgain(desk);
    return !failure;
  }

  /** False when there is nothing to give or take back now; the person knows why. */
  mayChangeDiscount(): boolean {
    return this.canTakeBack() || this.mayGiveDiscount();
  }

  /** False when nothing can be taken off now; the person knows why. */
  mayGiveDiscount(wanted?: DiscountIntent): boolean {
    const exemption = this.activeDiplomatikTevkifat()?.type;
    // The discount goes, and the exemption that stands beside it stays.
    const isLess = !!exemption && wanted?.category === exemption && !wanted.value;
    const obstacle = isLess && this.canTakeBack() ? '' : this.obstacle();
    if (obstacle) this.toasts.warning(obstacle);
    return !obstacle;
  }

  /** False when it did not come into force; the person knows why. With `isAll` the check loses whatever it had besides. */
  async applyDiscountIntent(wanted: DiscountIntent, { isAll = false } = {}): Promise<boolean> {
    return this.mayGiveDiscount(wanted) && this.put(wanted, isAll);
  }

  private put(wanted: DiscountIntent, isAll = false): Promise<boolean> {
    const intent = toldFromExemption(wanted);
    const { category: type, reason, value } = intent;
    const { basketTotal: total_orj } = this.totals();
    const exemption = type !== 'normal' && { type, reason: reason ?? '', total_orj, total: 0, price: 0 };
    return this.change({
      discount: value > 0 ? discountState(intent) : NO_DISCOUNT,
      exemption: exemption || (isAll ? null : undefined),
    });
  }

  /**
   * Puts a meal right on the check of a desk, which need not be the open one: `amount` is what comes off with it, those of
   * before included. Without a `right` only the amount is known.
   */
  async spendMealRight(
    desk: Desk,
    amount: number,
    { right, reason = KAMPO_DISCOUNT_REASON }: { right?: ServerRecord; reason?: string } = {},
  ): Promise<Failure | null> {
    const intent = { category: 'normal', type: 'amount', value: amount, amount, reason } as const;
    const total = Math.max(0, roundMoney(checkTotals(desk.adisyon).basketTotal - amount));
    const context = { staff: this.storage.getStaffName(), total };
    const failure = right
      ? await this.api.applyMealRight(desk, intent, context, right)
      : await this.api.applyDiscount(desk, intent, context);
    if (!failure) this.track('desk.set_discount', desk, intent);
    return failure;
  }

  /** What a platform has given stays, and so does an exemption, unless all shall go. */
  async clearDiscount({ isAll = false } = {}): Promise<boolean> {
    if (this.hasKampoDiscount() && !(await this.isSureToLoseMealRight())) return false;
    const amount = this.platformDiscountScope()?.platform;
    if (!amount) return this.change({ discount: NO_DISCOUNT, exemption: isAll ? null : undefined });
    const { reason } = this.state();
    return this.put({ category: 'normal', type: 'amount', value: amount, amount, reason });
  }

  /** Puts the VAT back into the prices; a discount stays. */
  clearTevkifatDiplomatikDiscount(): Promise<boolean> {
    return this.change({ exemption: null });
  }

  clearAllDiscounts(): Promise<boolean> {
    return this.clearDiscount({ isAll: true });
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
    const entry = this.enteredDiscount.enter(NO_DISCOUNT);
    if (await this.api.clearDiscount(desk)) entry.drop();
    else entry.settle();
    this.readAgain(desk);
  }

  private async change({ exemption, ...change }: Change): Promise<boolean> {
    const desk = this.tables.getSelectedTable();
    if (!desk) return false;
    const discount = change.discount ?? this.discountUnder(exemption);
    const entries: Entry<unknown>[] = [];
    if (discount && (discount.value || this.state().value))
      entries.push(this.enteredDiscount.enter(discount));
    if (exemption || (exemption === null && this.activeDiplomatikTevkifat())) {
      const isHeld = !!this.enteredExemption.now()?.isNew() && !isExempt(desk.adisyon);
      const entry = this.enteredExemption.enter(exemption);
      // The server does not know of it.
      if (!exemption && isHeld) entry.settle();
      entries.push(entry);
    }
    // Somebody else may have closed the check meanwhile: its next guests get nothing off.
    if (discount?.value && !this.intent()) {
      for (const entry of entries) entry.drop();
      this.toasts.warning('ORDERS_V2.ALERTS.DISCOUNT_INVALID');
      return false;
    }
    const failure = await this.save(desk);
    if (failure) {
      for (const entry of entries) entry.drop();
      const isGiven = !!discount?.value || !!exemption;
      this.explain(
        failure,
        `ORDERS_V2.ALERTS.${isGiven ? 'DISCOUNT_APPLY_FAILED' : 'DISCOUNT_REMOVE_FAILED'}`,
      );
    }
    this.readAgain(desk);
    return !failure;
  }

  /** What the discount becomes with another exemption; undefined when it stays as it is. */
  private discountUnder(exemption: Exemption | null | undefined): DiscountState | undefined {
    if (exemption === undefined) return undefined;
    const costUnder = (type: ExemptionType | null) => this.totalsWith(NO_DISCOUNT, type).netTotal;
    const sums = { before: costUnder(this.exemptionType()), now: costUnder(exemption?.type ?? null) };
    const discount = underOtherExemption(this.state(), sums);
    return discount === this.state() ? undefined : discount;
  }

  private async save(desk: Desk, isAfterOrder = false): Promise<Failure | null> {
    // Both are reckoned before anybody is asked: the till may open another desk meanwhile.
    const saveExemption = this.exemptionSaving(desk, isAfterOrder);
    const saveDiscount = this.discountSaving(desk, isAfterOrder || !!saveExemption);
    // VAT comes back to a total that has room for it: were only the exemption gone, guests would owe too little.
    const savings = [saveExemption, saveDiscount];
    if (!this.activeDiplomatikTevkifat()) savings.reverse();
    for (const saving of savings) {
      const failure = await saving?.();
      if (failure) return failure;
    }
    return null;
  }

  private exemptionSaving(desk: Desk, isAnew: boolean): Saving | null {
    const entry = this.enteredExemption.now();
    const exemption = this.activeDiplomatikTevkifat();
    // It changes the prices of lines: a check without any gets it with the first order.
    const hasLines = this.basket.basketItems().some((line) => !line.canceled && isPersistedItem(line));
    const isDue = exemption ? hasLines && (isAnew || entry?.isNew()) : entry?.isNew();
    if (!isDue) return null;
    return async () => {
      const failure = exemption
        ? await this.api.applyTevkifatDiplomatik(desk, exemption, this.storage.getStaffName())
        : await this.api.clearTevkifatDiplomatik(desk);
      if (!failure) entry?.settle();
      return failure;
    };
  }

  private discountSaving(desk: Desk, isAnew: boolean): Saving | null {
    const entry = this.enteredDiscount.now();
    const isNew = !!entry?.isNew();
    const covered = new Set(this.covered().map(({ unique_id }) => unique_id));
    // An older discount covers what was tapped since only once that is sent.
    const lines = this.unsavedLines().filter((line) => isNew || !line.new || covered.has(line.unique_id));
    const [intent, context] = [this.intentWith(lines), this.context()];
    if (!isNew && !(intent && isAnew)) return null;
    // The server keeps the check at the total that an amount has led to.
    const discount = intent && readDiscount(persistedDeskDiscount(intent, context));
    const kept = savedDiscount({ ...this.check(), discount });
    return async () => {
      const failure = intent
        ? await this.api.applyDiscount(desk, intent, context)
        : await this.api.clearDiscount(desk);
      if (failure) return failure;
      if (isNew) this.track(intent ? 'desk.set_discount' : 'desk.remove_discount', desk, intent);
      entry?.settle(kept);
      if (isNew) this.linesThen.set(lines);
      return null;
    };
  }

  /** The discount as it would be saved with these lines, which the check does not have yet. */
  private intentWith(lines: readonly BasketItem[]): DiscountIntent | null {
    const facts = { discount: this.state(), exemption: this.exemptionType() };
    // What guests have ordered by phone since is told apart by it, until somebody has been asked.
    const ordered = orderedAfterDiscount(this.check(), { ...facts, lines: this.covered() });
    const { discountOnCheck } = checkTotals(this.check(), { ...facts, lines });
    return discountIntent(facts.discount, roundMoney(discountOnCheck - ordered));
  }

  private explain(failure: Failure, otherwise: string): void {
    const words =
      failure instanceof Refusal &&
      (this.errors.resolveKey(failure) || failure.message || (failure.isInWords && failure.reason));
    if (words) this.toasts.warning(words);
    else this.toasts.error(otherwise);
  }

  /** Nobody waits for it. The tile and the open check follow. */
  private readAgain(desk: Desk): void {
    this.tables.getTable(desk._id, silently).catch(() => undefined);
  }

  private context(): DiscountContext {
    // Whoever sends more lines has not given the discount that stands on the check.
    const giver = textOf(recordOf(this.check().discount?.['user'])?.['name']);
    return {
      staff: this.enteredDiscount.now() ? this.storage.getStaffName() : giver,
      total: this.totals().netTotal,
    };
  }

  private async isSureToLoseMealRight(): Promise<boolean> {
    const text = (key: string) => this.translations.text(key);
    const visit = this.tables.visit();
    const isSure = await this.confirm.ask({
      title: text('ORDERS_PAVO.KAMPO.TITLE'),
      text: text('ORDERS_PAVO.KAMPO.CLEAR_CONFIRM_TEXT'),
      confirm: text('ORDERS_V2.DISCOUNT.REMOVE'),
      danger: true,
    });
    return isSure && visit === this.tables.visit();
  }

  private track(action: string, desk: Desk, intent: DiscountIntent | null): void {
    const discount = intent && discountToLog(intent, this.storage.getStaffName());
    this.events.trackDesk(action, desk, { discount });
  }
}

const cheaper = (one: BasketItem, other: BasketItem): BasketItem =>
  currentLineTotal(one) < currentLineTotal(other) ? one : other;
