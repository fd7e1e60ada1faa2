/*
 * Keeps the state of splitting what an open receipt still lacks into shares. A request comes in
 * through begin, which proposes the whole remainder as the amount; picking a method and typing an
 * amount then lead to addShare. Each change of the shares recomputes what is left, and the new
 * remainder is proposed again until nothing is left. The signals are read by the windows around
 * it, and the finished shares leave as pairs of method index and amount.
 */
import { Injectable, computed, signal } from '@angular/core';
import { PaymentMethod } from '../../checks/payment-methods';
import { roundMoney } from '../../core/formats/round-money';
import {
  KeypadKey,
  editKeypadText,
  formatKeypadAmount,
  parseKeypadAmount,
} from '../../shell/keypad/keypad-text';
import { AmountDraft } from '../payment-modal/amount-draft';
import { PaysList } from '../payment';
import { MethodTile } from '../payment-modal/method-tiles';
import { Share, sharesTotal } from '../payment-modal/shares';
import { isFoodPaymentMethod } from './fiscal-errors';

/** What a device still wants for its open receipt. */
export interface ResumeRequest {
  deskName: string;
  remaining: number;
  /** What it has taken already. */
  paid: number;
  /** A receipt that meal cards began can only be paid by meal cards. */
  group: 'food' | 'other';
  methods: readonly PaymentMethod[];
  /** Why it stopped; '' for no reason. */
  message: string;
}

const nothing: ResumeRequest = {
  deskName: '',
  remaining: 0,
  paid: 0,
  group: 'other',
  methods: [],
  message: '',
};

/** How the rest of an open receipt is going to be paid. */
@Injectable()
export class ResumeDraft extends AmountDraft {
  private readonly asked = signal(nothing);
  readonly request = this.asked.asReadonly();

  readonly methods = computed(() => this.request().methods);
  readonly method = signal<PaymentMethod | null>(null);
  readonly tile = signal<MethodTile | null>(null);
  readonly amountText = signal('');
  /**
   * Text that cannot be parsed counts as 0, which canAdd refuses.
   */
  readonly amount = computed(() => parseKeypadAmount(this.amountText()) ?? 0);
  readonly shares = signal<readonly Share[]>([]);
  readonly left = computed(() => roundMoney(this.request().remaining - sharesTotal(this.shares())));
  readonly surplus = signal(0);
  readonly isByPerson = signal(false);
  /** The amount was proposed, and the first figure typed takes its place. */
  private readonly isProposed = signal(true);
  readonly typed = [this.amountText, this.isProposed];

  /**
   * The 0.004 absorbs errors of binary fractions without letting a whole cent through: with 10
   * left, 10.00 passes and 10.01 does not.
   */
  readonly canAdd = computed(
    () => !!this.method() && this.amount() > 0 && this.amount() <= this.left() + 0.004,
  );
  /**
   * At least one share is required, so a request with nothing remaining is not complete by itself.
   */
  readonly isComplete = computed(() => this.shares().length > 0 && Math.abs(this.left()) < 0.005);
  /** With what is typed now nothing is left. */
  readonly isLast = computed(
    () => this.isComplete() || (this.canAdd() && Math.abs(this.amount() - this.left()) < 0.005),
  );
  readonly pays = computed<PaysList>(() => this.shares().map(({ method, amount }) => [method, amount]));

  begin(request: ResumeRequest): void {
    this.asked.set(request);
    this.propose();
  }

  typeAmount(key: KeypadKey): void {
    // With 50.00 proposed, a 7 starts afresh from empty text, whereas back shortens the 50.00
    // itself.
    const before = this.isProposed() && key !== 'back' ? '' : this.amountText();
    this.isProposed.set(false);
    this.amountText.set(editKeypadText(before, key));
  }

  enterAmount(amount: number): void {
    // An amount set this way counts as proposed again, so the next figure replaces it. Zero or
    // less leaves the field empty.
    this.isProposed.set(true);
    this.amountText.set(amount > 0 ? formatKeypadAmount(roundMoney(amount)) : '');
  }

  pickTile(tile: MethodTile): void {
    // A tile with several methods is opened as a copy that holds just the allowed ones; pickMethod
    // closes it again.
    if (tile.methods.length === 1) this.method.set(tile.methods[0]);
    else this.tile.set({ ...tile, methods: tile.methods.filter((method) => this.isAllowed(method)) });
  }

  pickMethod(method: PaymentMethod): void {
    this.method.set(method);
    this.tile.set(null);
  }

  /**
   * One allowed method is enough to offer the tile, since pickTile narrows the rest.
   */
  override refusalOf({ methods }: MethodTile): string {
    return methods.some((method) => this.isAllowed(method)) ? '' : 'ORDERS_V2.INGENICO.RESUME_BLOCKED';
  }

  addShare(): void {
    const method = this.method();
    if (!method || !this.canAdd()) return;
    // The share must be in the list before propose runs, because propose reads left, which
    // subtracts it.
    this.shares.update((shares) => [...shares, { method: method.index, amount: this.amount() }]);
    this.method.set(null);
    this.propose();
  }

  removeShare(at: number): void {
    // Goes by position, as the same method may stand in the list twice.
    this.shares.update((shares) => shares.filter((_, i) => i !== at));
    this.propose();
  }

  private isAllowed({ index }: PaymentMethod): boolean {
    // Only a food receipt restricts anything; the other group lets every method pass.
    return this.request().group !== 'food' || isFoodPaymentMethod(index);
  }

  private propose(): void {
    this.enterAmount(this.left());
  }
}
