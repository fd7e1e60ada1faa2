import { Injectable, computed, inject } from '@angular/core';
import { CheckTotals } from '../../basket/check-totals';
import { CARD, CASH, PAYMENT_METHODS, PaymentMethod } from '../../checks/payment-methods';
import { allowedIndexesFor, onDeliveryAllowedIndexes } from '../../checks/platforms/closing-methods';
import { isDeskPaidOnline } from '../../checks/platforms/desk-order-money';
import { deskOnlinePlatform } from '../../checks/platforms/platform-desk';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { Translations } from '../../core/languages/translations';
import { askAgain } from '../../core/requests/retries';
import { environment } from '../../core/requests/environment';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { ServerCalls } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { TableService } from '../../tables/desks/table.service';

/** What the business takes for money. */
@Injectable({ providedIn: 'root' })
export class PaymentMethodsService {
  private readonly calls = inject(ServerCalls);
  private readonly channel = inject(GlobalSocketHandler);
  private readonly failures = inject(FailureToasts);
  private readonly settings = inject(RestSettingsService);
  private readonly translations = inject(Translations);
  private readonly tables = inject(TableService);
  private readonly totals = inject(CheckTotals);

  /** With what the open desk can be paid, in the order in which it is offered. */
  readonly enabledPaymentMethods = computed(() => {
    const desk = this.tables.selectedTable();
    const platform = desk && deskOnlinePlatform(desk);
    if (!platform) return PAYMENT_METHODS.filter((one) => this.isEnabled(one) && this.isOffered(one));
    // What was added here is paid here, also when the guest has paid the platform for the rest.
    const isPaidThere = isDeskPaidOnline(desk) && !this.totals.platformPaidPart();
    const allowed = isPaidThere ? allowedIndexesFor(platform) : onDeliveryAllowedIndexes();
    return PAYMENT_METHODS.filter((one) => allowed.has(one.index) && this.isEnabled(one));
  });

  /** What the business has chosen for one tap. */
  readonly quickMethods = computed(() => {
    const keys = [this.settings.getPrimaryPaymentSlot(), this.settings.getSecondaryPaymentSlot()];
    const methods = keys.map((key, i) => PAYMENT_METHODS.find((one) => one.key === key) ?? [CASH, CARD][i]);
    return [...new Set(methods)].filter((method) => this.isEnabled(method));
  });

  /** The business takes it, or has never said that it does not. */
  isEnabled({ key }: PaymentMethod): boolean {
    return this.settings.readBooleanSetting(key, true);
  }

  /** Nobody pays for a lipstick with a meal card. */
  isOffered({ group }: PaymentMethod): boolean {
    return group !== 'meal' || !this.settings.isCosmetics();
  }

  getDisplayLabel({ name, label }: PaymentMethod): string {
    return name ? this.translations.text(name) : label;
  }

  /** Switches methods on and off, by their keys. The business's record on this till is the caller's to change. */
  async updateMethod(method: Readonly<Record<string, boolean>>): Promise<void> {
    const body = { rest_id: this.calls.restId(), method };
    try {
      await askAgain(() =>
        this.calls.post(environment.update_payment_method, body, () => undefined, { ownToast: true }),
      );
    } catch (error) {
      this.failures.explain('SETTINGS.PAYMENT.SAVE_FAILED', error);
      throw error;
    }
    this.channel.notifyRestSettingsUpdated();
  }
}
