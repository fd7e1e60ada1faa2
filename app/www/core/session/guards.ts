import { inject } from '@angular/core';
import { CanActivateFn, CanDeactivateFn, Router, UrlTree } from '@angular/router';
import { firstValueFrom, from, timeout } from 'rxjs';
import { Translations } from '../languages/translations';
import { PermissionService } from '../permissions/permission.service';
import { Permission } from '../permissions/permissions';
import { SessionOver } from '../requests/server-failures';
import { Toasts } from '../toasts/toasts';
import { AuthRefreshService } from './auth-refresh.service';
import { AuthService } from './auth.service';
import { SessionTerminationService } from './session-termination.service';
import { isCurrent } from './token-times';
import { TokenStorageService } from './token-storage.service';

const REFRESH_TIME_LIMIT = 5_000;
/**
 * From the first screen on nobody waits for the next one: its requests renew the token, or tell of a session that is over.
 * Least of all may the lock screen be late: what is on the screen until then would be open to anybody.
 */
const NO_TIME = 0;

/** Lets an owner in whose session holds. A server out of reach locks nobody out. */
export const authGuard: CanActivateFn = async () => {
  const store = inject(TokenStorageService);
  const refresh = inject(AuthRefreshService);
  const termination = inject(SessionTerminationService);
  const router = inject(Router);
  const signIn = router.parseUrl('/login');

  const token = store.getAccessToken();
  if (!token) return signIn;
  if (isCurrent(token)) return true;
  const patience = router.navigated ? NO_TIME : REFRESH_TIME_LIMIT;
  try {
    await firstValueFrom(from(refresh.refreshAccessToken(token)).pipe(timeout(patience)));
    return true;
  } catch (error) {
    console.error('AuthGuard: Refresh failed:', error);
    if (!(error instanceof SessionOver)) return true;
    if (error.message) termination.request({ source: 'auth', reason: 'refresh_failed' });
    return signIn;
  }
};

/** Keeps the owner's sign-in off a till that is signed in: it opens locked, also for whoever goes back that far. */
export const signedOutGuard: CanActivateFn = () =>
  !inject(TokenStorageService).getAccessToken() || inject(Router).parseUrl('/login/personel');

/** Lets a staff member in who has unlocked the till. */
export const personnelGuard: CanActivateFn = () => {
  const router = inject(Router);
  if (!inject(TokenStorageService).hasBusiness()) return router.parseUrl('/login/setup');
  return inject(AuthService).isPersonnelLoggedIn() || router.parseUrl('/login/personel');
};

/** Keeps the lock screen for accounts with a business. */
export const setupRedirectGuard: CanActivateFn = () =>
  inject(TokenStorageService).hasBusiness() || inject(Router).parseUrl('/login/setup');

/** Keeps the setup wizard for accounts without a business. */
export const setupOnlyGuard: CanActivateFn = () =>
  !inject(TokenStorageService).hasBusiness() || inject(Router).parseUrl('/login/personel');

/** Lets only staff members in who hold one of the permissions; stands behind `personnelGuard`. */
export const permissionGuard =
  (...keys: readonly Permission[]) =>
  (): true | UrlTree => {
    const router = inject(Router);
    if (!inject(AuthService).currentPersonnel()) return router.parseUrl('/login/personel');
    const permissions = inject(PermissionService);
    if (keys.some((key) => permissions.holds(key))) return true;
    const text = inject(Translations).text('COMMON.NO_PERMISSION');
    // Who tries again reads it once.
    inject(Toasts).error(text, { id: text });
    return router.parseUrl('/orders/table');
  };

/** A screen that has a say in whether it may be left. */
export interface LeavableScreen {
  canDeactivate?(): boolean | Promise<boolean>;
}

export const canDeactivateGuard: CanDeactivateFn<LeavableScreen> = (screen) =>
  screen?.canDeactivate?.() ?? true;
