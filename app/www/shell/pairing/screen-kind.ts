import { ORDER_SCREEN_DEVICE_TOKEN } from '../../core/requests/public-web';

/** What the two kinds of screens that need no sign-in call themselves on the way to the server. */
export interface ScreenKind {
  /** Stands in the addresses and in the events. */
  name: string;
  /** Where a linked screen reads what it shows, and the header that holds its token. */
  content: string;
  tokenHeader: string;
  /** Where the device keeps its token. */
  storageKey: string;
  revokedEvent: string;
  /** The server's word for a token that counts no more. */
  tokenInvalid: string;
}

export const PICKUP_BOARD: ScreenKind = {
  name: 'order_screen',
  content: '/public/order_screen',
  tokenHeader: 'X-Screen-Token',
  storageKey: ORDER_SCREEN_DEVICE_TOKEN,
  revokedEvent: 'order_screen_device_revoked',
  tokenInvalid: 'SCREEN_TOKEN_INVALID',
};

export const CUSTOMER_DISPLAY: ScreenKind = {
  name: 'customer_display',
  content: '/public/customer_display/state',
  tokenHeader: 'X-Display-Token',
  storageKey: 'customer_display_token',
  revokedEvent: 'customer_display_revoked',
  tokenInvalid: 'DISPLAY_TOKEN_INVALID',
};
