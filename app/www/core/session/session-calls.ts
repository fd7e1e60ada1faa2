import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';
import { DirectHttpClient } from '../requests/direct-http-client';
import { environment } from '../requests/environment';
import { ApiResponse, SessionUser } from './session-records';
import { TokenStorageService } from './token-storage.service';

/** How long anyone waits to hear who is signed in, or that nobody is any more. */
export const SESSION_TIME_LIMIT = 5_000;

/** What a running session asks the server about itself. */
@Injectable({ providedIn: 'root' })
export class SessionCalls {
  private readonly http = inject(HttpClient);
  private readonly direct = inject(DirectHttpClient);
  private readonly store = inject(TokenStorageService);

  async readAccount({ silent = false } = {}): Promise<SessionUser> {
    if (!this.store.getAccessToken()) throw new Error('No token');
    const { session } = this.store;
    const headers = { 'X-Skip-Loading': 'true', ...(silent && { 'X-Skip-Error-Toast': 'true' }) };
    const call = this.http.get<ApiResponse<SessionUser>>(environment.me_url, { headers });
    const answer = await firstValueFrom(call.pipe(timeout(SESSION_TIME_LIMIT)));
    if (this.store.isOver(session)) throw new Error('The session ended while the account was read');
    if (!answer?.status || !answer.data) throw new Error('Failed to fetch current user');
    if (answer.data.token_refreshed) this.store.keepTokens(answer.data);
    return answer.data;
  }

  /** The session ends on this device whatever becomes of this. */
  async signOut(): Promise<void> {
    const access_token = this.store.getAccessToken();
    const refresh_token = this.store.getRefreshToken();
    if (!refresh_token) return;
    const headers = {
      Authorization: `Bearer ${refresh_token}`,
      ...(access_token && { 'X-Access-Token': access_token }),
    };
    try {
      const call = this.direct.post(environment.logout_url, { access_token, refresh_token }, { headers });
      await firstValueFrom(call.pipe(timeout(SESSION_TIME_LIMIT)));
    } catch (error) {
      console.warn('Backend logout request failed, falling back to local logout.', error);
    }
  }
}
