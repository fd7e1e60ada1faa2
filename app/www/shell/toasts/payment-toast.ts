import { Signal, signal } from '@angular/core';
import { toast } from 'ngx-sonner';
import { UNTIL_DISMISSED, dismissToast } from '../../core/toasts/lasting-toasts';
import { PaymentToastComponent } from './payment-toast.component';

export interface PaymentToastModel {
  /** A card terminal, a QR code, a guest who calls the waiter, a guest who asks for the bill, a receipt. */
  kind: 'pos' | 'qr' | 'waiter' | 'bill' | 'paid';
  state: 'waiting' | 'checking' | 'lost' | 'done' | 'failed';
  title: string;
  /** A remark, shown in quotation marks. */
  note?: string;
  /** Formatted by the caller, as all texts here. */
  amount?: string;
  /** The device, the desk or the payer. */
  detail?: string;
  /** Left of a countdown. */
  seconds?: number | null;
  action?: { label: string; run: () => void };
  /** How long a finished toast keeps its full form before it closes in on its check mark. */
  holdMs?: number;
}

export interface PaymentToastHandle {
  readonly id: string;
  readonly model: Signal<PaymentToastModel>;
  isOpen(): boolean;
  update(patch: Partial<PaymentToastModel>): void;
  /** Shows how it ended, and closes the toast after the wait. */
  finish(patch: Partial<PaymentToastModel>, waitMs?: number): void;
  close(): void;
}

const CLOSED_AFTER_MS = 4000;
const FAILED_STAYS_MS = 6000;
const DONE_STAYS_MS = 3500;

let shown = 0;

/**
 * Shows how one payment or guest request is getting on. A toast that starts out waiting stays, also when it is
 * updated to "done": `finish` or `close` ends it.
 */
export function showPaymentToast(
  model: PaymentToastModel,
  options: { id?: string; duration?: number } = {},
): PaymentToastHandle {
  const id = options.id ?? `payment-${++shown}`;
  const isPending = ['waiting', 'checking', 'lost'].includes(model.state);
  const current = signal(model);
  let open = true;
  let closing: ReturnType<typeof setTimeout> | undefined;

  const markClosed = () => (open = false);
  toast.custom(PaymentToastComponent, {
    id,
    unstyled: true,
    componentProps: { model: current, toastId: id },
    duration: options.duration ?? (isPending ? UNTIL_DISMISSED : CLOSED_AFTER_MS),
    dismissible: !isPending || options.duration !== undefined,
    // Its component draws the button; this says that there is one.
    action: model.action && { label: model.action.label, onClick: model.action.run },
    onDismiss: markClosed,
    onAutoClose: markClosed,
  });

  const close = () => {
    clearTimeout(closing);
    if (open) dismissToast(id);
    open = false;
  };
  return {
    id,
    model: current.asReadonly(),
    isOpen: () => open,
    update: (patch) => current.update((before) => ({ ...before, ...patch })),
    finish: (patch, waitMs = patch.state === 'failed' ? FAILED_STAYS_MS : DONE_STAYS_MS) => {
      current.update((before) => ({ ...before, seconds: null, action: undefined, ...patch }));
      clearTimeout(closing);
      closing = setTimeout(close, waitMs);
    },
    close,
  };
}
