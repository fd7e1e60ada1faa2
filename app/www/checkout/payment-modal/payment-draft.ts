import { Injectable, computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { CheckTotals } from '../../basket/check-totals';
import { checkIdentity } from '../../checks/check-identity';
import { DiscountIntent, isInForce } from '../../checks/discount';
import { isDivider } from '../../checks/line-flags';
import { PartialPayableUnit, selectedUnitsTotal } from '../../checks/payable-units';
import { CAMPUS_BALANCE, CASH, PaymentMethod } from '../../checks/payment-methods';
import { getOnlineOrderPaymentMethodIndex } from '../../checks/platforms/desk-order-money';
import { roundMoney } from '../../core/formats/round-money';
import { newId } from '../../core/records/new-id';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Customer } from '../../customer-book/customer';
import {
  KeypadKey,
  editKeypadText,
  formatKeypadAmount,
  parseKeypadAmount,
} from '../../shell/keypad/keypad-text';
import { TableService } from '../../tables/desks/table.service';
import { KampoBalance } from '../campus/kampo-records';
import { Payment } from '../payment';
import { isTakenElsewhere } from '../methods/card-terminals';
import { PaymentMethodsService } from '../methods/payment-methods.service';
import { PendingPayments } from '../stored-payments/pending-payments';
import { AmountDraft } from './amount-draft';
import { CollectedShares } from './collected-shares';
import { MethodTile } from './method-tiles';
import { DraftFacts, SHARED, Step, WHATS, What, isPrimaryReady, primaryKind } from './primary-button';
import { Share, idsOf, leastPeople, nextShare, paysOf, sharesTotal, splitAmong } from './shares';

/** What the open desk owes at this moment. */
interface Owing {
  owed: number;
  paidOnline: number;
  units: readonly PartialPayableUnit[];
  /** Nobody has closed the check. */
  isOpen: boolean;
}

/** So long a tap still belongs to what stood there before. */
const UNSETTLED_MS = 800;

/** A payment as it comes together in its window: what is owed, and what the person has chosen so far. */
@Injectable()
export class PaymentDraft extends AmountDraft {
  private readonly tables = inject(TableService);
  private readonly totals = inject(CheckTotals);
  private readonly checkDiscount = inject(CheckDiscount);
  private readonly basket = inject(BasketService);
  private readonly settings = inject(RestSettingsService);
  private readonly collected = inject(CollectedShares);
  private readonly pending = inject(PendingPayments);
  private readonly enabledMethods = inject(PaymentMethodsService).enabledPaymentMethods;

  readonly deskId = this.tables.selectedTable()?._id ?? '';
  readonly deskName = this.tables.selectedTable()?.name || '-';
  /** The payment is on its way. */
  readonly isPaying = signal(false);
  /** The same, also when nobody waits for its booking any more: nothing of it can be changed or given back. */
  readonly isUnderWay = computed(() => this.isPaying() || this.pending.isBeingBooked(this.deskId));

  private balance: KampoBalance | null = null;

  private readonly owing = linkedSignal<Owing | null, Owing>({
    // What changes while a payment is on its way, also to the books, is its own doing, and would ask for money anew.
    source: () => (this.isUnderWay() ? null : this.readOwing()),
    computation: (now, before) => now ?? before?.value ?? untracked(() => this.readOwing()),
  });
  readonly owed = computed(() => this.owing().owed);
  readonly paidOnline = computed(() => this.owing().paidOnline);
  readonly units = computed(() => this.owing().units);
  readonly isOpen = computed(() => this.owing().isOpen);
  /** What was owed until another till, a guest's phone or the kitchen changed it; null when nobody has. */
  readonly owedBefore = linkedSignal<number, number | null>({
    source: this.owed,
    computation: (_, before) => before?.source ?? null,
  });
  private readonly isUnsettled = signal(false);

  readonly what = signal<What>('all');
  /** A campus looks at the whole check. */
  readonly methods = computed(() =>
    this.enabledMethods().filter(({ campus }) => campus !== 'meal' || this.what() === 'all'),
  );
  private readonly path = signal<readonly Step[]>([]);
  readonly step = computed(() => this.path().at(-1) ?? 'main');
  readonly method = signal(this.likelyMethod());
  /** The tile whose methods are shown one by one. */
  readonly tile = signal<MethodTile | null>(null);

  readonly people = signal(Math.max(2, Math.round(this.tables.selectedTable()?.adisyon.kuver ?? 0)));
  readonly amountText = signal('');
  readonly typed = [this.amountText];
  readonly shares = signal<readonly Share[]>([]);
  readonly added = computed(() => sharesTotal(this.shares()));
  readonly left = computed(() => Math.max(0, roundMoney(this.owed() - this.added())));
  readonly surplus = computed(() => Math.max(0, roundMoney(this.added() - this.owed())));
  readonly isByPerson = computed(() => this.what() === 'split');
  /** Shares that were added so far stand beside the next one; the last step shows them itself. */
  readonly hasShares = computed(
    () => SHARED.includes(this.what()) && this.shares().length > 0 && this.primary() !== 'complete',
  );

  private readonly chosen = signal<ReadonlySet<string>>(new Set());
  /** Those that somebody else has paid meanwhile are gone. */
  readonly chosenUnits = computed(() =>
    this.units().filter(({ selectionKey }) => this.chosen().has(selectionKey)),
  );

  /** What was to go onto the check with the payment that was tried last. */
  private readonly forCheck = signal<DiscountIntent | null>(null);
  /**
   * On the chosen units alone, below their share in the check's discount. When those were all, the check may have it by now,
   * also where their payment has failed: it counts once.
   */
  readonly extraDiscount = linkedSignal<boolean, DiscountIntent | null>({
    source: () => {
      const intent = this.forCheck();
      return !!intent && !this.isPaying() && isInForce(intent, this.checkDiscount.state());
    },
    computation: (isOnCheck, before) => (isOnCheck ? null : (before?.value ?? null)),
  });

  readonly customer = signal<Customer | null>(null);

  /** What the next payment takes. */
  readonly amount = computed(() => {
    switch (this.what()) {
      case 'split':
        return nextShare(this.owed(), this.people(), this.shares());
      case 'amount':
        return parseKeypadAmount(this.amountText()) ?? 0;
      case 'items':
        return selectedUnitsTotal(this.units(), this.chosenKeys(), this.owed(), this.extraDiscount()) ?? 0;
      default:
        return this.owed();
    }
  });

  /**
   * Where a guest has paid a part by phone, no line says what is left, and terminals behind a cloud sell whole checks only.
   * Whoever has given money already must not pay it again with "everything", and whose money a campus has taken is not one
   * of those who split the check.
   */
  readonly whats = computed<readonly What[]>(() => {
    if (this.shares().some(({ isLocked }) => isLocked)) return ['amount'];
    if (this.shares().length) return SHARED;
    const { isPavoEnabled, allPavoTerminalsAreCloud } = this.settings;
    const hasParts = !this.paidOnline() && !(isPavoEnabled() && allPavoTerminalsAreCloud());
    return WHATS.filter((what) => what !== 'items' || hasParts || this.what() === 'items');
  });

  private readonly facts = computed<DraftFacts>(() => ({
    what: this.what(),
    step: this.step(),
    hasMethod: !!this.method(),
    owed: this.owed(),
    added: this.added(),
    amount: this.amount(),
    hasCustomer: !!this.customer(),
  }));
  readonly primary = computed(() => primaryKind(this.facts()));
  readonly isReady = computed(
    () => isPrimaryReady(this.facts()) && this.isOpen() && !this.isPaying() && !this.isUnsettled(),
  );

  /** The guest scans the business's own code, and the money is looked for in the bank's application. */
  readonly bankQrUrl = computed(() =>
    this.method()?.group === 'bank' ? this.settings.getBankQrUrl().trim() : '',
  );

  constructor() {
    super();
    this.goOn();
    effect((onCleanup) => {
      if (this.owedBefore() === null) return;
      this.isUnsettled.set(true);
      const timer = setTimeout(() => this.isUnsettled.set(false), UNSETTLED_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }

  /** A campus has paid a part of it from a balance: other payments bring the rest. */
  beginWith(balance: KampoBalance): void {
    this.balance = balance;
    this.setWhat('amount');
    const share = { method: CAMPUS_BALANCE.index, amount: balance.tutar, isLocked: true };
    this.shares.update((shares) => [share, ...shares]);
    this.enterAmount(this.left());
  }

  setWhat(what: What): void {
    if (what === this.what() && this.step() === 'main') return;
    this.what.set(what);
    this.extraDiscount.set(null);
    // Whoever has turned to the whole check begins anew with its items.
    if (what === 'all' || what === 'cari') this.chosen.set(new Set());
    this.path.set([]);
    this.amountText.set('');
    // Those who have given an amount belong to the guests who split the check from now on.
    this.people.update((people) => Math.max(people, leastPeople(this.shares())));
    const method = this.method();
    if (what === 'all' || (method && !this.methods().includes(method))) this.method.set(this.likelyMethod());
  }

  go(step: Step): void {
    this.path.update((path) => [...path, step]);
  }

  back(): void {
    this.path.update((path) => path.slice(0, -1));
  }

  pickTile(tile: MethodTile): void {
    this.tile.set(tile);
    const method = this.method();
    const isSingle = tile.methods.length === 1;
    // Under the brands of meal cards nobody expects a button that takes cash.
    if (!method || !tile.methods.includes(method)) this.method.set(isSingle ? tile.methods[0] : null);
    if (!isSingle) return this.go('brands');
    if (tile.group === 'cash' && this.what() !== 'amount') this.go('cash');
  }

  pickMethod(method: PaymentMethod): void {
    this.method.set(method);
  }

  splitAmong(people: number): void {
    this.people.set(splitAmong(people, this.shares()));
  }

  typeAmount(key: KeypadKey): void {
    this.amountText.update((text) => editKeypadText(text, key));
  }

  enterAmount(amount: number): void {
    this.amountText.set(formatKeypadAmount(roundMoney(amount)));
  }

  /** Adds the payment of one guest to those that pay the check together. */
  addShare(): void {
    const method = this.method();
    if (!method) return;
    const isAhead = method.group === 'card' && this.hasDevice();
    this.collect([...this.shares(), { id: newId(), method: method.index, amount: this.amount(), isAhead }]);
    this.amountText.set('');
    this.path.set([]);
  }

  removeShare(at: number): void {
    this.collect(this.shares().filter((_, i) => i !== at));
    this.amountText.set('');
  }

  chooseUnits(keys: readonly string[]): void {
    this.chosen.update((chosen) => new Set([...chosen, ...keys]));
  }

  dropUnits(keys: readonly string[]): void {
    this.chosen.update((chosen) => new Set([...chosen].filter((key) => !keys.includes(key))));
    if (!this.chosenUnits().length) this.extraDiscount.set(null);
  }

  /** As the person has confirmed it. */
  payment(): Payment {
    const sum = this.amount();
    const whole: Payment = {
      from: 'dialog',
      pays: { [(this.method() ?? CASH).index]: sum },
      sum,
      part: null,
      accountId: '',
    };
    switch (this.what()) {
      case 'all':
        return whole;
      case 'items':
        return this.ofItems(whole);
      case 'cari':
        return { ...whole, pays: {}, accountId: this.customer()?._id ?? '' };
      default:
        return {
          ...whole,
          pays: paysOf(this.shares()),
          paysList: this.shares().map(({ method, amount }) => [method, amount]),
          shares: idsOf(this.shares()),
          sum: this.added(),
          ...(this.balance && { balance: this.balance }),
        };
    }
  }

  /** With what guests gave here before the window had to close. */
  private goOn(): void {
    const before = this.collected.of(this.tables.selectedTable());
    if (!before) return;
    this.what.set(before.what);
    this.people.set(before.people);
    this.collect(before.shares.filter(({ isLocked }) => !isLocked));
  }

  private collect(shares: readonly Share[]): void {
    this.shares.set(shares);
    const desk = this.tables.selectedTable();
    const now = { check: checkIdentity(desk), shares, what: this.what(), people: this.people() };
    if (desk) this.collected.keep(desk, now);
  }

  /** It takes the cards of this check. */
  private hasDevice(): boolean {
    const { isPavoEnabled, isIngenicoEnabled } = this.settings;
    const desk = this.tables.selectedTable();
    return (isPavoEnabled() || isIngenicoEnabled()) && !!desk && !isTakenElsewhere(desk);
  }

  private chosenKeys(): string[] {
    return this.chosenUnits().map(({ selectionKey }) => selectionKey);
  }

  /** Whoever pays for the last ones pays the whole check. So does whoever leaves nothing to pay, since others have by phone. */
  private ofItems(whole: Payment): Payment {
    const discount = this.extraDiscount();
    const selectionKeys = this.chosenKeys();
    if (selectionKeys.length < this.units().length && whole.sum < this.owed())
      return { ...whole, part: { selectionKeys, remaining: null, discount } };
    const forCheck = discount && this.checkDiscount.withExtra(discount);
    this.forCheck.set(forCheck);
    return forCheck ? { ...whole, discount: forCheck } : whole;
  }

  private readOwing(): Owing {
    const { totals } = this;
    return {
      owed: totals.remainingTotal(),
      paidOnline: roundMoney(totals.qrOnlinePaid() + totals.platformPaidPart()),
      units: totals.payableUnits(),
      isOpen: this.basket.basketItems().some((line) => !isDivider(line)),
    };
  }

  /** What most guests pay with; the guest of a platform has told it. */
  private likelyMethod(): PaymentMethod | null {
    const desk = this.tables.selectedTable();
    const wanted = desk && getOnlineOrderPaymentMethodIndex(desk);
    return this.methods().find(({ index }) => index === wanted) ?? this.methods()[0] ?? null;
  }
}
