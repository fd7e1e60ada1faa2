import { CustomerDisplayLoyaltyReply, CustomerDisplayState } from '../customer-display-state';

const CUSTOMER_DISPLAY_CHANNEL = 'kavro-customer-display';

/** What a till in a browser tells the display windows beside it. */
export type TillMessage =
  | { type: 'state'; state: CustomerDisplayState }
  /** A till that was loaded anew does not know who is there. */
  | { type: 'who' }
  /** To its other windows, one of which may have a guest as well. */
  | { type: 'free' }
  | { type: 'close' };

/** What they tell the till. */
export type DisplayMessage =
  { type: 'ready' } | { type: 'closed' } | { type: 'loyalty_reply'; reply: CustomerDisplayLoyaltyReply };

/** Old browsers have none: their tills have no display in a second window. */
export const openDisplayChannel = (): BroadcastChannel | null =>
  'BroadcastChannel' in globalThis ? new BroadcastChannel(CUSTOMER_DISPLAY_CHANNEL) : null;
