import { Injectable, inject } from '@angular/core';
import { firstValueFrom, from, timeout } from 'rxjs';
import { recordOf, textOf } from '../records/server-record';
import { DirectHttpClient } from '../requests/direct-http-client';
import { environment } from '../requests/environment';
import { NoAnswer, Refusal, SessionOver, answerTo, failureOf } from '../requests/server-failures';
import { httpStatus, saysSessionOver, sessionEndReason } from '../requests/session-verdict';
import { oneWindowAtATime } from './one-window-at-a-time';
import { isTimeKnown } from './server-clock';
import { TokenStorageService } from './token-storage.service';

/** Every request of every window may be waiting. */
const TIME_LIMIT = 10_000;
/** To find out whether a token still works. */
const TRIAL_LIMIT = 5_000;
/** A window that hangs in the middle of its turn keeps the others waiting for good. */
const TURN_LIMIT = 2 * TIME_LIMIT;
/** Refusals that lie further apart have nothing to do with each other. Hidden windows ask once a minute only. */
const NEXT_REFUSAL = 150_000;

/** Renews the access token, once for everybody who asks meanwhile. */
@Injectable({ providedIn: 'root' })
export class AuthRefreshService {
  private readonly http = inject(DirectHttpClient);
  private readonly store = inject(TokenStorageService);
  private inFlight?: Promise<string>;
  private refused?: { session: number; first: number; last: number };
  /** The server takes it no more, or there is none (null), though the session goes on. */
  private spent?: string | null;

  /**
   * For how many milliseconds the server has refused every renewal without saying that the session is over, as one that
   * restarts does; null when it has not.
   */
  get refusedFor(): number | null {
    return this.refused?.session === this.store.session ? this.refused.last - this.refused.first : null;
  }

  /** Whoever only wants a new token before the old one has run out asks in vain. */
  get isSpent(): boolean {
    return this.spent !== undefined && this.spent === this.store.getRefreshToken();
  }

  /** Ends when it is known what time it is on the server, which a new token tells. Fails as `refreshAccessToken`. */
  async learnTime(): Promise<void> {
    if (!isTimeKnown()) await this.refreshAccessToken();
  }

  /** Gives a new access token in place of the one that was refused. Fails as `SessionOver` or as `NoAnswer`. */
  refreshAccessToken(refused = this.store.getAccessToken()): Promise<string> {
    const session = this.store.session;
    // The server takes each refresh token once, and the windows of one browser hold the same one.
    const turn = () => oneWindowAtATime('token-renewal', () => this.renew(refused, session));
    this.inFlight ??= withinTurn(turn()).finally(() => (this.inFlight = undefined));
    return this.inFlight;
  }

  private async renew(refused: string | null, session: number): Promise<string> {
    const current = this.store.getAccessToken();
    if (current && current !== refused) return current;
    const refreshToken = this.store.getRefreshToken();
    const tokens = await this.askTwice(refreshToken).catch(async (refusal: unknown) => {
      const failure = await this.weigh(refusal, current, refreshToken);
      throw this.store.isOver(session) ? new SessionOver() : failure;
    });
    if (this.store.isOver(session)) throw new SessionOver();
    this.refused = undefined;
    this.store.keepTokens(tokens);
    return tokens.access_token;
  }

  private async askTwice(refreshToken: string | null) {
    if (!refreshToken) throw new SessionOver({ message: 'missing_refresh_token' });
    const until = performance.now() + TIME_LIMIT;
    return this.ask(refreshToken, TIME_LIMIT).catch((failure: unknown) => {
      // The answer may have got lost on its way: for a moment the server still takes the used token.
      if (!(failure instanceof NoAnswer && failure.connectionBroke)) throw failure;
      return this.ask(refreshToken, until - performance.now());
    });
  }

  /** A renewal that is refused ends no session whose access token still works: nobody is signed out in mid-service for it. */
  private async weigh(failure: unknown, token: string | null, refreshToken: string | null): Promise<unknown> {
    const isOver = failure instanceof SessionOver;
    if (!isOver && !(failure instanceof NoAnswer && failure.wasRefused)) return failure;
    const found = token ? await this.tryOut(token) : 'over';
    if (!isOver) {
      if (found !== 'works') this.noteRefusal();
      return failure;
    }
    if (found === 'works') this.spent = refreshToken;
    return found === 'over' ? failure : new NoAnswer({}, failure);
  }

  private async tryOut(token: string): Promise<'works' | 'over' | 'unknown'> {
    try {
      const headers = { Authorization: `Bearer ${token}` };
      await answerTo(this.http.get(environment.me_url, { headers }), TRIAL_LIMIT);
      return 'works';
    } catch (failure) {
      return httpStatus(failure) === 401 || saysSessionOver(failure) ? 'over' : 'unknown';
    }
  }

  private async ask(refreshToken: string, waitMs: number) {
    const headers = { Authorization: `Bearer ${refreshToken}` };
    try {
      const { data } = await answerTo(this.http.post(environment.refresh_token_url, {}, { headers }), waitMs);
      const access_token = textOf(recordOf(data)?.['access_token']);
      if (!access_token) throw new Refusal({ message: 'The renewal brought no token' });
      return { access_token, refresh_token: textOf(recordOf(data)?.['refresh_token']) };
    } catch (failure) {
      if (saysSessionOver(failure)) throw new SessionOver({ message: sessionEndReason(failure) }, failure);
      if (failure instanceof NoAnswer) throw failure;
      throw new NoAnswer({}, failure);
    }
  }

  private noteRefusal(): void {
    const [now, before] = [performance.now(), this.refused];
    const { session } = this.store;
    const goesOn = before?.session === session && now - before.last < NEXT_REFUSAL;
    this.refused = { session, first: goesOn ? before.first : now, last: now };
  }
}

const withinTurn = (renewal: Promise<string>): Promise<string> =>
  firstValueFrom(from(renewal).pipe(timeout(TURN_LIMIT))).catch((error: unknown) => {
    throw failureOf(error);
  });
