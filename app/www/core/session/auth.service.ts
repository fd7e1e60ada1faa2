import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, Injector, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { TimeoutError, fromEvent } from 'rxjs';
import { CurrencyStateService } from '../formats/currency-state.service';
import { Translations } from '../languages/translations';
import { isAuthFailure } from '../requests/request-failures';
import { Toasts } from '../toasts/toasts';
import { isPublicScreen, isShowingOnly, openedAt } from './public-screens';
import { SessionCalls } from './session-calls';
import { SessionFollowers } from './session-followers';
import { SessionProbeService } from './session-probe.service';
import { Personnel, RestSettings, SessionUser } from './session-records';
import { SessionTerminationService } from './session-termination.service';
import { TokenStorageService } from './token-storage.service';

const LOCK_SCREEN = '/login/personel';
const SETUP = '/login/setup';
const TABLES = '/orders/table';

/** Who is signed in, and the beginning and end of every session. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly store = inject(TokenStorageService);
  private readonly calls = inject(SessionCalls);
  private readonly probe = inject(SessionProbeService);
  private readonly currency = inject(CurrencyStateService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly injector = inject(Injector);

  private readonly user = signal<SessionUser | null>(this.store.getUser());
  private readonly personnel = signal<Personnel | null>(null);
  /** The owner's account. */
  readonly currentUser = this.user.asReadonly();
  /** The staff member at the till; nobody while it is locked. */
  readonly currentPersonnel = this.personnel.asReadonly();
  readonly isAuthenticated = computed(() => this.user() !== null);
  readonly isPersonnelLoggedIn = computed(() => this.personnel() !== null);

  constructor() {
    inject(SessionTerminationService)
      .termination$.pipe(takeUntilDestroyed())
      .subscribe(({ source, reason }) => {
        // One dead session is often met by several requests at once.
        if (this.isAuthenticated() || this.store.getAccessToken())
          this.finalizeLogout(reason, source !== 'manual');
      });
    fromEvent(window, 'online')
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        if (this.isAuthenticated() && !isShowingOnly(openedAt())) this.followers.backOnline();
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
    let user: SessionUser;
    try {
      user = await this.calls.readAccount({ silent: true });
    } catch (error) {
      // Somebody signed out or in while the server took its time.
      if (session !== this.store.session) throw error;
      const saved = isUnreachable(error) && this.savedAccount();
      if (!saved) {
        this.finalizeLogout();
        throw error;
      }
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
    this.applyAuthenticatedUser(user);
  }

  /** Reads the account and its business anew; whoever works at the till stays signed in. */
  async refreshCurrentUser(): Promise<SessionUser> {
    const stored = this.store.getRest();
    const user = await this.calls.readAccount();
    // A setting that was saved meanwhile is newer than this answer.
    if (stored !== this.store.getRest()) return this.refreshCurrentUser();
    this.store.setRest(user.rest);
    this.replaceUser(user);
    this.followers.accountChanged(user);
    return user;
  }

  /** The device does not wait for the server, which hears of it meanwhile. */
  async logout(callBackend = true): Promise<void> {
    const told = callBackend && this.calls.signOut();
    this.finalizeLogout();
    await told;
  }

  syncRestSettingsInCurrentUser(patch: RestSettings): void {
    const user = this.user();
    if (!user?.rest) return;
    // Some screens write the stored business alone, so it is the newer one of the two copies.
    const stored = this.store.getRest() ?? user.rest;
    const settings = { ...stored.settings, ...patch };
    this.store.setRest({ ...stored, settings });
    const changed = { ...user, rest: { ...user.rest, settings } };
    this.replaceUser(changed);
    this.followers.accountChanged(changed);
  }

  syncPersonelsInCurrentUser(personels: Personnel[]): void {
    const user = this.user();
    if (user?.rest) this.replaceUser({ ...user, rest: { ...user.rest, personels } });
  }

  syncMarketingConsent(marketing_consent: boolean): void {
    const user = this.user();
    if (user) this.replaceUser({ ...user, marketing_consent });
  }

  /** Some changes to the business are confirmed with the typed PIN; it stays in memory. */
  unlockFor(member: Personnel, pin: string): void {
    this.store.setPersonnel(member);
    this.personnel.set({ ...member, pass: pin });
    this.followers.signingIn();
    this.followers.unlocked();
    void this.router.navigateByUrl(TABLES);
  }

  /** After a reload, the first screen goes on with the staff member whom the device remembers. */
  restorePersonnel(): Personnel | null {
    if (!this.personnel()) this.personnel.set(this.store.getPersonnel());
    return this.personnel();
  }

  /** Edited staff members go on under their new record, also under a new name. */
  refreshCurrentPersonnelIfMatch(member: Personnel | null, previousEmail?: string): void {
    const email = sameName(this.personnel()?.email);
    if (!member || !email || email !== sameName(previousEmail ?? member.email)) return;
    this.store.setPersonnel(member);
    // A PIN that did not change may be missing from the record.
    this.personnel.set({ ...member, pass: member.pass || this.personnel()?.pass });
  }

  clearCurrentPersonnel(): void {
    this.store.clearPersonnel();
    this.personnel.set(null);
  }

  /** Locks the till; the owner's session goes on. */
  logoutPersonnelToLogin(): void {
    this.clearCurrentPersonnel();
    void this.router.navigateByUrl(LOCK_SCREEN);
  }

  private applyAuthenticatedUser(user: SessionUser): void {
    if (user.rest) this.store.setRest(user.rest);
    else if (this.store.getRest()?._id !== user.rest_id) this.store.clearRest();
    this.replaceUser(user);
    if (!this.isSomebodyAtWork()) this.clearCurrentPersonnel();
    this.followers.start(user);
    this.routeToPinPadIfNeeded();
    this.probe.start();
  }

  /**
   * Reloading the pages locks the till, except for those who have typed their PIN since. A pickup board shares the
   * storage of the till beside it and locks nobody out there.
   */
  private isSomebodyAtWork(): boolean {
    return !!this.personnel()?.pass || openedAt().startsWith('/order-screen');
  }

  private finalizeLogout(reason = '', showToast = false): void {
    this.probe.stop();
    this.followers.stop();
    this.store.clear();
    this.currency.syncFromStorage();
    this.user.set(null);
    this.personnel.set(null);
    if (showToast) this.toasts.error(this.translations.text(sessionEndedKey(reason)));
    if (!this.isOnPublicScreen()) void this.router.navigateByUrl('/');
  }

  private routeToPinPadIfNeeded(): void {
    if (this.isOnPublicScreen()) return;
    const address = this.router.url;
    // The import of a menu is open to the owner with or without a staff member at the till.
    if ([address, openedAt()].some((each) => each.startsWith('/login/products'))) return;
    if (!this.store.hasBusiness()) {
      if (![address, openedAt()].some((each) => each.startsWith(SETUP)))
        void this.router.navigateByUrl(SETUP);
    } else if (!this.personnel() && !address.includes(LOCK_SCREEN)) {
      void this.router.navigateByUrl(LOCK_SCREEN);
    }
  }

  private isOnPublicScreen(): boolean {
    return isPublicScreen(this.router.url) || isPublicScreen(openedAt());
  }

  private replaceUser(user: SessionUser): void {
    this.store.setUser(user);
    this.user.set(user);
    this.currency.syncFromStorage();
  }

  private savedAccount(): SessionUser | null {
    const user = this.store.getUser();
    if (!user || !this.store.getRefreshToken()) return null;
    const rest = this.store.getRest() ?? user.rest;
    return rest ? { ...user, rest } : user;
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

function isUnreachable(error: unknown): boolean {
  return error instanceof TimeoutError || (error instanceof HttpErrorResponse && !isAuthFailure(error));
}

const sameName = (email = ''): string => email.trim().toLowerCase();
