import { isDevMode } from '@angular/core';
import { toast } from 'ngx-sonner';
import { ToastIconError, ToastIconInfo, ToastIconSuccess, ToastIconWarning } from './toast-icon.component';

const icons = {
  success: ToastIconSuccess,
  error: ToastIconError,
  warning: ToastIconWarning,
  info: ToastIconInfo,
};

let installed = false;

/** Gives every typed toast its animated mark, unless it brings an icon of its own. */
export function installToastIcons(): void {
  if (installed) return;
  installed = true;
  for (const type of Object.keys(icons) as (keyof typeof icons)[]) {
    const plain = toast[type];
    toast[type] = (message, options) => plain(message, { icon: icons[type], ...options });
  }
  if (isDevMode()) void offerDemo();
}

/** Lets developers try toasts from the console. */
async function offerDemo(): Promise<void> {
  const { showPaymentToast } = await import('./payment-toast');
  Object.assign(globalThis, { kavroToastDemo: { toast, showPaymentToast } });
}
