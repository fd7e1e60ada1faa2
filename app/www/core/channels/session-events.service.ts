import { Injectable, inject } from '@angular/core';
import { AuthService } from '../session/auth.service';
import { SessionTerminationService } from '../session/session-termination.service';

/** What the server says about the session of this device. */
@Injectable({ providedIn: 'root' })
export class SessionEventsService {
  private readonly auth = inject(AuthService);
  private readonly termination = inject(SessionTerminationService);

  private isOutdated = false;
  private isReading = false;

  /** Another device changed the business's settings. Whoever sets up a till changes many in a row. */
  async settingsUpdated(): Promise<void> {
    this.isOutdated = true;
    if (this.isReading) return;
    this.isReading = true;
    while (this.isOutdated) {
      this.isOutdated = false;
      // A failure has told the person; the next start reads the settings again.
      await this.auth.refreshCurrentUser().catch(() => undefined);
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
    const reason = (notice as { reason?: string } | null)?.reason || otherwise;
    this.termination.request({ source: 'socket', reason });
  }
}
