/*
 * Holds the state of one account in a signal that starts as null, and derives the public values
 * from it. Creating an instance needs an injection context and starts a status request at once.
 * Signing in and out post to the server first and change the state after it has agreed, both
 * inside working(), which keeps the busy flag and the error text. A state that is already there
 * wins over a status answer that comes later. Settings from the server are patched into the local
 * copy, which load() falls back on when the status request fails.
 */
import { computed, inject, signal } from '@angular/core';
import { Translations } from '../../../core/languages/translations';
import { recordOf, textOf } from '../../../core/records/server-record';
import { askAgain } from '../../../core/requests/retries';
import { environment } from '../../../core/requests/environment';
import { LONG_WAIT_MS, ServerCalls } from '../../../core/requests/server-calls';
import { ServerAnswer } from '../../../core/requests/server-failures';
import { RestSettings } from '../../../core/session/session-records';
import { TokenStorageService } from '../../../core/session/token-storage.service';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { Toasts } from '../../../core/toasts/toasts';
import { ServiceWords } from '../service-words';

/**
 * The keys also serve as prefixes of setting names, such as reztoran_email, so renaming one
 * changes which settings are read. An empty logout address means that signing out is not offered.
 */
const SERVICES = {
  qapera: {
    login: environment.qapera_login_url,
    status: environment.qapera_auth_status_url,
    logout: '',
    texts: 'SETTINGS.QAPERA_PAGE.',
    welcome: 'QAPERA.LOGIN_SUCCESS',
  },
  reztoran: {
    login: environment.reztoran_login_url,
    status: environment.reztoran_auth_status_url,
    logout: environment.reztoran_logout_url,
    texts: 'SETTINGS.REZTORAN_PAGE.',
    welcome: 'REZTORAN.LOGIN_SUCCESS',
  },
} as const;

interface Credentials {
  readonly email: string;
  readonly password: string;
  /** Where the service asks for the place too. */
  readonly location_api?: string;
}

interface AccountState {
  readonly isSignedIn: boolean;
  /** The server could sign in again by itself. */
  readonly hasCredentials: boolean;
  readonly email: string;
}

/** The business's account at an outside service. The server signs in there, and keeps the password. */
export class ServiceAccount {
  private readonly calls = inject(ServerCalls);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly words = inject(ServiceWords);

  private readonly service;
  /**
   * Null until load() or signIn() fills it, and not null again afterwards. A failed status request
   * fills it too, from what is stored here, so isKnown does not wait forever for a server that is
   * out of reach.
   */
  private readonly state = signal<AccountState | null>(null);
  /** False until the server has answered. */
  readonly isKnown = computed(() => this.state() !== null);
  readonly isSignedIn = computed(() => this.state()?.isSignedIn ?? false);
  readonly hasCredentials = computed(() => this.state()?.hasCredentials ?? false);
  readonly email = computed(() => this.state()?.email ?? '');
  readonly isBusy = signal(false);
  /** What went wrong last. */
  readonly error = signal('');

  constructor(readonly name: keyof typeof SERVICES) {
    this.service = SERVICES[name];
    // Not awaited, as a constructor cannot wait; isKnown tells when the state is there.
    void this.load();
  }

  get texts(): string {
    return this.service.texts;
  }

  get canSignOut(): boolean {
    return !!this.service.logout;
  }

  /**
   * Resolves to whether it worked; when it did not, the reason is in the error signal and the
   * state stays as it was.
   */
  async signIn(credentials: Credentials): Promise<boolean> {
    const options = { ownToast: true, waitMs: LONG_WAIT_MS };
    const readSettings = (data: unknown) => recordOf(recordOf(data)?.['settings']);
    return this.working('ERR_LOGIN_FAILED', async () => {
      const saved = await askAgain(() =>
        this.calls.post(this.service.login, credentials, readSettings, options),
      );
      const emailKey = `${this.name}_email`;
      // The address that the server has saved goes first; the typed one stands in when the answer
      // holds none.
      const email = textOf(saved?.[emailKey]) || credentials.email;
      this.state.set({ isSignedIn: true, hasCredentials: true, email });
      const { location_api } = credentials;
      const place = location_api && { [`${this.name}_location_id`]: location_api };
      // Later entries win: a place in the server's answer replaces the typed one, and the e-mail
      // comes last so that it is there even if the answer had no settings. Without a place, the
      // first spread adds nothing.
      this.settings.patchLocalRestSettings({ ...place, ...saved, [emailKey]: email });
      this.toasts.success(this.translations.text(this.service.welcome));
    });
  }

  async signOut(): Promise<void> {
    // The result is dropped here, so a caller learns of a failure from the error signal.
    await this.working('ERR_DISCONNECT_FAILED', async () => {
      await askAgain(() => this.calls.post(this.service.logout, {}, () => undefined, { ownToast: true }));
      // The e-mail and hasCredentials survive, so the account goes from signed in to merely saved.
      // A state that is still null stays null.
      this.state.update((state) => state && { ...state, isSignedIn: false });
      this.toasts.success(this.translations.text('REZTORAN.LOGOUT_SUCCESS'));
    });
  }

  private async load(): Promise<void> {
    // Kept for a comparison by identity once the answer is in: if getRest() then returns another
    // object, the settings in the answer are dropped instead of being laid over newer ones.
    const rest = this.storage.getRest();
    const stored = rest?.settings ?? {};
    const email = textOf(stored[`${this.name}_email`]);
    // Whoever has signed in before the answer came is signed in.
    const learn = (state: AccountState) => this.state.update((now) => now ?? state);
    try {
      // The settings are split off because they belong in the local copy and not in the account's
      // state.
      const { settings, ...status } = await this.calls.get(this.service.status, {}, readStatus);
      learn({ ...status, email: status.email || email });
      // What was changed meanwhile is newer.
      if (settings && this.storage.getRest() === rest) this.settings.patchLocalRestSettings(settings);
    } catch {
      // Both the e-mail and the password must be stored for this to be true. Without an answer the
      // account never counts as signed in, unless a sign-in has filled the state meanwhile.
      const hasCredentials = !!email && !!stored[`${this.name}_password`];
      learn({ isSignedIn: false, hasCredentials, email });
    }
  }

  /**
   * Wraps a request for signIn() and signOut(). The old error goes before the work starts, and the
   * busy flag falls in the finally block, so a failure cannot leave it up. The second half of the
   * text key comes from the caller: ERR_LOGIN_FAILED becomes
   * SETTINGS.REZTORAN_PAGE.ERR_LOGIN_FAILED.
   */
  private async working(failed: string, work: () => Promise<void>): Promise<boolean> {
    this.error.set('');
    this.isBusy.set(true);
    try {
      await work();
      return true;
    } catch (error) {
      this.error.set(this.words.whyNot(error, this.service.texts + failed));
      return false;
    } finally {
      this.isBusy.set(false);
    }
  }
}

/** Some servers put it beside the envelope. */
function readStatus(
  data: unknown,
  { whole }: ServerAnswer,
): AccountState & { settings: RestSettings | null } {
  // The whole answer is read when the data part is no record. Missing flags become false.
  const status = recordOf(data) ?? whole;
  return {
    isSignedIn: !!status['is_authenticated'],
    hasCredentials: !!status['has_credentials'],
    email: textOf(status['email']),
    settings: recordOf(status['settings']),
  };
}
