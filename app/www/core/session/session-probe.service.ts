import { DestroyRef, Injectable, inject } from '@angular/core';
import { Translations } from '../languages/translations';
import { DirectHttpClient } from '../requests/direct-http-client';
import { environment } from '../requests/environment';
import { SessionOver, answerTo } from '../requests/server-failures';
import { httpStatus, isTokenExpired, saysSessionOver, sessionEndReason } from '../requests/session-verdict';
import { Toasts } from '../toasts/toasts';
import { AuthRefreshService } from './auth-refresh.service';
import { SESSION_TIME_LIMIT, readAccount } from './session-calls';
import { Rest, SessionUser } from './session-records';
import { SessionTerminationService } from './session-termination.service';
import { isTimeKnown } from './server-clock';
import { isRunningOut } from './token-times';
import { TokenStorageService } from './token-storage.service';

/** Hears what the server says of the account. `stored` is its business as it stood here when the question left. */
type AccountKeeper = (account: SessionUser, stored: Readonly<Rest>) => void;

const HEARTBEAT = 300_000;
const RENEWAL_LOOK = 20_000;
const BREATHER = 60_000;
/** A server that restarts is back by then. */
const STUCK = 60_000;
const STUCK_NOTICE = 'session-stuck';
/** Timers fire a little early or late. */
const SLACK = 1_000;

/** Asks the server while somebody looks at the page whether the session still holds, and renews its token in time. */
@Injectable({ providedIn: 'root' })
export class SessionProbeService {
  private readonly http = inject(DirectHttpClient);
  private readonly store = inject(TokenStorageService);
  private readonly refresh = inject(AuthRefreshService);
  private readonly termination = inject(SessionTerminationService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private running?: AbortController;
  private keepAccount?: AccountKeeper;
  private lastProbeAt = 0;
  private offersSignIn = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  start(keepAccount?: AccountKeeper): void {
    this.stop();
    this.keepAccount = keepAccount;
    this.running = new AbortController();
    const { signal } = this.running;
    const heartbeat = setInterval(() => this.probeAfter(HEARTBEAT), HEARTBEAT);
    const renewal = setInterval(() => void this.renewInTime(), RENEWAL_LOOK);
    signal.addEventListener('abort', () => [heartbeat, renewal].forEach(clearInterval));
    const comesBack = () => this.probeAfter(BREATHER);
    window.addEventListener('focus', comesBack, { signal });
    window.addEventListener('online', comesBack, { signal });
    document.addEventListener('visibilitychange', comesBack, { signal });
    this.lastProbeAt = Date.now();
    void this.renewInTime();
  }

  stop(): void {
    this.running?.abort();
    this.offerSignIn(false);
  }

  private probeAfter(pause: number): void {
    // The clock may have been set back meanwhile.
    const isDue = Math.abs(Date.now() - this.lastProbeAt) >= pause - SLACK;
    if (!isDue || document.hidden || !navigator.onLine) return;
    this.lastProbeAt = Date.now();
    void this.probe();
  }

  /**
   * A request that meets an expired token waits for the renewal, and is lost with it. A new token also tells what time it is,
   * once this device's clock has jumped.
   */
  private async renewInTime(): Promise<void> {
    const token = this.store.getAccessToken();
    if (!token || !navigator.onLine) return;
    const { signal } = this.running!;
    const isWanted = (isRunningOut(token) || !isTimeKnown()) && !this.refresh.isSpent;
    if (isWanted || this.refresh.refusedFor !== null) await this.renew(token);
    if (!signal.aborted) this.offerSignIn((this.refresh.refusedFor ?? 0) >= STUCK - SLACK);
  }

  /** A till that gets no new token can do nothing any more, and only its owner knows whether to wait. */
  private offerSignIn(isStuck: boolean): void {
    if (isStuck === this.offersSignIn) return;
    this.offersSignIn = isStuck;
    if (!isStuck) return this.toasts.dismiss(STUCK_NOTICE);
    const onClick = () => this.termination.request({ source: 'manual', reason: 'renewal_refused' });
    this.toasts.warning(this.translations.text('AUTH.SESSION_STUCK'), {
      id: STUCK_NOTICE,
      duration: Infinity,
      closeButton: true,
      action: { label: this.translations.text('AUTH.SIGN_IN_AGAIN'), onClick },
    });
  }

  /** A server that cannot be reached, or fails, says nothing about the session: the next probe asks again. */
  private async probe(): Promise<void> {
    const { session } = this.store;
    const stored = this.store.getRest();
    const token = this.store.getAccessToken();
    if (!token) return;
    try {
      const headers = { Authorization: `Bearer ${token}` };
      const { data } = await answerTo(this.http.get(environment.me_url, { headers }), SESSION_TIME_LIMIT);
      const user = readAccount(data);
      if (this.store.isOver(session)) return;
      if (user.token_refreshed) this.store.keepTokens(user);
      // Who was dismissed unlocks this till no longer, also where no channel tells of it.
      if (stored && user.rest?._id === stored._id) this.keepAccount?.(user, stored);
    } catch (error) {
      // What holds for this token says nothing about a newer one.
      if (session !== this.store.session || token !== this.store.getAccessToken()) return;
      if (isTokenExpired(error)) await this.renew(token);
      else if (saysSessionOver(error)) this.end(sessionEndReason(error));
      // Without a word nobody knows what is wrong with the token. The renewal tells, or goes on asking.
      else if (httpStatus(error) === 401) await this.renew(token);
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
