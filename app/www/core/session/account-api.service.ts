import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { TimeoutError, firstValueFrom, timeout } from 'rxjs';
import { Translations } from '../languages/translations';
import { environment } from '../requests/environment';
import { Toasts } from '../toasts/toasts';
import { AuthService } from './auth.service';
import { ApiResponse, SessionUser } from './session-records';
import { TokenStorageService } from './token-storage.service';

/** The owner's address still has to be verified before the account can be used. */
export class EmailNotVerifiedError extends Error {
  constructor(readonly email: string) {
    super('EMAIL_NOT_VERIFIED');
  }
}

/** After a drop-out of the network an answer may stay away for good, and some screens have no way out meanwhile. */
const TIME_LIMIT = 30_000;

/** These calls' screens say themselves what went wrong. */
const QUIET = { 'X-Skip-Error-Toast': 'true' };

/** What an owner asks the server about the account, signed in or not. */
@Injectable({ providedIn: 'root' })
export class AccountApiService {
  private readonly http = inject(HttpClient);
  private readonly auth = inject(AuthService);
  private readonly store = inject(TokenStorageService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  async loginUser(credentials: { email: string; password: string }): Promise<SessionUser> {
    try {
      const answer = await this.post<SessionUser & { email_verification_required?: boolean }>(
        environment.login_url,
        credentials,
      );
      const { data } = answer;
      if (!answer.status && data?.email_verification_required)
        throw new EmailNotVerifiedError(data.email || credentials.email);
      if (!answer.status || !data) throw new Error(answer.message);
      this.auth.completeLogin(data);
      return data;
    } catch (error) {
      if (error instanceof EmailNotVerifiedError)
        void this.router.navigate(['/login/verify'], { queryParams: { email: error.email } });
      else if (!isUnreachable(error)) this.say('error', 'AUTH.LOGIN_FAILED');
      throw error;
    }
  }

  /** Only `status` true means that the account exists now. */
  async registerUser(form: object): Promise<ApiResponse> {
    const answer = await this.post(environment.register_url, form).catch((error: unknown) => {
      if (!isUnreachable(error)) this.say('error', 'AUTH.REGISTER_FAILED');
      throw error;
    });
    const isCrowded = answer.message === 'TOO_MANY_REQUESTS';
    if (answer.status === false)
      this.say('error', isCrowded ? 'AUTH.REGISTER_TOO_MANY' : 'AUTH.REGISTER_FAILED');
    return answer;
  }

  /** The right code signs the owner in. */
  verifyEmail(email: string, code: string): Promise<ApiResponse<SessionUser>> {
    return this.signInWith(environment.verify_email_url, { email, code });
  }

  resendVerificationCode(email: string): Promise<ApiResponse> {
    return this.post(environment.resend_code_url, { email }, QUIET);
  }

  forgotPassword(email: string): Promise<ApiResponse> {
    return this.post(environment.forgot_password_url, { email }, QUIET);
  }

  /** A new password signs the owner in. */
  resetPassword(email: string, code: string, password: string): Promise<ApiResponse<SessionUser>> {
    return this.signInWith(environment.reset_password_url, { email, code, password });
  }

  async renewPassword(body: object): Promise<ApiResponse> {
    const answer = await this.post(environment.renew_password_url, body).catch((error: unknown) => {
      this.say('error', 'AUTH.RENEW_FAILED');
      throw error;
    });
    if (answer.status) this.say('success', 'AUTH.RENEW_SUCCESS');
    return answer;
  }

  async setMarketingConsent(enabled: boolean): Promise<ApiResponse> {
    const answer = await this.post(environment.marketing_consent_url, { enabled });
    if (answer.status) this.auth.syncMarketingConsent(enabled);
    return answer;
  }

  /** The session goes on: whoever asks ends it once the server has agreed. */
  requestAccountDeletion(personnelName?: string): Promise<ApiResponse> {
    const body = personnelName ? { personnel_name: personnelName } : {};
    return this.post(environment.request_account_deletion_url, body);
  }

  /** Keeps the new business and its tokens; the session starts with `completeLogin` of `AuthService`. */
  async createBusiness(business: object): Promise<ApiResponse<SessionUser>> {
    const answer = await this.post<SessionUser>(environment.create_rest_url, business, {
      ...QUIET,
      'X-Skip-Loading': 'true',
    });
    if (answer.status && answer.data?.access_token) this.store.beginSession(answer.data);
    return answer;
  }

  private async signInWith(url: string, body: object): Promise<ApiResponse<SessionUser>> {
    const answer = await this.post<SessionUser>(url, body, QUIET);
    if (answer.status && answer.data) this.auth.completeLogin(answer.data);
    return answer;
  }

  private async post<T>(
    url: string,
    body: object,
    headers: Record<string, string> = {},
  ): Promise<ApiResponse<T>> {
    const answer = this.http.post<ApiResponse<T>>(url, body, { headers });
    try {
      return await firstValueFrom(answer.pipe(timeout(TIME_LIMIT)));
    } catch (error) {
      // Of every other failure the request itself tells.
      const isUntold = error instanceof TimeoutError && !('X-Skip-Error-Toast' in headers);
      if (isUntold) this.say('error', 'ERRORS.NETWORK');
      throw error;
    }
  }

  private say(kind: 'success' | 'error', key: string): void {
    this.toasts[kind](this.translations.text(key));
  }
}

/** The person has read that the network is gone; to check the password as well would be of no help. */
const isUnreachable = (error: unknown): boolean =>
  error instanceof TimeoutError || (error instanceof HttpErrorResponse && error.status === 0);
