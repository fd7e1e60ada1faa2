import { Injectable, inject } from '@angular/core';
import { recordOf, recordsOf, textOf } from '../records/server-record';
import { DirectHttpClient } from '../requests/direct-http-client';
import { environment } from '../requests/environment';
import { ServerCalls, silently } from '../requests/server-calls';
import { NoAnswer, SessionOver, answerTo } from '../requests/server-failures';
import { Personnel, SessionUser } from './session-records';
import { TokenStorageService } from './token-storage.service';

/** How long anyone waits to hear who is signed in, or that nobody is any more. */
export const SESSION_TIME_LIMIT = 5_000;

/** What a running session asks the server about itself. */
@Injectable({ providedIn: 'root' })
export class SessionCalls {
  private readonly calls = inject(ServerCalls);
  private readonly direct = inject(DirectHttpClient);
  private readonly store = inject(TokenStorageService);

  /** The caller tells the person about a failure. */
  async readAccount(): Promise<SessionUser> {
    if (!this.store.getAccessToken()) throw new Error('No token');
    const { session } = this.store;
    const options = { ...silently, waitMs: SESSION_TIME_LIMIT };
    const user = await this.calls.get(environment.me_url, {}, readAccount, options);
    if (this.store.isOver(session)) throw new SessionOver();
    if (user.token_refreshed) this.store.keepTokens(user);
    return user;
  }

  /** The session ends on this device whatever becomes of this. `end` does that, and answers when the server may hear of it. */
  async signOut(end: () => Promise<void>): Promise<void> {
    const access_token = this.store.getAccessToken();
    const refresh_token = this.store.getRefreshToken();
    await end();
    if (!refresh_token) return;
    const headers = {
      Authorization: `Bearer ${refresh_token}`,
      ...(access_token && { 'X-Access-Token': access_token }),
    };
    try {
      const body = { access_token, refresh_token };
      await answerTo(this.direct.post(environment.logout_url, body, { headers }), SESSION_TIME_LIMIT);
    } catch (error) {
      console.warn('Backend logout request failed, falling back to local logout.', error);
    }
  }
}

export function readAccount(data: unknown): SessionUser {
  const account = recordOf(data) as SessionUser | null;
  if (!account) throw new NoAnswer({ reason: 'The answer holds no account' });
  const { rest } = account;
  return rest?.personels ? { ...account, rest: { ...rest, personels: readStaff(rest.personels) } } : account;
}

/** Somebody without a name still stands on the list, where the owner can mend it. */
const readStaff = (staff: unknown): Personnel[] =>
  recordsOf(staff).map((member) => ({ ...member, email: textOf(member['email']) }));
