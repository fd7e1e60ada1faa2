import { HttpEvent, HttpInterceptorFn, HttpRequest } from '@angular/common/http';
import { inject } from '@angular/core';
import { Observable, catchError, from, switchMap, throwError } from 'rxjs';
import { AuthRefreshService } from '../session/auth-refresh.service';
import { SessionTerminationService } from '../session/session-termination.service';
import { TokenStorageService } from '../session/token-storage.service';
import { platformHeaders } from './client-platform';
import { environment } from './environment';
import { belongsToSession, isUnder } from './own-servers';
import { SessionOver } from './server-failures';
import {
  httpStatus,
  isTokenExpired,
  saysRevoked,
  saysSessionOver,
  sessionEndReason,
} from './session-verdict';

/** Signs requests to our own servers, renews an expired token unnoticed, and reports a session that is over. */
export const authInterceptor: HttpInterceptorFn = (request, next) => {
  const store = inject(TokenStorageService);
  const refresh = inject(AuthRefreshService);
  const termination = inject(SessionTerminationService);

  if (!belongsToSession(request.url)) return next(request).pipe(catchError(fail));
  const named = isUnder(request.url, environment.apiUrl)
    ? request.clone({ setHeaders: platformHeaders() })
    : request;
  const token = store.getAccessToken();
  const session = store.session;
  return next(signed(named, token)).pipe(
    catchError((failure: unknown) => {
      // The person has signed out, or in again, since: the new session has no part in this.
      if (session !== store.session)
        return fail(httpStatus(failure) === 401 ? new SessionOver({}, failure) : failure);
      if (isTokenExpired(failure)) return renewAndRepeat(token);
      return isLatest(token) && httpStatus(failure) === 401 && saysRevoked(failure)
        ? end(failure)
        : fail(failure);
    }),
  );

  function renewAndRepeat(expired: string | null, isAgain = false): Observable<HttpEvent<unknown>> {
    return from(renew(expired)).pipe(switchMap((renewed) => repeat(renewed, isAgain)));
  }

  async function renew(expired: string | null): Promise<string> {
    try {
      return await refresh.refreshAccessToken(expired);
    } catch (failure) {
      if (failure instanceof SessionOver && failure.message) endNow(failure.message);
      throw failure;
    }
  }

  function repeat(renewed: string, isAgain: boolean): Observable<HttpEvent<unknown>> {
    if (session !== store.session) return fail(new SessionOver());
    return next(signed(named, renewed)).pipe(
      catchError((failure: unknown) => {
        // The token of another window, from before this one slept, may have run out as well.
        if (!isAgain && isTokenExpired(failure)) return renewAndRepeat(renewed, true);
        // With another status the server may refuse what was asked for; that alone says nothing about the session.
        const isOver = httpStatus(failure) === 401 ? saysSessionOver(failure) : saysRevoked(failure);
        return isOver && isLatest(renewed) ? end(failure) : fail(failure);
      }),
    );
  }

  /** A token that was replaced meanwhile, here or by another window, speaks for itself alone. */
  function isLatest(sent: string | null): boolean {
    return sent === store.getAccessToken();
  }

  function end(failure: unknown): Observable<never> {
    const reason = sessionEndReason(failure);
    endNow(reason);
    return fail(new SessionOver({ message: reason }, failure));
  }

  function endNow(reason: string): void {
    if (session === store.session) termination.request({ source: 'http', reason });
  }
};

function fail(failure: unknown): Observable<never> {
  console.error('HTTP error:', failure);
  return throwError(() => failure);
}

const signed = (request: HttpRequest<unknown>, token: string | null): HttpRequest<unknown> =>
  token ? request.clone({ setHeaders: { Authorization: `Bearer ${token}` } }) : request;
