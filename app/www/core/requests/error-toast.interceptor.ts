import { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { tap } from 'rxjs';
import { FailureToasts } from './failure-toasts';
import { SKIP_ERROR_TOAST } from './request-options';

/** Tells the person about a failed request for which nobody else speaks. */
export const errorToastInterceptor: HttpInterceptorFn = (request, next) => {
  const failures = inject(FailureToasts);
  return request.context.get(SKIP_ERROR_TOAST)
    ? next(request)
    : next(request).pipe(tap({ error: (failure: unknown) => failures.tell(failure) }));
};
