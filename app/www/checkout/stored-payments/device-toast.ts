import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { PaymentToastHandle, PaymentToastModel, showPaymentToast } from '../../shell/toasts/payment-toast';

interface Step {
  /** A countdown from here; it runs by itself and stops at nothing. */
  seconds?: number | null;
  /** A button; `label` is a key. */
  action?: { label: string; run: () => void };
}

/** How one sale on a payment device is getting on. Texts are keys, or the device's own words. */
export interface DeviceToast {
  /** Says what the device does now, in place of what was said before. */
  show(state: 'waiting' | 'checking' | 'lost', text: string, step?: Step): void;
  /** `isFoundOut`: the till had to ask for the outcome, and people may have given the payment up. */
  done(options?: { isFoundOut?: boolean }): void;
  /** `reason` is what the device says itself. */
  failed(text: string, reason?: string): void;
  close(): void;
}

const DONE_MS = 3_500;
const FOUND_OUT_MS = 6_000;
const FOUND_OUT_HOLD_MS = 4_000;
const FAILED_MS = 7_000;

/** Makes a toast for each sale: other tables may be paid meanwhile, on other devices. */
@Injectable({ providedIn: 'root' })
export class DeviceToasts {
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);

  /** `device` is its name for people. Nothing is shown yet. */
  open({ deskName, device, amount }: { deskName: string; device: string; amount: number }): DeviceToast {
    let handle: PaymentToastHandle | null = null;
    let countdown: ReturnType<typeof setInterval> | undefined;

    const model = (state: PaymentToastModel['state'], text: string): PaymentToastModel => ({
      kind: 'pos',
      state,
      title: this.translations.text(text).replace(/\s*(\.{3}|…)\s*$/, ''),
      amount: amount ? this.currency.format(amount) : undefined,
      detail: device || undefined,
      seconds: null,
      action: undefined,
    });
    const close = () => {
      clearInterval(countdown);
      handle?.close();
      handle = null;
    };
    const end = (last: PaymentToastModel, duration: number) => {
      close();
      // While a manager is being asked nothing else may talk to the person.
      if (!this.toasts.quiet()) showPaymentToast(last, { duration });
    };

    return {
      close,
      show: (state, text, { seconds = null, action } = {}) => {
        clearInterval(countdown);
        const next = {
          ...model(state, text),
          seconds,
          action: action && { label: this.translations.text(action.label), run: action.run },
        };
        if (handle?.isOpen()) handle.update(next);
        else handle = showPaymentToast(next);
        if (seconds === null) return;
        let left = seconds;
        countdown = setInterval(() => {
          handle?.update({ seconds: --left });
          if (left <= 0) clearInterval(countdown);
        }, 1_000);
      },
      done: ({ isFoundOut = false } = {}) => {
        const detail = isFoundOut
          ? this.translations.text('PAY_TOAST.COMPLETED_ON_DEVICE')
          : deskName || device || undefined;
        const last = { ...model('done', 'PAY_TOAST.RECEIVED'), detail };
        if (isFoundOut) end({ ...last, holdMs: FOUND_OUT_HOLD_MS }, FOUND_OUT_MS);
        else end(last, DONE_MS);
      },
      failed: (text, reason) => {
        console.warn('[Odeme] cihazda ödeme olmadı:', deskName, text, reason);
        const failed = model('failed', text);
        end({ ...failed, detail: reason || failed.detail }, FAILED_MS);
      },
    };
  }
}
