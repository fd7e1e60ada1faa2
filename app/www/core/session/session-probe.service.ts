import { DestroyRef, Injectable, inject } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';
import { DirectHttpClient } from '../requests/direct-http-client';
import { environment } from '../requests/environment';
import {
  failureText,
  isAuthFailure,
  isExpiredAccessTokenError,
  saysRevoked,
} from '../requests/request-failures';
import { AuthRefreshService } from './auth-refresh.service';
import { SESSION_TIME_LIMIT } from './session-calls';
import { ApiResponse, SessionUser } from './session-records';
import { SessionTerminationService } from './session-termination.service';
import { TokenStorageService } from './token-storage.service';

const HEARTBEAT = 300_000;
const BREATHER = 60_000;
/** Timers fire a little early or late. */
const SLACK = 1_000;

/** Asks the server while somebody looks at the page whether the session still holds. */
@Injectable({ providedIn: 'root' })
export class SessionProbeService {
  private readonly http = inject(DirectHttpClient);
  private readonly store = inject(TokenStorageService);
  private readonly refresh = inject(AuthRefreshService);
  private readonly termination = inject(SessionTerminationService);

  private running?: AbortController;
  private lastProbeAt = 0;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  start(): void {
    this.stop();
    this.running = new AbortController();
    const { signal } = this.running;
    const heartbeat = setInterval(() => this.probeAfter(HEARTBEAT), HEARTBEAT);
    signal.addEventListener('abort', () => clearInterval(heartbeat));
    const comesBack = () => this.probeAfter(BREATHER);
    window.addEventListener('focus', comesBack, { signal });
    window.addEventListener('online', comesBack, { signal });
    document.addEventListener('visibilitychange', comesBack, { signal });
    this.lastProbeAt = Date.now();
  }

  stop(): void {
    this.running?.abort();
  }

  private probeAfter(pause: number): void {
    const isDue = Date.now() - this.lastProbeAt >= pause - SLACK;
    if (!isDue || document.hidden || !navigator.onLine) return;
    this.lastProbeAt = Date.now();
    void this.probe();
  }

  private async probe(): Promise<void> {
    const { session } = this.store;
    const token = this.store.getAccessToken();
    if (!token) return;
    try {
      const answer = await firstValueFrom(
        this.http
          .get<ApiResponse<SessionUser>>(environment.me_url, {
            headers: { Authorization: `Bearer ${token}`, 'X-Skip-Loading': 'true' },
          })
          .pipe(timeout(SESSION_TIME_LIMIT)),
      );
      if (this.store.isOver(session)) return;
      if (answer?.status !== true) this.end('session_probe_invalid');
      else if (answer.data?.token_refreshed) this.store.keepTokens(answer.data);
    } catch (error) {
      if (session === this.store.session) await this.judge(error, token);
    }
  }

  /** A server that cannot be reached, or fails, says nothing about the session: the next probe asks again. */
  private async judge(error: unknown, token: string): Promise<void> {
    if (isExpiredAccessTokenError(error)) {
      try {
        await this.refresh.refreshAccessToken(token);
      } catch (refusal) {
        if (isAuthFailure(refusal)) this.end(failureText(refusal));
      }
    } else if (isOver(error)) {
      this.end(failureText(error));
    }
  }

  private end(reason: string): void {
    this.termination.request({ source: 'http', reason: reason || 'session_probe_failed' });
  }
}

function isOver(error: unknown): boolean {
  const isRefused = isAuthFailure(error) && error.status !== 422;
  return isRefused || saysRevoked(error) || failureText(error).includes('session expired');
}
