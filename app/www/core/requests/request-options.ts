import { HttpContext, HttpContextToken, HttpHeaders } from '@angular/common/http';

/** The failure of this request shows no toast. */
export const SKIP_ERROR_TOAST = new HttpContextToken(() => false);

/** For requests whose caller tells the person about a failure. */
export const ownToast = (): HttpContext => new HttpContext().set(SKIP_ERROR_TOAST, true);

/** This request does not move the loading indicator. */
export const SKIP_LOADING = new HttpContextToken(() => false);

export function withSkipLoading(headers: HttpHeaders, on = true): HttpHeaders {
  return on ? headers.set('X-Skip-Loading', 'true') : headers;
}
