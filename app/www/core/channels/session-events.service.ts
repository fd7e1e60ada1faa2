import { Injectable, inject } from '@angular/core';
import { recordOf, textOf } from '../records/server-record';
import { pauseFor } from '../requests/pause-for';
import { AuthService } from '../session/auth.service';
import { SessionTerminationService } from '../session/session-termination.service';
import { PrimarySocketService } from './primary-socket.service';

const RETRY_MS = 5_000;

/** What the server says about the session of this device. */
@Injectable({ providedIn: 'root' })
export class SessionEventsService {
  private readonly auth = inject(AuthService);
  private readonly termination = inject(SessionTerminationService);
  private readonly socket = inject(PrimarySocketService);

  private isOutdated = false;
  private isReading = false;

  /**
   * Another device changed the business's settings. Whoever sets up a till changes many in a row. What does not arrive is
   * asked for again, by the next connection at the latest.
   */
  async settingsUpdated(): Promise<void> {
    this.isOutdated = true;
    if (this.isReading) return;
    this.isReading = true;
    while (this.isOutdated && this.auth.isAuthenticated() && this.socket.connected()) {
      this.isOutdated = false;
      await this.auth.refreshCurrentUser().catch(() => {
        this.isOutdated = true;
        return pauseFor(RETRY_MS);
      });
    }
    this.isReading = false;
  }

  forceLogout(notice: unknown): void {
    console.warn('Force logout received from socket:', notice);
    this.endSession(notice, 'force_logout');
  }

  sessionRevoked(notice: unknown): void {
    console.warn('Session revoked received from socket:', notice);
    this.endSession(notice, 'session_revoked');
  }

  private endSession(notice: unknown, otherwise: string): void {
    const reason = textOf(recordOf(notice)?.['reason']) || otherwise;
    this.termination.request({ source: 'socket', reason });
  }
}
