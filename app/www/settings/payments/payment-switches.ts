import { Injectable, inject, signal } from '@angular/core';
import { PAYMENT_METHODS, PaymentMethod } from '../../checks/payment-methods';
import { PaymentMethodsService } from '../../checkout/methods/payment-methods.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';

export type Slot = 'primary_payment_slot' | 'secondary_payment_slot';

/** Changes what the business takes for money. What is on its way to the server shows as it was until it has arrived. */
@Injectable()
export class PaymentSwitches {
  private readonly methods = inject(PaymentMethodsService);
  private readonly settings = inject(RestSettingsService);

  private readonly running = signal<ReadonlySet<string>>(new Set());

  /** Those that the business can have at all. */
  readonly listed = PAYMENT_METHODS.filter((method) => this.methods.isOffered(method));

  /** A method, or a slot, that is being saved. */
  isSaving(key: string): boolean {
    return this.running().has(key);
  }

  isOn(method: PaymentMethod): boolean {
    return this.methods.isEnabled(method);
  }

  /** Switches several in one request; those that are being saved already stay out of it. */
  async switch(methods: readonly PaymentMethod[], on: boolean): Promise<void> {
    const keys = methods
      .filter((method) => this.isOn(method) !== on && !this.isSaving(method.key))
      .map(({ key }) => key);
    if (!keys.length) return;
    const patch = Object.fromEntries(keys.map((key) => [key, on]));
    await this.whileSaving(keys, async () => {
      try {
        await this.methods.updateMethod(patch);
        this.settings.patchLocalRestSettings(patch);
      } catch {
        // The person has been told, and the switches stay as they were.
      }
    });
  }

  /** Which method the order screen offers for one tap. */
  async choose(slot: Slot, { key }: PaymentMethod): Promise<void> {
    await this.whileSaving([slot], () => this.settings.changeSettings(() => ({ [slot]: key })));
  }

  private async whileSaving(keys: readonly string[], save: () => Promise<unknown>): Promise<void> {
    this.running.update((running) => new Set([...running, ...keys]));
    await save();
    this.running.update((running) => new Set([...running].filter((key) => !keys.includes(key))));
  }
}
