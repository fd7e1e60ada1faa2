import { Signal, WritableSignal } from '@angular/core';
import { PaymentMethod } from '../../checks/payment-methods';
import { KeypadKey } from '../../shell/keypad/keypad-text';
import { MethodTile } from './method-tiles';
import { Share } from './shares';

/** What any window needs in which amounts are typed and methods chosen until nothing is left to pay. */
export abstract class AmountDraft {
  abstract readonly methods: Signal<readonly PaymentMethod[]>;
  abstract readonly method: WritableSignal<PaymentMethod | null>;
  /** The tile whose methods are shown one by one. */
  abstract readonly tile: Signal<MethodTile | null>;
  abstract readonly amountText: WritableSignal<string>;
  /** All that typing changes. */
  abstract readonly typed: readonly WritableSignal<unknown>[];
  /** What the next payment takes. */
  abstract readonly amount: Signal<number>;
  abstract readonly shares: Signal<readonly Share[]>;
  abstract readonly left: Signal<number>;
  /** By how much the shares are more than what is owed: somebody else has paid a part of it since. */
  abstract readonly surplus: Signal<number>;
  /** Each share is one guest's. */
  abstract readonly isByPerson: Signal<boolean>;

  abstract typeAmount(key: KeypadKey): void;
  abstract enterAmount(amount: number): void;
  abstract pickTile(tile: MethodTile): void;
  abstract pickMethod(method: PaymentMethod): void;
  abstract removeShare(at: number): void;

  /** Why a tile cannot be chosen: a key; '' for one that can. */
  refusalOf(_: MethodTile): string {
    return '';
  }
}
