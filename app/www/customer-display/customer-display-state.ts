import { CustomerDisplayMediaConfig } from '../core/settings/customer-display-media';
import { CustomerDisplayStyle } from '../core/settings/customer-display-style';

/** All that a customer's display shows at this moment. It travels whole, as JSON; the newest replaces the one before. */
export interface CustomerDisplayState extends Partial<DisplayOrder>, Partial<DisplayPresentation> {
  /** A table with at least one line is open on the till. */
  active: boolean;
  /** What was paid, right after the payment. */
  thanks?: { total: number; method?: string };
  /** To be scanned with the guest's bank app. */
  bankQr?: { imageUrl: string; amount: number };
  /** Lies over whatever else is shown. */
  loyalty?: CustomerDisplayLoyaltyPrompt;
  /** When the till has told this. Only paired displays hear it, and older tills don't say it. */
  at?: number;
}

/** What the guest has ordered and owes. */
export interface DisplayOrder {
  desk: DisplayDesk;
  items: readonly DisplayLine[];
  notes: readonly DisplayNote[];
  totals: DisplayTotals;
}

export interface DisplayDesk {
  name: string;
  checkNo?: string;
}

export interface DisplayLine {
  name: string;
  count: number;
  unitPrice: number;
  /** At the price of the menu; 0 for what is on the house. */
  lineTotal: number;
  note: string;
  imageUrl: string;
}

export interface DisplayNote {
  title: string;
  text: string;
}

export interface DisplayTotals {
  subtotal: number;
  kdv: number;
  discount: number;
  paid: number;
  /** What is still to pay: what was paid is taken off already. */
  net: number;
}

/** The looks of the business, for a display that cannot read its settings. */
export interface DisplayPresentation {
  media: CustomerDisplayMediaConfig;
  colors: CustomerDisplayMediaConfig['colors'];
  fontHeading: string;
  fontBody: string;
  style: CustomerDisplayStyle;
  motion: boolean;
  logoUrl: string;
  restName: string;
  currencySymbol: string;
}

/** Asks the guest for her number, or tells her what came of it. */
export interface CustomerDisplayLoyaltyPrompt {
  /** A result keeps the id of the question that it answers. */
  id: string;
  kind: 'input' | 'result';
  title: string;
  text?: string;
  badge?: string;
  /** Running lines; only one of the looks has them. */
  ticker?: readonly string[];
  dial?: string;
  /** A digit for each "0"; anything else parts them. */
  mask?: string;
  /** Without a key for so long the display gives up by itself. */
  idleMs?: number;
  labels?: { confirm: string; skip: string; clear: string; privacy: string };
  stamps?: { filled: number; total: number };
}

/** The guest's answer; `id` is that of the prompt. */
export type CustomerDisplayLoyaltyReply =
  | { id: string; action: 'submit'; phone: string }
  | { id: string; action: 'skip' }
  /** She is still typing. */
  | { id: string; action: 'activity' };

export const IDLE_DISPLAY: CustomerDisplayState = { active: false };

/** The house alone: nothing of a guest is left in it. */
export function withoutGuest(state: CustomerDisplayState): CustomerDisplayState {
  const { media, colors, fontHeading, fontBody, style, motion, logoUrl, restName, currencySymbol } = state;
  const house = { media, colors, fontHeading, fontBody, style, motion, logoUrl, restName, currencySymbol };
  return { active: false, ...house };
}

/** How often the till tells a paired display anew that its guest is still there. */
export const GUEST_REPEATED_MS = 20_000;
/** How long the guest is thanked. */
export const CUSTOMER_DISPLAY_THANKS_MS = 8000;
/** Without a key for so long the keypad gives up, where the till does not say otherwise. */
export const LOYALTY_IDLE_MS = 60_000;
/** How often the till hears at most that the guest is typing. */
export const LOYALTY_ACTIVITY_MS = 2000;
