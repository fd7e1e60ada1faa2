import { computed, signal } from '@angular/core';
import { roundMoney } from '../../core/formats/round-money';
import { formatAppNumber } from '../../core/formats/app-number';
import { typedAmount } from '../../core/formats/typed-amount';
import { withEntry } from '../../core/records/changed-copies';
import { PaysMap, sumOf } from '../../checkout/payment';

/** With what a debt is going to be paid, while somebody types it. */
export class CollectionDraft {
  /** By the index of the payment method. */
  private readonly typed = signal<ReadonlyMap<number, string>>(new Map());

  readonly pays = computed<PaysMap>(() =>
    Object.fromEntries(
      [...this.typed()].map(([method, text]) => [method, amountIn(text)]).filter(([, amount]) => amount),
    ),
  );
  private readonly entered = computed(() => roundMoney(sumOf(this.pays())));
  readonly left = computed(() => Math.max(0, roundMoney(this.total() - this.entered())));
  readonly isTooMuch = computed(() => this.entered() > this.total());
  readonly isComplete = computed(() => this.entered() > 0 && this.entered() === roundMoney(this.total()));

  constructor(private readonly total: () => number) {}

  textOf(method: number): string {
    return this.typed().get(method) ?? '';
  }

  type(method: number, text: string): void {
    this.typed.update((typed) => withEntry(typed, method, text));
  }

  /** Once nobody types there any more, the field shows what counts. */
  tidy(method: number): void {
    this.set(method, amountIn(this.textOf(method)));
  }

  /** Puts all that is left on one method. */
  fill(method: number): void {
    if (this.left()) this.set(method, roundMoney(amountIn(this.textOf(method)) + this.left()));
  }

  private set(method: number, amount: number): void {
    this.typed.update((typed) => withEntry(typed, method, amount ? formatAppNumber(amount, '1.0-2') : null));
  }
}

const amountIn = (text: string): number => roundMoney(Math.max(0, typedAmount(text) ?? 0));
