import { HttpErrorResponse } from '@angular/common/http';
import { recordOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ORDER_SCREEN_DEVICE_TOKEN } from '../../core/requests/public-web';
import { Refusal } from '../../core/requests/server-failures';

/** What the two kinds of screens that need no sign-in call themselves on the way to the server. */
export interface ScreenKind {
  /** Stands in the addresses and in the events. */
  name: 'order_screen' | 'customer_display';
  /** Where a linked screen reads what it shows, and the header that holds its token. */
  content: string;
  tokenHeader: string;
  /** Where the device keeps its token. */
  storageKey: string;
  revokedEvent: string;
  /** The server's word for a token that counts no more, when the screen joins its room. */
  tokenInvalid: string;
  /** Whether a refused reading means that somebody has removed the screen. */
  isUnlinked(no: Refusal): boolean;
  /** Whether a refused question about the code means that a new one is needed. */
  isCodeGone(no: Refusal): boolean;
}

export const PICKUP_BOARD: ScreenKind = {
  name: 'order_screen',
  content: `${environment.public_url}/order_screen`,
  tokenHeader: 'X-Screen-Token',
  storageKey: ORDER_SCREEN_DEVICE_TOKEN,
  revokedEvent: 'order_screen_device_revoked',
  tokenInvalid: 'SCREEN_TOKEN_INVALID',
  isUnlinked: (no) => no.reason === 'SCREEN_TOKEN_INVALID' || [401, 404].includes(statusOf(no)),
  // Somebody may just be typing it.
  isCodeGone: ({ reason }) => reason !== 'RATE_LIMITED',
};

export const CUSTOMER_DISPLAY: ScreenKind = {
  name: 'customer_display',
  content: `${environment.public_url}/customer_display/state`,
  tokenHeader: 'X-Display-Token',
  storageKey: 'customer_display_token',
  revokedEvent: 'customer_display_revoked',
  tokenInvalid: 'DISPLAY_TOKEN_INVALID',
  isUnlinked: (no) => statusOf(no) === 401,
  isCodeGone: (no) => statusOf(no) === 404,
};

/** The status of the server's own answer, 0 for that of anybody else: a proxy says no too, and so does a server that restarts. */
function statusOf({ cause }: Refusal): number {
  const isOurs = cause instanceof HttpErrorResponse && recordOf(cause.error)?.['status'] === false;
  return isOurs ? cause.status : 0;
}
