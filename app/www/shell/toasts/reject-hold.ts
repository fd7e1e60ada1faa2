/** How long the reject button of an online order is held before the order is rejected. */
export const REJECT_HOLD_MS = 1500;
