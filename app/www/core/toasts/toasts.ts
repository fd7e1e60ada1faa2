import { Injectable, Type } from '@angular/core';
import { toast } from 'ngx-sonner';
import { UNTIL_DISMISSED, dismissToast } from './lasting-toasts';

export interface ToastOptions {
  /** Toasts that track one thing are shown, replaced and dismissed by id. */
  id?: string;
  description?: string;
  /** Milliseconds; `Infinity` keeps the toast until it is dismissed by id. */
  duration?: number;
  /** It stays also when the business signs out. */
  isAboutPage?: boolean;
  /** A tap takes the toast away, unless it prevents that. */
  action?: { label: string; onClick: (tap?: Event) => void };
  /** Somebody has put it aside. */
  onDismiss?: () => void;
  dismissible?: boolean;
  closeButton?: boolean;
  position?: 'top-center' | 'top-left';
  /** A component without inputs, in place of the type's own icon. */
  icon?: Type<unknown>;
}

/** Short messages to the person at the till. Texts come translated. */
@Injectable({ providedIn: 'root' })
export class Toasts {
  success(text: string, options?: ToastOptions): void {
    toast.success(text, lasting(options));
  }

  error(text: string, options?: ToastOptions): void {
    toast.error(text, lasting(options));
  }

  warning(text: string, options?: ToastOptions): void {
    toast.warning(text, lasting(options));
  }

  info(text: string, options?: ToastOptions): void {
    toast.info(text, lasting(options));
  }

  dismiss(id: string): void {
    dismissToast(id);
  }
}

function lasting(options?: ToastOptions): ToastOptions | undefined {
  return options?.duration === Infinity ? { ...options, duration: UNTIL_DISMISSED } : options;
}
