import { Injectable, inject, signal } from '@angular/core';
import { TextParams, Translations } from '../core/languages/translations';
import { TokenStorageService } from '../core/session/token-storage.service';
import { ToastOptions, Toasts } from '../core/toasts/toasts';

type Kind = 'success' | 'error' | 'warning' | 'info';

/**
 * The order screen's own messages, by key or in the server's words. While a manager is being asked nothing else may talk
 * to the person, except about what did not reach the kitchen.
 */
@Injectable({ providedIn: 'root' })
export class OrderToasts {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly storage = inject(TokenStorageService);

  readonly quiet = signal(false);

  readonly always = this.speaker(() => true);
  private readonly polite = this.speaker(() => !this.quiet());

  readonly success = this.polite.success;
  readonly error = this.polite.error;
  readonly warning = this.polite.warning;
  readonly info = this.polite.info;

  dismiss(id: string): void {
    this.toasts.dismiss(id);
  }

  private speaker(mayTalk: () => boolean) {
    const say = (kind: Kind) => (text: string, params?: TextParams, options?: ToastOptions) => {
      const words = this.translations.text(text, params);
      // The same words once more take the place of those before.
      if (mayTalk()) this.toasts[kind](words, { id: words, ...this.behindPin(options) });
      else if (kind === 'error' || kind === 'warning') console.warn('Not shown:', words);
    };
    return { success: say('success'), error: say('error'), warning: say('warning'), info: say('info') };
  }

  /** What has a button stays until somebody has dealt with it, also on a till that was locked meanwhile. */
  private behindPin(options?: ToastOptions): ToastOptions | undefined {
    const action = options?.action;
    if (!action) return options;
    const onClick = (tap?: Event) => {
      if (this.storage.getPersonnel()) return action.onClick();
      tap?.preventDefault();
      this.always.info('AUTH.PIN_EMPTY');
    };
    return { ...options, action: { ...action, onClick } };
  }
}
