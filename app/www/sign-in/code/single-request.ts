import { inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';

/** One request of a form at a time. Nothing comes back when the server could not be reached; the person is told. */
export class SingleRequest {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly running = signal(false);
  readonly busy = this.running.asReadonly();

  async send<T>(request: () => Promise<T>): Promise<T | undefined> {
    if (this.running()) return undefined;
    this.running.set(true);
    try {
      return await request();
    } catch {
      this.toasts.error(this.translations.text('ERRORS.NETWORK'));
      return undefined;
    } finally {
      this.running.set(false);
    }
  }
}
