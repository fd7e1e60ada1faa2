import { Injectable, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { CASH, PAYMENT_METHODS, PaymentMethod } from '../../checks/payment-methods';
import {
  allowedIndexesFor,
  doorIndex,
  onDeliveryAllowedIndexes,
  resolveCloseIndex,
} from '../../checks/platforms/closing-methods';
import {
  getOnlineOrderPaymentMethodIndex,
  isDeskPaidOnline,
  isPlatformCourierDesk,
} from '../../checks/platforms/desk-order-money';
import { OnlinePlatform, deskOnlinePlatform, deskPlatformLabel } from '../../checks/platforms/platform-desk';
import { CloseOption } from '../../tables/desks/quick-close';
import { PaymentMethodsService } from './payment-methods.service';

/** How the desk of a platform's order is closed. */
export interface PlatformClosing {
  platformLabel: string;
  /** Nothing is left to take here: the guest has paid the platform, or pays its courier. */
  isPaidOnline: boolean;
  /** With what the guest has paid, or wants to. */
  primary: CloseOption;
  options: CloseOption[];
  /** Under what the platform's own part is booked. */
  platformMethod: CloseOption;
}

/** With what an order from outside can be closed. */
@Injectable({ providedIn: 'root' })
export class OnlinePaymentOptionsService {
  private readonly methods = inject(PaymentMethodsService);

  /** Null for a desk of no platform. `platformPaidPart` is above 0 when something was added here to an order paid there. */
  closingOf(desk: Desk, platformPaidPart: number): PlatformClosing | null {
    const platform = deskOnlinePlatform(desk);
    if (!platform) return null;
    const wanted = getOnlineOrderPaymentMethodIndex(desk);
    const isClosedThere = isDeskPaidOnline(desk) || isPlatformCourierDesk(desk);
    const isPaidOnline = isClosedThere && !platformPaidPart;
    const platformMethod = this.optionOf(resolveCloseIndex(platform, wanted));
    // What was added is paid in cash, unless somebody chooses otherwise.
    const atTheDoor = this.optionOf(isClosedThere ? CASH.index : doorIndex(wanted));
    return {
      platformLabel: deskPlatformLabel(platform),
      isPaidOnline,
      primary: isPaidOnline ? platformMethod : atTheDoor,
      options: this.closeOptionsFor(platform, isPaidOnline),
      platformMethod,
    };
  }

  /** Cash first, then cards. A business that has switched all of them off is offered all of them. */
  closeOptionsFor(platform: OnlinePlatform, isPaidOnline = true): CloseOption[] {
    const indexes = isPaidOnline ? allowedIndexesFor(platform) : onDeliveryAllowedIndexes();
    return this.optionsOf(PAYMENT_METHODS.filter(({ index }) => indexes.has(index)));
  }

  /** For the desks of no platform. */
  offlineCloseOptions(): CloseOption[] {
    const indexes = onDeliveryAllowedIndexes();
    return this.optionsOf(
      PAYMENT_METHODS.filter((one) => indexes.has(one.index) && this.methods.isOffered(one)),
    );
  }

  private optionsOf(allowed: readonly PaymentMethod[]): CloseOption[] {
    // A campus asks for codes, which takes the order screen.
    const payable = allowed.filter(({ campus }) => campus !== 'meal');
    const enabled = payable.filter((method) => this.methods.isEnabled(method));
    return (enabled.length ? enabled : payable).map(({ index }) => this.optionOf(index));
  }

  private optionOf(index: number): CloseOption {
    const method = PAYMENT_METHODS[index] ?? CASH;
    return { index: method.index, label: this.methods.getDisplayLabel(method) };
  }
}
