import { InjectionToken, inject } from '@angular/core';
import { Desk } from '../checks/desk';
import { AccountPayment } from './by-hand/account-payment';
import { CampusMeals } from './campus/campus-meals';
import { DirectPayment } from './by-hand/direct-payment';
import { IngenicoSale } from './ingenico/ingenico-sale';
import { PavoSale } from './pavo/pavo-sale';
import { Payment, PaymentOutcome, RestOpen } from './payment';
import { SalePermit } from './sale/sale-guard';

/** One way in which money is taken. */
export interface PaymentRoad {
  takes(payment: Payment, desk: Desk): boolean;
  /**
   * Ends when it is known what became of the payment; the person has been told. Null where only the server could say that it
   * is the next road's: nothing has happened yet.
   */
  pay(payment: Payment, permit: SalePermit, desk: Desk): Promise<PaymentOutcome | RestOpen | null>;
  /** It asks people more than the payment window does, and takes its place. */
  readonly hasOwnWindow?: boolean;
}

/** The first that takes a payment pays it. */
export const PAYMENT_ROADS = new InjectionToken<readonly PaymentRoad[]>('payment roads', {
  factory: () => [
    inject(CampusMeals),
    inject(PavoSale),
    inject(IngenicoSale),
    inject(AccountPayment),
    inject(DirectPayment),
  ],
});
