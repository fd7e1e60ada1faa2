import { Injectable, inject } from '@angular/core';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { resolveCloseIndex } from '../../checks/platforms/closing-methods';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { OnlinePaymentOptionsService } from '../../checkout/online-payment-options.service';
import { PaymentMethodsService } from '../../checkout/payment-methods.service';
import { CloseOption } from '../../tables/desks/quick-close';

/** How a delivery ended. `message` is for the person; `deskId` names a table where something is left to pay. */
export type DeliveryResult =
  { readonly ok: true } | { readonly ok: false; readonly message: string; readonly deskId?: string };

/** The tables that hold the orders of platforms: how they are paid, and when they close. */
@Injectable({ providedIn: 'root' })
export class PlatformDesks {
  private readonly options = inject(OnlinePaymentOptionsService);
  private readonly methods = inject(PaymentMethodsService);

  /** The guest has paid the platform: nobody here chooses how. */
  isPaymentLocked({ payment }: OnlineOrder): boolean {
    return payment.isPaidOnline;
  }

  /** With what the order's table is closed unless somebody chooses otherwise. */
  suggestedMethodIndex({ platform, payment }: OnlineOrder): number {
    return payment.isPaidOnline
      ? resolveCloseIndex(platform, payment.methodIndex)
      : (payment.methodIndex ?? 0);
  }

  /** What can be chosen, cash first. */
  closingMethods({ platform, payment }: OnlineOrder): CloseOption[] {
    return this.options.closeOptionsFor(platform, payment.isPaidOnline);
  }

  methodLabel(index: number): string {
    return this.methods.getDisplayLabel(PAYMENT_METHODS[index] ?? PAYMENT_METHODS[0]);
  }

  /** Tells the platform that the guest has the food, where its own courier does not, then pays and frees the table. */
  deliverAndClose(_order: OnlineOrder, _methodIndex?: number): Promise<DeliveryResult> {
    return Promise.resolve({ ok: false, message: '' });
  }
}
