import { Injectable, inject } from '@angular/core';
import { AuthService } from '../session/auth.service';
import { SessionTerminationService } from '../session/session-termination.service';

/** What the server says about the session of this device. */
@Injectable({ providedIn: 'root' })
export class SessionEventsService {
  private readonly auth = inject(AuthService);
  private readonly termination = inject(SessionTerminationService);

  /** Another device changed the business's settings. */
  async settingsUpdated(): Promise<void> {
    try {
      await this.auth.refreshCurrentUser();
    } catch {
      // The request has told the person; the next check of the session reads the settings again.
    }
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
