import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Translations } from '../languages/translations';
import { recordOf, textOf } from '../records/server-record';
import { environment } from '../requests/environment';
import { FailureToasts } from '../requests/failure-toasts';
import { CallOptions, LONG_WAIT_MS, NoAnswer, Refusal, ServerCalls } from '../requests/server-calls';
import { SessionOver } from '../requests/server-failures';
import { Toasts } from '../toasts/toasts';
import { AuthService } from './auth.service';
import { readAccount } from './session-calls';
import { SessionUser } from './session-records';
import { TokenStorageService } from './token-storage.service';

/** The owner's address still has to be verified before the account can be used. */
export class EmailNotVerifiedError extends Error {
  constructor(readonly email: string) {
    super('EMAIL_NOT_VERIFIED');
  }
}

/** An account must not be opened twice, nor a password changed unseen, because the server was slow. */
const ownWords: CallOptions = { ownToast: true, waitMs: LONG_WAIT_MS };

/**
 * What an owner asks the server about the account, signed in or not. Signing in and registering tell the person what
 * went wrong; of everything else the screen does.
 */
@Injectable({ providedIn: 'root' })
export class AccountApiService {
  private readonly calls = inject(ServerCalls);
  private readonly auth = inject(AuthService);
  private readonly store = inject(TokenStorageService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly failures = inject(FailureToasts);
  private readonly translations = inject(Translations);

  async loginUser(credentials: { email: string; password: string }): Promise<SessionUser> {
    try {
      return await this.signInWith(environment.login_url, credentials);
    } catch (error) {
      const { email_verification_required, email } = (error instanceof Refusal && recordOf(error.data)) || {};
      if (!email_verification_required) {
        // To check what was typed helps only when the server has read it.
        if (error instanceof Refusal) this.toasts.error(this.translations.text('AUTH.LOGIN_FAILED'));
        else this.failures.tell(error);
        throw error;
      }
      const unverified = new EmailNotVerifiedError(textOf(email) || credentials.email);
      void this.router.navigate(['/login/verify'], { queryParams: { email: unverified.email } });
      throw unverified;
    }
  }

  async registerUser(form: object): Promise<void> {
    try {
      await this.calls.post(environment.register_url, form, nothing, ownWords);
    } catch (error) {
      const isCrowded = error instanceof Refusal && error.message === 'TOO_MANY_REQUESTS';
      // With the server's reason: many a stranger has an account already.
      if (error instanceof Refusal)
        this.failures.explain(isCrowded ? 'AUTH.REGISTER_TOO_MANY' : 'AUTH.REGISTER_FAILED', error);
      else this.failures.tell(error);
      throw error;
    }
  }

  /** The right code signs the owner in. */
  async verifyEmail(email: string, code: string): Promise<void> {
    await this.signInWith(environment.verify_email_url, { email, code });
  }

  resendVerificationCode(email: string): Promise<unknown> {
    return this.calls.post(environment.resend_code_url, { email }, asSent, ownWords);
  }

  forgotPassword(email: string): Promise<unknown> {
    return this.calls.post(environment.forgot_password_url, { email }, asSent, ownWords);
  }

  /** A new password signs the owner in. */
  async resetPassword(email: string, code: string, password: string): Promise<void> {
    try {
      await this.signInWith(environment.reset_password_url, { email, code, password });
    } catch (error) {
      if (!(error instanceof NoAnswer)) throw error;
      // The code counts only once: whether it has is shown by the password.
      await this.signInWith(environment.login_url, { email, password }).catch(() => {
        throw error;
      });
    }
  }

  async renewPassword(body: object): Promise<void> {
    try {
      await this.calls.post(environment.renew_password_url, body, nothing, ownWords);
    } catch (error) {
      this.failures.explain('AUTH.RENEW_FAILED', error);
      throw error;
    }
    this.toasts.success(this.translations.text('AUTH.RENEW_SUCCESS'));
  }

  async setMarketingConsent(enabled: boolean): Promise<void> {
    await this.calls.post(environment.marketing_consent_url, { enabled }, nothing, ownWords);
    this.auth.syncMarketingConsent(enabled);
  }

  /** The session goes on: whoever asks ends it once the server has agreed. */
  requestAccountDeletion(personnelName?: string): Promise<void> {
    const body = personnelName ? { personnel_name: personnelName } : {};
    return this.calls.post(environment.request_account_deletion_url, body, nothing, ownWords);
  }

  /** Keeps the new business and its tokens; the session starts with `completeLogin` of `AuthService`. */
  async createBusiness(business: object): Promise<SessionUser> {
    const { session } = this.store;
    const options = { ...ownWords, silent: true };
    const user = await this.calls.post(environment.create_rest_url, business, readAccount, options);
    // The owner has signed out meanwhile, perhaps in another window, and finds the business at the next sign-in.
    if (this.store.isOver(session)) throw new SessionOver();
    if (user.access_token) this.store.beginSession(user);
    return user;
  }

  private async signInWith(url: string, body: object): Promise<SessionUser> {
    const user = await this.calls.post(url, body, readAccount, ownWords);
    this.auth.completeLogin(user);
    return user;
  }
}

const nothing = (): void => undefined;

const asSent = (data: unknown): unknown => data;
