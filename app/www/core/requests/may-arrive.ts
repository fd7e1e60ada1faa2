/** How long a request without an answer may still reach the server, and change something there. */
export const MAY_ARRIVE_MS = 60_000;

/** Where the connection broke, the request is on no way any more: it has arrived by then, or never does. */
export const MAY_ARRIVE_BROKEN_MS = 10_000;

/** Devices stand in the same house, and hear of a sale at once or never. */
export const MAY_REACH_DEVICE_MS = 10_000;

/** A terminal keeps a command for longer than a server does: it may wait there for a card. */
export const MAY_WAIT_AT_TERMINAL_MS = 120_000;
