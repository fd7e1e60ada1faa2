import { HttpContextToken } from '@angular/common/http';

/** The failure of this request shows no toast. */
export const SKIP_ERROR_TOAST = new HttpContextToken(() => false);

/** This request does not move the loading indicator. */
export const SKIP_LOADING = new HttpContextToken(() => false);
