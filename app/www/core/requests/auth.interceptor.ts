import { HttpErrorResponse, HttpEvent, HttpInterceptorFn, HttpRequest } from '@angular/common/http';
import { inject } from '@angular/core';
import { Observable, catchError, from, switchMap, throwError } from 'rxjs';
import { AuthRefreshService } from '../session/auth-refresh.service';
import { SessionTerminationService } from '../session/session-termination.service';
import { TokenStorageService } from '../session/token-storage.service';
import { platformHeaders } from './client-platform';
import { environment } from './environment';
import { FailureToasts } from './error-toast.interceptor';
import { belongsToSession, isUnder } from './own-servers';
import {
  isAuthFailure,
  isExpiredAccessTokenError,
  isRevokedSessionError,
  saysRevoked,
  sessionEndReason,
} from './request-failures';

/** Signs requests to our own servers, renews an expired token unnoticed, and reports a session that is over. */
export const authInterceptor: HttpInterceptorFn = (request, next) => {
  const store = inject(TokenStorageService);
  const refresh = inject(AuthRefreshService);
  const termination = inject(SessionTerminationService);
  const toasts = inject(FailureToasts);

  if (!belongsToSession(request.url)) return next(request).pipe(catchError(fail));
  const named = isUnder(request.url, environment.apiUrl)
    ? request.clone({ setHeaders: platformHeaders() })
    : request;
  const token = store.getAccessToken();
  const session = store.session;
  return next(signed(named, token)).pipe(
    catchError((failure: unknown) => {
      // The person has signed out, or in again, since: the new session has no part in this.
      if (session !== store.session) return fail(failure);
      if (isExpiredAccessTokenError(failure)) return from(renew()).pipe(switchMap(repeat));
      // A token that was replaced meanwhile, here or by another window, speaks for itself alone.
      const isLatest = token === store.getAccessToken();
      if (isLatest && isRevokedSessionError(failure)) end(sessionEndReason(failure));
      return fail(failure);
    }),
  );

  async function renew(): Promise<string> {
    if (!store.getRefreshToken()) {
      console.warn('No refresh token available');
      end('missing_refresh_token');
      throw new Error('No refresh token available, please log in again');
    }
    try {
      return await refresh.refreshAccessToken(token);
    } catch (failure) {
      console.error('Refresh token request failed:', failure);
      if (isAuthFailure(failure)) throw over(failure);
      if (failure instanceof HttpErrorResponse) toasts.show(request, failure);
      throw failure;
    }
  }

  function repeat(renewed: string): Observable<HttpEvent<unknown>> {
    if (session !== store.session)
      return fail(new Error('The session ended before the request was repeated'));
    return next(signed(named, renewed)).pipe(
      catchError((failure: unknown) => {
        // With 403 and 422 the server may refuse what was asked for; that alone says nothing about the session.
        const isOver = isAuthFailure(failure) && (failure.status === 401 || saysRevoked(failure));
        return isOver ? throwError(() => over(failure)) : fail(failure);
      }),
    );
  }

  function over(failure: HttpErrorResponse): Error {
    end(sessionEndReason(failure));
    return new Error('Session expired, please log in again');
  }

  function end(reason: string): void {
    if (session === store.session) termination.request({ source: 'http', reason });
  }
};

function fail(failure: unknown): Observable<never> {
  console.error('HTTP error:', failure);
  return throwError(() => failure);
}

const signed = (request: HttpRequest<unknown>, token: string | null): HttpRequest<unknown> =>
  token ? request.clone({ setHeaders: { Authorization: `Bearer ${token}` } }) : request;
