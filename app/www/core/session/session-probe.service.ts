import { DestroyRef, Injectable, inject } from '@angular/core';
import { DirectHttpClient } from '../requests/direct-http-client';
import { environment } from '../requests/environment';
import { SessionOver, answerTo } from '../requests/server-failures';
import { isTokenExpired, saysSessionOver, sessionEndReason } from '../requests/session-verdict';
import { AuthRefreshService } from './auth-refresh.service';
import { SESSION_TIME_LIMIT, readAccount } from './session-calls';
import { SessionTerminationService } from './session-termination.service';
import { isRunningOut } from './token-times';
import { TokenStorageService } from './token-storage.service';

const HEARTBEAT = 300_000;
const RENEWAL_LOOK = 20_000;
const BREATHER = 60_000;
/** Timers fire a little early or late. */
const SLACK = 1_000;

/** Asks the server while somebody looks at the page whether the session still holds, and renews its token in time. */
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
    const renewal = setInterval(() => this.renewInTime(), RENEWAL_LOOK);
    signal.addEventListener('abort', () => [heartbeat, renewal].forEach(clearInterval));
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
    // The clock may have been set back meanwhile.
    const isDue = Math.abs(Date.now() - this.lastProbeAt) >= pause - SLACK;
    if (!isDue || document.hidden || !navigator.onLine) return;
    this.lastProbeAt = Date.now();
    void this.probe();
  }

  /** A request that meets an expired token waits for the renewal, and is lost with it. */
  private renewInTime(): void {
    const token = this.store.getAccessToken();
    if (token && navigator.onLine && isRunningOut(token)) void this.renew(token);
  }

  /** A server that cannot be reached, or fails, says nothing about the session: the next probe asks again. */
  private async probe(): Promise<void> {
    const { session } = this.store;
    const token = this.store.getAccessToken();
    if (!token) return;
    try {
      const headers = { Authorization: `Bearer ${token}` };
      const { data } = await answerTo(this.http.get(environment.me_url, { headers }), SESSION_TIME_LIMIT);
      const user = readAccount(data);
      if (user.token_refreshed && !this.store.isOver(session)) this.store.keepTokens(user);
    } catch (error) {
      // What holds for this token says nothing about a newer one.
      if (session !== this.store.session || token !== this.store.getAccessToken()) return;
      if (isTokenExpired(error)) await this.renew(token);
      else if (saysSessionOver(error)) this.end(sessionEndReason(error));
    }
  }

  private async renew(token: string): Promise<void> {
    try {
      await this.refresh.refreshAccessToken(token);
    } catch (failure) {
      if (failure instanceof SessionOver && failure.message) this.end(failure.message);
    }
  }

  private end(reason: string): void {
    this.termination.request({ source: 'http', reason });
  }
}
