import { Injectable, inject } from '@angular/core';
import { Translations } from '../languages/translations';
import { isPublicScreen, openedAt } from '../session/public-screens';
import { Toasts } from '../toasts/toasts';
import { PrimarySocketService } from './primary-socket.service';

const MAX_RETRIES = 5;
const RETRY_INTERVAL_MS = 5000;
const NOTICE = 'socket-connection';

/** Starts a connection that keeps failing afresh a few times, and then tells the person. */
@Injectable({ providedIn: 'root' })
export class ConnectionRestarts {
  private readonly socket = inject(PrimarySocketService);
  private readonly translations = inject(Translations);
  private readonly toasts = inject(Toasts);
  /** Restarts since the last successful connection. */
  private retryCount = 0;
  private timer?: ReturnType<typeof setTimeout>;

  watch(): void {
    this.socket.fromEvent('connect_error').subscribe((error) => this.failed(error));
    this.socket.fromEvent('connect').subscribe(() => {
      this.cancel();
      if (this.retryCount >= MAX_RETRIES) this.toasts.dismiss(NOTICE);
      this.retryCount = 0;
    });
  }

  cancel(): void {
    clearTimeout(this.timer);
  }

  private failed(error: unknown): void {
    console.error('[ KAVRO SOCKET ] connect_error:', error);
    if (this.retryCount >= MAX_RETRIES) return this.tellPerson();
    this.retryCount++;
    console.info(`[ KAVRO SOCKET ] next attempt in 5 seconds (${this.retryCount}/${MAX_RETRIES})`);
    this.cancel();
    this.timer = setTimeout(() => {
      this.socket.disconnect();
      this.socket.connect();
    }, RETRY_INTERVAL_MS);
  }

  /**
   * The client goes on trying, and every further failure renews this one toast. It asks nobody to reload the page: without
   * a connection there would be no till left.
   */
  private tellPerson(): void {
    console.error('[ KAVRO SOCKET ] maximum number of restarts reached');
    // The pickup board says it in its own way.
    if (isPublicScreen(openedAt())) return;
    const key = 'ERRORS.NETWORK';
    // Without a server there may be no dictionary either.
    const text = this.translations.has(key) ? this.translations.text(key) : 'Sunucu bağlantısı kurulamadı.';
    this.toasts.error(text, { id: NOTICE });
  }
}
