import { Injectable, Injector, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { fromEvent } from 'rxjs';
import { Translations } from '../languages/translations';
import { emptyScreen } from '../loading/missing-parts';
import { FailureToasts } from '../requests/failure-toasts';
import { pauseFor } from '../requests/pause-for';
import { saysSessionOver } from '../requests/session-verdict';
import { showToastsOf } from '../toasts/lasting-toasts';
import { Toasts } from '../toasts/toasts';
import { isPublicScreen, isShowingOnly, openedAt } from './public-screens';
import { SessionCalls } from './session-calls';
import { SessionFollowers } from './session-followers';
import { SessionProbeService } from './session-probe.service';
import { Personnel, Rest, RestSettings, SessionUser } from './session-records';
import { SessionTerminationService } from './session-termination.service';
import { pinMatches } from './stored-pins';
import { TokenStorageService } from './token-storage.service';

const LOCK_SCREEN = '/login/personel';
const SETUP = '/login/setup';
const TABLES = '/orders/table';
const RETRY_MS = 5_000;

/** Who is signed in, and the beginning and end of every session. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly store = inject(TokenStorageService);
  private readonly calls = inject(SessionCalls);
  private readonly probe = inject(SessionProbeService);
  private readonly failures = inject(FailureToasts);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly injector = inject(Injector);

  /** Whose session runs in this window; '' when none does. */
  private running = '';
  /** As the person typed it: some changes to the business are confirmed with it, and no device keeps it. */
  private readonly pin = signal<Personnel['pass']>(null);
  /** The owner's account with its business. */
  readonly currentUser = computed(() => this.store.getUser());
  /** The staff member at the till; nobody while it is locked. */
  readonly currentPersonnel = computed<Personnel | null>(() => {
    const member = this.store.getPersonnel();
    return member && { ...member, pass: this.pin() };
  });
  readonly isAuthenticated = computed(() => this.currentUser() !== null);
  readonly isPersonnelLoggedIn = computed(() => this.store.getPersonnel() !== null);

  constructor() {
    inject(SessionTerminationService)
      .termination$.pipe(takeUntilDestroyed())
      .subscribe(({ source, reason }) => {
        // One dead session is often met by several requests at once.
        if (this.isAuthenticated() || this.store.getAccessToken())
          this.finalizeLogout(reason, source !== 'manual');
      });
    // What only shows something to guests lives on the storage of the till beside it, and has no session.
    if (isShowingOnly(openedAt())) return;
    fromEvent(window, 'online')
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        if (this.isAuthenticated()) this.followers.backOnline();
      });
    fromEvent<StorageEvent>(window, 'storage')
      .pipe(takeUntilDestroyed())
      .subscribe(({ key }) => {
        if (key === 'user' || key === 'rest' || key === null) this.followOtherWindow();
      });
  }

  /** Looked up when it is needed: much of what follows the session asks here who is signed in. */
  private get followers(): SessionFollowers {
    return this.injector.get(SessionFollowers);
  }

  /** Goes on with the saved session when the pages start, also while the server is out of reach. */
  async autoLogin(): Promise<SessionUser> {
    if (!this.store.getAccessToken()) throw new Error('No token');
    const { session } = this.store;
    const known = this.savedAccount();
    if (known) this.running = ownerOf(known);
    let user: SessionUser;
    try {
      user = await this.calls.readAccount();
    } catch (error) {
      // Somebody signed out or in while the server took its time.
      if (session !== this.store.session) throw error;
      if (saysSessionOver(error)) {
        this.finalizeLogout();
        throw error;
      }
      const saved = this.savedAccount();
      if (!saved) return this.tryAgain(error);
      console.warn('Auto-login could not reach the server, continuing with the saved session.');
      user = saved;
    }
    this.applyAuthenticatedUser(user);
    return user;
  }

  /** Ends every way in which an owner signs in. */
  completeLogin(user: SessionUser): void {
    if (this.isAuthenticated()) this.followers.stop();
    this.followers.signingIn();
    this.clearCurrentPersonnel();
    this.store.beginSession(user);
    if (!this.store.isKept()) this.toasts.warning(this.translations.text('AUTH.SESSION_NOT_KEPT'));
    this.applyAuthenticatedUser(user);
  }

  /** Reads the account and its business anew; whoever works at the till stays signed in. */
  async refreshCurrentUser(): Promise<SessionUser> {
    const stored = this.store.getRest();
    const answer = await this.calls.readAccount();
    return this.keepAccount(answer, stored) ?? this.refreshCurrentUser();
  }

  /** `stored` is the business as it stood here when the question left. Null when a setting was saved since: that is newer. */
  private keepAccount(answer: SessionUser, stored: Readonly<Rest> | null): SessionUser | null {
    if (stored !== this.store.getRest()) return null;
    this.store.setUser(answer);
    // Whoever adds to a list of the business must not take one that was left out for an empty one.
    const user = { ...answer, rest: answer.rest ?? this.store.getRest() ?? undefined };
    this.accountChanged(user);
    return user;
  }

  /** The device does not wait for the server, which hears of it meanwhile. */
  async logout(callBackend = true): Promise<void> {
    const end = () => this.finalizeLogout();
    const deeds = callBackend && this.followers.signingOut();
    if (deeds) await deeds;
    await (callBackend ? this.calls.signOut(end) : end());
  }

  /** Lays a patch that the server has taken over this device's copy of the settings. */
  syncRestSettingsInCurrentUser(patch: RestSettings): void {
    const rest = this.store.getRest();
    if (!rest) return;
    this.store.setRest({ ...rest, settings: { ...rest.settings, ...patch } });
    const user = this.currentUser();
    if (user) this.followers.accountChanged(user);
  }

  syncPersonelsInCurrentUser(personels: Personnel[]): void {
    const rest = this.store.getRest();
    if (rest) this.store.setRest({ ...rest, personels });
  }

  syncMarketingConsent(marketing_consent: boolean): void {
    const user = this.currentUser();
    if (user) this.store.setUser({ ...user, marketing_consent });
  }

  unlockFor(member: Personnel, pin: string): void {
    this.store.setPersonnel(member);
    this.pin.set(pin);
    this.followers.signingIn();
    this.followers.unlocked();
    void this.router.navigateByUrl(TABLES);
  }

  /** Edited staff members go on under their new record, also under a new name. */
  refreshCurrentPersonnelIfMatch(member: Personnel | null, previousEmail?: string): void {
    const email = sameName(this.store.getPersonnel()?.email);
    if (!member || !email || email !== sameName(previousEmail ?? member.email)) return;
    this.store.setPersonnel(member);
    // A PIN that did not change may be missing from the record.
    if (member.pass) this.pin.set(member.pass);
  }

  clearCurrentPersonnel(): void {
    this.store.clearPersonnel();
    this.pin.set(null);
  }

  /** Locks the till; the owner's session goes on. Ends when the lock screen is there. */
  async logoutPersonnelToLogin(): Promise<void> {
    this.clearCurrentPersonnel();
    await this.router.navigateByUrl(LOCK_SCREEN);
  }

  /** The account is unreadable on this device; business and staff may still be there. */
  private savedAccount(): SessionUser | null {
    const rest = this.store.getRest();
    return this.currentUser() ?? (rest && { email: '', rest_id: rest._id, rest });
  }

  private async tryAgain(error: unknown): Promise<SessionUser> {
    const { session } = this.store;
    this.failures.tell(error);
    await pauseFor(RETRY_MS);
    if (session !== this.store.session) throw error;
    return this.autoLogin();
  }

  /** Another window of this browser has signed out, signed in, or stored newer settings. */
  private followOtherWindow(): void {
    const user = this.currentUser();
    if (user && ownerOf(user) === this.running) return this.accountChanged(user);
    if (this.running) {
      this.endHere();
      if (!user) void this.goToSignIn();
    }
    if (!user) return;
    this.followers.signingIn();
    this.applyAuthenticatedUser(user);
  }

  /** What another till has allowed or forbidden the person at work here counts at once. */
  private accountChanged(user: SessionUser): void {
    const member = this.store.getPersonnel();
    const staff = this.store.getRest()?.personels;
    if (member && Array.isArray(staff) && staff.length) {
      const pin = String(this.pin() ?? '');
      const newest =
        staff.find(({ email }) => email === member.email) ??
        // Who got another name is known by the PIN: no two have the same.
        staff.find((one) => pinMatches(one, pin));
      this.store.setPersonnel(newest ?? withoutRights(member));
    }
    this.followers.accountChanged(user);
  }

  private applyAuthenticatedUser(user: SessionUser): void {
    this.running = ownerOf(user);
    this.store.setUser(user);
    // Before anybody speaks to this business.
    showToastsOf(this.store.getRestId());
    this.followers.start(user);
    this.routeToPinPadIfNeeded();
    this.probe.start((account, stored) => this.keepAccount(account, stored));
  }

  private finalizeLogout(reason = '', showToast = false): Promise<void> {
    const lastWords = this.endHere();
    this.store.clear();
    if (showToast) this.toasts.error(this.translations.text(sessionEndedKey(reason)));
    void this.goToSignIn();
    return lastWords;
  }

  private endHere(): Promise<void> {
    this.running = '';
    this.probe.stop();
    const lastWords = this.followers.stop();
    this.store.leaveSession();
    this.pin.set(null);
    return lastWords;
  }

  private async goToSignIn(): Promise<void> {
    if (this.isOnPublicScreen()) return;
    try {
      await this.router.navigateByUrl('/');
    } catch (error) {
      console.error('The sign-in page did not arrive:', error);
      await emptyScreen();
    }
  }

  private routeToPinPadIfNeeded(): void {
    if (this.isOnPublicScreen()) return;
    const address = this.router.url;
    // The import of a menu has a guard of its own: a new business has no staff that could unlock the till for it.
    if ([address, openedAt()].some((each) => each.startsWith('/login/products'))) return;
    if (!this.store.hasBusiness()) {
      if (![address, openedAt()].some((each) => each.startsWith(SETUP)))
        void this.router.navigateByUrl(SETUP);
    } else if (!this.isPersonnelLoggedIn() && !address.includes(LOCK_SCREEN)) {
      void this.router.navigateByUrl(LOCK_SCREEN);
    }
  }

  private isOnPublicScreen(): boolean {
    return isPublicScreen(this.router.url) || isPublicScreen(openedAt());
  }
}

/** What the person reads about a session that ended without their doing. */
export function sessionEndedKey(reason: string): string {
  const text = reason.toLowerCase();
  if (text.includes('admin')) return 'AUTH.SESSION_ENDED.BY_ADMIN';
  if (/other[_ ]session/.test(text)) return 'AUTH.SESSION_ENDED.OTHER_DEVICE';
  if (/expired|refresh/.test(text)) return 'AUTH.SESSION_ENDED.EXPIRED';
  return 'AUTH.SESSION_ENDED.REVOKED';
}

/** The business, or the account that has none yet. */
const ownerOf = ({ rest_id, email }: SessionUser): string => rest_id || email;

/** Somebody who was removed from the staff may look on here until the till is locked, and no more. */
const withoutRights = ({ email, name, full_name }: Personnel): Personnel => ({ email, name, full_name });

const sameName = (email = ''): string => email.trim().toLowerCase();
