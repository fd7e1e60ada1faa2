import { InjectionToken, inject } from '@angular/core';
import { Desk } from '../checks/desk';
import { AccountPayment } from './account-payment.service';
import { CampusMeals } from './campus/campus-meals.service';
import { DirectPayment } from './direct-payment.service';
import { IngenicoSale } from './ingenico/ingenico-sale.service';
import { PavoSale } from './pavo/pavo-sale.service';
import { Payment, PaymentOutcome, RestOpen } from './payment';
import { Sale } from './sale-guard.service';

/** One way in which money is taken. */
export interface PaymentRoad {
  takes(payment: Payment, desk: Desk): boolean;
  /** Ends when it is known what became of the payment; the person has been told. */
  pay(payment: Payment, sale: Sale, desk: Desk): Promise<PaymentOutcome | RestOpen>;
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
