import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { DirectHttpClient } from '../requests/direct-http-client';
import { environment } from '../requests/environment';
import { oneWindowAtATime } from './one-window-at-a-time';
import { ApiResponse, SessionUser } from './session-records';
import { TokenStorageService } from './token-storage.service';

/** Renews the access token, once for everybody who asks meanwhile. */
@Injectable({ providedIn: 'root' })
export class AuthRefreshService {
  private readonly http = inject(DirectHttpClient);
  private readonly store = inject(TokenStorageService);
  private inFlight?: Promise<string>;

  /** Gives a new access token in place of the one that was refused. */
  refreshAccessToken(refused = this.store.getAccessToken()): Promise<string> {
    const session = this.store.session;
    // The server takes each refresh token once, and the windows of one browser hold the same one.
    this.inFlight ??= oneWindowAtATime('token-renewal', () => this.renew(refused, session)).finally(
      () => (this.inFlight = undefined),
    );
    return this.inFlight;
  }

  private async renew(refused: string | null, session: number): Promise<string> {
    const refreshToken = this.store.getRefreshToken();
    if (!refreshToken) throw new Error('No refresh token available');
    const current = this.store.getAccessToken();
    if (current && current !== refused) return current;

    const answer = await firstValueFrom(
      this.http.post<ApiResponse<SessionUser>>(
        environment.refresh_token_url,
        {},
        { headers: { Authorization: `Bearer ${refreshToken}`, 'X-Skip-Loading': 'true' } },
      ),
    );
    if (this.store.isOver(session)) throw new Error('The session ended during its renewal');
    if (answer?.status !== true || !answer.data?.access_token) throw refusal(answer?.message);
    this.store.keepTokens(answer.data);
    return answer.data.access_token;
  }
}

const refusal = (message?: string): HttpErrorResponse =>
  new HttpErrorResponse({
    status: 401,
    url: environment.refresh_token_url,
    error: { message: message || 'invalid refresh token' },
  });
