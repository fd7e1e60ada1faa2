/*
 * Raises the loading indicator while a request runs and logs its failure; `finalize` lowers it
 * after success, error and unsubscribing alike, so that a request given up does not leave it on.
 */
import { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { finalize, tap } from 'rxjs';
import { LoadingService } from '../loading/loading.service';
import { urlWithoutQuery } from './http-log.interceptor';
import { SKIP_LOADING } from './request-options';

/** Shows that the server is awaited, except for what runs in the background. */
export const loadingInterceptor: HttpInterceptorFn = (request, next) => {
  // Returns before `show`, so no `hide` may follow either.
  if (request.context.get(SKIP_LOADING) || request.url.includes('/polling')) return next(request);

  const loading = inject(LoadingService);
  loading.show();
  return next(request).pipe(
    tap({
      error: (error: unknown) =>
        console.error(`Error in request: ${urlWithoutQuery(request.urlWithParams)}`, error),
    }),
    finalize(() => loading.hide()),
  );
};
