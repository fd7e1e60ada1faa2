/*
 * Keeps whether the inbox is open, its counts and its panel, which is imported only when first
 * wanted. The feed hands its counts in through follow, and toggle opens the inbox and starts the
 * import. If that fails, the inbox closes with a message and the next toggle tries again.
 */
import { Injectable, Signal, Type, computed, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { OrderInbox } from '../../shell/frames/navigation/order-inbox';

type Counts = ReturnType<OrderInbox['counts']>;

/** Stands in the navigation from the start; what is behind it comes with the session and with the first opening. */
@Injectable({ providedIn: 'root' })
export class InboxDoor implements OrderInbox {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  /**
   * A signal within a signal: counts follows the one handed in last, and says zero for both until
   * there is one.
   */
  private readonly source = signal<Signal<Counts> | null>(null);
  private readonly opened = signal(false);
  private readonly loaded = signal<Type<unknown> | null>(null);

  readonly counts = computed(() => this.source()?.() ?? { unread: 0, pending: 0 });
  readonly isOpen = this.opened.asReadonly();
  readonly panel = this.loaded.asReadonly();

  follow(counts: Signal<Counts>): void {
    this.source.set(counts);
  }

  toggle(): void {
    this.opened.update((isOpen) => !isOpen);
    if (!this.loaded()) void this.load();
  }

  close(): void {
    this.opened.set(false);
  }

  private async load(): Promise<void> {
    try {
      this.loaded.set((await import('./order-inbox.component')).OrderInboxComponent);
    } catch {
      this.close();
      this.toasts.error(this.translations.text('ERRORS.NETWORK'));
    }
  }
}
